import type { CSSProperties, Ref } from "react";
import { WordButton } from "../../ui/primitives/WordButton";
import { classNames } from "../../ui/styles/classNames";
import styles from "./LiveVoicePill.module.css";
import type { LiveVoiceStatus } from "./liveVoiceSession";

export type TalkStatus = Exclude<LiveVoiceStatus, "idle" | "error">;

const LONGEST_BAR = 11;
const SHORTEST_BAR = 3;
const BARS = [0.45, 0.9, 0.65];

const loudness: Record<TalkStatus, (level: number, weight: number) => number> = {
  connecting: () => 0.3,
  listening: (level, weight) => Math.max(0.28, level * weight + 0.25),
  speaking: () => 0.85,
};

const words: Record<TalkStatus, string> = {
  connecting: "Connecting…",
  listening: "Listening…",
  speaking: "Qent Speaking",
};
/** Beside the buttons of a composer. */
const shortWords = { ...words, listening: "Listening", speaking: "Qent speaking — tap to interrupt" };

interface LiveVoicePillProps {
  status: TalkStatus;
  /** How loud the member speaks, from 0 to 1. */
  level?: number;
  iconOnly?: boolean;
  /** Says how things stand in other words. */
  state?: string;
  onInterrupt?: () => void;
  onEnd: () => void;
  /** The way out. */
  end?: Ref<HTMLButtonElement>;
  testId?: string;
}

/** Shows that the microphone is open, who speaks, and the way out. */
export function LiveVoicePill({
  status,
  level = 0,
  iconOnly = false,
  state = (iconOnly ? shortWords : words)[status],
  onInterrupt,
  onEnd,
  end,
  testId = "talk-to-qent-btn",
}: LiveVoicePillProps) {
  const sign = (
    <>
      <span className={styles.light} style={{ "--zq-level": level } as CSSProperties} />
      <span className={styles.bars}>
        {BARS.map((weight) => {
          const height = Math.max(SHORTEST_BAR, Math.round(LONGEST_BAR * loudness[status](level, weight)));
          return <i key={weight} style={{ height }} />;
        })}
      </span>
    </>
  );
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset is for a form's fields
    <div
      role="group"
      aria-label={`Live voice ${status}`}
      className={classNames(styles.pill, styles[status], iconOnly && styles.round)}
    >
      <span role="status" data-testid={testId} className={styles.state}>
        {status === "speaking" && onInterrupt ? (
          <button type="button" title={state} className={styles.interrupt} onClick={onInterrupt}>
            {sign}
            <span className={styles.words}>{state}</span>
          </button>
        ) : (
          <>
            {sign}
            <span className={styles.words}>{state}</span>
          </>
        )}
      </span>
      <WordButton
        ref={end}
        className={styles.end}
        aria-label="End live voice session"
        data-testid={`${testId}-end`}
        // It stands where the talk was begun: the second half of a double press must not end it.
        onClick={({ detail }) => {
          if (detail < 2) onEnd();
        }}
      >
        End
      </WordButton>
    </div>
  );
}
