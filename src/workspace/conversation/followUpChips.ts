const MOST_CHIPS = 5;

/** What a member may want next of a panel that a reply has opened, by the panel's kind. */
const PANEL_FOLLOW_UPS = new Map([
  ["places", ["Show me the street view", "Which of these suits a family best?"]],
  ["table", ["Narrow it to my budget"]],
  ["url", ["Summarise the open page"]],
]);

/** The questions below the newest reply: its own, then those on the panel that it opened. */
export function followUpChips(followups: readonly string[] = [], panelKind = ""): string[] {
  return [...new Set([...followups, ...(PANEL_FOLLOW_UPS.get(panelKind) ?? [])])].slice(0, MOST_CHIPS);
}
