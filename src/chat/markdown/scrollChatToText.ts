const SEARCHED_LENGTH = 26;

/** Brings the last place of the page into view that shows the beginning of a text. */
export function scrollChatToText(text: string): void {
  const beginning = text.slice(0, SEARCHED_LENGTH);
  if (!beginning) return;
  requestAnimationFrame(() => {
    [...document.querySelectorAll("div, p, span")]
      .findLast((element) => element.childElementCount === 0 && element.textContent?.includes(beginning))
      ?.scrollIntoView({ behavior: "smooth", block: "center" });
  });
}
