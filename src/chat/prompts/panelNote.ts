/** What the member has open beside the chat. */
export interface OpenPanelItem {
  title?: string | null;
  name?: string | null;
  /** The beginning of its text, as far as the panel could read it. */
  excerpt?: string | null;
}

/** Tells the model what lies open beside the conversation; empty when nothing does. */
export function panelSystemNote(item: OpenPanelItem | null | undefined): string {
  if (!item) return "";
  const title = JSON.stringify(item.title || item.name || "a document");
  const note = `\n\nThe member has ${title} open in the split panel beside this chat. Reference it when relevant.`;
  return item.excerpt ? `${note} Excerpt of its content: ${JSON.stringify(item.excerpt)}` : note;
}
