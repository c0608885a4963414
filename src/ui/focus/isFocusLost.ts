/**
 * What had the focus is gone or hidden, and nothing else has taken it. For a view that may take it over, what only holds
 * that view has kept it for nobody else.
 */
export function isFocusLost(view?: Element | null): boolean {
  const focused = document.activeElement;
  return !focused || focused === document.body || !focused.checkVisibility() || Boolean(view && focused.contains(view));
}
