import { useEffect, useState } from "react";
import { whenIdle } from "../../shell/whenIdle";

/** Few enough that a key or a click hardly waits for them, also on a slow machine. */
const AT_A_TIME = 50;

/** The beginning of a long list, which is there at once, and more of it whenever nothing else waits. */
export function useGrowing<Entry>(entries: readonly Entry[], first: number): readonly Entry[] {
  const [count, setCount] = useState(first);
  const isWhole = count >= entries.length;
  // What joins a list that is all there doesn't take its end away, where the member may be.
  const room = entries.length + AT_A_TIME;
  if (isWhole && count < room) setCount(room);
  useEffect(() => {
    if (isWhole) return;
    let isHere = true;
    void whenIdle().then(() => {
      if (isHere) setCount(count + AT_A_TIME);
    });
    return () => {
      isHere = false;
    };
  }, [isWhole, count]);
  return isWhole ? entries : entries.slice(0, count);
}
