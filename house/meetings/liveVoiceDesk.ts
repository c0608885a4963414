import type { DeskPart } from "../domain";
import { html } from "../markup";
import { action } from "../pages/deskParts";
import { Refusal } from "../refusal";
import type { Store } from "../store";

const SETTING = "live voice";

export const isLiveVoiceOff = (store: Store) => store.readSetting(SETTING) === "off";

/*
 * POST /live-voice                {on: boolean}: whether members can talk with the House; talks under way end. What it
 *                                 understands of them is ordered with /dictation/next
 */
export const liveVoiceDesk: DeskPart = {
  sections: [
    {
      id: "live-voice",
      title: "Live voice",
      present: ({ store }) => {
        const isOff = isLiveVoiceOff(store);
        return html`<p class="quiet">Members ${isOff ? "can only write to" : "can talk with"} the House.</p>
<div class="actions">
${action(isOff ? "Switch live voice on" : "Switch live voice off", "/live-voice", `Live voice is ${isOff ? "on" : "off"}.`, { body: { on: isOff } })}</div>`;
      },
    },
  ],
  requests: ({ anyone }, { store }) => {
    anyone.post("/live-voice", ({ given: { on } }) => {
      if (typeof on !== "boolean") throw new Refusal(400, 'Say whether live voice is "on": true or false.');
      store.writeSetting(SETTING, on ? "" : "off");
      return { on };
    });
  },
};
