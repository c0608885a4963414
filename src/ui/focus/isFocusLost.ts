/** What had the focus is gone or hidden, and nothing else has taken it. */
export function isFocusLost(): boolean {
  const focused = document.activeElement;
  return !focused || focused === document.body || !focused.checkVisibility();
}
