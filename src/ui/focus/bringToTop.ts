/** What the member does when they go on by themselves. */
const OWN_MOVES = ["wheel", "pointerdown", "keydown"];

/**
 * Scrolls an element to the top, and again whenever what lies around it grows: that is read in its own time. It ends with
 * the member's next move, or with the returned function.
 */
export function bringToTop(element: Element, around: Element, behavior: ScrollBehavior = "instant"): () => void {
  const grown = new ResizeObserver(() => element.scrollIntoView({ behavior, block: "start" }));
  grown.observe(around);
  const stop = () => {
    grown.disconnect();
    for (const move of OWN_MOVES) window.removeEventListener(move, stop);
  };
  for (const move of OWN_MOVES) window.addEventListener(move, stop, { passive: true });
  return stop;
}
