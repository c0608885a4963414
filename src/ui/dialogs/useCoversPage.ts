import { type RefObject, useLayoutEffect } from "react";

/** Everything that shares the place which the element covers, and neither holds it nor lies in it. */
function elementsUnder(element: HTMLElement): Element[] {
  const place = element.offsetParent ?? document.body;
  const under: Element[] = [];
  for (let inner: Element = element; inner.parentElement && inner !== place; inner = inner.parentElement) {
    for (const sibling of inner.parentElement.children) {
      // A call that rings lies above whatever covers the page, and what is only heard lies nowhere.
      const isAbove = sibling.matches("[role=alertdialog], [aria-live]");
      if (sibling !== inner && !isAbove && !sibling.hasAttribute("inert")) under.push(sibling);
    }
  }
  return under;
}

/**
 * While a view covers the page, what lies under it can't be reached: neither by keyboard nor by a screen reader. What
 * stands beside it can, and so can dialogs that open above it.
 */
export function useCoversPage(view: RefObject<HTMLElement | null>, covers: boolean): void {
  useLayoutEffect(() => {
    const element = view.current;
    if (!covers || !element) return;
    const covered = elementsUnder(element);
    for (const each of covered) each.setAttribute("inert", "");
    if (!element.contains(document.activeElement)) element.focus();
    return () => {
      for (const each of covered) each.removeAttribute("inert");
    };
  }, [view, covers]);
}
