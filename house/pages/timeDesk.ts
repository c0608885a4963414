import { asNumber } from "../../src/session/requests/replyFields";
import type { DeskPart } from "../domain";
import { html } from "../markup";
import { letDaysPass } from "../passingTime";
import { Refusal } from "../refusal";
import { field } from "./deskParts";

const form = html`<form class="fields" data-post="/pass-time" data-done="So it is.">
${field("Days", "days", html`type="number" min="1" value="7"`)}
<div class="actions"><button class="button small">Let them pass</button></div></form>`;

/*
 * POST /pass-time                 {days}: whatever the House's records tell is that much older, and what was to end has
 *                                 ended
 */
export const timeDesk: DeskPart = {
  sections: [
    {
      id: "time",
      title: "Time",
      present: () => html`<p class="quiet">Offers, terms and invitations lapse, appointments come nearer.</p>`,
      form: () => form,
    },
  ],
  requests: ({ anyone }, { store }) => {
    anyone.post("/pass-time", ({ given }) => {
      const days = asNumber(given.days) ?? 0;
      if (!Number.isInteger(days) || days < 1 || days > 3650) throw new Refusal(400, "Say how many days, from 1 on.");
      letDaysPass(store, days);
      return {};
    });
  },
};
