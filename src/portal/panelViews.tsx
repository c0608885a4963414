import { asText, firstText } from "../session/requests/replyFields";
import { CLIENT_PANEL_ALIASES } from "../workspace/panels/seatPanelAliases";
import type { CustomPanelInputs, PanelCustomViews, PanelView } from "../workspace/splitView/panelCommand";
import { PlaceView } from "./PlaceView";
import { type PanelConversation, PLACES } from "./places";

/** What a panel's command asks for, in the words that every place knows. */
const askedBy = (command: CustomPanelInputs) => ({
  seq: command.seq,
  record: firstText(command, "highlight_doc_id", "entity_id") || undefined,
  tab: firstText(command, "focus_section", "subTab") || asText(command.filters.tab) || undefined,
  command,
});

/** The panels that a screen can show, as the split view takes them. */
export function panelViews(conversation: PanelConversation | null): PanelCustomViews {
  const views: Record<string, PanelView> = {};
  for (const place of PLACES) {
    if (!place.panel || (place.needsConversation && !conversation)) continue;
    views[place.panel] = (command) => (
      <PlaceView place={place} conversation={conversation ?? undefined} {...askedBy(command)} />
    );
  }
  // The other names of the panels that are there.
  for (const [name, key] of Object.entries(CLIENT_PANEL_ALIASES)) {
    const view = views[key];
    if (view && !Object.hasOwn(views, name)) views[name] = view;
  }
  return views;
}
