import { useEffect, useEffectEvent, useRef } from "react";
import { isEditableElementFocused } from "../shell/viewport/viewportProbe";
import { recentPress } from "../ui/focus/recentPress";
import { LazyPart } from "../ui/lazy/LazyPart";
import { WordButton } from "../ui/primitives/WordButton";
import { classNames } from "../ui/styles/classNames";
import { useHeaderLayout } from "./header/headerBands";
import { goto } from "./navigation/viewRouting";
import { PlaceView } from "./PlaceView";
import type { Place } from "./places";
import { useTerminal, useTerminalStore } from "./state/useTerminal";
import styles from "./ViewPage.module.css";

/** A place in the conversation's place, with what it was asked for. It scrolls, and measures itself like a panel. */
export function ViewPage({ place }: { place: Place }) {
  const store = useTerminalStore();
  const hasHouses = useTerminal(({ corporate }) => corporate !== null);
  const { shows } = useHeaderLayout({ hasSlot: true, hasHouses });
  const request = useTerminal(({ viewRequest }) => viewRequest);
  const page = useRef<HTMLElement>(null);
  const opened = useEffectEvent(() => {
    // Whoever has written a sentence that leads here goes on writing.
    if (recentPress() || !isEditableElementFocused()) page.current?.focus({ preventScroll: true });
  });
  useEffect(() => opened(), []);
  return (
    <main
      ref={page}
      tabIndex={-1}
      className={classNames(styles.page, place.fills ? styles.filled : !place.isWide && styles.column)}
    >
      {/* Where the header has room, the way back stands there. */}
      {shows.slot ? null : (
        <WordButton quiet sign="arrowLeft" className={styles.back} onClick={() => goto(store, "concierge")}>
          CONCIERGE
        </WordButton>
      )}
      <LazyPart>
        <PlaceView place={place} seq={0} {...request} />
      </LazyPart>
    </main>
  );
}
