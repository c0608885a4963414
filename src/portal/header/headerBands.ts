import { type RefObject, useEffectEvent, useLayoutEffect, useRef, useSyncExternalStore } from "react";
import { liveValue } from "../../shell/liveValue";

interface HeaderContents {
  /** The terminal adds controls of its own. */
  hasSlot: boolean;
  /** The member may choose between the House's desks. */
  hasHouses: boolean;
}

/** What the header has room for in a window of this width. */
function headerLayout(width: number, { hasSlot, hasHouses }: HeaderContents) {
  const isCrowded = hasHouses && hasSlot;
  /** The width from which on it is laid out like this. */
  let from = 0;
  const isFrom = (edge: number) => {
    if (width >= edge) from = Math.max(from, edge);
    return width >= edge;
  };
  const isFull = isFrom(isCrowded ? 1440 : 1360);
  const isWide = isFrom(hasSlot ? 1180 : 1080);
  const isMedium = isFrom(860);
  /** Whether these stand in the line; the slot's controls are in the menu otherwise. */
  const shows = {
    name: isFrom(260),
    home: isFrom(320),
    slot: isFrom(hasHouses ? 1280 : 1220) && hasSlot,
    // The Private Office's header is full there.
    call: isFull && (!isCrowded || isFrom(1700)),
    desk: isFrom(isCrowded ? 1700 : 1540),
    context: isFrom(isCrowded ? 1600 : 1440),
    user: isFrom(isCrowded ? 1840 : hasHouses || hasSlot ? 1720 : 1520),
  };
  return {
    band: isFull ? "full" : isWide ? "wide" : isMedium ? "medium" : "narrow",
    /** In pixels, without what the window keeps free above it. The houses have a line of their own where it is narrow. */
    height: isMedium ? 48 : hasHouses ? 82 : 46,
    shows,
    from,
  } as const;
}

/** The widest window that the header is laid out for. Enlarged letters or a translation may need more room than there is. */
const widest = liveValue(Number.POSITIVE_INFINITY);

function onResize(changed: () => void): () => void {
  window.addEventListener("resize", changed);
  return () => window.removeEventListener("resize", changed);
}

export function useHeaderLayout(contents: HeaderContents) {
  const width = useSyncExternalStore(onResize, () => window.innerWidth || 1440);
  const limit = useSyncExternalStore(widest.subscribe, widest.get);
  return { ...headerLayout(Math.min(width, limit), contents), isTight: limit < width };
}

/** On a small phone the line reaches into the margin at its end. */
const MARGIN = 10;

/** While the header's line is wider than its place, it is laid out as for a narrower window. */
export function useFittingLayout(line: RefObject<HTMLElement | null>, contents: HeaderContents) {
  const layout = useHeaderLayout(contents);
  const { from, isTight } = layout;
  /** How much of its place the line filled when a wider layout was last tried: only with less is it worth another try. */
  const tried = useRef({ from, filled: Number.POSITIVE_INFINITY });
  const measure = useEffectEvent(() => {
    const { current: element } = line;
    if (!element?.clientWidth) return;
    const widths = [...element.children].map((part) => (part as HTMLElement).offsetWidth);
    const filled = widths.reduce((sum, width) => sum + width, 0) / element.clientWidth;
    if (from && element.scrollWidth > element.clientWidth + (isTight ? 0 : MARGIN)) widest.set(from - 1);
    else if (tried.current.from !== from) tried.current = { from, filled };
    else if (filled < tried.current.filled) {
      tried.current.filled = filled;
      widest.set(Number.POSITIVE_INFINITY);
    }
  });
  const { hasSlot, hasHouses } = contents;
  // biome-ignore lint/correctness/useExhaustiveDependencies: with the layout, other parts stand in the line
  useLayoutEffect(() => {
    const { current: element } = line;
    if (!element) return;
    measure();
    const sizes = new ResizeObserver(() => measure());
    // A layout that was chosen as these changed isn't itself such a change.
    const next = requestAnimationFrame(() => {
      for (const part of [element, ...element.children]) sizes.observe(part);
    });
    return () => {
      cancelAnimationFrame(next);
      sizes.disconnect();
    };
  }, [line, from, hasSlot, hasHouses]);
  return layout;
}
