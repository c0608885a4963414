/** How a status is shown: its words, and a tone of `StatusChip`. */
export interface StatusLabel {
  label: string;
  tone: string;
}

export type StatusLabels = Readonly<Record<string, StatusLabel>>;

/** A state that has no label of its own: "mortgage_required" reads "MORTGAGE REQUIRED". */
export const humanizeStatus = (status: unknown): string =>
  String(status || "—")
    .replaceAll("_", " ")
    .toUpperCase();

/** What a table says of a status. One that it doesn't know is told in its own words, and dim. */
export const statusLabel = (labels: StatusLabels, status: string): StatusLabel =>
  (Object.hasOwn(labels, status) && labels[status]) || { label: humanizeStatus(status), tone: "dim" };
