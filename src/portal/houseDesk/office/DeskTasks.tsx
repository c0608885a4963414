/*
 * Shows the desk's tasks with a field to add one and a box to tick each off. Both go through the
 * office actions into the book, and the list is drawn again from there. The only state held here
 * is the text being typed.
 */
import { useState } from "react";
import { CheckField, TextField } from "../../../ui/fields/Field";
import { Part } from "../../../ui/panels/Part";
import { StatusChip } from "../../../ui/primitives/StatusChip";
import type { DeskBook } from "../deskBook";
import { useBook } from "../useBook";
import styles from "./office.module.css";
import { addTask, toggleTask } from "./officeActions";

/** What the desk has to do, open tasks first. */
export function DeskTasks({ book }: { book: DeskBook }) {
  const tasks = useBook(book, (record) => record.tasks);
  const [text, setText] = useState("");
  // `false` counts as 0 and `true` as 1. The sort is stable, so tasks keep the book's order within
  // each group: done A, open B, open C becomes B, C, A.
  const openFirst = tasks.toSorted((one, other) => Number(one.done) - Number(other.done));
  return (
    <Part title="Task rail">
      <form
        onSubmit={(event) => {
          // Without this, Enter would submit the form to the browser and reload the page.
          event.preventDefault();
          if (text.trim()) addTask(book, text.trim());
          // Also clears a text of spaces alone, which adds no task.
          setText("");
        }}
      >
        <TextField
          label="New task"
          labelHidden
          value={text}
          placeholder="New task — Enter to add"
          onChange={({ target }) => setText(target.value)}
        />
      </form>
      <ul className={styles.tasks}>
        {openFirst.map(({ id, text: words, done, pri }) => (
          <li key={id} data-done={done || undefined}>
            <CheckField label={words} checked={done} onChange={() => toggleTask(book, id)} />
            <StatusChip plain tone={pri === "high" ? "amber" : "dim"}>
              {pri.toUpperCase()}
            </StatusChip>
          </li>
        ))}
      </ul>
    </Part>
  );
}
