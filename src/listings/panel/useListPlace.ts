import { useLayoutEffect, useRef } from "react";

/**
 * Keeps the member's place in a list, for the scroll and for the keyboard: while a listing stands open in front of it,
 * and while its pages turn.
 */
export function useListPlace(openedRef: string | undefined, answer: unknown) {
  const scroller = useRef<HTMLDivElement>(null);
  /** Where in the list the member was; null when a card or link opened the listing. */
  const place = useRef<{ top: number; focus: Element | null } | null>(null);
  const before = useRef(openedRef);
  useLayoutEffect(() => {
    const list = scroller.current;
    if (before.current && !openedRef && list) {
      const { top, focus } = place.current ?? {};
      place.current = null;
      if (top !== undefined) list.scrollTo({ top });
      const isInList = focus instanceof HTMLElement && list.contains(focus);
      // Who writes to the concierge meanwhile goes on writing.
      if (document.activeElement === document.body) (isInList ? focus : list).focus({ preventScroll: true });
    }
    before.current = openedRef;
  }, [openedRef]);

  /** The pager goes while a page loads, and the focus with it. */
  const leftPager = useRef(false);
  useLayoutEffect(() => {
    if (!leftPager.current || !answer) return;
    leftPager.current = false;
    if (document.activeElement !== document.body) return;
    scroller.current?.querySelector<HTMLElement>("[aria-current='page']")?.focus({ preventScroll: true });
  }, [answer]);

  return {
    scroller,
    /** Before a listing opens in front of the list. */
    keepPlace: () => {
      place.current = { top: scroller.current?.scrollTop ?? 0, focus: document.activeElement };
    },
    turnPages: (turn: () => void) => {
      turn();
      leftPager.current = true;
      scroller.current?.scrollTo({ top: 0 });
    },
  };
}
