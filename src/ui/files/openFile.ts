import { tabStorage } from "../../shell/browserStorage";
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

/**
 * The windows that show the member's files, by name. They go as the member leaves, also after a reload, which loses hold of
 * them but not of their names: this module must therefore be there from the start.
 */
const OPENED_KEY = "zorv_opened_files";
const openedFiles = new Map<string, Window | null>();
for (const name of tabStorage.read(OPENED_KEY)?.split(" ") ?? []) openedFiles.set(name, null);

hear("zorv:member-left", () => {
  for (const [name, opened] of openedFiles) (opened ?? window.open("", name))?.close();
  openedFiles.clear();
});
globalThis.addEventListener?.("pagehide", () => {
  const names = [...openedFiles.keys()].filter((name) => !openedFiles.get(name)?.closed);
  if (names.length > 0) tabStorage.write(OPENED_KEY, names.join(" "));
  else tabStorage.remove(OPENED_KEY);
});

/** Shows a file in a new window. One that isn't safe or possible to show, or whose window is blocked, is saved instead. */
export function openFile(content: Blob, fileName: string): void {
  if (canShow(content)) {
    // The new window saves and reloads its file by this address, which therefore lasts as long as this page.
    const address = URL.createObjectURL(content);
    // With "noopener" the answer would be null for an opened window too, and its file would be saved as well.
    const name = crypto.randomUUID();
    const opened = window.open(address, name);
    if (opened) {
      openedFiles.set(name, opened);
      return;
    }
    URL.revokeObjectURL(address);
  }
  saveFile(content, fileName);
}
