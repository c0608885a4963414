import { type CSSProperties, type ReactNode, useEffect, useRef } from "react";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { WordButton } from "../../ui/primitives/WordButton";
import styles from "./EditableField.module.css";
import type { FieldEdit } from "./useFieldEdit";

interface EditableFieldProps {
  label: string;
  edit: FieldEdit;
  /** The value while it isn't edited. */
  shown: ReactNode;
  style?: CSSProperties;
  dataTestId?: string;
  /** The control that it is edited in. */
  children: ReactNode;
}

/** A value under its label, which turns into its editor for those who may change it. */
export function EditableField({ label, edit, shown, style, dataTestId, children }: EditableFieldProps) {
  const { canEdit, isOpen, saving, saved, error, open, cancel, commit } = edit;
  const field = useRef<HTMLDivElement>(null);
  const wasOpen = useRef(isOpen);

  useEffect(() => {
    if (wasOpen.current === isOpen) return;
    wasOpen.current = isOpen;
    // After a save the member may have gone elsewhere.
    if (!isOpen && document.activeElement !== document.body) return;
    const control = field.current?.querySelector<HTMLElement>(isOpen ? "input, select, textarea" : "[data-value]");
    control?.focus();
    if (control instanceof HTMLInputElement) control.select();
  }, [isOpen]);

  let value = <div className={styles.value}>{shown}</div>;
  if (isOpen) {
    value = (
      <div className={styles.editor}>
        {children}
        {error ? (
          <p role="alert" className={styles.error}>
            {error}
          </p>
        ) : null}
        <div className={styles.choices}>
          <PortalButton small disabled={saving} onClick={commit}>
            {saving ? "SAVING..." : "SAVE"}
          </PortalButton>
          <WordButton quiet disabled={saving} onClick={cancel}>
            CANCEL
          </WordButton>
        </div>
      </div>
    );
  } else if (canEdit) {
    value = (
      <button type="button" data-value="" aria-description={`Edit ${label}`} className={styles.value} onClick={open}>
        {shown}
      </button>
    );
  }
  return (
    <div ref={field} className={styles.field} style={style} data-testid={dataTestId}>
      <div className={styles.head}>
        <span className={styles.label}>{label}</span>
        {isOpen || saved ? (
          <span role="status" className={styles.state}>
            {saving ? "SAVING…" : saved ? "SAVED" : null}
          </span>
        ) : null}
        {canEdit && !isOpen && !saved ? (
          // The value does the same, and one stop of the Tab key is enough.
          <WordButton quiet tabIndex={-1} title={`Edit ${label}`} className={styles.edit} onClick={open}>
            ✎ EDIT
          </WordButton>
        ) : null}
      </div>
      {value}
    </div>
  );
}
