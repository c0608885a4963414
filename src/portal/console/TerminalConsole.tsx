import { useMemo } from "react";
import { tellHouseNews } from "../../session/loading/houseReading";
import { useHouseEvent } from "../../shell/useHouseEvent";
import { CLIENT_PANEL_ALIASES } from "../../workspace/panels/seatPanelAliases";
import type { PanelCustomViews } from "../../workspace/splitView/panelCommand";
import { goHome } from "../navigation/shellRoutes";
import { panelViews } from "../panelViews";
import { SHARED_CAPABILITY_PANELS } from "../sharedPanels";
import { isOpenAt, modeInForce } from "../state/terminalStore";
import { useClientProfile } from "../state/useClientProfile";
import { useTerminal, useTerminalStore } from "../state/useTerminal";
import { ConsoleDock } from "./ConsoleDock";

/** Those that the console brings itself: its conversation belongs to them, or they look different in it. */
const OF_CONSOLE: readonly string[] = ["messages", ...SHARED_CAPABILITY_PANELS];

/** The terminal's other panels, under all their names. */
const VIEWS: PanelCustomViews = Object.fromEntries(
  Object.entries(panelViews(null)).filter(
    ([name]) => !OF_CONSOLE.includes(name) && !OF_CONSOLE.includes(CLIENT_PANEL_ALIASES[name] ?? ""),
  ),
);

const LONGEST_TOLD = 12_000;

/** What the member reads in the view: its list, or the record that lies open there. Of a long one whole lines. */
function readView(): string {
  const main = document.querySelector("main");
  // The rows of a long list that are far from the window have no text otherwise.
  main?.style.setProperty("--zq-far-rows", "visible");
  // biome-ignore lint/performance/useDomNodeTextContent: it would add the other tabs, which are hidden
  const view = main?.innerText.trim() ?? "";
  main?.style.removeProperty("--zq-far-rows");
  if (view.length <= LONGEST_TOLD) return view;
  return `${view.slice(0, view.lastIndexOf("\n", LONGEST_TOLD))}\n(The view goes on.)`;
}

/** The console under the terminal's views. It stays while the member goes from one to the next. */
export function TerminalConsole() {
  const store = useTerminalStore();
  const view = useTerminal((record) => record.view);
  const houseMode = useTerminal(modeInForce);
  const client = useClientProfile();
  const context = useMemo(() => ({ module: view, role: "client", houseMode }), [view, houseMode]);
  // A panel's way to the concierge, which isn't there to hear of it.
  useHouseEvent("zq:go-chat-home", (detail) => {
    if (detail?.fromSplitView) goHome(store);
  });
  return (
    <ConsoleDock
      module={view.toUpperCase()}
      context={context}
      // What members write to each other stays theirs.
      readView={view === "messages" ? undefined : readView}
      client={client}
      capabilityViews={VIEWS}
      // The view above shows what was confirmed below it.
      onApplied={tellHouseNews}
      isDeskOpen={(desk) => isOpenAt(desk, store.get())}
    />
  );
}
