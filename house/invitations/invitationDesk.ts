/*
 * Adds a section to the desk whose form sends a client a private invitation. The form posts to the
 * same path that the route below answers, so the two have to change together.
 */
import { asText } from "../../src/session/requests/replyFields";
import { requireClient } from "../clients/clientRecords";
import type { DeskPart } from "../domain";
import { html } from "../markup";
import { clientField } from "../pages/deskParts";
import type { House } from "../sessions";
import { sendInvitation } from "./invitations";

const form = ({
  store,
}: House) => html`<form class="fields" data-post="/private-invitations" data-done="It is among the client’s invitations.">
${clientField(store)}
<div class="actions"><button class="button small">Send an invitation</button></div></form>`;

/*
 * POST /private-invitations       {client: <ref>}: the desk offers them a home that nobody else knows of; {id}
 */
export const invitationDesk: DeskPart = {
  sections: [
    {
      id: "private-invitation",
      title: "Another private invitation",
      present: () => html`<p class="quiet">Nobody else learns of the home.</p>`,
      form,
    },
  ],
  requests: ({ anyone }, house) => {
    anyone.post("/private-invitations", ({ given }) => {
      // The client's seat is looked up first, as the invitation is sent to that seat; the answer
      // carries only the new invitation's id.
      const seat = requireClient(house.store, asText(given.client));
      return { id: sendInvitation(house, seat).id };
    });
  },
};
