/*
 * Lets the Desk write a notice to one client by hand. The form posts the client, a title, a text
 * and a tick to the request below, which finds the client's account, checks the title and passes
 * the notice to tell.
 */
import { asText } from "../../src/session/replyFields";
import type { DeskPart } from "../domain";
import { html } from "../markup";
import { tell } from "../notifications/notifications";
import { check, clientField, field } from "../pages/deskParts";
import { Refusal } from "../refusal";
import type { House } from "../sessions";
import { requireClient } from "./clientRecords";

/**
 * The names of the fields here must match what the request reads: title, body and action. The
 * browser asks for a title through "required", and the request checks it once more.
 */
const noticeForm = ({
  store,
}: House) => html`<form class="fields" data-post="/notices" data-done="The client reads it among the notices.">
${clientField(store)}
${field("What moved", "title", html`required`)}
<label class="field wide"><span>In plain terms</span><textarea class="control area" name="body" rows="2"></textarea></label>
${check("It asks them to act", "action")}
<div class="actions"><button class="button small">Write the notice</button></div></form>`;

/*
 * POST /notices                   {client: <ref>, title, body?, action?: boolean}: the House tells a client something
 */
export const noticeDesk: DeskPart = {
  sections: [
    {
      id: "notices",
      title: "Notices",
      present: () => html`<p class="quiet">Every decision about something of a client’s is told to them as well.</p>`,
      form: noticeForm,
    },
  ],
  requests: ({ anyone }, house) => {
    anyone.post("/notices", ({ given }) => {
      // A reference that is no client's ends here with 404, before the title is looked at.
      const { account_id } = requireClient(house.store, asText(given.client));
      const title = asText(given.title).trim();
      // Checked after trimming, so a title of spaces is refused too, while an empty body is
      // accepted.
      if (!title) throw new Refusal(400, "Say what moved.");
      // Only a real true asks the client to act; a text such as "true" or a missing value does
      // not.
      tell(house, account_id, {
        title,
        body: asText(given.body).trim(),
        event_type: "house.notice",
        category: "compliance_admin",
        action_required: given.action === true,
      });
      return {};
    });
  },
};
