/*
 * Draws one message of the thread, as the member's or the House's. The row subscribes to its own
 * record by localId, picks the side with isMember, and wraps it in an error boundary. The House's
 * side adds below its text whatever answerParts yields for the message, while the member's side
 * lists files and named records.
 */
import { memo, useSyncExternalStore } from "react";
import { ChatMarkdown } from "../../../chat/markdown/ChatMarkdown";
import { LinkifiedText } from "../../../chat/markdown/LinkifiedText";
import { ThinkingIndicator } from "../../../chat/widgets/ThinkingIndicator";
import { classNames } from "../../../ui/classNames";
import { LazyPart } from "../../../ui/LazyPart";
import { ModuleErrorBoundary } from "../../../ui/ModuleErrorBoundary";
import { PORTAL_THEME } from "../../../ui/palette";
import { DiamondGlyph } from "../../../ui/primitives/DiamondGlyph";
import { SpacedLabel } from "../../../ui/primitives/SpacedLabel";
import type { ThreadMessage, ThreadMessages } from "../../state/threadMessages";
import { isMember, NOTHING_SAID } from "../turn/modelTurns";
import { type AnswerPartProps, answerParts } from "./answerParts";
import styles from "./ConciergeMessageRow.module.css";

const Mark = ({ children }: { children: string }) => <p className={styles.mark}>{children}</p>;

/**
 * The words go through LinkifiedText and not through markdown, so "**today**" keeps its asterisks.
 * Named records get a null dataUrl, which puts them after the files with a glyph instead of a
 * picture.
 */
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

/**
 * Streaming without text shows the indicator, text is drawn as soon as there is any, and partial
 * leaves a mark only once streaming is over. A stopped reply then reads "Stopped here" below its
 * words, or NOTHING_SAID where it has none.
 */
function HouseMessage(props: AnswerPartProps) {
  const { text, streaming, activity, ts, by_name, partial, clipped } = props.message;
  return (
    <div className={styles.message}>
      <div className={styles.who}>
        <DiamondGlyph size={5} />
        <SpacedLabel color={PORTAL_THEME.goldDim}>{by_name || "Zorv Qent"}</SpacedLabel>
      </div>
      {streaming && !text ? <ThinkingIndicator startedAt={ts} label={activity} /> : null}
      {text ? <ChatMarkdown text={text} unfinished={streaming || partial} /> : null}
      {partial && !streaming ? <Mark>{text ? "Stopped here" : NOTHING_SAID}</Mark> : null}
      {clipped ? <Mark>Shortened when it was filed</Mark> : null}
      {Object.entries(answerParts).map(([name, show]) => {
        // Each entry is called as a plain function, so one that has nothing for this message
        // leaves no wrapper behind; a hook called directly in it would count as HouseMessage's
        // own.
        const part = show(props);
        return part ? <LazyPart key={name}>{part}</LazyPart> : null;
      })}
    </div>
  );
}

interface MessageRowProps {
  messages: ThreadMessages;
  localId: string;
}

/** One message. It follows its own record alone, so a growing reply leaves the others untouched. */
export const ConciergeMessageRow = memo(function ConciergeMessageRow({ messages, localId }: MessageRowProps) {
  // get has to return the same object until the message changes, or React would keep drawing the
  // row again.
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
