/*
 * Draws a labelled text field and its button as one form, so that a click and Enter take the same
 * path to onSearch. The text belongs to the caller.
 */
import type { FormEvent } from "react";
import { TextField } from "../../../ui/fields/Field";
import { PortalButton } from "../../../ui/primitives/PortalButton";
import styles from "./modes.module.css";

interface SearchBoxProps {
  label: string;
  value: string;
  /** What the button says. */
  action: string;
  /**
   * Disables the submit button, which in a form also keeps Enter from submitting.
   */
  busy?: boolean;
  onChange: (text: string) => void;
  onSearch: () => void;
}

/** One line to search with, by its button or Enter. */
export function SearchBox({ label, value, action, busy = false, onChange, onSearch }: SearchBoxProps) {
  const submit = (event: FormEvent) => {
    // Without this the browser would submit the form itself and load the page anew.
    event.preventDefault();
    onSearch();
  };
  return (
    <form className={styles.search} onSubmit={submit}>
      <TextField
        label={label}
        labelHidden
        placeholder={label}
        enterKeyHint="search"
        value={value}
        onChange={({ target }) => onChange(target.value)}
      />
      <PortalButton small type="submit" disabled={busy} aria-label={busy ? `${action}, one moment` : undefined}>
        {busy ? "…" : action}
      </PortalButton>
    </form>
  );
}
