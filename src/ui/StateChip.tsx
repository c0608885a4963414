import { StatusChip } from "./primitives/StatusChip";
import { type StatusLabels, statusLabel } from "./statusLabels";

/** The chip of a record's status, from the table of its kind. */
export function StateChip({ labels, status }: { labels: StatusLabels; status: string }) {
  const { label, tone } = statusLabel(labels, status);
  return <StatusChip tone={tone}>{label}</StatusChip>;
}
