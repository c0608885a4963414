import type { ComponentProps, ReactNode } from "react";
import { TextField } from "../fields/Field";
import { moveFocusByArrows } from "../focus/focusKeys";
import styles from "./SearchList.module.css";

interface SearchListProps
  extends Pick<ComponentProps<typeof TextField>, "placeholder" | "enterKeyHint" | "data-testid"> {
  search: string;
  onSearch: (search: string) => void;
  /** Lists of buttons, and whatever belongs to them. */
  children: ReactNode;
}

/** A field to search with, above what it finds. The arrow keys lead from one to the other. */
export function SearchList({ search, onSearch, children, ...field }: SearchListProps) {
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: hears the keys of its field and buttons
    <div
      className={styles.search}
      onKeyDown={(event) => moveFocusByArrows(event, event.currentTarget.querySelectorAll("input, li button"))}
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
