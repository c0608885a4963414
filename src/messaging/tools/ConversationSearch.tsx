/*
 * Shows the given children until the trimmed text has two characters, then swaps them for a list
 * of matching messages. The typed text decides at once which of the two is on screen, while the
 * request follows a settled copy of it, so the list can be there before there is a query to run.
 * Choosing a hit passes its conversation on and closes the search.
 */
import { type ReactNode, useState } from "react";
import { useLoaded } from "../../session/loading/useLoaded";
import { TextField } from "../../ui/fields/Field";
import { moveFocusByArrows } from "../../ui/focus/focusKeys";
import { ErrorStrip } from "../../ui/primitives/ErrorStrip";
import { useSettled } from "../../ui/timing/useSettled";
import styles from "./ConversationSearch.module.css";
import { searchMessages } from "./toolRequests";

/**
 * Counted after trimming, so " a " is still one character.
 */
const LEAST_LETTERS = 2;
const SEARCH_WAIT_MS = 250;

interface HitsProps {
  /** "" until the member has stopped typing. */
  query: string;
  /**
   * Gets the conversation alone; which message matched isn't passed on.
   */
  onOpen: (cid: string) => void;
}

/**
 * "No matches." needs an answer that is an empty list: before one has come, `answer?.length` is
 * undefined and the status line stays empty. An error takes the place of the whole list and offers
 * a retry.
 */
function Hits({ query, onOpen }: HitsProps) {
  const { answer, error, reload } = useLoaded(query || null, (signal) => searchMessages(query, signal), {
    keepsLast: true,
  });
  if (error) return <ErrorStrip onRetry={() => void reload()}>{error}</ErrorStrip>;
  return (
    <>
      <p role="status" className={styles.none}>
        {answer?.length === 0 ? "No matches." : null}
      </p>
      <ul className={styles.hits}>
        {answer?.map(({ conversation_id: cid, message_id, conv_title, sender_name, snippet, matched_in }) => (
          <li key={`${cid} ${message_id}`}>
            <button type="button" onClick={() => onOpen(cid)}>
              <strong>{conv_title}</strong>
              <span>
                {sender_name ? `${sender_name}: ` : null}
                {snippet}
                {matched_in === "attachment" ? " · in attachment" : null}
              </span>
            </button>
          </li>
        ))}
      </ul>
    </>
  );
}

interface ConversationSearchProps {
  onOpen: (cid: string) => void;
  onClose: () => void;
  /** The conversations, which stay in sight until there is enough to search for. */
  children: ReactNode;
}

/** Finds messages in all of the member's conversations. */
export function ConversationSearch({ onOpen, onClose, children }: ConversationSearchProps) {
  const [text, setText] = useState("");
  const typed = text.trim();
  // Lags behind `typed`: with "a" settled and "ab" just typed, the hits are already shown but get
  // "" until "ab" settles too.
  const query = useSettled(typed, SEARCH_WAIT_MS);
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: hears the keys of its field and rows
    <div
      onKeyDown={(event) => {
        // Keys from the field and the rows bubble up to here. The targets are looked up at each
        // key press, so they match the rows, or the children's buttons, that are there at that
        // moment.
        if (event.key === "Escape") {
          event.preventDefault();
          onClose();
        } else moveFocusByArrows(event, event.currentTarget.querySelectorAll("input, button"));
      }}
    >
      <div className={styles.search}>
        <TextField
          label="Search all messages"
          labelHidden
          focusOnOpen
          autoComplete="off"
          enterKeyHint="search"
          placeholder="Search all messages…"
          value={text}
          onChange={({ target }) => setText(target.value)}
        />
      </div>
      {typed.length < LEAST_LETTERS ? (
        children
      ) : (
        <Hits
          query={query.length < LEAST_LETTERS ? "" : query}
          onOpen={(cid) => {
            onOpen(cid);
            onClose();
          }}
        />
      )}
    </div>
  );
}
