/**
 * Enter and Escape press once while they stay down. By the second press the focus is where the first one has led: back on
 * START, as soon as a call is left, or in the dialog below the one that was closed.
 */
export function pressOnceWhileHeld(): void {
  const refuse = (event: KeyboardEvent) => {
    const writesLines = event.target instanceof Element && event.target.closest("textarea, [contenteditable]");
    if (!event.repeat || (event.key !== "Escape" && (event.key !== "Enter" || writesLines))) return;
    event.preventDefault();
    // A field or a row that answers keys by itself doesn't ask whether they were pressed anew.
    event.stopImmediatePropagation();
  };
  window.addEventListener("keydown", refuse, true);
}
