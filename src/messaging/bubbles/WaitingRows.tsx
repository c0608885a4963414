/*
 * Shows below a conversation what has not yet been taken: texts from the device's outbox and files
 * from `waitingFiles`. The outbox is read asynchronously, again with each change of the queue or
 * of the texts under way, while files come straight from their store. A tap sends a queued text or
 * a stopped file again. A refused text is taken back instead, and only then is `onTakenBack`
 * called, so that the parent finds it already returned.
 */
import { useEffect, useState, useSyncExternalStore } from "react";
import { HeardOnce } from "../../chat/thread/HeardOnce";
import { SteadyRows } from "../../ui/lists/SteadyRows";
import { WordButton } from "../../ui/primitives/WordButton";
import { classNames } from "../../ui/styles/classNames";
import { listOutboxMessages, type OutboxEntry, outboxChanges, ownCacheKey } from "../cache/messageOutbox";
import { sendFile, sendQueuedText, takeBack, textsUnderWay, withoutStop } from "../sending/sendMessage";
import { dropFile, waitingFiles } from "../sending/waitingFiles";
import bubble from "./MessageBubble.module.css";
import styles from "./WaitingRows.module.css";

/** A conversation's queued texts, but for those that are on their way at this moment. */
function useWaitingTexts(cid: string): readonly OutboxEntry[] {
  // The value itself is never looked at: it stands among the effect's dependencies, so that a
  // change of it has the outbox read again.
  const changes = useSyncExternalStore(outboxChanges.subscribe, outboxChanges.get);
  // The effect compares this by identity, so a set that was altered in place would not start
  // another reading.
  const underWay = useSyncExternalStore(textsUnderWay.subscribe, textsUnderWay.get);
  const [entries, setEntries] = useState<readonly OutboxEntry[]>([]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: read again with every change of the queue
  useEffect(() => {
    // Readings may end out of order. The clean-up marks the older one as outdated, so a late list
    // for another conversation or an earlier queue can't replace the newer one.
    let isNewest = true;
    void listOutboxMessages(ownCacheKey(), cid).then((list) => {
      // Not while it is drawn: what has arrived would wait for a moment, until the queue is read again.
      if (isNewest) setEntries(list.filter(({ clientTempId }) => !underWay.has(clientTempId)));
    });
    return () => {
      isNewest = false;
    };
  }, [cid, changes, underWay]);
  return entries;
}

/**
 * The classes of an own message, with one more for waiting, so a row keeps its side and shape when
 * the real message takes its place.
 */
const waiting = classNames(bubble.message, bubble.mine, bubble.waiting);

interface WaitingRowsProps {
  cid: string;
  /** A refused text is in the conversation's field again. */
  onTakenBack: () => void;
}

/** What the member has sent into a conversation and the House hasn't taken yet, below its messages. */
export function WaitingRows({ cid, onTakenBack }: WaitingRowsProps) {
  const texts = useWaitingTexts(cid);
  // Filtered after the snapshot is taken, not within it: a filter makes a new array at each call,
  // which React would take for a change without end.
  const files = useSyncExternalStore(waitingFiles.listen, waitingFiles.read).filter((file) => file.cid === cid);
  // With nothing waiting, not even the empty container is left.
  if (texts.length + files.length === 0) return null;
  // HeardOnce has the refusal or the file's state as its key, so a row that goes from queued to
  // refused mounts it afresh. Whether a text was refused hangs on `undefined` alone: an empty
  // refusal still counts as one. If no reason is left to tell, the label closes up to "Not sent ·
  // Tap to edit". A file being sent has no buttons, so it can be neither sent twice nor removed
  // from here meanwhile.
  return (
    <SteadyRows as="div" className={styles.rows}>
      {texts.map((entry) => (
        <article key={entry.clientTempId} className={waiting} data-testid="outbox-pending-msg">
          <div className={bubble.bubble}>
            <p dir="auto" className={bubble.words}>
              {entry.body}
            </p>
            {entry.cards.map(({ ref_id, title }) => (
              <small key={ref_id}>{title || ref_id}</small>
            ))}
          </div>
          <HeardOnce key={entry.refusal}>
            {entry.refusal === undefined ? (
              <WordButton quiet sign="clock" className={bubble.save} onClick={() => void sendQueuedText(entry)}>
                Queued offline · Tap to retry
              </WordButton>
            ) : (
              <WordButton
                quiet
                sign="clock"
                className={bubble.save}
                onClick={() => void takeBack(entry).then(onTakenBack)}
              >
                {["Not sent", withoutStop(entry.refusal), "Tap to edit"].filter(Boolean).join(" · ")}
              </WordButton>
            )}
          </HeardOnce>
        </article>
      ))}
      {files.map((file) => (
        <article key={file.key} className={waiting}>
          <div className={bubble.bubble}>
            <p className={bubble.words}>{file.name}</p>
          </div>
          {file.state === "sending" ? (
            <div className={bubble.under}>Sending…</div>
          ) : (
            <div className={bubble.under}>
              <HeardOnce key={file.state}>
                <WordButton quiet sign="clock" className={bubble.save} onClick={() => void sendFile(file)}>
                  {file.state === "refused" ? "Not sent · Tap to retry" : "Queued offline · Tap to retry"}
                </WordButton>
              </HeardOnce>
              <WordButton
                quiet
                sign="close"
                aria-label={`Don't send ${file.name}`}
                className={bubble.save}
                onClick={() => dropFile(file)}
              >
                Remove
              </WordButton>
            </div>
          )}
        </article>
      ))}
    </SteadyRows>
  );
}
