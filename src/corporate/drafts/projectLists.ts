/*
 * Keeps two lists in step with what happens to a project: the mandates in the corporate books and
 * the drafts offered for choice. A refresh goes to both, while a changed blueprint or a removed
 * project is written straight into the rows at hand, matched by their `id`.
 */
import type { CorporateBrief } from "../../chat/corporatePrompts/corporateBrief";
import { houseRecords } from "../../session/loading/houseRecords";
import { askHouse } from "../../session/requests/askHouse";
import { asList, asRecord, firstId, type ReplyRecord } from "../../session/requests/replyFields";
import { corporateBooks, OWN_OFFICE } from "../books/corporateBooks";

/** The member's drafts, as the choice of one lists them. */
export const projectDrafts = houseRecords(async (_own, signal): Promise<readonly ReplyRecord[]> => {
  const reply = await askHouse("/corporate/project-drafts", { signal });
  const { drafts, items } = asRecord(reply);
  // The first array wins: `drafts`, then `items`, then a reply that is itself a list. An empty
  // `drafts` counts as found.
  const listed = [drafts, items, reply].find(Array.isArray);
  // Without a list the reading fails, so an odd reply can't pass for a member who has no drafts.
  if (!listed) throw new Error();
  return asList(listed).map(asRecord);
});

const lists = [corporateBooks.mandates, projectDrafts];

export function refreshProjectLists(): void {
  for (const list of lists) void list.refresh(OWN_OFFICE);
}

/** Shows a changed blueprint in the member's lists, too. */
export function listBlueprint(id: string, blueprint: CorporateBrief): void {
  // An empty title, objective or budget leaves what the row had, and the other entries of `fields`
  // stay.
  const listed = (row: ReplyRecord): ReplyRecord => ({
    ...row,
    title: blueprint.title || row.title,
    objective: blueprint.objective || row.objective,
    budget: blueprint.budget || row.budget,
    fields: { ...asRecord(row.fields), blueprint },
  });
  for (const list of lists) {
    list.change(OWN_OFFICE, (rows) => rows.map((row) => (firstId(row, "id") === id ? listed(row) : row)));
  }
}

export function unlistProject(id: string): void {
  for (const list of lists) list.change(OWN_OFFICE, (rows) => rows.filter((row) => firstId(row, "id") !== id));
}
