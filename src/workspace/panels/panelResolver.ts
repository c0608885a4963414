import { AGENT_PANELS, BROKER_PANELS, DEVELOPER_PANELS, HOUSE_PANELS } from "./deskPanels";
import { CLIENT_PANELS, INVESTOR_PANELS } from "./memberPanels";
import { panelOfKey } from "./pageViews";
import { type PanelCluesSource, readPanelClues } from "./panelClues";
import type { OpenPanelRequest, PanelDescriptor } from "./panelRequest";
import { CLIENT_PANEL_ALIASES, lookupOwnString } from "./seatPanelAliases";
import type { SeatPanels } from "./seatPanels";

const SEATS = new Map<string, SeatPanels>([
  ["investor", INVESTOR_PANELS],
  ["broker", BROKER_PANELS],
  ["developer", DEVELOPER_PANELS],
  ["agent", AGENT_PANELS],
  ...["admin", "staff", "mlro", "compliance", "desk"].map((role) => [role, HOUSE_PANELS] as const),
]);

/** The panel of a seat that a request means; null when the request names none at all. */
export function resolveWorkspacePanel({
  role = "client",
  ...source
}: PanelCluesSource & { role?: string }): PanelDescriptor | null {
  const wish = readPanelClues(source);
  if (!wish) return null;
  const { rules, aliases, otherwise, open } = SEATS.get(role.trim().toLowerCase()) ?? CLIENT_PANELS;
  const rule = rules.find(({ names, when }) => (names?.includes(wish.id) ?? true) && (when?.(wish) ?? true));
  if (rule) return rule.open(wish);
  const key =
    panelOfKey(wish.id) ?? lookupOwnString(aliases, wish.id) ?? lookupOwnString(aliases, wish.id.replaceAll("-", "_"));
  return open(wish, key ?? otherwise);
}

/** Their letters, conversations and searches stand in the filters. Those of other panels are what a list is narrowed by. */
const NAMED_IN_FILTERS = ["messages", "email", "doc-search"];

/** What a client's command for a panel shows: correspondence and documents are found as by a request. */
export function panelOfCommand<Command extends { key: string } & Omit<OpenPanelRequest, "id">>(command: Command) {
  const { key: id, title, filters, entity_id, query } = command;
  if (!NAMED_IN_FILTERS.includes(lookupOwnString(CLIENT_PANEL_ALIASES, id.toLowerCase()) ?? "")) return command;
  return { ...command, ...resolveWorkspacePanel({ detail: { id, title, filters, entity_id, query } }), filters };
}
