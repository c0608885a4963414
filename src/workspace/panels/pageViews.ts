let views: readonly string[] | null = null;

/** Says which panels the page can show. */
export function setPageViews(keys: readonly string[]): void {
  views = keys;
}

/** Whether a button that leads to this panel leads anywhere. Where nobody has said, it does. */
export const pageHasView = (key: string): boolean => views === null || views.includes(key);
