/*
 * Shows a conversation with the counsel line and a form to ask the next question. `ask` adds the
 * question to `entries`, sends it through `askCounsel` together with the earlier ones, and shows
 * the answer as it grows. `useSingleAction` supplies both `run`, which carries out the exchange,
 * and `asking`, which disables the form and marks the entry still arriving. The entries live in
 * component state alone, so closing the panel drops them.
 */
import { type FormEvent, useLayoutEffect, useRef, useState } from "react";
import { getStoredToken } from "../../session/sessionStore";
import { API_BASE_URL } from "../../shell/apiAddresses";
import { TextField } from "../../ui/fields/Field";
import { PanelHead } from "../../ui/panels/PanelHead";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { SpacedLabel } from "../../ui/primitives/SpacedLabel";
import { classNames } from "../../ui/styles/classNames";
import { useSingleAction } from "../../ui/timing/useSingleAction";
import { HeardOnce } from "../thread/HeardOnce";
import { CounselSources } from "./CounselSources";
import { askCounsel, type CounselLineEntry } from "./counselStream";
import styles from "./LegalPanel.module.css";

/**
 * Added as an entry of its own after a failure. `error` gives it its style, and such a notice
 * doesn't go into the history of later questions.
 */
const UNAVAILABLE: CounselLineEntry = {
  who: "counsel",
  text: "The counsel line is unavailable — nothing was recorded. Try again in a moment.",
  error: true,
};

/** The House's legal research line. Its conversation lasts as long as the panel is open. */
export function LegalPanel() {
  const [input, setInput] = useState("");
  const [entries, setEntries] = useState<readonly CounselLineEntry[]>([]);
  const [run, asking] = useSingleAction();
  const thread = useRef<HTMLDivElement>(null);

  // biome-ignore lint/correctness/useExhaustiveDependencies: the end moves with every entry and every piece of one
  useLayoutEffect(() => {
    // A layout effect runs before the browser paints, so new words don't first appear below the
    // visible part.
    thread.current?.scrollTo({ top: thread.current.scrollHeight });
  }, [entries]);

  const ask = (event: FormEvent) => {
    event.preventDefault();
    // Enter can submit the form too, so a question of mere spaces is turned away here as well as
    // by the disabled button.
    const question = input.trim();
    if (!question) return;
    void run(async () => {
      setInput("");
      // `entries` is the list as it stood when the form was sent. Every later update in this
      // exchange starts again from `asked`, which holds as long as just one question runs at a
      // time.
      const asked: CounselLineEntry[] = [...entries, { who: "you", text: question }];
      // Keeps the latest state of the answer for the catch below, which can't find it in
      // `entries`: that list still dates from before the question.
      let answer: CounselLineEntry | undefined;
      setEntries(asked);
      try {
        await askCounsel({
          apiBase: API_BASE_URL,
          token: getStoredToken(),
          question,
          earlier: entries,
          // `latest` is the whole answer so far and not just the new piece, so it replaces the one
          // shown before: "By" and then "By five" remain one entry.
          onAnswer: (latest) => {
            answer = latest;
            setEntries([...asked, latest]);
          },
        });
      } catch {
        // What was said before the line broke off stays.
        setEntries([...asked, ...(answer?.text ? [answer] : []), UNAVAILABLE]);
      }
    });
  };

  return (
    <section aria-label="Counsel research line" className={styles.panel}>
      <PanelHead title="ZORV QENT LEGAL — RESEARCH LINE" />
      <p className={styles.assurance}>
        CITATIONS ARE VERIFIED AGAINST PRIMARY SOURCES BEFORE THEY REACH YOU. RESEARCH ONLY — NOT LEGAL ADVICE.
      </p>
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: the arrow keys scroll only what has the focus */}
      <div ref={thread} role="log" aria-live="off" aria-label="Research" tabIndex={0} className={styles.thread}>
        {entries.length === 0 ? (
          <p className={styles.empty}>
            Ask the House counsel line — UAE real estate law, DLD and RERA process, escrow, tenancy, DIFC structures,
            cross-border ownership.
          </p>
        ) : null}
        {entries.map(({ who, text, error, meta }, index) => {
          // Until the first piece comes, the last entry is the member's question, so no cursor
          // shows yet. Afterwards it stands at the end of the growing answer, and it goes when
          // `asking` ends.
          const isArriving = asking && who === "counsel" && index === entries.length - 1;
          // Made once for both speakers: the member's words are shown as they are, while those of
          // counsel are wrapped in `HeardOnce`, which is told whether they are still arriving.
          const words = (
            <p className={classNames(styles.words, error && styles.error)}>
              {text}
              {isArriving ? <span className={styles.cursor} /> : null}
            </p>
          );
          return (
            // biome-ignore lint/suspicious/noArrayIndexKey: entries are only ever added at the end
            <article key={index} className={classNames(styles.entry, who === "you" && styles.mine)}>
              <SpacedLabel>{who === "you" ? "YOU" : "COUNSEL"}</SpacedLabel>
              {who === "you" ? words : <HeardOnce arriving={isArriving}>{words}</HeardOnce>}
              {meta ? <CounselSources meta={meta} /> : null}
            </article>
          );
        })}
      </div>
      <form className={styles.ask} onSubmit={ask}>
        <TextField
          label="Question"
          labelHidden
          placeholder="Ask the counsel line…"
          value={input}
          disabled={asking}
          onChange={(event) => setInput(event.target.value)}
        />
        <PortalButton type="submit" primary disabled={asking || !input.trim()}>
          {asking ? "COUNSEL…" : "ASK"}
        </PortalButton>
      </form>
    </section>
  );
}
