/*
 * Shows one conversation with its history rail, composer and side panel, and runs the member's
 * turns in it, one at a time. Whether typed, pressed or sent from the panel, a message becomes a
 * TurnInput and goes through send, which starts runTurn and tidies up when it settles. The turn
 * under way is held twice: in state for what is drawn, and in a ref for decisions that can't wait
 * for a render. Leaving the conversation ends its reply, and a late result then no longer touches
 * the state of the next one.
 */
import { useCallback, useEffect, useRef, useState } from "react";
import { HistoryRail } from "../../chat/historyRail/HistoryRail";
import type { OpenPanelItem } from "../../chat/prompts/panelNote";
import { answerToText } from "../../chat/questions/questionAnswers";
import type { AiSurface } from "../../chat/stream/aiStreamTypes";
import { firstId } from "../../session/replyFields";
import { API_BASE_URL } from "../../shell/apiAddresses";
import { checkIsDesktop } from "../../shell/deviceTests";
import { useHouseEvent } from "../../shell/useHouseEvent";
import { ErrorStrip } from "../../ui/ErrorStrip";
import { LazyPart } from "../../ui/LazyPart";
import { lazyView } from "../../ui/lazyView";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { SpacedLabel } from "../../ui/primitives/SpacedLabel";
import { useNarrowWindow } from "../../ui/useNarrowWindow";
import { isListingsPanelKey } from "../../workspace/panels/listingPanelKeys";
import styles from "./ConciergeView.module.css";
import { ActiveContextBar } from "./composer/ActiveContextBar";
import { Composer } from "./composer/Composer";
import { returnToDraft } from "./composer/conciergeDraft";
import { usePropertyPrompts } from "./composer/usePropertyPrompts";
import { ConciergePanel } from "./panel/ConciergePanel";
import { useConciergePanel } from "./panel/useConciergePanel";
import { type MessageActions, ThreadActions } from "./rows/threadActions";
import { ThreadView } from "./thread/ThreadView";
import { keepWhileUnderWay, useConversation } from "./thread/useConversation";
import { useMissedReplies } from "./turn/missedReplies";
import { NOT_FILED, runTurn, type TurnContents } from "./turn/runTurn";
import { type TurnInput, toTurnInput } from "./turn/turnInput";
import { activeListingOf, useActiveListing } from "./useActiveListing";
import { useConciergeCapabilities } from "./useConciergeCapabilities";
import { useFirmPrivacy } from "./useFirmPrivacy";
import { useLinkedListing } from "./useLinkedListing";

/**
 * The import is dynamic, so the dialog's code can stay out of the view's own bundle until somebody
 * wants to save.
 */
const ConversationFiles = lazyView(async () => (await import("./ConversationFiles")).ConversationFiles);

const SURFACE: AiSurface = "client-concierge";
const STILL_OPENING = "Opening this conversation with the House — one moment.";
/**
 * What a pressed suggestion or answer brings along: no files and no references, in the shape that
 * a composed message has.
 */
const NOTHING: TurnContents = { attachments: [], references: null };

/**
 * Two controllers for each turn, because its halves can end separately: leaving the conversation
 * aborts the reply alone, while stopping aborts the filing as well.
 */
interface RunningTurn {
  reply: AbortController;
  filing: AbortController;
}

interface ConciergeViewProps {
  clientName: string;
  historyOpen: boolean;
  onHistoryChange: (open: boolean) => void;
}

/** The member's conversation with the House. */
export function ConciergeView({ clientName, historyOpen, onHistoryChange }: ConciergeViewProps) {
  const { conversation, opening, notice, setNotice, pick, startNew } = useConversation(SURFACE);
  const [running, setRunning] = useState<RunningTurn | null>(null);
  // Goes up when a turn settles, even if its conversation is no longer on screen, since the
  // history rail lists other conversations, too.
  const [exchanges, setExchanges] = useState(0);
  // Part of the composer's focusSignal, beside the convId: going from 0 to 1 changes that text
  // although the conversation is the same.
  const [presses, setPresses] = useState(0);
  const [filesOpen, setFilesOpen] = useState(false);
  const closeFiles = () => setFilesOpen(false);
  // The same turn as `running`, but readable at once. State changes only with the next render, so
  // two sends before it would both find nothing running.
  const turn = useRef<RunningTurn | null>(null);
  const narrow = useNarrowWindow();
  const allowPrivate = useFirmPrivacy(historyOpen);
  const panel = useConciergePanel(useCallback(() => onHistoryChange(false), [onHistoryChange]));
  const workflows = useConciergeCapabilities(conversation, panel);
  const active = useActiveListing();
  // Taken out of the panel so that openListing depends on this function alone, and not on a panel
  // object that may change for other reasons.
  const { show } = panel;
  const openListing = useCallback(
    (ref: string) => show({ type: "custom", key: "zqlistings", title: "Zorv Qent Listings", entity_id: ref }),
    [show],
  );
  useHouseEvent("zorv:open-house-property", (property) => openListing(firstId(property, "ref", "id")));
  useLinkedListing(openListing);
  const beginMessage = usePropertyPrompts(() => {
    // It covers the composer there.
    if (narrow) panel.close();
    setPresses((begun) => begun + 1);
  });

  // A conversation that leaves the screen takes its running reply with it, but not the filing; what was revealed is kept.
  // biome-ignore lint/correctness/useExhaustiveDependencies: another conversation ends the turn of the last
  useEffect(
    () => () => {
      // Emptying the ref does two things: the next conversation can send at once, and the aborted
      // turn, when it settles, no longer finds itself there and leaves the new state alone.
      turn.current?.reply.abort();
      turn.current = null;
      setRunning(null);
    },
    [conversation],
  );

  // Compares with the current notice, so that only the one about a reply that wasn't filed goes
  // away and any other message stays.
  useMissedReplies(() => setNotice((told) => (told === NOT_FILED ? "" : told)));

  // Returns whether the turn was started. It is refused while another runs, while the conversation
  // is opening and when there is none; callers rely on the false to keep or explain what wasn't
  // sent.
  const send = (input: TurnInput, contents: TurnContents, openPanel: OpenPanelItem | null = panel.context): boolean => {
    if (turn.current || opening || !conversation) return false;
    const started = { reply: new AbortController(), filing: new AbortController() };
    // Held from before the turn starts until it settles, even if the member has moved to another
    // conversation by then.
    const release = keepWhileUnderWay(conversation);
    turn.current = started;
    setRunning(started);
    setNotice("");
    // Fixed at the start, so a turn that outlasts a change of conversation still works with the id
    // and messages it began with.
    const { convId, messages } = conversation;
    void runTurn(
      {
        apiBase: API_BASE_URL,
        surface: SURFACE,
        convId,
        clientName,
        messages,
        input,
        contents,
        openPanel,
        isPanelOpen: panel.isOpen,
        activeListing: activeListingOf(active.listing),
        capabilities: workflows.capabilities,
      },
      { reply: started.reply.signal, filing: started.filing.signal },
    ).then(({ notice: told, unsent }) => {
      // These steps are for each turn that settles, the ones below the check only for the turn
      // still on screen. If the member changes conversation halfway, unsent words return to the
      // draft and the count goes up, but the notice isn't shown over the other conversation.
      release();
      if (unsent) returnToDraft(unsent);
      setExchanges((ended) => ended + 1);
      if (turn.current !== started) return;
      turn.current = null;
      setRunning(null);
      if (told) setNotice(told);
    });
    return true;
  };

  /** Sends what the member pressed in the thread; what they pressed goes away, and writing goes on in the composer. */
  const sendPressed = (input: TurnInput) => {
    const isSent = send(input, NOTHING);
    if (isSent) setPresses((sent) => sent + 1);
    return isSent;
  };
  const stop = () => {
    // The filing goes first: abort listeners run at once, so whatever reacts to the end of the
    // reply already finds the filing aborted.
    running?.filing.abort();
    running?.reply.abort();
  };
  const actions: MessageActions = {
    convId: conversation?.convId ?? "",
    busy: running !== null,
    onFollowUp: (question) => {
      // A refused press gets an explanation only while the conversation is opening; during a
      // running reply it passes without a notice.
      if (!sendPressed(toTurnInput(question, "followup")) && opening) setNotice(STILL_OPENING);
    },
    openPanel: workflows.capabilities.openPanel,
    onConfirmCard: workflows.capabilities.upsertInlineCard,
    // Dismissing a card sends nothing, but it takes away what was pressed, so the focus goes to
    // the composer just as after a sent press.
    onDismissCard: (seq) => {
      workflows.capabilities.dismissInlineCard(seq);
      setPresses((pressed) => pressed + 1);
    },
    // Throws instead of returning false, so the promise is rejected and the caller knows the
    // answers weren't sent. The opening is tested first, because sendPressed would refuse then,
    // too, and the member would be told to wait for a reply that isn't running.
    onAnswer: async ({ request, rid }, answers) => {
      if (opening) throw new Error("Opening your conversation with the House. Try again in a moment.");
      if (!sendPressed(toTurnInput(answerToText(request, answers, rid)))) {
        throw new Error("Wait for the current reply to finish, then continue.");
      }
    },
  };

  return (
    <div className={styles.desk}>
      <HistoryRail
        surface={SURFACE}
        activeId={conversation?.convId}
        exchanges={exchanges}
        asDrawer={narrow}
        isOpen={historyOpen}
        allowPrivate={allowPrivate}
        onOpen={() => onHistoryChange(true)}
        onClose={() => onHistoryChange(false)}
        onPickThread={({ id }) => void pick(id)}
        onNewChat={() => {
          // The rail is a drawer in a narrow window, and the new conversation should not start
          // behind it.
          if (narrow) onHistoryChange(false);
          return startNew();
        }}
      />
      <main className={styles.talk} aria-label="Concierge" aria-busy={opening}>
        <header className={styles.head}>
          <SpacedLabel>
            The Concierge <span>· speak plainly, show anything — the House will structure it</span>
          </SpacedLabel>
          <PortalButton small aria-pressed={panel.open} onClick={panel.toggle}>
            Panel
          </PortalButton>
          <PortalButton small disabled={!conversation} onClick={() => setFilesOpen(true)}>
            Save
          </PortalButton>
        </header>
        {conversation ? (
          <ThreadActions value={actions}>
            <ThreadView key={conversation.convId} messages={conversation.messages} />
          </ThreadActions>
        ) : (
          <div className={styles.opening} role="status">
            {notice ? null : "Opening your conversation with the House — one moment."}
          </div>
        )}
        <div className={styles.foot}>
          <ErrorStrip>{notice}</ErrorStrip>
          {active.listing?.ref && !narrow ? (
            <ActiveContextBar
              listing={active.listing}
              isShown={isListingsPanelKey(panel.context?.key)}
              onSend={(text) => sendPressed(toTurnInput(text))}
              onWrite={beginMessage}
              onLetGo={active.letGo}
            />
          ) : null}
          <Composer
            busy={running !== null}
            // On phones the keyboard would cover what is there to read.
            focusSignal={conversation && checkIsDesktop() ? `${conversation.convId} ${presses}` : ""}
            opening={opening}
            commands={workflows.commands}
            onStop={stop}
            onSend={(text, contents) => send(toTurnInput(text), contents)}
          />
        </div>
      </main>
      <ConciergePanel
        panel={panel}
        workflows={workflows}
        conversation={conversation}
        clientName={clientName}
        surface={SURFACE}
        actions={actions}
        onStop={stop}
        opening={opening}
        onSend={(text, contents, about) => send(toTurnInput(text), contents, about)}
      />
      {filesOpen && conversation ? (
        <LazyPart dialog={{ label: "Save or export conversation", onClose: closeFiles }}>
          <ConversationFiles
            messages={conversation.messages}
            clientName={clientName}
            surface={SURFACE}
            onClose={closeFiles}
          />
        </LazyPart>
      ) : null}
    </div>
  );
}
