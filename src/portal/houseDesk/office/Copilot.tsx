import { useState } from "react";
import { Part } from "../../../ui/Part";
import { PortalButton } from "../../../ui/primitives/PortalButton";
import type { DeskBook } from "../deskBook";
import { writeMorningBriefing } from "./copilotDrafts";
import styles from "./office.module.css";
import { useDraftRun } from "./useDraftRun";

const BRIEFING = "briefing";

/** Says how the desk stands, from its book alone. */
export function Copilot({ book }: { book: DeskBook }) {
  const [text, setText] = useState("");
  const { running, start } = useDraftRun();
  const write = () => {
    setText("");
    start(BRIEFING, (signal) => writeMorningBriefing(book.get(), { signal, onText: setText }));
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
