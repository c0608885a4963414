import { useEffect } from "react";
import { draftWithId } from "../../../corporate/drafts/draftSaves";
import { enterConversation } from "../../../corporate/drafts/projectActions";
import { knownDrafts, type ProjectDesk } from "../../../corporate/drafts/projectDesk";
import { isUnused } from "../../state/conciergeThreads";
import type { ConciergeThread } from "../../state/terminalRecords";
import { changeThread, currentThread, isCorporate, type TerminalStore } from "../../state/terminalStore";

/** What a conversation is about. After a reload its last exchange tells that. */
function projectOf(store: TerminalStore, desk: ProjectDesk, thread: ConciergeThread): ConciergeThread["project"] {
  if (thread.project !== undefined) return thread.project;
  if (isUnused(store, thread)) return null;
  const told = store
    .messagesOf(thread.id)
    .all()
    .findLast(({ project }) => project !== undefined)?.project;
  if (!told) return told === "" ? null : undefined;
  return knownDrafts(desk).find(({ id }) => id === told) ?? draftWithId(desk.host.form, told);
}

/** Each conversation with the Private Office has its own project: it is at hand while the conversation is on screen. */
export function useConversationProject(store: TerminalStore, desk: ProjectDesk, thread?: ConciergeThread): void {
  const { id, surface, history = "reading" } = thread ?? {};
  const isThere = surface !== undefined && isCorporate(surface) && history !== "reading";
  // biome-ignore lint/correctness/useExhaustiveDependencies: older messages may tell what the newest don't
  useEffect(() => {
    const entered = store.get().threads.find((each) => each.id === id);
    if (!entered || !isThere) return;
    enterConversation(desk, projectOf(store, desk, entered));
    let shown = desk.store.get().draft;
    changeThread(store, entered.id, { project: shown });
    const keep = () => {
      const now = currentThread(store.get());
      const { draft } = desk.store.get();
      const before = shown;
      shown = draft;
      if (!now || now.id !== id || now.project === draft) return;
      const own = now.project?.end || now.isOnlyShown ? null : now.project;
      // Beside its own, another saved one may only be looked at, until a reply goes on with it.
      if (own && draft?.id) return;
      if (own && !draft && before !== own) enterConversation(desk, own);
      else changeThread(store, now.id, { project: draft, isOnlyShown: Boolean(draft?.id) });
    };
    return desk.store.subscribe(keep);
  }, [store, desk, id, isThere, history]);
}
