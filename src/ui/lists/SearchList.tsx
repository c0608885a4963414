import type { ComponentProps, ReactNode } from "react";
import { TextField } from "../fields/Field";
import { isComposing } from "../fields/inputMethod";
import { moveFocusByArrows } from "../focus/focusKeys";
import styles from "./SearchList.module.css";

interface SearchListProps
  extends Pick<ComponentProps<typeof TextField>, "placeholder" | "enterKeyHint" | "data-testid"> {
  search: string;
  onSearch: (search: string) => void;
  /** Enter takes the first that was found, for lists that follow each letter at once. */
  takesFirst?: boolean;
  /** Lists of buttons, and whatever belongs to them. */
  children: ReactNode;
}

/** A field to search with, above what it finds. The arrow keys lead from one to the other. */
export function SearchList({ search, onSearch, takesFirst, children, ...field }: SearchListProps) {
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: hears the keys of its field and buttons
    <div
      className={styles.search}
      onKeyDown={(event) => {
        const controls = event.currentTarget.querySelectorAll<HTMLElement>("input, li button");
        moveFocusByArrows(event, controls);
        const [input, first] = controls;
        if (event.key !== "Enter" || event.target !== input || isComposing(event)) return;
        if (!takesFirst || !search.trim()) return;
        // The key would also write into the field that has the focus next.
        event.preventDefault();
        first?.click();
      }}
    >
      <TextField
        {...field}
        label="Search"
        labelHidden
        focusOnOpen
        autoComplete="off"
        value={search}
        // What was searched for last is still there, and goes with the first letter.
        onFocus={({ target }) => target.select()}
        onChange={({ target }) => onSearch(target.value)}
      />
      {children}
    </div>
  );
}
