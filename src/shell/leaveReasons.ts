/** Tests in Node have none. */
const page = typeof window === "undefined" ? undefined : window;

/** One for each thing that would be lost with the page. */
const holds = new Set<symbol>();

function askFirst(event: BeforeUnloadEvent): void {
  event.preventDefault();
}

/** Makes the browser ask before the page goes, until what this returns is called. The reason is for whoever reads the call. */
export function holdPage(reason: string): () => void {
  const hold = Symbol(reason);
  holds.add(hold);
  page?.addEventListener("beforeunload", askFirst);
  return () => {
    holds.delete(hold);
    if (holds.size === 0) page?.removeEventListener("beforeunload", askFirst);
  };
}

export const isPageHeld = () => holds.size > 0;

/** Asked before a way out takes along what holds the page. */
export const WHAT_EXIT_LOSES =
  "Not everything that you have written, sent or recorded has reached the House. If you exit now, it is lost.";

/** For a page that must go, whatever it holds: the member signs out, or somebody else has signed in. */
export function letPageGo(): void {
  if (!isPageHeld()) return;
  holds.clear();
  page?.removeEventListener("beforeunload", askFirst);
}
