/*
 * Builds the desk that the history, the conversation and the panel share through context, and runs
 * the effects that follow the current thread. The terminal's store holds the thread, the surface,
 * the notice and the running reply; this component keeps only a count of requests for focus.
 * Whatever is sent passes through the desk's send, which adds the capabilities and the blueprint
 * in force. Choosing another thread changes the store, and the effects then open it.
 */
import { useCallback, useEffect, useMemo, useState } from "react";
import { resetBlueprint } from "../../corporate/drafts/projectActions";
import { ProjectAtHandContext } from "../../corporate/drafts/projectAtHand";
import { useProjectDesk } from "../../corporate/drafts/useProjectDesk";
import { useNarrowWindow } from "../../ui/window/useNarrowWindow";
import { beginDraft } from "../../workspace/composer/messageDraft";
import { ThreadActionsContext } from "../../workspace/conversation/threadActions";
import { isUnused, newConciergeThread } from "../state/conciergeThreads";
import {
  changeConcierge,
  currentThread,
  isCorporate,
  modeInForce,
  selectThread,
  surfaceOf,
} from "../state/terminalStore";
import { useTerminal, useTerminalStore } from "../state/useTerminal";
import { conciergeProject } from "./blueprint/conciergeProject";
import { useConversationProject } from "./blueprint/useConversationProject";
import styles from "./ClientConcierge.module.css";
import { CONCIERGE_DRAFT } from "./composer/conciergeDraft";
import { type ConciergeDesk, ConciergeDeskContext } from "./conciergeDesk";
import { ConciergeHistory } from "./layout/ConciergeHistory";
import { Conversation } from "./layout/Conversation";
import { ConciergePanel } from "./panels/ConciergePanel";
import { useThreadActions } from "./rows/useThreadActions";
import { useClientHoldings } from "./state/clientHoldings";
import { noteShownThread, readOpenItems, reopenItem, threadItem } from "./state/openItems";
import { setPanelOpen } from "./state/openPanelRequests";
import { isOpening, openThread } from "./state/threadHistory";
import { useConciergeEvents } from "./state/useConciergeEvents";
import { NOT_FILED } from "./turn/exchange";
import { useMissedReplies } from "./turn/missedReplies";
import { sendConciergeTurn } from "./turn/sendConciergeTurn";
import { useConciergeCapabilities } from "./useConciergeCapabilities";

/** The member's conversation with the House, with everything around it. */
export function ClientConcierge() {
  const store = useTerminalStore();
  const thread = useTerminal(currentThread);
  const surface = useTerminal(surfaceOf);
  const workflows = useConciergeCapabilities(store, thread, useTerminal(modeInForce));
  const blueprint = useProjectDesk(isCorporate(surface), conciergeProject(store));
  useConversationProject(store, blueprint, thread);
  const narrow = useNarrowWindow();
  // A count and not a flag, so that each request hands Conversation a new value, even when the one
  // before it was the same request.
  const [presses, setPresses] = useState(0);
  const focusComposer = useCallback(() => setPresses((pressed) => pressed + 1), []);
  // The same object is kept until a dependency changes, because a new context value renders all
  // its readers again.
  const desk = useMemo<ConciergeDesk>(() => {
    const send: ConciergeDesk["send"] = (input, contents, openPanel) =>
      sendConciergeTurn(store, { capabilities: workflows.capabilities, blueprint }, { input, contents, openPanel });
    return {
      workflows,
      blueprint,
      send,
      // The composer gets the focus only if the turn was accepted. A refused press leaves it where
      // it was, and the caller learns of it from the false.
      sendPressed: (input) => {
        const isSent = send(input);
        if (isSent) focusComposer();
        return isSent;
      },
      focusComposer,
      beginMessage: (words) => {
        beginDraft(CONCIERGE_DRAFT, words);
        // It covers the composer there.
        if (narrow) setPanelOpen(store, false);
        focusComposer();
      },
      startConversation: ({ keepsProject = false } = {}) => {
        // Read from the store at the moment of the press, not from the last render, so that a
        // second press made before the next render isn't judged by an outdated thread.
        const shown = currentThread(store.get());
        const isThere = shown && isUnused(store, shown);
        // A second press finds the first one's conversation.
        const id = isThere ? shown.id : newConciergeThread(store, store.get().seat?.clientId ?? "");
        reopenItem(store, threadItem(id));
        selectThread(store, id);
        // The project at hand is reset with the new conversation unless the caller asks to keep
        // it.
        if (!keepsProject) resetBlueprint(blueprint);
        focusComposer();
      },
    };
  }, [store, workflows, blueprint, narrow, focusComposer]);

  useConciergeEvents(store, desk);
  // Nothing on screen needs them: the conversation comes first.
  useClientHoldings(useTerminal((record) => (isOpening(record) ? null : (record.seat?.clientId ?? ""))));
  useMissedReplies(() => {
    // Clears this one notice only; another message that has taken its place stays.
    if (store.get().concierge.notice === NOT_FILED) changeConcierge(store, { notice: "" });
  });
  useEffect(() => {
    // readOpenItems takes only the store. Naming the surface here makes it a dependency in use, so
    // the items are read again when it changes.
    void surface;
    readOpenItems(store);
  }, [store, surface]);
  const threadId = thread?.id;
  const convId = thread?.convId;
  // Depends on the two ids and not on the thread object, so a change to another of its fields
  // doesn't open it again. A thread that gets a different convId is opened anew, although its own
  // id stays the same.
  useEffect(() => {
    if (!threadId) return;
    void convId;
    selectThread(store, threadId);
    noteShownThread(store, threadId);
    void openThread(store, threadId);
  }, [store, threadId, convId]);
  // A page that closes over the conversation, such as new terms, ends its reply, too.
  useEffect(() => () => store.get().concierge.running?.reply.abort(), [store]);

  const actions = useThreadActions(store, desk);
  return (
    <ConciergeDeskContext value={desk}>
      <ThreadActionsContext value={actions}>
        <ProjectAtHandContext value={blueprint}>
          <div className={styles.desk} data-takes-drops>
            <ConciergeHistory />
            <Conversation presses={presses} />
            <ConciergePanel />
          </div>
        </ProjectAtHandContext>
      </ThreadActionsContext>
    </ConciergeDeskContext>
  );
}
