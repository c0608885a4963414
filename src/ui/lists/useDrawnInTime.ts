import { type RefObject, useEffect, useState } from "react";
import { whenIdle } from "../../shell/whenIdle";
import { useNearView } from "../lazy/useNearView";

/** Few enough that a key or a click never waits for them, also on a slow machine. */
const AT_A_TIME = 4;

const waiting = new Set<() => void>();
let isAtWork = false;

async function drawWaiting(): Promise<void> {
  if (isAtWork) return;
  isAtWork = true;
  while (waiting.size > 0) {
    await whenIdle();
    for (const draw of [...waiting].slice(0, AT_A_TIME)) {
      waiting.delete(draw);
      draw();
    }
  }
  isAtWork = false;
}

/**
 * Whether an entry of a long list has its content yet: the first ones at once, each other one as it comes near the
 * visible part of the list, or when nothing else waits. Until then its frame keeps the room.
 */
export function useDrawnInTime(frame: RefObject<Element | null>, atOnce: boolean): boolean {
  const [isDrawn, setDrawn] = useState(atOnce);
  const isNear = useNearView(frame, !isDrawn);
  if (!isDrawn && (atOnce || isNear)) setDrawn(true);
  useEffect(() => {
    if (isDrawn) return;
    const draw = () => setDrawn(true);
    waiting.add(draw);
    void drawWaiting();
    return () => void waiting.delete(draw);
  }, [isDrawn]);
  return isDrawn;
}
