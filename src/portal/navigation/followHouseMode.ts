import { type CorporateDeskConfig, readCorporateDesks } from "../../corporate/corporateDesks";
import { OPEN_HOME_KEY, setHouseMode } from "../../session/houseMode";
import { hearReturn } from "../../session/loading/houseReading";
import { tabStorage } from "../../shell/browserStorage";
import { hear } from "../../shell/houseEvents";
import type { TerminalStore } from "../state/terminalStore";
import { tellConcierge } from "./conciergeEvents";
import { goto, hasView } from "./viewRouting";

declare global {
  /** The house mode changes for a panel's sake, not to begin at home. */
  var __zqSuppressNextHouseModeGoHome: boolean | undefined;
}

/** Takes the member to the desk that has the homes and their deals, for something there and not for its home board. */
export function leavePrivateOffice(store: TerminalStore): void {
  if (store.get().houseMode !== "corporate") return;
  globalThis.__zqSuppressNextHouseModeGoHome = true;
  setHouseMode("real_estate");
}

const FIRST_PAUSE_MS = 2000;

function takeDesks(store: TerminalStore, found: CorporateDeskConfig | null): void {
  const { corporate } = store.get();
  store.change(() => ({ corporate: corporate ?? found, desksKnown: true }));
  // The Private Office has fewer views: whoever is in another one lands in its conversation.
  if (found && !corporate && !hasView(store.get(), store.get().view)) goto(store, "concierge");
}

/** Asks which desks the House has. While it can't say, there is one, and it is asked again after longer and longer pauses. */
function followDesks(store: TerminalStore): () => void {
  let next: ReturnType<typeof setTimeout> | undefined;
  let asked = 0;
  const rest = () => {
    clearTimeout(next);
    next = undefined;
  };
  async function read(pause = FIRST_PAUSE_MS): Promise<void> {
    rest();
    asked += 1;
    const own = asked;
    const found = await readCorporateDesks().catch(() => undefined);
    if (own !== asked) return;
    takeDesks(store, found ?? null);
    if (found === undefined) next = setTimeout(() => void read(pause * 2), pause);
  }
  void read();
  const stops = [
    // The session may have run out before the House could say it.
    hear("zq:session-restored", () => void read()),
    hear("zq:session-expired", rest),
    // The pause may have grown long by then.
    hearReturn(() => {
      if (next) void read();
    }),
  ];
  return () => {
    for (const stop of stops) stop();
    asked += 1;
    rest();
  };
}

/** Takes the member to the concierge of the desk that they switch to. */
export function followHouseMode(store: TerminalStore): () => void {
  const stops = [
    followDesks(store),
    hear("zorv-house-mode", ({ mode }) => {
      const { houseMode, view } = store.get();
      // From another view, the desk that the member is at already leads there all the same.
      if (mode === houseMode && view === "concierge") return;
      store.change(() => ({ houseMode: mode }));
      if (globalThis.__zqSuppressNextHouseModeGoHome) {
        globalThis.__zqSuppressNextHouseModeGoHome = false;
        goto(store, "concierge");
        return;
      }
      tabStorage.write(OPEN_HOME_KEY, "1");
      tellConcierge(store, "zq:go-chat-home", undefined);
    }),
  ];
  return () => {
    for (const stop of stops) stop();
  };
}
