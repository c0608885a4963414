/*
 * Puts the desk's inbox, outbox, notes, tasks and copilot behind tabs and draws the selected one.
 * It holds the selected tab and the draft run that inbox and notes share, while the panels read
 * what they show from the book. The copilot isn't given this run, as it has one of its own.
 */
import { useState } from "react";
import { LazyPart } from "../../../ui/lazy/LazyPart";
import { Tabs } from "../../../ui/panels/Tabs";
import type { DeskBook } from "../deskBook";
import { useBook } from "../useBook";
import { useDraftRun } from "../useDraftRun";
import { Copilot } from "./Copilot";
import { DeskInbox, DeskOutbox } from "./DeskMail";
import { DeskNotes } from "./DeskNotes";
import { DeskTasks } from "./DeskTasks";

const TABS = ["inbox", "outbox", "notes", "tasks", "copilot"] as const;
/**
 * Taken from `TABS`, so a name added there also needs its entry in the tab list and its panel
 * below.
 */
type Tab = (typeof TABS)[number];

/** The desk's correspondence, memory and tasks, with a copilot that knows the book. `asked` names the tab to begin with. */
export function DeskWorkspace({ book, asked }: { book: DeskBook; asked: string | null }) {
  // `asked` is matched against the known names, and null or an unknown name opens the inbox. It is
  // read at the first render only, so a later change doesn't move the tab.
  const [tab, setTab] = useState<Tab>(TABS.find((each) => each === asked) ?? "inbox");
  const unread = useBook(book, ({ mail }) => mail.inbox.filter(({ read }) => !read).length);
  const open = useBook(book, ({ tasks }) => tasks.filter(({ done }) => !done).length);
  // One draft at a time, for a letter or for a note.
  const draft = useDraftRun(book, "letter or note");
  // A count of 3 gives "INBOX 3"; a count of 0 leaves the label bare.
  const withCount = (label: string, count: number) => (count > 0 ? `${label} ${count}` : label);
  return (
    <Tabs
      label="Workspace"
      selected={tab}
      onSelect={setTab}
      tabs={[
        { id: "inbox", label: withCount("INBOX", unread) },
        { id: "outbox", label: "OUTBOX" },
        { id: "notes", label: "NOTES" },
        { id: "tasks", label: withCount("TASKS", open) },
        { id: "copilot", label: "COPILOT" },
      ]}
    >
      <LazyPart key={tab}>
        {tab === "inbox" ? <DeskInbox book={book} draft={draft} /> : null}
        {tab === "outbox" ? <DeskOutbox book={book} /> : null}
        {tab === "notes" ? <DeskNotes book={book} draft={draft} /> : null}
        {tab === "tasks" ? <DeskTasks book={book} /> : null}
        {tab === "copilot" ? <Copilot book={book} /> : null}
      </LazyPart>
    </Tabs>
  );
}
