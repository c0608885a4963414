/**
 * What had the focus is gone, hidden or disabled, and nothing else has taken it. For a view that may take it over, what
 * only holds that view has kept it for nobody else.
 */
export function isFocusLost(view?: Element | null): boolean {
  const focused = document.activeElement;
  if (!focused || focused === document.body || !focused.checkVisibility()) return true;
  // The browser takes the focus from it only when it next draws the page.
  return focused.matches(":disabled") || Boolean(view && focused.contains(view));
}
