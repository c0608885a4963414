import { pause } from "../../shell/pause";
import { onTopDialog, topDialog } from "../../ui/dialogs/openDialogs";
import hidden from "../../ui/primitives/HiddenText.module.css";

/** A screen reader must know the region before there are words in it. */
export const NOTICED_MS = 100;
/** By then it has taken the words up. */
const TAKEN_MS = 5000;

let region: HTMLElement | undefined;
/** What stands in the region, by its message: a panel that covers the conversation draws it once more. */
const said = new Set<string>();

/** A dialog silences whatever lies outside of it, so the region is in the topmost one. */
function openRegion(): HTMLElement {
  if (region?.isConnected) return region;
  region = document.createElement("div");
  region.className = hidden.hidden ?? "";
  region.style.top = "0";
  region.setAttribute("aria-live", "polite");
  // Before all else: the styles of a dialog ask what its last element is.
  (topDialog() ?? document.body).prepend(region);
  return region;
}
// Chromium would say all that stands in it once more as the dialog above it closes.
onTopDialog(() => region?.remove());

/** In a page that lies in the background nothing is heard. */
const pageShown = () =>
  new Promise<void>((resolve) => {
    if (document.visibilityState === "visible") resolve();
    else document.addEventListener("visibilitychange", () => resolve(), { once: true });
  });

/** The message that an element belongs to. */
export const messageAround = (element: HTMLElement) => element.closest<HTMLElement>("[data-message]")?.dataset.message;

/** An element's words as they are read. Far from the window the browser doesn't know them, but it does of a copy. */
function wordsOf(element: HTMLElement): string {
  const copy = element.cloneNode(true) as HTMLElement;
  copy.className = hidden.hidden ?? "";
  copy.style.top = "0";
  // A line for each letter would take much longer.
  copy.style.width = "100vw";
  document.body.append(copy);
  // biome-ignore lint/performance/useDomNodeTextContent: it would join paragraphs and cells
  const words = copy.innerText.trim();
  copy.remove();
  return words;
}

/** Has a screen reader say what `tell` has to say by then; the same words a second time are news as well. */
export async function readOutWords(tell: () => string): Promise<void> {
  await pageShown();
  const place = openRegion();
  await pause(NOTICED_MS);
  // A dialog has closed since, as one does whose answer is told, or opened.
  if (openRegion() !== place) return readOutWords(tell);
  const words = tell();
  if (!words) return;
  const line = document.createElement("p");
  line.textContent = words;
  place.append(line);
  setTimeout(() => line.remove(), TAKEN_MS);
}

/**
 * The same for what an element shows, from its first word to its last, and `more` after it. Words that are drawn are no
 * live region themselves: each piece of an answer would be news of its own, in no order, and so would all that is old.
 */
export const readOut = (element: HTMLElement, more = ""): Promise<void> =>
  readOutWords(() => {
    const words = `${wordsOf(element)}\n${more}`.trim();
    const message = messageAround(element) ?? words;
    if (!words || said.has(message)) return "";
    said.add(message);
    setTimeout(() => said.delete(message), TAKEN_MS);
    return words;
  });
