import type { DeskPart } from "../domain";
import { html } from "../markup";
import { action } from "../pages/deskParts";
import { Refusal } from "../refusal";
import type { Store } from "../store";

const SETTING = "private office";

/** Members may choose the Private Office beside the real estate, until the Desk says otherwise. */
export const isPrivateOfficeOpen = (store: Store) => store.readSetting(SETTING) !== "closed";
const openPrivateOffice = (store: Store, on: boolean) => store.writeSetting(SETTING, on ? "open" : "closed");

/*
 * POST /private-office            {on: boolean}: whether members may choose it beside the real estate
 */
export const corporateDesk: DeskPart = {
  sections: [
    {
      id: "private-office",
      title: "Private Office",
      present: ({ store }) => {
        const open = isPrivateOfficeOpen(store);
        return html`<p class="quiet">It is ${open ? "open to members" : "closed"}.</p>
<div class="actions">
${action(open ? "Close the Private Office" : "Open the Private Office", "/private-office", `The Private Office is ${open ? "closed" : "open"}.`, { body: { on: !open } })}</div>`;
      },
    },
  ],
  requests: ({ anyone }, { store }) => {
    anyone.post("/private-office", ({ given: { on } }) => {
      if (typeof on !== "boolean") throw new Refusal(400, 'Say whether the Private Office is "on": true or false.');
      openPrivateOffice(store, on);
      return { on };
    });
  },
};
