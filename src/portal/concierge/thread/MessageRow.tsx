import { createContext, lazy, memo, use, useEffect, useSyncExternalStore } from "react";
import { FilingCard } from "../../../chat/answerCards/FilingCard";
import { ChatMarkdown } from "../../../chat/markdown/ChatMarkdown";
import { LinkifiedText } from "../../../chat/markdown/LinkifiedText";
import { PlaceCards } from "../../../chat/places/PlaceCards";
import type { PlaceResult } from "../../../chat/places/searchPlaces";
import { QuestionCard } from "../../../chat/questions/QuestionCard";
import { questionCardState } from "../../../chat/questions/questionHistory";
import type { QuestionAnswer, QuestionCardAsk } from "../../../chat/questions/questionRequest";
import { loadWebResultsForRunIds } from "../../../chat/webResults/webResultRuns";
import { ThinkingIndicator } from "../../../chat/widgets/ThinkingIndicator";
import { getStoredToken } from "../../../session/sessionStore";
import { API_BASE_URL } from "../../../shell/apiAddresses";
import { classNames } from "../../../ui/classNames";
import { LazyPart } from "../../../ui/LazyPart";
import { ModuleErrorBoundary } from "../../../ui/ModuleErrorBoundary";
import { PORTAL_THEME } from "../../../ui/palette";
import { DiamondGlyph } from "../../../ui/primitives/DiamondGlyph";
import { PortalButton } from "../../../ui/primitives/PortalButton";
import { SpacedLabel } from "../../../ui/primitives/SpacedLabel";
import { docApi } from "../../../vault/sharedDocApi";
import { isMember } from "../turn/modelTurns";
import styles from "./MessageRow.module.css";
import type { ThreadMessage, ThreadMessages } from "./threadMessages";

const ChartCard = lazy(async () => ({ default: (await import("../../../chat/chartCard/ChartCard")).ChartCard }));
const WebResultBlocks = lazy(async () => ({
  default: (await import("../../../chat/answerCards/WebResultBlocks")).WebResultBlocks,
}));

export interface MessageActions {
  /** A reply is on its way; question cards wait. */
  busy: boolean;
  onAnswer: (ask: QuestionCardAsk, answers: QuestionAnswer[]) => Promise<void>;
  onFollowUp: (question: string) => void;
}

/** Reaches only the parts that act, so that a turn's start and end don't redraw the whole thread. */
export const ThreadActions = createContext<MessageActions>({
  busy: true,
  onAnswer: async () => {},
  onFollowUp: () => {},
});

interface PartProps {
  messages: ThreadMessages;
  message: ThreadMessage;
}

/** Whether a card still waits for its answer depends on what came after it. */
function QuestionPart({ messages, message }: PartProps) {
  const { busy, onAnswer } = use(ThreadActions);
  useSyncExternalStore(messages.onList, messages.ids);
  const { ask } = message;
  if (!ask) return null;
  const thread = messages.all();
  const { status, answers } = questionCardState(thread, thread.indexOf(message), isMember);
  return (
    <QuestionCard
      request={ask.request}
      status={status}
      answers={answers}
      disabled={busy}
      onAnswer={(given) => onAnswer(ask, given)}
    />
  );
}

function FollowUps({ messages, message }: PartProps) {
  const { busy, onFollowUp } = use(ThreadActions);
  const ids = useSyncExternalStore(messages.onList, messages.ids);
  if (busy || ids.at(-1) !== message.localId) return null;
  return (
    <div className={styles.followUps}>
      {message.followups?.map((question) => (
        <PortalButton key={question} small dir="auto" className={styles.followUp} onClick={() => onFollowUp(question)}>
          {question}
        </PortalButton>
      ))}
    </div>
  );
}

/** Web results, fetched again for a reply from an earlier day. */
function WebPart({ messages, message }: PartProps) {
  const { onFollowUp } = use(ThreadActions);
  const { localId, webResults, webRunIds } = message;
  useEffect(() => {
    if (webResults || !webRunIds?.length) return;
    void loadWebResultsForRunIds(API_BASE_URL, getStoredToken(), webRunIds).then((found) =>
      messages.patch(localId, { webResults: found }),
    );
  }, [messages, localId, webResults, webRunIds]);
  return webResults?.length ? <WebResultBlocks results={webResults} api={docApi} onFollowUp={onFollowUp} /> : null;
}

function MemberMessage({ message: { text, card, named = [], clipped } }: { message: ThreadMessage }) {
  const files = card?.type === "attachments" ? card.items : [];
  const items = [...files, ...named.map((name) => ({ name, dataUrl: null }))];
  return (
    <div className={classNames(styles.message, styles.mine)}>
      <p dir="auto" className={styles.words}>
        <LinkifiedText text={text} />
      </p>
      {items.map(({ name, dataUrl }, at) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the same file may be there twice
        <span key={at} className={styles.file}>
          {dataUrl ? <img src={dataUrl} alt="" /> : <DiamondGlyph size={5} />}
          {name}
        </span>
      ))}
      {clipped ? <Mark>Shortened when it was filed</Mark> : null}
    </div>
  );
}

function PlacesPart({ results, query }: { results: PlaceResult[]; query: string }) {
  const { onFollowUp } = use(ThreadActions);
  return (
    <PlaceCards
      results={results}
      query={query}
      onSelect={({ name, address }) => onFollowUp(`Tell me more about ${[name, address].filter(Boolean).join(", ")}.`)}
    />
  );
}

const Mark = ({ children }: { children: string }) => <p className={styles.mark}>{children}</p>;

function HouseMessage(props: PartProps) {
  const { message } = props;
  const { text, card, streaming, activity, ts, by_name, partial, clipped, chart, places } = message;
  return (
    <div className={styles.message}>
      <div className={styles.who}>
        <DiamondGlyph size={5} />
        <SpacedLabel color={PORTAL_THEME.goldDim}>{by_name || "Zorv Qent"}</SpacedLabel>
      </div>
      {card?.type === "filing" ? <FilingCard card={card} /> : null}
      {streaming && !text ? <ThinkingIndicator startedAt={ts} label={activity} /> : null}
      {text ? <ChatMarkdown text={text} /> : null}
      {partial && !streaming ? <Mark>{text ? "Stopped here" : "Stopped before the House said anything."}</Mark> : null}
      {clipped ? <Mark>Shortened when it was filed</Mark> : null}
      <LazyPart>
        {chart ? <ChartCard spec={chart} apiBase={API_BASE_URL} token={getStoredToken} /> : null}
        <WebPart {...props} />
      </LazyPart>
      <QuestionPart {...props} />
      {places ? <PlacesPart {...places} /> : null}
      {message.followups?.length ? <FollowUps {...props} /> : null}
    </div>
  );
}

interface MessageRowProps {
  messages: ThreadMessages;
  localId: string;
}

/** One message. It follows its own record alone, so a growing reply leaves the others untouched. */
export const MessageRow = memo(function MessageRow({ messages, localId }: MessageRowProps) {
  const message = useSyncExternalStore(
    (changed) => messages.onMessage(localId, changed),
    () => messages.get(localId),
  );
  if (!message) return null;
  return (
    // Messages are kept: one that can't be shown would break the terminal again at every start.
    <ModuleErrorBoundary part>
      {isMember(message) ? <MemberMessage message={message} /> : <HouseMessage messages={messages} message={message} />}
    </ModuleErrorBoundary>
  );
});
