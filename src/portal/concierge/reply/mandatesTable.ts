import { askHouse } from "../../../session/askHouse";
import { asList, asRecord } from "../../../session/replyFields";
import { asCount, asId, record, textOf } from "../../../session/replyRecords";
import { readStoredMember } from "../../../session/sessionStore";
import { formatDubaiDate } from "../../../ui/houseTime";
import { groupedFigure } from "../../../ui/moneyText";
import { applyTableFilter } from "../../../workspace/panels/tableFilter";
import type { PanelTable } from "../../../workspace/splitView/table/panelTable";

const readMandate = record({
  id: asId,
  brief: textOf("brief"),
  cls: textOf("cls"),
  budget: (_value, { budget_max }) => asCount(budget_max),
  state: textOf("status", "state"),
  created: textOf("created"),
});

/** What the House sources for the member, as far as it passes a reply's filter. */
export async function readMandatesTable(filter: unknown): Promise<PanelTable> {
  const client = encodeURIComponent(readStoredMember()?.ref ?? "");
  const mandates = asList(await askHouse(`/client/mandates/${client}`)).map(readMandate);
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
    rows: applyTableFilter(mandates, asRecord(filter), "budget").map(({ budget, state, created, ...mandate }) => ({
      ...mandate,
      budget: budget ? `AED ${groupedFigure(budget)}` : "",
      state: state.replaceAll("_", " "),
      created: created && formatDubaiDate(created),
    })),
  };
}
