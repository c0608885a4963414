import { useLayoutEffect, useRef } from "react";

/** How far from the end still counts as reading the newest message, in pixels. */
const NEAR_END = 48;
/** For so long after a wheel, finger or key moved the thread, nothing else does. */
const HAND_MS = 250;

/** Keeps the newest message in sight until the member scrolls up, and leads back to it when they have written `own`. */
export function useThreadScroll(own: string | undefined) {
  const scroller = useRef<HTMLDivElement>(null);
  const content = useRef<HTMLDivElement>(null);
  const atEnd = useRef(true);
  const moved = useRef(Number.NEGATIVE_INFINITY);
  const last = useRef(own);

  useLayoutEffect(() => {
    const view = scroller.current;
    const thread = content.current;
    if (!view || !thread) return;
    let top = view.scrollTop;
    let width = view.clientWidth;
    let turned = Number.NEGATIVE_INFINITY;
    const onHand = () => {
      moved.current = performance.now();
    };
    const isInHand = () => performance.now() - moved.current < HAND_MS;
    const end = () => view.scrollHeight - view.clientHeight;
    // A window that is turned breaks every line anew, and the browser shifts the thread to keep its place.
    const isTurning = () => {
      if (view.clientWidth !== width) turned = performance.now();
      width = view.clientWidth;
      return performance.now() - turned < HAND_MS;
    };
    // The thread may have grown or shrunk since, and that is no scrolling up. A search and the scrollbar need no hand.
    const wentUp = () => !isTurning() && view.scrollTop < Math.min(top, end()) - 1;
    const onScroll = () => {
      if (wentUp()) onHand();
      const isNear = end() - view.scrollTop < NEAR_END;
      atEnd.current = isNear || (atEnd.current && !isInHand());
      top = view.scrollTop;
    };
    const follow = () => {
      // Its event is still to come.
      if (wentUp()) onScroll();
      if (atEnd.current && !isInHand()) view.scrollTop = view.scrollHeight;
      top = view.scrollTop;
    };
    // Before the first picture, for the browser draws only what is near the window.
    follow();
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
    if (!own || own === last.current) return;
    atEnd.current = true;
    moved.current = Number.NEGATIVE_INFINITY;
    last.current = own;
  }, [own]);

  return { scroller, content };
}
