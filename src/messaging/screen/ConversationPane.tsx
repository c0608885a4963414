/*
 * Shows one open conversation: its head, the tool panels, the thread, the waiting messages and the
 * composer. What changes is read from stores of the core and of the opened conversation, each with
 * its own subscription. Two counters kept here turn events into changed texts: timesSent tells the
 * thread of a message sent, and textsTaken asks the composer for the caret. Once the conversation
 * is refused and no longer told, all this gives way to the refusal and the way back. The state
 * belongs to one conversation, so the pane has to be mounted with a key for each.
 */
import { type ReactNode, useCallback, useEffect, useState, useSyncExternalStore } from "react";
import { MessageThread } from "../../chat/thread/MessageThread";
import { changeKeptText } from "../../session/keptText/useKeptText";
import { useFocusKept } from "../../ui/focus/useFocusKept";
import { LazyPart } from "../../ui/lazy/LazyPart";
import { lazyView } from "../../ui/lazy/lazyView";
import { ErrorStrip } from "../../ui/primitives/ErrorStrip";
import { SignButton, WordButton } from "../../ui/primitives/WordButton";
import { MessageBubble } from "../bubbles/MessageBubble";
import { WaitingRows } from "../bubbles/WaitingRows";
import { MessageComposer } from "../composer/MessageComposer";
import { conversationTitle, isHouseRoom } from "../conversations/conversationLabels";
import {
  type Conversation,
  HOUSE_ASSISTANT_NAME,
  HOUSE_ASSISTANT_SENDER_ID,
} from "../conversations/conversationRecords";
import { isOnline } from "../live/liveLink";
import type { OpenedConversation } from "../live/openConversation";
import { conversationDraft } from "../sending/sendMessage";
import styles from "./ConversationPane.module.css";
import type { MessagingCore } from "./messagingCore";
import type { ScreenSettings } from "./screenSettings";

/**
 * The panels and bars come in through dynamic imports, apart from this module. Each path stays a
 * literal, since a bundler splits the code by it, and the named export is picked out of the loaded
 * module.
 */
const DealBanner = lazyView(async () => (await import("../tools/DealBanner")).DealBanner);
const DetailsPanel = lazyView(async () => (await import("../tools/DetailsPanel")).DetailsPanel);
const HouseAiPanel = lazyView(async () => (await import("../tools/HouseAiPanel")).HouseAiPanel);
const IntelligencePanel = lazyView(async () => (await import("../tools/IntelligencePanel")).IntelligencePanel);
const WhatsAppConnectBar = lazyView(async () => (await import("../tools/WhatsAppConnectBar")).WhatsAppConnectBar);

/**
 * The buttons in the head are drawn from this list and Tool is derived from it. Another entry
 * therefore brings its button and its type, but its panel needs a branch of its own in the pane.
 */
const TOOLS = [
  { tool: "intelligence", sign: "bulb", label: "Conversation intelligence" },
  { tool: "ai", sign: "spark", label: "House AI — ask / summarise / draft" },
  { tool: "details", sign: "info", label: "Details — media, files, links" },
] as const;
type Tool = (typeof TOOLS)[number]["tool"];

/** Who writes at this moment, by name. */
function TypingLine({ core, opened }: { core: MessagingCore; opened: OpenedConversation }) {
  // Names are read here without a subscription; the pane subscribes to them and draws this line
  // again when they change. With one known and one unknown account it reads "Mei Tan, Someone
  // typing…".
  const typing = useSyncExternalStore(opened.typing.subscribe, opened.typing.get);
  const nameOf = (account: string) => core.names.get().get(account) || "Someone";
  return <p className={styles.typing}>{typing.length > 0 ? `${typing.map(nameOf).join(", ")} typing…` : null}</p>;
}

/** Tells whether the member has an element before their eyes: another tab or view may hide it. */
function useShown(element: React.RefObject<Element | null>, tell: (shown: boolean) => void): void {
  useEffect(() => {
    // The effect depends on the ref object and not on the element in it, so an element exchanged
    // later would not be observed anew.
    if (!element.current) return;
    // Several changes may arrive in one call, oldest first; only the last one holds now.
    const observer = new IntersectionObserver((entries) => tell(entries.at(-1)?.isIntersecting ?? false));
    observer.observe(element.current);
    return () => observer.disconnect();
  }, [element, tell]);
}

interface ConversationPaneProps {
  core: MessagingCore;
  settings: ScreenSettings;
  opened: OpenedConversation;
  onBack: () => void;
  /** Stands beside the title. */
  about?: (cid: string, conversation: Conversation | undefined) => ReactNode;
  /** Asks for the caret in the composer, with another text each time. */
  focusSignal?: string;
  /** Leads to the member's deals; without it nothing does. */
  onOpenDeals?: () => void;
}

/** The open conversation. Shown anew for each. */
export function ConversationPane({
  core,
  settings,
  opened,
  onBack,
  about,
  focusSignal = "",
  onOpenDeals,
}: ConversationPaneProps) {
  const { cid, messages } = opened;
  // React compares snapshots by identity, so recordOf has to return the same object until the
  // record changes. A fresh object for each call would make it draw without end.
  const conversation = useSyncExternalStore(core.conversations.subscribe, () => core.recordOf(cid));
  const { presence, ownId } = useSyncExternalStore(core.state.subscribe, core.state.get);
  const ids = useSyncExternalStore(messages.onList, messages.ids);
  const isTold = useSyncExternalStore(opened.isTold.subscribe, opened.isTold.get);
  const refusal = useSyncExternalStore(opened.refusal.subscribe, opened.refusal.get);
  // Who is taken out of it while they read keeps what is there, and what they were writing.
  const isOut = refusal !== "" && !isTold;
  const [timesSent, setTimesSent] = useState(0);
  /** At most one is open. */
  const [tool, setTool] = useState<Tool>();
  /** How often a text has come into the field that wasn't typed there: the member goes on with it. */
  const [textsTaken, setTextsTaken] = useState(0);
  // Counting makes the signal differ each time, even when the same thing happens twice. With no
  // focusSignal and a count of 0 the composer gets undefined; `reply 3` and a count of 2 give
  // `reply 3 2`.
  const focusField = () => setTextsTaken((times) => times + 1);
  const pane = useFocusKept<HTMLDivElement>(isOut);
  // Depends on setShown staying the same function for one opened conversation; another one would
  // end the observer and start a new one.
  useShown(pane, opened.setShown);

  const title = conversationTitle(conversation);
  const { namesAssistant } = settings;
  const names = useSyncExternalStore(core.names.subscribe, core.names.get);
  // Whoever begins a group names it: it may bear the name of somebody else, or the House's.
  const isGroup = conversation?.kind === "group";
  // Kept by useCallback because row depends on it: a new function here gives the thread a new row
  // function.
  const senderOf = useCallback(
    (account: string) => {
      // In a group every sender is named above their message. Elsewhere only the assistant is, and
      // only where the settings say so, because the title already tells who the other one is.
      const isAssistant = account === HOUSE_ASSISTANT_SENDER_ID;
      const name = isAssistant ? HOUSE_ASSISTANT_NAME : names.get(account) || "Member";
      return { name, isShown: isGroup || (isAssistant && namesAssistant) };
    },
    [namesAssistant, names, isGroup],
  );
  // A string, so that it is equal from one drawing to the next within a day and row keeps its
  // identity. A Date object would differ every time.
  const today = new Date().toDateString();
  const row = useCallback(
    (id: string) => <MessageBubble conversation={opened} id={id} ownId={ownId} today={today} senderOf={senderOf} />,
    [opened, ownId, today, senderOf],
  );

  /** Goes before what the member has written. */
  const takeReply = (answer: string) => {
    // With "Thanks" already written and "Yes." as the answer, the draft becomes "Yes.", an empty
    // line and "Thanks". The filter drops an empty part, so an empty draft gets no blank lines
    // after the answer.
    changeKeptText(conversationDraft(cid), (written) => [answer, written].filter(Boolean).join("\n\n"));
    setTool(undefined);
    focusField();
  };

  // Shared by both returns below. Where the title equals the settings' word for the way back, only
  // the arrow is drawn, so the same words don't stand twice; the aria-label names the button
  // either way.
  const back = (
    <WordButton
      quiet
      sign="arrowLeft"
      aria-label="Back to conversations"
      data-testid="thread-back"
      className={styles.back}
      onClick={onBack}
    >
      {title === settings.back ? null : <span>{settings.back}</span>}
    </WordButton>
  );
  // Has to come after every hook, as a refusal may arrive while the pane is mounted. Both returns
  // have a div at their root, so React keeps the element and the observer goes on watching it. The
  // tabIndex of -1 lets that div take the focus by script.
  if (isOut) {
    return (
      <div ref={pane} tabIndex={-1} className={styles.pane}>
        {back}
        <ErrorStrip>{refusal}</ErrorStrip>
      </div>
    );
  }
  // Pressing the button of the open tool closes it, and pressing another one replaces it. The key
  // on the panel's LazyPart mounts a new part for each tool, so no state passes from one to the
  // next.
  return (
    <div ref={pane} className={styles.pane}>
      <header className={styles.head}>
        {back}
        {settings.showsWhoInHead ? (
          <span className={styles.avatar}>
            <settings.Avatar name={title} size={28} />
          </span>
        ) : null}
        {conversation?.participants.some(({ id }) => isOnline(presence, id)) ? (
          <span role="img" aria-label="Online now" title="Online now" className={styles.online} />
        ) : null}
        <h2 className={styles.title}>{title}</h2>
        {about ? <div className={styles.about}>{about(cid, conversation)}</div> : null}
        <div className={styles.tools}>
          {TOOLS.map(({ tool: each, sign, label }) => (
            <SignButton
              key={each}
              sign={sign}
              size={15}
              label={label}
              aria-expanded={tool === each}
              onClick={() => setTool(tool === each ? undefined : each)}
            />
          ))}
        </div>
      </header>
      <LazyPart>
        <WhatsAppConnectBar isHouseRoom={isHouseRoom(conversation)} />
      </LazyPart>
      {tool ? (
        <LazyPart key={tool}>
          {tool === "intelligence" ? <IntelligencePanel cid={cid} /> : null}
          {tool === "ai" ? <HouseAiPanel cid={cid} onReply={takeReply} /> : null}
          {tool === "details" ? (
            <DetailsPanel
              cid={cid}
              conversation={conversation}
              ownId={ownId}
              onLeft={onBack}
              Avatar={settings.Avatar}
            />
          ) : null}
        </LazyPart>
      ) : null}
      <LazyPart>
        <DealBanner cid={cid} onOpenDeal={onOpenDeals} />
      </LazyPart>
      <MessageThread
        ids={ids}
        isTalk
        isOpening={!isTold}
        newestOwn={`sent ${timesSent}`}
        row={row}
        foot={<WaitingRows cid={cid} onTakenBack={focusField} />}
      />
      <TypingLine core={core} opened={opened} />
      <MessageComposer
        cid={cid}
        placeholder={settings.placeholder(conversation)}
        focusSignal={focusSignal || textsTaken ? `${focusSignal} ${textsTaken}` : undefined}
        onAskHouse={() => setTool("ai")}
        onTyping={core.tellTyping}
        onSend={(text, chips) => {
          // Counted only when the core took the message: then newestOwn goes from `sent 0` to
          // `sent 1`. After a send that wasn't taken the thread is told nothing.
          if (core.send(text, chips)) setTimesSent((times) => times + 1);
        }}
      />
    </div>
  );
}
