import { LazyPart } from "../ui/LazyPart";
import { PlaceView } from "./PlaceView";
import type { Place } from "./places";
import { useTerminal } from "./state/useTerminal";
import styles from "./ViewPage.module.css";

/** A place in the conversation's place, with what it was asked for. It scrolls, and measures itself like a panel. */
export function ViewPage({ place }: { place: Place }) {
  const request = useTerminal(({ viewRequest }) => viewRequest);
  return (
    <main className={styles.page}>
      <LazyPart>
        <PlaceView place={place} seq={0} {...request} />
      </LazyPart>
    </main>
  );
}
