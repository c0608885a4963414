/*
 * Writes a morning briefing from the desk's book on request and shows it as it arrives. The click
 * empties the last text and starts a run, whose signal and growing text go through
 * `writeMorningBriefing` back into the text kept with the book. While the run lasts the button is
 * disabled.
 */
import { Part } from "../../../ui/panels/Part";
import { PortalButton } from "../../../ui/primitives/PortalButton";
import type { DeskBook } from "../deskBook";
import { useWritten } from "../useBook";
import { useDraftRun } from "../useDraftRun";
import { writeMorningBriefing } from "./copilotDrafts";
import styles from "./office.module.css";

const BRIEFING = "briefing";

/** Says how the desk stands, from its book alone. */
export function Copilot({ book }: { book: DeskBook }) {
  const [text, setText] = useWritten(book, BRIEFING, "");
  const { running, start } = useDraftRun(book, BRIEFING);
  const write = () => {
    // Emptied before the run starts, so the cursor mark stands there until the first words come
    // instead of the old briefing.
    setText(() => "");
    // The book is read once, when the run begins. Each `onText` brings the whole text so far, so
    // it replaces the text and isn't added to it.
    start(BRIEFING, (signal) => writeMorningBriefing(book.get(), { signal, onText: (now) => setText(() => now) }));
  };
  return (
    <Part title="Desk copilot · grounded in the live book">
      <div className={styles.acts}>
        <PortalButton primary disabled={running !== ""} onClick={write}>
          {running ? "Reading the book…" : "Morning briefing"}
        </PortalButton>
      </div>
      {running || text ? (
        <p className={styles.briefing} aria-live="polite" aria-busy={running !== ""}>
          {text || "▍"}
        </p>
      ) : null}
      <p className={styles.quiet}>
        The copilot reads only the Desk's live state — deals, gates, queue, inbox, tasks, verifications — and answers in
        the House's voice. Nothing invented, everything on the record.
      </p>
    </Part>
  );
}
