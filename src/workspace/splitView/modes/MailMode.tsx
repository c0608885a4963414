/*
 * Keeps a mailbox search on screen and swaps the list of hits for one conversation once it has
 * arrived. The words in the box and the search last sent are separate local states, so typing
 * alone asks nothing. The conversation lies in the panel's state instead, and whenever it is set
 * there it is drawn in place of the list.
 */
import { useState } from "react";
import { LoadedView } from "../../../session/loading/LoadedView";
import { useLoaded } from "../../../session/loading/useLoaded";
import { formatIsoDay, formatIsoMinute } from "../../../ui/formats/houseTime";
import { PanelHead } from "../../../ui/panels/PanelHead";
import { useLatestReply } from "../../../ui/timing/useLatestReply";
import { fetchMailThread, searchMail } from "./mailRecords";
import styles from "./modes.module.css";
import type { PanelModeProps } from "./PanelBody";
import { SearchBox } from "./SearchBox";

/** The House's mailbox: its search, and one conversation of it. */
export function MailMode({ state: { mailQuery, mailThread }, moves }: PanelModeProps) {
  // The box takes its first text from the panel and then goes its own way. PanelBody puts
  // mailQuery in this component's key, so a changed query mounts it anew.
  const [text, setText] = useState(mailQuery);
  // The count is part of the loading key, so the same words can be asked again: "0 villa" becomes
  // "1 villa".
  const [asked, setAsked] = useState({ query: mailQuery, times: 0 });
  const found = useLoaded(`${asked.times} ${asked.query}`, (signal) => searchMail(asked.query, signal), {
    otherwise: "The mailbox is unavailable.",
    keepsLast: true,
  });
  const startOpening = useLatestReply();

  /** A conversation that can't be had leaves the list as it stands. */
  const openThread = async (id: string) => {
    // Taken before the request, so that a later click or a new search makes this answer stale.
    const isNewest = startOpening();
    const thread = await fetchMailThread(id).catch(() => null);
    if (thread && isNewest()) moves.go({ mailThread: thread });
  };

  const search = () => {
    // A conversation that is still on its way belongs to the list before.
    startOpening();
    // Without this an open conversation would go on hiding the new results.
    moves.set({ mailThread: null });
    setAsked({ query: text, times: asked.times + 1 });
  };

  return (
    <div className={styles.mode}>
      <PanelHead title="House mailbox" />
      <SearchBox
        label="Search the House mailbox"
        value={text}
        busy={found.loading}
        action="SEARCH"
        onChange={setText}
        onSearch={search}
      />
      {mailThread ? (
        <article className={styles.thread}>
          <h2 className={styles.heading}>{mailThread.subject}</h2>
          {mailThread.messages.map(({ ts, from, to, body }) => (
            <section key={`${ts} ${from}`}>
              <p className={styles.about}>
                {formatIsoMinute(ts, " · ")} — {from} → {to}
              </p>
              <p className={styles.body}>{body}</p>
            </section>
          ))}
        </article>
      ) : (
        <LoadedView loaded={found} empty="No correspondence matched.">
          {(hits) => (
            <ul className={styles.hits}>
              {hits.map(({ id, thread_id, subject, from, ts }) => (
                <li key={id || thread_id}>
                  <button type="button" className={styles.hit} onClick={() => void openThread(thread_id)}>
                    <span>{subject}</span>
                    <small>
                      {from} · {formatIsoDay(ts)}
                    </small>
                  </button>
                </li>
              ))}
            </ul>
          )}
        </LoadedView>
      )}
    </div>
  );
}
