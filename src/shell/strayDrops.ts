/** A file that is dropped where nothing takes it stays where it is; a browser would open it in the page's place. */
export function refuseStrayDrops(): void {
  const refuse = (event: DragEvent) => {
    // On the window, whoever takes the file has said so by now.
    if (event.defaultPrevented || !event.dataTransfer?.types.includes("Files")) return;
    event.preventDefault();
    event.dataTransfer.dropEffect = "none";
  };
  window.addEventListener("dragover", refuse);
  window.addEventListener("drop", refuse);
}
