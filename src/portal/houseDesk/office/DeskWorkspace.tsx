import { useState } from "react";
import { LazyPart } from "../../../ui/LazyPart";
import { Tabs } from "../../../ui/Tabs";
import type { DeskBook } from "../deskBook";
import { useBook } from "../useBook";
import { Copilot } from "./Copilot";
import { DeskInbox, DeskOutbox } from "./DeskMail";
import { DeskNotes } from "./DeskNotes";
import { DeskTasks } from "./DeskTasks";
import { useDraftRun } from "./useDraftRun";

type Tab = "inbox" | "outbox" | "notes" | "tasks" | "copilot";

/** The desk's correspondence, memory and tasks, with a copilot that knows the book. */
export function DeskWorkspace({ book }: { book: DeskBook }) {
  const [tab, setTab] = useState<Tab>("inbox");
  const unread = useBook(book, ({ mail }) => mail.inbox.filter(({ read }) => !read).length);
  const open = useBook(book, ({ tasks }) => tasks.filter(({ done }) => !done).length);
  // One draft at a time, for a letter or for a note.
  const draft = useDraftRun();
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
