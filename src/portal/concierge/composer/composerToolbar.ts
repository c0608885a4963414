/*
 * Describes the actions around the composer as plain data: toggles for the row of a wide window
 * and tiles for the drawer. Both draw on one set of store actions, so a shared tool does the same
 * in either place, while the camera and hands-free actions come from the caller. An entry whose
 * condition fails is `false` and is filtered out before the list is returned.
 */
import type { ChatToggle } from "../../../chat/widgets/ChatToggleBar";
import { recogniserClass } from "../../../meetings/dictation/speechRecogniser";
import { raise } from "../../../shell/houseEvents";
import { pageHasPanel } from "../../../workspace/panels/pageViews";
import { placeOfPanel } from "../../places";
import { changeConcierge, isOpenAt, type TerminalStore } from "../../state/terminalStore";
import type { ConciergeDesk } from "../conciergeDesk";
import { INTELLIGENCE } from "../layout/suggestions";
import { followPanelRequest, setPanelOpen, showPanel } from "../state/openPanelRequests";
import { draftVisibility } from "../turn/filingVisibility";
import { pickFiles, pickFolder } from "./pickFiles";
import type { DrawerTile } from "./ToolsDrawer";

/**
 * Both conditions must hold: the page has the panel, and the desk that the panel belongs to is
 * open in the current state.
 */
const hasIntelligence = (store: TerminalStore) =>
  pageHasPanel(INTELLIGENCE.id) && isOpenAt(placeOfPanel(INTELLIGENCE.id)?.desk, store.get());

/** Opens a room for the member and the House. */
export const startLiveCall = () =>
  raise("zq:start-video-call", { instantRoom: true, title: "House Concierge Live Call" });

/** What the member can do around the composer. The home board stays as it is behind a panel. */
const toolsOf = (store: TerminalStore) => ({
  // Reads the state at the press, so a list built earlier still flips the present value.
  toggleHome: () => changeConcierge(store, { home: !store.get().concierge.home }),
  // Both arguments are functions, so the visibility is worked out when `pickFolder` asks for it,
  // not when the tools are built.
  pickFolder: () =>
    pickFolder(
      () => changeConcierge(store, { home: false }),
      () => draftVisibility(store),
    ),
  // `void` drops the result, so the press handler returns nothing to wait for.
  openIntelligence: () => void followPanelRequest(store, INTELLIGENCE),
  openNotes: () => showPanel(store, { type: "custom", key: "notes", title: "Notes" }),
  openVault: () => showPanel(store, { type: "open-mode", mode: "pick" }),
  openMap: () => showPanel(store, { type: "open-mode", mode: "map" }),
});

interface ToolbarState {
  home: boolean;
  panelOpen: boolean;
  /** What the open panel shows. */
  panelKey: string | undefined;
  /** The folders that go along with the message. */
  folders: number;
  openCamera: () => void;
  /** It is on, or about to be. */
  handsFree: boolean;
  toggleHandsFree: () => void;
}

/** The row of words under the composer of a wide window. */
export function composerToolbar(
  store: TerminalStore,
  { home, panelOpen, panelKey = "", folders, openCamera, handsFree, toggleHandsFree }: ToolbarState,
) {
  const tools = toolsOf(store);
  // The folder entry shows its count once there is one: 0 gives "FOLDER", 2 gives "2", with the
  // title keeping the word. The intelligence entry is lit for its own panel and for "portfolio",
  // but only while the panel is open; a missing `panelKey` becomes "" and matches neither.
  const items: (ChatToggle | false)[] = [
    { label: "HOME", sign: "home", active: home, onClick: tools.toggleHome },
    hasIntelligence(store) && {
      label: "RE INTEL",
      sign: "spark",
      title: INTELLIGENCE.title,
      active: panelOpen && [INTELLIGENCE.id, "portfolio"].includes(panelKey),
      onClick: tools.openIntelligence,
    },
    {
      label: "»",
      title: "What the House can do",
      onClick: () => changeConcierge(store, { commandsOpen: true }),
    },
    { label: folders > 0 ? String(folders) : "FOLDER", title: "FOLDER", sign: "folder", onClick: tools.pickFolder },
    { label: "CAM", onClick: openCamera },
    recogniserClass() !== undefined && { label: "HANDS-FREE", active: handsFree, onClick: toggleHandsFree },
    { label: "NOTES", onClick: tools.openNotes },
    { label: "VAULT", onClick: tools.openVault },
    { label: "MAP", onClick: tools.openMap },
    { label: "PANEL", active: panelOpen, onClick: () => setPanelOpen(store, !panelOpen) },
  ];
  // Comparing with `false` lets TypeScript narrow the element type, so the result holds toggles
  // alone without a cast.
  return items.filter((item) => item !== false);
}

/** The same on a phone, with what a wide window has elsewhere. */
export function drawerTiles(
  store: TerminalStore,
  {
    openCamera,
    toggleHandsFree,
    startConversation,
    isPhone,
  }: { isPhone: boolean } & Pick<ToolbarState, "openCamera" | "toggleHandsFree"> &
    Pick<ConciergeDesk, "startConversation">,
) {
  const tools = toolsOf(store);
  // Tiles have no active state, so unlike the row above, the list needs neither `home` nor
  // `panelOpen`. Hands-free appears only where the browser has a recogniser, as in the row.
  const tiles: (DrawerTile | false)[] = [
    hasIntelligence(store) && { label: "RE Intel", sign: "spark", onClick: tools.openIntelligence },
    { label: "Attach", sign: "clip", onClick: pickFiles },
    { label: "Folder", sign: "folder", onClick: tools.pickFolder },
    { label: "Camera", sign: "picture", onClick: openCamera },
    { label: "Meeting", sign: "camera", onClick: startLiveCall },
    recogniserClass() !== undefined && { label: "Hands-free", sign: "voice", onClick: toggleHandsFree },
    { label: "Vault", sign: "lock", onClick: tools.openVault },
    { label: "Map", sign: "pin", onClick: tools.openMap },
    { label: "Notes", sign: "pen", onClick: tools.openNotes },
    { label: "Home", sign: "home", onClick: tools.toggleHome },
    { label: "History", sign: "clock", onClick: () => changeConcierge(store, { historyOpen: true }) },
    {
      label: "New Chat",
      sign: "plus",
      onClick: () => {
        // The conversation starts first and the home board is set last, so the board shows even if
        // the start changes that flag.
        startConversation({ keepsProject: true });
        changeConcierge(store, { home: true });
      },
    },
    // Beside the conversation of a wide window, which may be as narrow as a phone's.
    !isPhone && {
      label: "Panel",
      sign: "expand",
      // The drawer isn't told whether the panel is open, so the press asks the store and sets the
      // opposite.
      onClick: () => setPanelOpen(store, !store.get().concierge.panel.open),
    },
    !isPhone && { label: "Commands", sign: "menu", onClick: () => changeConcierge(store, { commandsOpen: true }) },
  ];
  // Drops the entries that don't apply: on a phone at least Panel and Commands.
  return tiles.filter((tile) => tile !== false);
}
