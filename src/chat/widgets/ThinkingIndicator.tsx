import { type CSSProperties, useEffect, useState } from "react";
import { HiddenText } from "../../ui/primitives/HiddenText";
import { classNames } from "../../ui/styles/classNames";
import { useReducedMotion } from "../../ui/window/useReducedMotion";
import styles from "./ThinkingIndicator.module.css";

/** The way the light takes around two columns of four cells, numbered from the top left. */
const ROUND = [0, 1, 3, 5, 7, 6, 4, 2];
/** The light and its trail. */
const GLOW = [1, 0.78, 0.48];
const UNLIT = 0.16;

interface ThinkingIndicatorProps {
  /** When the wait began, in milliseconds; without it, when the indicator was first shown. */
  startedAt?: number;
  active?: boolean;
  label?: string;
  /** The cells' colour. */
  color?: string;
  /** The words' colour. */
  mutedColor?: string;
  compact?: boolean;
  style?: CSSProperties;
}

/** Counts up while `active`, and holds still otherwise. */
function useSteps(active: boolean, every: number): number {
  const [steps, setSteps] = useState(0);
  useEffect(() => {
    if (!active) return;
    const timer = setInterval(() => setSteps((step) => step + 1), every);
    return () => clearInterval(timer);
  }, [active, every]);
  return steps;
}

function useElapsed(startedAt: number | undefined, active: boolean): string {
  const [firstShown] = useState(Date.now);
  const [now, setNow] = useState(firstShown);
  useEffect(() => {
    if (!active) return;
    const clock = setInterval(() => setNow(Date.now()), 100);
    return () => clearInterval(clock);
  }, [active]);
  const start = startedAt && startedAt > 0 && Number.isFinite(startedAt) ? startedAt : firstShown;
  return `${(Math.max(0, now - start) / 1000).toFixed(1)}s`;
}

/** The House is thinking: a light that goes round, and the seconds. */
export function ThinkingIndicator({
  startedAt,
  active = true,
  label = "THINKING",
  color = "#e8e2d4",
  mutedColor = "rgba(232, 226, 212, 0.72)",
  compact = false,
  style,
}: ThinkingIndicatorProps) {
  const isStill = useReducedMotion();
  const steps = useSteps(active && !isStill, 90);
  const elapsed = useElapsed(startedAt, active);
  const position = isStill ? 0 : steps % ROUND.length;
  const glowOf = (cell: number) => {
    const behind = (position - ROUND.indexOf(cell) + ROUND.length) % ROUND.length;
    return GLOW[behind] ?? UNLIT;
  };

  return (
    <div
      role="status"
      data-testid="thinking-indicator"
      className={classNames(styles.indicator, compact && styles.compact)}
      style={style}
    >
      <HiddenText>{label || "Thinking"}</HiddenText>
      <span aria-hidden="true" className={styles.cells}>
        {ROUND.map((_, cell) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the cells never move
          <span key={cell} style={{ background: color, opacity: glowOf(cell) }} />
        ))}
      </span>
      <span aria-hidden="true" style={{ color: mutedColor }}>
        {label ? `${label} · ${elapsed}` : elapsed}
      </span>
    </div>
  );
}
