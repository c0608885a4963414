import type { ReactNode } from "react";
import styles from "./ConfirmBox.module.css";
import { Dialog } from "./Dialog";
import { PanelSection } from "./primitives/PanelSection";
import { PortalButton } from "./primitives/PortalButton";

interface ConfirmBoxProps {
  title: string;
  children: ReactNode;
  confirmLabel: string;
  cancelLabel?: string;
  danger?: boolean;
  busy?: boolean;
  onConfirm: () => void;
  onCancel: () => void;
}

/** Asks before something that can't be taken back. */
export function ConfirmBox({
  title,
  children,
  confirmLabel,
  cancelLabel = "Cancel",
  danger = false,
  busy = false,
  onConfirm,
  onCancel,
}: ConfirmBoxProps) {
  return (
    <Dialog label={title} role="alertdialog" width={420} onClose={onCancel}>
      <PanelSection label={title}>
        <div className={styles.question}>{children}</div>
        <div className={styles.choices}>
          <PortalButton onClick={onCancel}>{cancelLabel}</PortalButton>
          <PortalButton primary={!danger} danger={danger} disabled={busy} onClick={onConfirm}>
            {confirmLabel}
          </PortalButton>
        </div>
      </PanelSection>
    </Dialog>
  );
}
