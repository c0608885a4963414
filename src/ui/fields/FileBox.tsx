import { type DragEvent, type ReactNode, useId, useState } from "react";
import { ErrorStrip } from "../primitives/ErrorStrip";
import { SpacedLabel } from "../primitives/SpacedLabel";
import { classNames } from "../styles/classNames";
import fields from "./Field.module.css";
import styles from "./FileBox.module.css";

/** Whether a file is of the kinds that a chooser offers; a browser holds dropped ones to nothing. */
function isOffered({ name, type }: File, accept: string): boolean {
  return accept.split(",").some((entry) => {
    const kind = entry.trim().toLowerCase();
    if (kind.startsWith(".")) return name.toLowerCase().endsWith(kind);
    return kind.endsWith("/*") ? type.startsWith(kind.slice(0, -1)) : type === kind;
  });
}

/** Folders come as files too, but can't be read as such. */
const isFolder = (data: DataTransfer, name: string) =>
  Array.from(data.items).some((item) => {
    const entry = item.webkitGetAsEntry();
    return entry?.isDirectory && entry.name === name;
  });

interface FileBoxProps {
  label: string;
  /** The file that is in it, or what can be put there. */
  children?: ReactNode;
  /** As for a file field: ".pdf,image/*". */
  accept?: string;
  multiple?: boolean;
  disabled?: boolean;
  onFiles: (files: File[]) => void;
  "data-testid"?: string;
}

/** Takes files by a press or a drop. What is dropped on it never reaches the page around it. */
export function FileBox({
  label,
  children,
  accept = "",
  multiple = false,
  disabled = false,
  onFiles,
  "data-testid": testId,
}: FileBoxProps) {
  const words = useId();
  const [isHeld, setIsHeld] = useState(false);
  const [refusal, setRefusal] = useState("");

  const hold = (held: boolean) => (event: DragEvent) => {
    if (!event.dataTransfer.types.includes("Files")) return;
    event.preventDefault();
    setIsHeld(held && !disabled);
  };
  const onDrop = (event: DragEvent) => {
    hold(false)(event);
    const { dataTransfer } = event;
    const dropped = Array.from(dataTransfer.files);
    if (disabled || !dropped.length) return;
    const unfit = dropped.filter((file) => isFolder(dataTransfer, file.name) || (accept && !isOffered(file, accept)));
    if (unfit.length) setRefusal(`This can't be taken here: ${unfit.map(({ name }) => name).join(", ")}`);
    else if (dropped.length > 1 && !multiple) setRefusal("Only one file can be taken here.");
    else setRefusal("");
    const fit = dropped.filter((file) => !unfit.includes(file));
    if (fit.length === 1 || (fit.length && multiple)) onFiles(fit);
  };

  return (
    <div className={fields.field}>
      <label className={fields.field} onDragOver={hold(true)} onDragLeave={hold(false)} onDrop={onDrop}>
        <SpacedLabel>{label}</SpacedLabel>
        <span className={classNames(styles.box, isHeld && styles.held)}>
          <input
            type="file"
            title=""
            aria-label={label}
            aria-describedby={words}
            accept={accept || undefined}
            multiple={multiple}
            disabled={disabled}
            className={styles.chooser}
            data-testid={testId}
            onChange={({ target }) => {
              const chosen = Array.from(target.files ?? []);
              // The same file can be chosen again.
              target.value = "";
              setRefusal("");
              if (chosen.length) onFiles(chosen);
            }}
          />
          <span id={words} className={styles.words}>
            {children ?? "Choose a file, or drop it here"}
          </span>
          <span aria-hidden="true" className={styles.choose}>
            Choose
          </span>
        </span>
      </label>
      <ErrorStrip>{refusal}</ErrorStrip>
    </div>
  );
}
