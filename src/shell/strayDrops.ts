/** Where one writes, words and links are the browser's matter. */
export const isWrittenIn = (target: EventTarget | null) =>
  target instanceof Element && target.closest("input, textarea, [contenteditable]") !== null;

/** A file or link that is dropped where nothing takes it stays where it is; a browser would open it in the page's place. */
export function refuseStrayDrops(): void {
  const refuse = (event: DragEvent) => {
    const types = event.dataTransfer?.types ?? [];
    const isOpened = types.includes("Files") || (types.includes("text/uri-list") && !isWrittenIn(event.target));
    // On the window, whoever takes it has said so by now.
    if (event.defaultPrevented || !event.dataTransfer || !isOpened) return;
    event.preventDefault();
    event.dataTransfer.dropEffect = "none";
  };
  window.addEventListener("dragover", refuse);
  window.addEventListener("drop", refuse);
}
