import styles from "./glyphs.module.css";

/** Signs that the House's three fonts lack, drawn on a grid of twelve. */
const drawings = {
  house: "M6 .8 11.2 6 6 11.2.8 6ZM6 4 8 6 6 8 4 6Z",
  close: "m2.5 2.5 7 7M9.5 2.5l-7 7",
  arrowUp: "M6 10.5v-9M2.5 5 6 1.5 9.5 5",
  arrowDown: "M6 1.5v9M2.5 7 6 10.5 9.5 7",
  arrowRight: "M1.5 6h9M7 2.5 10.5 6 7 9.5",
  arrowOut: "M2.5 9.5 9.5 2.5M4 2.5h5.5V8",
  arrowReply: "M2 1.5v6h8M7.5 5 10 7.5 7.5 10",
  play: "M3.5 2 10 6l-6.5 4Z",
  arrowLeft: "M10.5 6h-9M5 2.5 1.5 6 5 9.5",
  plus: "M6 1.5v9M1.5 6h9",
  minus: "M1.5 6h9",
  plusBox: "M1.5 1.5h9v9h-9ZM6 3.5v5M3.5 6h5",
  dots: "M1.7 5.7h.6v.6h-.6ZM5.7 5.7h.6v.6h-.6ZM9.7 5.7h.6v.6h-.6Z",
  dotsUp: "M5.7 1.7h.6v.6h-.6ZM5.7 5.7h.6v.6h-.6ZM5.7 9.7h.6v.6h-.6Z",
  check: "m2 6.5 2.8 2.8L10 3.5",
  lock: "M2.5 5.5h7v5h-7ZM4 5.5V3.6a2 2 0 0 1 4 0v1.9",
  folder: "M1 2.5h3.5l1 1.5H11v6H1Z",
  parcel: "M1.5 3.8 6 1.5l4.5 2.3v4.8L6 10.8 1.5 8.6ZM1.5 3.8 6 6l4.5-2.2M6 6v4.8M3.8 2.6l4.4 2.3",
  landmark: "M1.5 4.5 6 1.5l4.5 3ZM1.5 10.5h9M3 5v5M5 5v5M7 5v5M9 5v5",
  star: "m6 1.3 1.4 3 3.3.4-2.4 2.3.6 3.3L6 8.7l-2.9 1.6.6-3.3L1.3 4.7l3.3-.4Z",
  bolt: "M7 1 2.8 7H6l-1 4 4.2-6H6Z",
  menu: "M1.5 3h9M1.5 6h9M1.5 9h9",
  // Straight strokes only: a pressed sign is filled, and these enclose nothing.
  swap: "M1.5 4h9M10.5 4 8 1.5M10.5 8h-9M1.5 8 4 10.5",
  chat: "M1.5 2h9v6H6l-2.5 2.2V8h-2Z",
  conversations: "M1.5 2h9v6H6l-2.5 2.2V8h-2ZM3.5 4h5M3.5 6h3.5",
  home: "M1.5 6 6 1.8 10.5 6M3 5v5.2h6V5",
  expand: "M7 1.5h3.5V5M5 10.5H1.5V7M10.5 1.5 7 5M1.5 10.5 5 7",
  contract: "M10.5 5H7V1.5M1.5 7H5v3.5M7 5l3.5-3.5M5 7l-3.5 3.5",
  microphone: "M4.5 3a1.5 1.5 0 0 1 3 0v3a1.5 1.5 0 0 1-3 0ZM2.7 5.8a3.3 3.3 0 0 0 6.6 0M6 9.1v1.6",
  voice: "M2 5v2M4 3.5v5M6 2v8M8 3.5v5M10 5v2",
  picture: "M1.5 3.5h2l1-1.5h3l1 1.5h2v6.5h-9ZM6 4.9a1.7 1.7 0 1 0 0 3.4 1.7 1.7 0 0 0 0-3.4Z",
  spark: "M6 1.5c.4 2.8 1.7 4.1 4.5 4.5-2.8.4-4.1 1.7-4.5 4.5-.4-2.8-1.7-4.1-4.5-4.5 2.8-.4 4.1-1.7 4.5-4.5Z",
  clip: "M9 5.7 5.8 9a2.1 2.1 0 0 1-3-3l3.6-3.6a1.4 1.4 0 0 1 2 2L4.8 8a.7.7 0 0 1-1-1L7 3.8",
  camera: "M1.3 3.5h6.2v5H1.3ZM7.5 5.4l3.2-1.6v4.4L7.5 6.6",
  copy: "M4.5 4.5h6v6h-6ZM7.5 4.5v-3h-6v6h3",
  clock: "M6 1.3a4.7 4.7 0 1 0 0 9.4 4.7 4.7 0 0 0 0-9.4ZM6 3.5V6l1.8 1.2",
  buy: "M6 .8 11.2 6 6 11.2.8 6ZM6 4v4M4 6h4",
  sell: "M6 .8 11.2 6 6 11.2.8 6ZM4 6h4",
  pin: "M6 11s3.2-3.4 3.2-5.9a3.2 3.2 0 0 0-6.4 0C2.8 7.6 6 11 6 11ZM6 5.1v.01",
  pen: "m2.2 9.8.5-2.2L8 2.3l1.7 1.7-5.3 5.3Z",
  paper: "M2.5 1.2h4.7l2.3 2.3v7.3h-7ZM4.5 5.5h3M4.5 7.8h3",
  scales: "M6 1.8v8.4M4 10.2h4M2.5 3.3h7M2.5 3.3 1.2 6.5h2.6ZM9.5 3.3 8.2 6.5h2.6Z",
  search: "M5.4 2.1a3.3 3.3 0 1 0 0 6.6 3.3 3.3 0 0 0 0-6.6ZM7.8 7.8l2.4 2.4",
  bulb: "M4.5 8.1C3.6 7.4 3 6.4 3 5.1a3 3 0 0 1 6 0c0 1.3-.6 2.3-1.5 3ZM4.8 9.9h2.4",
  info: "M6 1.3a4.7 4.7 0 1 0 0 9.4 4.7 4.7 0 0 0 0-9.4ZM6 5.6v2.8M6 3.8v.01",
  vault: "M1.8 2.7h8.4v2.4H1.8ZM2.4 5.1v4.5h7.2V5.1M4.8 6.9h2.4",
  voiceNote: "M1.8 2.4h8.4v5.7H5.4L3.3 10.2V8.1H1.8ZM4.2 4.7v1.2M6 4.1v2.4M7.8 4.7v1.2",
  again: "M9.6 3.9A4.2 4.2 0 1 0 10.2 6M9.9 1.8v2.4H7.5",
  bell: "M3 4.8a3 3 0 0 1 6 0c0 3 1.2 3.6 1.2 3.6H1.8S3 7.8 3 4.8M5.1 10.2a1 1 0 0 0 1.8 0",
  sliders: "M1.5 3.6H6m2.4 0h2.1M1.5 8.4h2.1m2.4 0h4.5M7.2 2.4a1.2 1.2 0 1 0 .01 0M4.8 7.2a1.2 1.2 0 1 0 .01 0",
  warning: "M6 1.2 11.3 10.5H.7ZM6 4.8v2.6M6 9v.01",
} as const;

export type SignName = keyof typeof drawings;

/** A small drawn sign in the colour of the text around it. */
export function SignGlyph({ sign, size = 12 }: { sign: SignName; size?: number }) {
  return (
    <svg aria-hidden="true" className={styles.sign} viewBox="0 0 12 12" width={size} height={size}>
      <path d={drawings[sign]} />
    </svg>
  );
}
