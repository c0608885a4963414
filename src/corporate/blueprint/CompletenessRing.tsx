import styles from "./CompletenessRing.module.css";

const STROKE = 6;

/** How much of something is there, as a ring that closes clockwise from the top. */
export function CompletenessRing({ pct, size }: { pct: number; size: number }) {
  const share = Math.min(100, Math.max(0, Number(pct) || 0));
  const middle = size / 2;
  const circle = { cx: middle, cy: middle, r: (size - 2 * STROKE) / 2, strokeWidth: STROKE };
  return (
    <svg
      role="img"
      aria-label={`${share} percent`}
      viewBox={`0 0 ${size} ${size}`}
      width={size}
      className={styles.ring}
    >
      <circle {...circle} />
      <circle
        {...circle}
        pathLength="100"
        transform={`rotate(-90 ${middle} ${middle})`}
        // Round ends would leave a dot of nothing.
        style={{ strokeDasharray: `${share} 100`, strokeLinecap: share > 0 ? "round" : "butt" }}
      />
      <text x={middle} y={middle + 5}>
        {share}
      </text>
      <text x={middle} y={middle + 19}>
        PERCENT
      </text>
    </svg>
  );
}
