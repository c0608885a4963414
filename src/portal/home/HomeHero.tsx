/*
 * Draws the opening card of the board as one large button that calls onEnter wherever it is
 * pressed. The mode chosen by the board picks one of two sets of wording, and seatLabel supplies
 * the start of the closing line from the member's role details. The drawing behind the text is
 * inline SVG and hidden from screen readers, so the button's name comes from the text alone.
 */
import { useId } from "react";
import styles from "./HomeHero.module.css";
import shared from "./home.module.css";
import type { HomeSectionProps } from "./homeBoardProps";
import { seatLabel } from "./seatLabel";

/** A house by the water at dusk, the city behind it. */
function DuskDrawing() {
  // Gradient ids are shared by the whole page, so each drawing puts its own prefix before them.
  // Without it, two drawings would refer to the same ids.
  const id = useId();
  // With the prefix "x", fill("sky") gives "url(#xsky)". The name must match one of the gradients
  // in defs.
  const fill = (name: string) => `url(#${id}${name})`;
  // Later shapes cover earlier ones, so the order runs from sky to foreground. The horizon lies at
  // y 146: the sky is 146 high and the sea takes the other 44 of the 190. "slice" fills the box
  // and crops what is over, while xMaxYMax holds the bottom right corner, where the house stands,
  // in view.
  return (
    <svg viewBox="0 0 560 190" preserveAspectRatio="xMaxYMax slice" aria-hidden="true">
      <defs>
        <linearGradient id={`${id}sky`} x2="0" y2="1">
          <stop offset=".1" stopColor="#0b0a08" />
          <stop offset=".7" stopColor="#2a1d12" />
          <stop offset="1" stopColor="#6d4c28" />
        </linearGradient>
        <linearGradient id={`${id}sea`} x2="0" y2="1">
          <stop stopColor="#3a2917" />
          <stop offset="1" stopColor="#0b0a08" />
        </linearGradient>
        <linearGradient id={`${id}glow`} x2="0" y2="1">
          <stop stopColor="#8f6a38" />
          <stop offset="1" stopColor="#efcf8f" />
        </linearGradient>
      </defs>
      <path d="M0 0h560v146H0z" fill={fill("sky")} />
      <circle cx="296" cy="146" r="11" fill="#efcf8f" />
      <path d="M0 146h560v44H0z" fill={fill("sea")} />
      <path d="M276 151h40M281 156h30M286 162h20M291 169h10" stroke="#e8c87a" strokeOpacity=".45" strokeWidth=".8" />
      <path
        d="M150 146v-9h7v9zM161 146v-17h5v17zM170 146v-26l3-20 3 20v26zM181 146v-21h6v21zM192 146v-13l6-4v17zM203 146v-8h9v8zM218 146v-15h4v15zM227 146v-6h11v6z"
        fill="#3b2918"
      />
      <path d="M392 119h138v27H392zM446 84h84v27h-84z" fill={fill("glow")} />
      <path
        d="M378 115h182v4H378zM434 80h126v4H434zM434 111h126v4H434zM530 84h30v62h-30zM364 146h196v4H364zM419 119v27M446 84v62M474 84v62M502 84v62"
        fill="#0b0806"
        stroke="#0b0806"
        strokeWidth="1.4"
      />
      <path
        d="M350 147c3-24 2-42-3-60m0 0c-8-7-18-6-24 2m24-2c-6-11-15-14-23-11m23 11c0-11 6-17 14-18m-14 18c8-8 18-8 25-1m-25 1c10-2 18 4 20 13m-20-13c-9 0-15 6-17 15"
        fill="none"
        stroke="#0b0806"
        strokeWidth="2"
        strokeLinecap="round"
      />
      <path d="M364 153h196" stroke="#c9a961" strokeOpacity=".5" strokeWidth=".8" />
    </svg>
  );
}

/**
 * Both faces need the same three fields, because HomeHero unpacks whichever it gets in the same
 * way.
 */
const FACES = {
  realEstate: {
    house: "ZORV QENT",
    title: "THE HOUSE INTELLIGENCE",
    said: "The House knows your vault, your record and your affairs. Ask anything, or begin below.",
  },
  privateOffice: {
    house: "ZORV QENT · PRIVATE OFFICE",
    title: "SOVEREIGN INTELLIGENCE & PRIVATE OFFICE EXECUTION",
    said: "Managed Private Office desks and cross-border execution backed by Dravelin AG (Switzerland) and Dravelin Inc. (Delaware) private sovereign infrastructure: Veyra Flash Market & Orderflow Desk, Veyra MD Longevity & Medical Dossier Office, Tolva Zero-Training Unlimited Memory Vault, Tolva X Venture & Portfolio Engineering, Multi-Jurisdiction Family Office & M&A Architecture, and Global Institutional Procurement & Private Credit.",
  },
};

/** Whose house this is, and the way into the conversation. */
export function HomeHero({ isPrivateOffice, roleLabel, actorRole, surface, onEnter }: HomeSectionProps) {
  const { house, title, said } = isPrivateOffice ? FACES.privateOffice : FACES.realEstate;
  // Inside a button HTML allows only phrasing content, hence spans and b here in place of headings
  // and paragraphs.
  return (
    <button type="button" className={styles.hero} onClick={onEnter}>
      <DuskDrawing />
      <span className={shared.caption}>{house}</span>
      <b>{title}</b>
      <span className={styles.said}>{said}</span>
      <span className={styles.way}>{seatLabel(roleLabel, actorRole, surface, isPrivateOffice)} · TAP TO BEGIN →</span>
    </button>
  );
}
