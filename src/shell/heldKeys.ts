/**
 * A key that stays down presses once. By its second press the focus is where the first one has led: back on START, as
 * soon as a call is left.
 */
export function pressOnceWhileHeld(): void {
  const refuse = (event: KeyboardEvent) => {
    const writesLines = event.target instanceof Element && event.target.closest("textarea, [contenteditable]");
    if (event.repeat && event.key === "Enter" && !writesLines) event.preventDefault();
  };
  window.addEventListener("keydown", refuse, true);
}
