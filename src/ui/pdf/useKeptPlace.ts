import { type RefObject, useEffect, useLayoutEffect, useRef } from "react";

/** A point of the view that the member zooms at, from its upper left corner. */
export interface ZoomPoint {
  x: number;
  y: number;
}

/**
 * Keeps what is in sight in its place while all that a view scrolls grows or shrinks alike, as `width` tells: around
 * the point of a gesture, else around the middle.
 */
export function useKeptPlace(view: RefObject<HTMLElement | null>, width: number): RefObject<ZoomPoint | null> {
  const gesture = useRef<ZoomPoint>(null);
  const last = useRef({ left: 0, top: 0, room: 0, height: 0, width });

  useEffect(() => {
    const scrolled = view.current;
    if (!scrolled) return;
    const remember = () => {
      last.current.left = scrolled.scrollLeft;
      last.current.top = scrolled.scrollTop;
    };
    scrolled.addEventListener("scroll", remember, { passive: true });
    return () => scrolled.removeEventListener("scroll", remember);
  }, [view]);

  useLayoutEffect(() => {
    const scrolled = view.current;
    if (!scrolled) return;
    const { clientWidth: room, clientHeight: height } = scrolled;
    const before = last.current;
    const point = gesture.current;
    gesture.current = null;
    if (before.room) {
      const growth = width / before.width;
      // Pages narrower than the view stand in its middle.
      const margin = (outer: number, inner: number) => Math.max(0, (outer - inner) / 2);
      const x = before.left + (point?.x ?? before.room / 2) - margin(before.room, before.width);
      scrolled.scrollLeft = x * growth + margin(room, width) - (point?.x ?? room / 2);
      // A document that nobody has scrolled yet goes on beginning with its first line.
      if (before.top > 0 || point) {
        const y = before.top + (point?.y ?? before.height / 2);
        scrolled.scrollTop = y * growth - (point?.y ?? height / 2);
      }
    }
    last.current = { left: scrolled.scrollLeft, top: scrolled.scrollTop, room, height, width };
  }, [view, width]);

  return gesture;
}
