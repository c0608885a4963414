import { type KeyboardEvent, useEffect, useState } from "react";
import { useAction } from "../../session/actions/useAction";
import { isComposing } from "../../ui/fields/inputMethod";

/** Writes one member of a record. It may take its time; when it fails, so has the save. */
export type SaveField = (fieldKey: string, value: unknown) => unknown;

const SAVED_MS = 2200;

interface FieldEditOptions {
  fieldKey: string;
  canEdit: boolean;
  onSave?: SaveField;
  /** The stored value as the editor begins with it. */
  written: string;
  /** The value that a typed text stands for. What it throws says why there is none. */
  read: (draft: string) => unknown;
  /** For a failure without words of its own. */
  otherwise: string;
}

/** A field that is edited in its place: closed, then open with a draft until that is saved or given up. */
export function useFieldEdit({ fieldKey, canEdit, onSave, written, read, otherwise }: FieldEditOptions) {
  /** Null while the field is closed, so that it shows whatever its value becomes. */
  const [draft, setDraft] = useState<string | null>(null);
  const [saved, setSaved] = useState(false);
  const { run, busy: saving, told, clear } = useAction();

  useEffect(() => {
    if (!saved) return;
    const timer = setTimeout(() => setSaved(false), SAVED_MS);
    return () => clearTimeout(timer);
  }, [saved]);

  const show = (next: string | null) => {
    setDraft(next);
    clear();
    setSaved(false);
  };
  const cancel = () => {
    if (!saving) show(null);
  };
  const commit = () =>
    run(async () => {
      if (!canEdit || draft === null) return;
      await onSave?.(fieldKey, read(draft));
      show(null);
      setSaved(onSave !== undefined);
    }, otherwise);
  return {
    canEdit,
    isOpen: draft !== null,
    draft: draft ?? written,
    setDraft,
    error: told.error,
    saving,
    saved,
    open: () => {
      if (canEdit) show(written);
    },
    cancel,
    commit,
    /** For a control of one line: Enter saves, Escape gives up. */
    onKeyDown: (event: KeyboardEvent) => {
      if (isComposing(event) || (event.key !== "Enter" && event.key !== "Escape")) return;
      event.preventDefault();
      if (event.key === "Enter") commit();
      else cancel();
    },
  };
}

export type FieldEdit = ReturnType<typeof useFieldEdit>;
