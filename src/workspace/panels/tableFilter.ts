import { asText, type ReplyRecord } from "../../session/requests/replyFields";

/** What a table's rows must have. It comes with a reply of the model, so every member may be of another kind. */
export interface TableFilter {
  /** Words that any column may hold. */
  q?: unknown;
  /** Bounds of the column with figures that the table names. */
  min?: unknown;
  max?: unknown;
  beds?: unknown;
  status?: unknown;
}

const STATUS_COLUMNS = ["status", "state", "house", "tenancy", "out"];

const holds = (values: unknown[], words: unknown) =>
  values.some((value) => asText(value).toLowerCase().includes(String(words).toLowerCase()));

const isGiven = (bound: unknown) => bound !== undefined && bound !== null;

/** The rows that pass a filter. `column` is the one that `min` and `max` bound. */
export function applyTableFilter<Row extends object>(
  rows?: readonly Row[] | null,
  filter?: TableFilter | null,
  column?: string,
): Row[] {
  const { q, min, max, beds, status } = filter ?? {};
  const isBounded = column && (isGiven(min) || isGiven(max));
  return (rows ?? []).filter((each) => {
    const row = each as ReplyRecord;
    if (q && !holds(Object.values(row), q)) return false;
    if (isBounded) {
      // A figure that can't be read is within no bounds.
      const figure = Number(row[column]);
      if (!Number.isFinite(figure)) return false;
      if (isGiven(max) && figure > Number(max)) return false;
      if (isGiven(min) && figure < Number(min)) return false;
    }
    if (isGiven(beds) && Number(row.beds) !== Number(beds)) return false;
    return (
      !status ||
      holds(
        STATUS_COLUMNS.map((name) => row[name]),
        status,
      )
    );
  });
}
