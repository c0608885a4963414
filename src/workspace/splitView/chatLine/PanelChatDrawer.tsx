/*
 * Draws the opened conversation above the chat line: a header with the title, the state of the
 * reply and the sizes, then chips for what the panel shows, then the thread. All but the size
 * comes in through props, and what is pressed goes back out through them. The chat line mounts the
 * drawer only while it is open.
 */
import { type ReactNode, useState } from "react";
import { useFocusKept } from "../../../ui/focus/useFocusKept";
import { usePageSteps } from "../../../ui/panels/usePageSteps";
import { WordButton } from "../../../ui/primitives/WordButton";
import type { PanelChatBridge } from "./PanelChatLine";
import styles from "./PanelChatLine.module.css";
import type { PanelChatContext } from "./panelChatContext";

/**
 * The buttons stand in this order, and each word is both the label, in capitals, and the value of
 * `data-size`.
 */
const SIZES = ["compact", "standard", "tall"] as const;

interface PanelChatDrawerProps {
  about: PanelChatContext;
  bridge: PanelChatBridge;
  quickPrompts: ReactNode;
  onClose: () => void;
}

/** The host's conversation above the chat line. */
export function PanelChatDrawer({ about, bridge, quickPrompts, onClose }: PanelChatDrawerProps) {
  // Lives only as long as the drawer is mounted, so one that was minimized while "tall" opens
  // again as "standard".
  const [size, setSize] = useState<(typeof SIZES)[number]>("standard");
  // An empty title, price or filter leaves its chip out; without a `detailTitle` the header names
  // the panel instead.
  const { panelTitle, detailTitle, detailPrice, filterQuery } = about;
  // What was pressed in the thread is gone once the reply begins.
  const drawer = useFocusKept<HTMLElement>(bridge.busy);
  usePageSteps(drawer, 1, onClose);
  return (
    <section ref={drawer} tabIndex={-1} aria-label="Concierge" className={styles.drawer} data-size={size}>
      <header className={styles.head}>
        <span className={styles.label}>CONCIERGE · {(detailTitle || panelTitle).toUpperCase()}</span>
        <span role="status" className={styles.label}>
          {bridge.busy ? "STREAMING…" : "SYNCED WITH THE QENT"}
        </span>
        <div className={styles.sizes}>
          {SIZES.map((each) => (
            <WordButton key={each} quiet aria-pressed={each === size} onClick={() => setSize(each)}>
              {each.toUpperCase()}
            </WordButton>
          ))}
        </div>
        <WordButton quiet onClick={onClose}>
          MINIMIZE ▾
        </WordButton>
      </header>
      <div className={styles.chips}>
        <span className={styles.label}>PANEL: {panelTitle}</span>
        {detailTitle ? (
          <span className={styles.label}>
            LISTING: {detailTitle}
            {detailPrice ? ` · ${detailPrice}` : ""}
          </span>
        ) : null}
        {filterQuery ? <span className={styles.label}>FILTER: {filterQuery}</span> : null}
        {quickPrompts}
      </div>
      <div className={styles.thread}>{bridge.thread}</div>
    </section>
  );
}
