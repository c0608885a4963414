import type { ComponentProps } from "react";
import { StatusChip } from "../primitives/StatusChip";
import { type StatusLabels, statusLabel } from "./statusLabels";

interface StateChipProps extends Pick<ComponentProps<typeof StatusChip>, "plain"> {
  labels: StatusLabels;
  status: string;
}

/** The chip of a record's status, from the table of its kind. */
export function StateChip({ labels, status, plain }: StateChipProps) {
  const { label, tone } = statusLabel(labels, status);
  return (
    <StatusChip tone={tone} plain={plain}>
      {label}
    </StatusChip>
  );
}
