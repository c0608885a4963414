import { LazyPart } from "../ui/lazy/LazyPart";
import { WordButton } from "../ui/primitives/WordButton";
import { classNames } from "../ui/styles/classNames";
import { useNarrowWindow } from "../ui/window/useNarrowWindow";
import { goto } from "./navigation/viewRouting";
import { PlaceView } from "./PlaceView";
import type { Place } from "./places";
import { useTerminal, useTerminalStore } from "./state/useTerminal";
import styles from "./ViewPage.module.css";

/** A place in the conversation's place, with what it was asked for. It scrolls, and measures itself like a panel. */
export function ViewPage({ place }: { place: Place }) {
  const store = useTerminalStore();
  // On wider windows the header has the way back.
  const narrow = useNarrowWindow();
  const request = useTerminal(({ viewRequest }) => viewRequest);
  return (
    <main className={classNames(styles.page, place.fills && styles.filled)}>
      {narrow ? (
        <WordButton quiet sign="arrowLeft" className={styles.back} onClick={() => goto(store, "concierge")}>
          CONCIERGE
        </WordButton>
      ) : null}
      <LazyPart>
        <PlaceView place={place} seq={0} {...request} />
      </LazyPart>
    </main>
  );
}
