import { type RefObject, useLayoutEffect } from "react";
import { useEvery } from "../../ui/timing/useEvery";

/** Where the page writes: its composer, at the foot of a conversation. */
const WRITING_FOOT = "[data-writing-foot]";

const MEASURE_MS = 300;
const GAP_PX = 12;
/** Lists can be scrolled clear of the corner by so much. */
const REACH = "--zq-corner-height";

/** How far from the layer's bottom a corner must stand to keep off what the member writes in. */
function heightUnder(corner: DOMRect, layer: DOMRect): number {
  const middle = layer.top + layer.height / 2;
  // One that reaches higher is cleared, too, where there is room above it.
  const highest = Math.min(middle, layer.top + corner.height + GAP_PX);
  const heights = [...document.querySelectorAll(WRITING_FOOT)].map((foot) => {
    const { top, bottom, left, right, height } = foot.getBoundingClientRect();
    const isUnder = height > 0 && left < corner.right && right > corner.left && top > highest && bottom > middle;
    return isUnder && !foot.closest("[inert]") ? layer.bottom - top + GAP_PX : 0;
  });
  return Math.max(0, ...heights);
}

/**
 * Keeps a corner of the page clear of what the member works with. A conversation that is wide enough ends beside it (the
 * page's styles see to that by the root's mark), above any other composer it stands higher, and lists can be scrolled
 * clear of it.
 */
export function useClearCorner(corner: RefObject<HTMLElement | null>, isSmall: boolean): void {
  const measure = () => {
    const { current: element } = corner;
    const layer = element?.parentElement;
    if (!isSmall || !element || !layer) return;
    const height = heightUnder(element.getBoundingClientRect(), layer.getBoundingClientRect());
    element.style.setProperty("--zq-foot", `${Math.round(height)}px`);
    const reach = layer.getBoundingClientRect().bottom - element.getBoundingClientRect().top + GAP_PX;
    document.documentElement.style.setProperty(REACH, `${Math.round(reach)}px`);
  };
  useLayoutEffect(() => {
    if (!isSmall) return;
    const root = document.documentElement;
    root.dataset.zqCorner = "call";
    return () => {
      delete root.dataset.zqCorner;
      root.style.removeProperty(REACH);
    };
  }, [isSmall]);
  useLayoutEffect(measure);
  // Panels open, and what is written grows: nothing tells of all that may move a composer.
  useEvery(MEASURE_MS, measure);
}
