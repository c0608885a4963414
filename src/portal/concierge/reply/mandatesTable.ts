/*
 * Makes a table of a member's mandates for a reply. The records of the stored member are read,
 * narrowed by the reply's filter, and then written out as display text. The filter has to come
 * before that last step, as it works on the budget as the record holds it, without the AED prefix
 * and the grouped digits.
 */
import { clientMandates, readMandate } from "../../../mandates/records/clientLists";
import { asRecord } from "../../../session/requests/replyFields";
import { readStoredMember } from "../../../session/sessionStore";
import { formatDubaiDate } from "../../../ui/formats/houseTime";
import { groupedFigure } from "../../../ui/formats/moneyText";
import { applyTableFilter } from "../../../workspace/panels/tableFilter";
import type { PanelTable } from "../../../workspace/splitView/table/panelTable";

/** What the House sources for the member, as far as it passes a reply's filter. */
export async function readMandatesTable(filter: unknown): Promise<PanelTable> {
  // A failed read isn't caught here: it rejects the whole table.
  const mandates = (await clientMandates.read(readStoredMember()?.ref ?? "")).map(readMandate);
  return {
    title: "My mandates",
    unfiltered: true,
    columns: [
      { key: "id", label: "REF" },
      { key: "brief", label: "BRIEF" },
      { key: "cls", label: "CLASS" },
      { key: "budget", label: "BUDGET" },
      { key: "state", label: "STATE" },
    ],
    rows: applyTableFilter(mandates, asRecord(filter), "budget").map(({ id, brief, cls, budget, state, created }) => ({
      id,
      brief,
      cls,
      budget: budget ? `AED ${groupedFigure(budget)}` : "",
      state: state.replaceAll("_", " "),
      created: created && formatDubaiDate(created),
    })),
  };
}
