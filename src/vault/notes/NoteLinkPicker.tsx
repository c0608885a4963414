/*
 * Looks up records as the member types and hands the id of the chosen one to its parent. Typed
 * words wait until they settle, become a query, and the answer is drawn as rows under the field. A
 * chosen row calls onPick, writes its label into the field and closes the rows. Rows show only
 * between typing and closing, so isSearching decides whether anything is asked at all.
 */
import { type KeyboardEvent, useRef, useState } from "react";
import { useLoaded } from "../../session/loading/useLoaded";
import { TextField } from "../../ui/fields/Field";
import { moveFocusByArrows } from "../../ui/focus/focusKeys";
import { FoundRows } from "../../ui/lists/FoundRows";
import { useSettled } from "../../ui/timing/useSettled";
import styles from "./NoteLinkPicker.module.css";
import { type NoteLinkKind, searchNoteLinks } from "./noteRequests";

const LEAST_LETTERS = 2;
const SEARCH_WAIT_MS = 300;

interface NoteLinkPickerProps {
  kind: NoteLinkKind;
  /** The linked record's id. */
  value: string;
  /** Called with the id of the chosen record, and with "" when the field is emptied. */
  onPick: (id: string) => void;
  placeholder: string;
}

/** Finds the client, asset or project that a note is about. */
export function NoteLinkPicker({ kind, value, onPick, placeholder }: NoteLinkPickerProps) {
  // Null until the first edit or choice, so that the field shows the given id until then. An
  // emptied field holds "", which ?? lets through, so the old id doesn't come back.
  const [text, setText] = useState<string | null>(null);
  const [isSearching, setIsSearching] = useState(false);
  const picker = useRef<HTMLDivElement>(null);
  const typed = isSearching ? (text ?? "").trim() : "";
  const query = useSettled(typed, SEARCH_WAIT_MS);
  // Both the present and the settled words must be long enough. With "la" settled and the field
  // cut to "l", the rows go at once instead of after the wait.
  const isAsked = Math.min(typed.length, query.length) >= LEAST_LETTERS;
  const found = useLoaded(isAsked ? query : null, (signal) => searchNoteLinks(kind, query, signal), {
    keepsLast: true,
  });
  const hits = (isAsked && !found.error && found.answer) || [];

  const close = () => {
    // The focus moves before the rows go, as a focused row would take it along when it is removed.
    picker.current?.querySelector("input")?.focus();
    setIsSearching(false);
  };
  const onKeyDown = (event: KeyboardEvent<HTMLElement>) => {
    if (hits.length === 0) return;
    if (event.key === "Escape") {
      event.preventDefault();
      close();
    } else moveFocusByArrows(event, event.currentTarget.querySelectorAll("button"));
  };

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: takes the keys of its field and rows
    <div
      ref={picker}
      className={styles.picker}
      onKeyDown={onKeyDown}
      onBlur={({ currentTarget, relatedTarget }) => {
        // Also closes when the focus goes nowhere, as contains(null) is false.
        if (!currentTarget.contains(relatedTarget)) setIsSearching(false);
      }}
    >
      <TextField
        label={`Linked ${kind}`}
        placeholder={placeholder}
        autoComplete="off"
        value={text ?? value}
        onChange={({ target }) => {
          setText(target.value);
          setIsSearching(true);
          if (!target.value) onPick("");
        }}
      />
      {hits.length > 0 ? (
        // biome-ignore lint/a11y/noStaticElementInteractions: a press on a row leaves the focus in the field
        <div className={styles.hits} onMouseDown={(event) => event.preventDefault()}>
          <FoundRows
            rows={hits.map(({ id, label }) => ({
              id,
              text: label,
              about: id,
              onChoose: () => {
                onPick(id);
                setText(`${label} (${id})`);
                close();
              },
            }))}
          />
        </div>
      ) : null}
    </div>
  );
}
