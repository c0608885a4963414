import { type RefObject, useLayoutEffect } from "react";

/** Everything on the page that neither holds the element nor lies in it. */
function elementsAround(element: Element): Element[] {
  const around: Element[] = [];
  for (let inner = element; inner.parentElement && inner !== document.body; inner = inner.parentElement) {
    for (const sibling of inner.parentElement.children) {
      if (sibling !== inner && !sibling.hasAttribute("inert")) around.push(sibling);
    }
  }
  return around;
}

/**
 * While a view covers the page, what lies under it can't be reached: neither by keyboard nor by a screen reader.
 * Dialogs that open above it can. Afterwards the focus returns to where it was.
 */
export function useCoversPage(view: RefObject<HTMLElement | null>, covers: boolean): void {
  useLayoutEffect(() => {
    const element = view.current;
    if (!covers || !element) return;
    const before = document.activeElement;
    const covered = elementsAround(element);
    for (const each of covered) each.setAttribute("inert", "");
    if (!element.contains(document.activeElement)) element.focus();
    return () => {
      const isLeft = !document.activeElement || document.activeElement === document.body;
      const wasInside = element.contains(document.activeElement);
      for (const each of covered) each.removeAttribute("inert");
      const isGone = !element.isConnected || !element.checkVisibility();
      if (before instanceof HTMLElement && !element.contains(before) && (isLeft || (wasInside && isGone)))
        before.focus();
    };
  }, [view, covers]);
}
