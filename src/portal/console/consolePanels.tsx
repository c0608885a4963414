/*
 * Builds the table from panel names to the views that draw them in the console, their code loaded
 * by dynamic imports. The shared capability panels go through one common view, which is told the
 * panel's name, the opening command and the conversation; the others get none of these.
 */
import { lazyView } from "../../ui/lazy/lazyView";
import type { CustomPanelInputs, PanelCustomViews, PanelWish } from "../../workspace/splitView/panelCommand";
import type { PanelConversation } from "../places";
import { SHARED_CAPABILITY_PANELS } from "../sharedPanels";

const HouseCalendarPage = lazyView(
  async () => (await import("../../market/calendar/HouseCalendarPage")).HouseCalendarPage,
);
const LegalPanel = lazyView(async () => (await import("../../chat/counsel/LegalPanel")).LegalPanel);
const NotesPanel = lazyView(async () => (await import("../../vault/notes/NotesPanel")).NotesPanel);
const PortalMessages = lazyView(async () => (await import("../../messaging/screen/PortalMessages")).PortalMessages);
const SharedPanelView = lazyView(async () => (await import("../SharedPanelView")).SharedPanelView);

/** The panels that the console has wherever it stands. */
export const OWN_PANELS: readonly string[] = ["notes", "legal", "messages", "calendar", ...SHARED_CAPABILITY_PANELS];

/** The same as views. Their host may have a panel for the deal that a message speaks of. */
export const ownPanels = (
  conversation: PanelConversation,
  openDeals: ((wish: PanelWish) => void) | undefined,
): PanelCustomViews => ({
  ...Object.fromEntries(
    SHARED_CAPABILITY_PANELS.map((panel) => [
      panel,
      (command: CustomPanelInputs) => <SharedPanelView panel={panel} command={command} conversation={conversation} />,
    ]),
  ),
  // These stand after the spread, so a name found in both would get the view written here.
  notes: () => <NotesPanel />,
  legal: () => <LegalPanel />,
  // `goto` wraps `openDeals` with a fixed wish for the deals panel. Where the host gives no
  // `openDeals`, it stays undefined.
  messages: () => (
    <PortalMessages
      agent={false}
      goto={openDeals && (() => openDeals({ type: "custom", key: "deals", title: "Deal Rooms" }))}
    />
  ),
  calendar: () => <HouseCalendarPage />,
});
