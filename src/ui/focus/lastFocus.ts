/** What had the focus last, and all that lay around it then, from the inside out. */
let path: readonly EventTarget[] = [];
globalThis.window?.addEventListener("focusin", (event) => {
  path = event.composedPath();
});

/** What had the focus last, though it may be disabled or gone by now. */
export const lastFocused = (): EventTarget | undefined => path[0];

/** The same with all that lay around it, for when it can't take the focus back. */
export const lastFocusPath = () => path;

/**
 * Whether the focus was last in this view, or where no other view is left that could keep it. What had the focus before
 * this view opened is none of its own.
 */
export function wasFocusNear(view: Element, before?: EventTarget): boolean {
  const keeper = path
    .slice(1)
    .find((around) => around instanceof Element && around.hasAttribute("tabindex") && around.checkVisibility());
  if (!(keeper instanceof Element)) return lastFocused() !== before;
  return keeper.contains(view) || view.contains(keeper);
}
