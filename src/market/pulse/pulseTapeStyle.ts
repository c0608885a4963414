const ID = "zq-pulse-tape-css";

/** The tape's movement: by one of its two copies, so that its end is its beginning. */
const CSS = `
@keyframes zq-pulse-tape { from { transform: translateX(0); } to { transform: translateX(-50%); } }
.zq-pulse-tape { display: flex; width: max-content; animation: zq-pulse-tape var(--zq-tape-s, 60s) linear infinite; }
.zq-pulse-tapewrap:hover .zq-pulse-tape, :focus-visible .zq-pulse-tape { animation-play-state: paused; }
@media (prefers-reduced-motion: reduce) {
  .zq-pulse-tapewrap { overflow-x: auto; }
  .zq-pulse-tape > [aria-hidden] { display: none; }
}
`;

/** Adds the tape's style sheet to the page once, however many strips there are. */
export function ensurePulseTapeStyle(): void {
  if (document.getElementById(ID)) return;
  const style = document.createElement("style");
  style.id = ID;
  style.textContent = CSS;
  document.head.append(style);
}

const SHORTEST_S = 30;
const S_PER_QUOTE = 3.5;

/** How long one pass takes, as the style sheet wants it. */
export const passTime = (quotes: number) => `${Math.max(SHORTEST_S, S_PER_QUOTE * quotes)}s`;
