import { useEffect, useLayoutEffect, useRef } from "react";

/** How far from the end still counts as reading the newest message, in pixels. */
const NEAR_END = 48;
/** For so long after a wheel, finger or key moved the thread, nothing else does. */
const HAND_MS = 250;

/**
 * Keeps the newest message in sight until the member scrolls up, and leads back to it when the newest is their own.
 * Keeps their place when older messages arrive above.
 */
export function useThreadScroll(ids: readonly string[], endsWithOwn: boolean) {
  const scroller = useRef<HTMLDivElement>(null);
  const content = useRef<HTMLDivElement>(null);
  const atEnd = useRef(true);
  const before = useRef({ first: ids[0], last: ids.at(-1), height: 0 });

  useEffect(() => {
    const view = scroller.current;
    const thread = content.current;
    if (!view || !thread) return;
    let height = view.scrollHeight;
    let moved = Number.NEGATIVE_INFINITY;
    const isInHand = () => performance.now() - moved < HAND_MS;
    const onHand = () => {
      moved = performance.now();
    };
    const follow = () => {
      if (atEnd.current && !isInHand()) view.scrollTop = view.scrollHeight;
      height = view.scrollHeight;
    };
    const onScroll = () => {
      // The event comes a moment late: the thread may have grown since, and that is no scrolling up.
      const end = atEnd.current && !isInHand() ? Math.min(height, view.scrollHeight) : view.scrollHeight;
      atEnd.current = end - view.scrollTop - view.clientHeight < NEAR_END;
    };
    const sizes = new ResizeObserver(follow);
    sizes.observe(thread);
    sizes.observe(view);
    const listening = new AbortController();
    const options = { passive: true, signal: listening.signal };
    view.addEventListener("scroll", onScroll, options);
    for (const hand of ["wheel", "touchmove", "keydown"]) view.addEventListener(hand, onHand, options);
    return () => {
      sizes.disconnect();
      listening.abort();
    };
  }, []);

  useLayoutEffect(() => {
    const view = scroller.current;
    if (!view) return;
    const { first, last, height } = before.current;
    if (endsWithOwn && ids.at(-1) !== last) atEnd.current = true;
    // Most browsers hold the place themselves, but not at the very top, and some not at all.
    const holdsItself = CSS.supports("overflow-anchor", "auto") && view.scrollTop > 0;
    if (ids[0] !== first && first !== undefined && !atEnd.current && !holdsItself) {
      view.scrollTop += view.scrollHeight - height;
    }
    before.current = { first: ids[0], last: ids.at(-1), height: view.scrollHeight };
  }, [ids, endsWithOwn]);

  return { scroller, content };
}
