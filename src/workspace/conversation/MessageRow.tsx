/*
 * Draws one message of a conversation from the shared ThreadMessages store. A row subscribes to
 * its own record and to whether it is the last, then takes the member's or the House's layout by
 * who wrote it. Both layouts hand their props to partsOf, which collects the views that stand
 * below the words. The House's layout also tells apart a reply that is waiting, growing, stopped
 * or empty, from the flags on the record.
 */
import { memo, useSyncExternalStore } from "react";
import { ChatMarkdown } from "../../chat/markdown/ChatMarkdown";
import { LinkifiedText } from "../../chat/markdown/LinkifiedText";
import { questionTranscript } from "../../chat/questions/questionHistory";
import { HeardOnce } from "../../chat/thread/HeardOnce";
import { ThinkingIndicator } from "../../chat/widgets/ThinkingIndicator";
import { UNREPEATABLE } from "../../shell/startup/unrepeatable";
import { LazyPart } from "../../ui/lazy/LazyPart";
import { ModuleErrorBoundary } from "../../ui/lazy/ModuleErrorBoundary";
import { DiamondGlyph } from "../../ui/primitives/DiamondGlyph";
import { SpacedLabel } from "../../ui/primitives/SpacedLabel";
import { classNames } from "../../ui/styles/classNames";
import { PORTAL_THEME } from "../../ui/styles/palette";
import type { AnswerPartProps, AnswerParts } from "./answerPart";
import styles from "./MessageRow.module.css";
import { StoppedRow } from "./StoppedRow";
import { isMember, NOTHING_SAID, type ThreadMessages } from "./threadMessages";

interface PartedProps extends AnswerPartProps {
  parts: AnswerParts;
}

/**
 * Each entry is called as a plain function, not drawn as a component, so whether it has something
 * is known at once. An empty answer leaves no element, and HouseMessage relies on that when it
 * counts the parts. They stand in the order of the object's keys.
 */
const partsOf = ({ parts, ...props }: PartedProps) =>
  Object.entries(parts).flatMap(([name, show]) => {
    const part = show(props);
    return part ? <LazyPart key={name}>{part}</LazyPart> : [];
  });

/** Its words may still ask to confirm it. */
const DismissedMark = () => <p className={styles.mark}>You have dismissed the card that came with this.</p>;

const ClippedMark = () => <p className={styles.mark}>Shortened when it was filed</p>;

function MemberMessage({ clientName, ...props }: PartedProps & { clientName: string }) {
  const { localId, text, by_name, clipped } = props.message;
  return (
    <div className={classNames(styles.message, styles.mine)} data-message={localId}>
      <SpacedLabel color={PORTAL_THEME.dim}>{by_name || clientName}</SpacedLabel>
      <div className={styles.bubble}>
        {text ? (
          <p dir="auto" className={styles.words}>
            <LinkifiedText text={text} />
          </p>
        ) : null}
        {partsOf(props)}
        {clipped ? <ClippedMark /> : null}
      </div>
    </div>
  );
}

function HouseMessage({ houseName, ...props }: PartedProps & { houseName: string }) {
  const { localId, text, ask, streaming, activity, ts, by_name, partial, clipped, cardDismissed, liveVoice } =
    props.message;
  const parts = partsOf(props);
  // A reply marked partial counts as stopped only once it has ceased to stream.
  const isStopped = partial && !streaming;
  // A reply with no words yet but one part, such as a question card, has parts.length 1 and shows
  // no indicator.
  const isThinking = streaming && !text && parts.length === 0;
  // A card that stood alone leaves nothing behind.
  if (!text && !streaming && !isStopped && parts.length === 0) return null;
  return (
    // A reload would cut the reply short.
    <div className={styles.message} data-message={localId} {...(streaming && UNREPEATABLE)}>
      <div className={styles.who}>
        <DiamondGlyph size={5} />
        <SpacedLabel color="var(--zq-gold-text)">{houseName}</SpacedLabel>
        {by_name ? <span className={styles.writer}>{by_name}</span> : null}
      </div>
      {text || isStopped || isThinking || ask ? (
        // What the House says in a live conversation is heard as it is.
        <HeardOnce arriving={streaming} since={liveVoice ? 0 : (ts ?? 0)} more={questionTranscript(ask?.request)}>
          {text ? (
            <ChatMarkdown text={text} unfinished={streaming || partial} />
          ) : isThinking ? (
            <ThinkingIndicator startedAt={ts} label={activity} />
          ) : isStopped ? (
            <p className={styles.unsaid}>{NOTHING_SAID}</p>
          ) : null}
        </HeardOnce>
      ) : null}
      {clipped ? <ClippedMark /> : null}
      {text && cardDismissed ? <DismissedMark /> : null}
      {parts}
      {isStopped ? <StoppedRow messages={props.messages} localId={localId} /> : null}
    </div>
  );
}

interface MessageRowProps {
  /** What can stand below a message's words. */
  parts: AnswerParts;
  messages: ThreadMessages;
  localId: string;
  /** Whose conversation with the House it is. */
  clientName: string;
  /** Who speaks for the House. */
  houseName?: string;
}

/** One message. It follows its own record alone, so a growing reply leaves the others untouched. */
export const MessageRow = memo(function MessageRow({
  parts,
  messages,
  localId,
  clientName,
  houseName = "ZORV QENT",
}: MessageRowProps) {
  // The record's identity is the snapshot: patch stores a new object, which is what makes the row
  // redraw. Changing a record in place would go unseen.
  const message = useSyncExternalStore(
    (changed) => messages.onMessage(localId, changed),
    () => messages.get(localId),
  );
  // A yes or no, not the list, so a new message leaves most rows alone: when d follows a, b and c,
  // only c's answer changes, from true to false.
  const newest = useSyncExternalStore(messages.onList, () => messages.ids().at(-1) === localId);
  // The store's remove deletes the record before it tells the list, so a row can be drawn once
  // more without one. The hooks stand above this return because their order must not change.
  if (!message) return null;
  const props = { parts, messages, message, newest };
  return (
    // Messages are kept: one that can't be shown would break the terminal again at every start.
    <ModuleErrorBoundary part>
      {isMember(message) ? (
        <MemberMessage {...props} clientName={clientName} />
      ) : (
        <HouseMessage {...props} houseName={houseName} />
      )}
    </ModuleErrorBoundary>
  );
});
