/*
 * Adds a section to the Desk that shows and sets how the next confirmed operation ends. The posted
 * status becomes a setting in the store, which the section reads back until a confirmation takes
 * and clears it.
 */
import type { DeskPart } from "../../domain";
import { html } from "../../markup";
import type { House } from "../../sessions";
import { endings, orderEnding, orderedEnding } from "./operations";

const endingForm = html`<form class="fields" data-post="/operations/next" data-done="The next operation will end so.">
<label class="field"><span>The next one that a member confirms</span><select class="control select" name="status">
<option value="">succeeds</option>${Object.keys(endings).map(
  (ending) => html`<option value="${ending}">${ending === "running" ? "keeps running" : `is ${ending}`}</option>`,
)}</select></label>
<div class="actions"><button class="button small">Order it</button></div></form>`;

/**
 * The setting is read at each showing, so after "failed" is ordered the line says "will be failed"
 * until a confirmation uses it up.
 */
const nextOperation = ({ store }: House) =>
  html`<p class="quiet">The next one that a member confirms ${
    orderedEnding(store) ? `will be ${orderedEnding(store)}` : "succeeds"
  }.</p>`;

/*
 * POST /operations/next           {status: "refused" | "failed" | "running" | ""}: how the next operation or action card
 *                                 ends that a member confirms. One that keeps running has moves at /operations
 */
export const operationDesk: DeskPart = {
  sections: [{ id: "next-operation", title: "Next operation", present: nextOperation, form: () => endingForm }],
  requests: ({ anyone }, { store }) => {
    anyone.post("/operations/next", ({ given }) => {
      // An unknown status throws here before anything is written, so an earlier order stands.
      orderEnding(store, given.status);
      return {};
    });
  },
};
