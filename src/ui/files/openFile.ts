import { hear } from "../../shell/houseEvents";
import { saveFile } from "./saveFile";

/**
 * Types that a browser only ever shows. An opened file belongs to this page's origin, so HTML, SVG or XML could run
 * scripts that read the session. Two types in one text are refused: browsers go by the last.
 */
const SHOWN_ONLY =
  /^(application\/pdf|text\/plain|(audio|video)\/[\w.-]+|image\/(png|jpe?g|gif|webp|avif|bmp))\s*(;[^,]*)?$/;

function canShow({ type }: Blob): boolean {
  // A browser without a viewer would save a PDF under the name of its address.
  return SHOWN_ONLY.test(type) && (navigator.pdfViewerEnabled || !type.startsWith("application/pdf"));
}

/** Shows a file in a new window. One that isn't safe or possible to show, or whose window is blocked, is saved instead. */
export function openFile(content: Blob, fileName: string): void {
  if (canShow(content)) {
    // The new window saves and reloads its file by this address, which therefore lasts as long as this page.
    const address = URL.createObjectURL(content);
    // With "noopener" the answer would be null for an opened window too, and its file would be saved as well.
    const opened = window.open(address, "_blank");
    if (opened) {
      opened.opener = null;
      hear("zorv:member-left", () => opened.close());
      return;
    }
    URL.revokeObjectURL(address);
  }
  saveFile(content, fileName);
}
