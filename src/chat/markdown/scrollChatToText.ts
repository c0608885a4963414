const SEARCHED_LENGTH = 26;
const ARRIVING = '[role="log"][aria-busy="true"]';

const nextFrame = () => new Promise(requestAnimationFrame);

/** Brings the last place of the page into view that shows the beginning of a text. */
export async function scrollChatToText(text: string): Promise<void> {
  const beginning = text.slice(0, SEARCHED_LENGTH);
  if (!beginning) return;
  const find = () =>
    [...document.querySelectorAll("div, p, span")].findLast(
      (element) => element.childElementCount === 0 && element.textContent?.includes(beginning),
    );
  await nextFrame();
  let found = find();
  // The older part of a long thread may still be on its way into the page, and pushes away what has been found.
  while (found ? found.closest(ARRIVING) : document.querySelector(ARRIVING)) {
    await nextFrame();
    found = find();
  }
  // A long thread is drawn only near the window, and the way to the rest is a guess: leap, and go on from there.
  if (found?.checkVisibility?.({ contentVisibilityAuto: true }) === false) {
    found.scrollIntoView({ block: "center" });
    await nextFrame();
    await nextFrame();
  }
  found?.scrollIntoView({ behavior: "smooth", block: "center" });
}
