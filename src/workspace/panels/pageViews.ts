let panels: readonly string[] | null = null;
let views: readonly string[] | null = null;

/** Says which panels the page can show beside its conversation, and which views in its place. */
export function setPageViews(panelKeys: readonly string[], viewKeys: readonly string[] = []): void {
  panels = panelKeys;
  views = viewKeys;
}

/** The panel of the page whose own key this is, however it is written; none where nobody has said what the page has. */
export const panelOfKey = (key: string): string | undefined =>
  [key, key.replaceAll("-", "_")].find((each) => panels?.includes(each));

/** Whether a button that leads to this panel leads anywhere. Where nobody has said, it does. */
export const pageHasPanel = (key: string): boolean => panels?.includes(key) ?? true;

/** The same for a view that takes the conversation's place. */
export const terminalHasView = (key: string): boolean => views?.includes(key) ?? true;
