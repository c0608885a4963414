/*
 * Turns milestones of unknown shape into records of text and draws them as an ordered list. The
 * component passes its input through the exported reader, leaves out rows with neither title nor
 * phase, and styles each remaining row by the first tone whose words occur in its status.
 */
import type { BriefMilestone } from "../../../chat/corporatePrompts/corporateBrief";
import { plainText } from "../../../chat/directives/payloadFields";
import { asList, isRecord } from "../../../session/requests/replyFields";
import { isMeaningfulBriefValue } from "../../brief/briefValues";
import styles from "./MilestoneTimeline.module.css";

/** Milestones as they are written. One that is no record is a title. */
export function readMilestones(written: unknown): BriefMilestone[] {
  return asList(written).map((entry) => {
    // A bare entry such as "Design" goes on as { title: "Design" }, so the other five names are
    // undefined when they reach plainText.
    const { phase, title, timeline, deliverable, detail, status } = isRecord(entry) ? entry : { title: entry };
    return {
      phase: plainText(phase),
      title: plainText(title),
      timeline: plainText(timeline),
      deliverable: plainText(deliverable),
      detail: plainText(detail),
      status: plainText(status),
    };
  });
}

/**
 * The order decides, for the first match wins: "Current, in progress" gets the active style. A
 * status such as "pending" matches none and leaves its row without a class.
 */
const TONES = [
  { words: /done|complete/i, name: styles.done },
  { words: /progress|active/i, name: styles.active },
  { words: /current/i, name: styles.current },
];

/** A project's milestones one after the other, each with how it stands. */
export function MilestoneTimeline({ milestones }: { milestones: unknown }) {
  // A row with only a phase stays and shows that phase as its heading, while one with only a
  // deliverable isn't drawn.
  const shown = readMilestones(milestones).filter(({ title, phase }) => title || phase);
  if (shown.length === 0) return <p className={styles.none}>MILESTONES TAKE SHAPE AS THE HOUSE SCOPES THE PLAN</p>;
  return (
    <ol className={styles.rail}>
      {shown.map(({ phase, title, timeline, deliverable, detail, status }, at) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a milestone has no other name than its place
        <li key={at} className={TONES.find(({ words }) => words.test(status))?.name}>
          {title || phase}
          <span className={styles.note}>{timeline}</span>
          {(phase && title) || status ? (
            <p className={styles.standing}>
              {title ? phase : null}
              {title && phase && status ? " · " : null}
              <span className={styles.status}>{status}</span>
            </p>
          ) : null}
          {isMeaningfulBriefValue(deliverable) ? <p className={styles.note}>Deliverable: {deliverable}</p> : null}
          {detail ? <p className={styles.note}>{detail}</p> : null}
        </li>
      ))}
    </ol>
  );
}
