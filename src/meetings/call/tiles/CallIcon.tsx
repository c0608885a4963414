/*
 * Holds the drawings of the call's icons in one table and renders the one asked for into an svg.
 * The table's keys are also the type of the allowed names, so a button can't ask for a sign that
 * isn't drawn.
 */
import type { ReactNode } from "react";
import styles from "./CallIcon.module.css";

/**
 * Shared by `mic` and `mic-off`, so that the two differ by the stroke alone.
 */
const MICROPHONE = (
  <>
    <rect x="9" y="3" width="6" height="11" rx="3" />
    <path d="M5.5 11.5a6.5 6.5 0 0 0 13 0M12 18v3" />
  </>
);
const CAMERA = (
  <>
    <rect x="2.5" y="6.5" width="13" height="11" rx="2" />
    <path d="m15.5 11 6-3.5v9l-6-3.5" />
  </>
);
/**
 * Comes after the device in its fragment, because svg paints later shapes on top.
 */
const STRUCK = <path d="M4 3.5 20.5 20" />;

/** The signs of a call, drawn on a grid of twenty-four. */
const drawings = {
  mic: MICROPHONE,
  "mic-off": (
    <>
      {MICROPHONE}
      {STRUCK}
    </>
  ),
  cam: CAMERA,
  "cam-off": (
    <>
      {CAMERA}
      {STRUCK}
    </>
  ),
  screen: (
    <>
      <rect x="3" y="4" width="18" height="13" rx="2" />
      <path d="M12 13.5v-6M9.3 10 12 7.3l2.7 2.7M8.5 20.5h7" />
    </>
  ),
  grid: <path d="M4 4h6.5v6.5H4zM13.5 4H20v6.5h-6.5zM4 13.5h6.5V20H4zM13.5 13.5H20V20h-6.5z" />,
  speaker: <path d="M3.5 4h17v10h-17zM3.5 17h7.5v3.5H3.5zM13 17h7.5v3.5H13z" />,
  sparkle: (
    <path d="M10 6c.7 4.6 2.4 6.3 7 7-4.6.7-6.3 2.4-7 7-.7-4.6-2.4-6.3-7-7 4.6-.7 6.3-2.4 7-7zM18.5 2.5c.3 1.9 1.1 2.7 3 3-1.9.3-2.7 1.1-3 3-.3-1.9-1.1-2.7-3-3 1.9-.3 2.7-1.1 3-3z" />
  ),
  record: (
    <>
      <circle cx="12" cy="12" r="8.5" />
      <circle cx="12" cy="12" r="3.5" className={styles.dot} />
    </>
  ),
  chat: <path d="M3.5 5h17v11.5h-9l-4 3.5v-3.5h-4zM8 9.3h8M8 12.5h5" />,
  sliders: (
    <>
      <path d="M3 6.5h10M17 6.5h4M3 12h3M10 12h11M3 17.5h10M17 17.5h4" />
      <circle cx="15" cy="6.5" r="2" />
      <circle cx="8" cy="12" r="2" />
      <circle cx="15" cy="17.5" r="2" />
    </>
  ),
  flip: (
    <>
      <path d="M3 8h4l1.5-2.5h7L17 8h4v11.5H3z" />
      <path d="M8.5 13a3.7 3.7 0 0 1 6.6-1.8M15.5 14a3.7 3.7 0 0 1-6.6 1.8M15.4 9v2.4H13M8.6 18v-2.4H11" />
    </>
  ),
  copilot: (
    <>
      <rect x="4.5" y="8" width="15" height="11.5" rx="3.5" />
      <path d="M12 8V4.5M12 3.5v.01M9.3 13v1.5M14.7 13v1.5" />
    </>
  ),
  more: <path d="M5.5 12h.01M12 12h.01M18.5 12h.01" strokeWidth="2.8" />,
  leave: <path d="M2.5 13.8c5.3-5 13.7-5 19 0l-2.3 3-4-1.5v-2.7c-2.1-.7-4.3-.7-6.4 0v2.7l-4 1.5z" />,
} satisfies Record<string, ReactNode>;

/**
 * `satisfies` checks the drawings without widening their keys to `string`; a new entry in the
 * table extends this type by itself.
 */
export type CallIconName = keyof typeof drawings;

/**
 * `size` scales the result only, the grid stays: at 21 pixels one grid unit is 0.875 pixels wide.
 * The svg is hidden from screen readers, so the words must come from whatever surrounds it.
 */
export function CallIcon({ name, size = 21 }: { name: CallIconName; size?: number }) {
  return (
    <svg aria-hidden="true" className={styles.icon} viewBox="0 0 24 24" width={size} height={size}>
      {drawings[name]}
    </svg>
  );
}
