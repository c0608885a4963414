/*
 * Shows a member's correspondence with the House as a list beside or before one opened thread. The
 * status is read first and decides the rest: "off" hands the place to `off`, an unconfirmed
 * address gets an explanation, and only a confirmed one has its threads read. The rows on screen
 * are the first reading plus the pages added by the button below them, put together at each
 * render. A new first reading outdates those added pages, and asks for as many rows as were
 * showing instead.
 */
import { type ReactNode, useState } from "react";
import { Outcome } from "../../../session/actions/Outcome";
import { useAction } from "../../../session/actions/useAction";
import { useLoaded } from "../../../session/loading/useLoaded";
import { formatIsoMinute } from "../../../ui/formats/houseTime";
import { useOpenedRecord } from "../../../ui/lists/useOpenedRecord";
import { PanelHead } from "../../../ui/panels/PanelHead";
import { ErrorStrip } from "../../../ui/primitives/ErrorStrip";
import { WordButton } from "../../../ui/primitives/WordButton";
import styles from "../mail.module.css";
import { HouseThreadView } from "./HouseThreadView";
import { type HouseMirrorStatus, type HouseThreadRow, houseMirrorApi } from "./houseMirrorApi";
import { loadHouseThreads, loadHouseThreadsPage } from "./houseThreads";

interface HouseMirrorProps {
  title?: string;
  /** Where the letters come from. */
  source?: string;
  /** What stands here where the House doesn't offer it. */
  off?: ReactNode;
  /** The correspondence to open, asked for anew with each `seq`. */
  initialThreadId?: string;
  /**
   * Passed on with the thread's id, so that the same thread can be asked for twice.
   */
  seq?: number;
}

const UNREADABLE = "House correspondence could not be read.";

/**
 * Picks the sentence above the list. An unconfirmed address is named in brackets if the House sent
 * one; "Nothing to connect." is added just for the two providers listed below.
 */
function aboutAddress({ confirmed, provider, address }: HouseMirrorStatus): string {
  if (!confirmed) {
    const named = address ? ` (${address})` : "";
    return `Once the House has confirmed your email address${named}, your House email appears here automatically — nothing to connect. Ask the desk to confirm it.`;
  }
  const isKnown = ["google", "microsoft"].includes(provider);
  return `Your House email appears here automatically.${isKnown ? " Nothing to connect." : ""}`;
}

/** The member's mail with the House: its letters, and answers to them. */
export function HouseMirror({
  title = "HOUSE CORRESPONDENCE",
  source,
  off = null,
  initialThreadId,
  seq,
}: HouseMirrorProps) {
  const status = useLoaded("status", houseMirrorApi.status, { otherwise: UNREADABLE, onReturn: true });
  // "off" becomes undefined here so that the hooks below can run before the early return.
  const known = status.answer === "off" ? undefined : status.answer;
  // The null key holds the threads back until the address is confirmed. `threads` is declared
  // further down, so this callback may run only after the render has got there. The first time its
  // length is 0 and one page with rows is enough; with 25 rows showing, pages are read until there
  // are at least 25 or no more.
  const first = useLoaded(known?.confirmed ? "threads" : null, () => loadHouseThreads(houseMirrorApi, threads.length), {
    otherwise: UNREADABLE,
    onReturn: true,
  });
  /** What was read beyond that, which may have been read again since. */
  const [more, setMore] = useState<{ after?: unknown; threads: readonly HouseThreadRow[]; next?: string | null }>({
    threads: [],
  });
  const further = useAction();
  // Rows open with the same `{ id }` shape as the thread asked for from outside, so one comparison
  // of ids marks the current row for both.
  const { opened, open, back, list, record } = useOpenedRecord({
    asked: initialThreadId ? { id: initialThreadId } : null,
    seq,
    besideFrom: 820,
  });

  // Must stay below the last hook: React needs the same hooks in the same order at each render.
  if (status.answer === "off") return off;
  // Compares by identity: added pages count only while the first answer they followed is still the
  // current one. With T-1 read first and T-2 added, a new reading of T-3 and T-1 drops the
  // separate T-2 instead of showing rows twice.
  const isMore = more.after === first.answer;
  const threads: readonly HouseThreadRow[] = [...(first.answer?.threads ?? []), ...(isMore ? more.threads : [])];
  // The cursor has to come from the same source as the last rows, or a page would be repeated or
  // left out.
  const next = isMore ? more.next : first.answer?.next;
  const readFurther = () =>
    further.run(async () => {
      // May come back without rows but with a cursor, after its limit of empty pages. The button
      // then stays, as KEEP LOOKING if the list is still empty.
      const page = await loadHouseThreadsPage(houseMirrorApi, next);
      // `first.answer` is the one from the render in which the button was pressed. If the list was
      // read again meanwhile, this page no longer matches it and is ignored.
      setMore({ after: first.answer, threads: [...(isMore ? more.threads : []), ...page.threads], next: page.next });
      return undefined;
    }, "More threads could not be read.");

  return (
    <section aria-label={title} className={styles.mirror} data-testid="house-mirror">
      <PanelHead title={title} note={source} />
      {known ? (
        <p className={styles.about} data-testid={known.confirmed ? "house-mirror-notice" : "house-mirror-unconfirmed"}>
          {aboutAddress(known)}
        </p>
      ) : null}
      <ErrorStrip onRetry={() => void status.reload()}>{status.error}</ErrorStrip>
      <ErrorStrip onRetry={() => void first.reload()}>{first.error}</ErrorStrip>
      {(status.loading && !status.answer) || (first.loading && !first.answer) ? (
        <p role="status" className={styles.about}>
          Reading your letters…
        </p>
      ) : null}
      {known?.confirmed ? (
        <div className={styles.panes}>
          <div ref={list} className={styles.list}>
            {first.answer && threads.length === 0 && !next ? (
              <p className={styles.none}>NO HOUSE CORRESPONDENCE YET</p>
            ) : null}
            <ul>
              {threads.map(({ threadId: id, subject, count, lastTs }) => (
                <li key={id}>
                  <button type="button" aria-current={opened?.id === id || undefined} onClick={() => open({ id })}>
                    <b>{subject || "No subject"}</b>
                    <small>
                      {count} · {formatIsoMinute(lastTs)}
                    </small>
                  </button>
                </li>
              ))}
            </ul>
            <Outcome told={further.told} />
            {next ? (
              <WordButton disabled={further.busy} onClick={readFurther}>
                {threads.length > 0 ? "MORE" : "KEEP LOOKING"}
              </WordButton>
            ) : null}
          </div>
          <div ref={record} className={styles.record}>
            {opened ? (
              <HouseThreadView
                key={opened.id}
                id={opened.id}
                subject={threads.find(({ threadId }) => threadId === opened.id)?.subject}
                replyInApp={known?.replyInApp === true}
                onBack={back}
              />
            ) : null}
          </div>
        </div>
      ) : null}
    </section>
  );
}
