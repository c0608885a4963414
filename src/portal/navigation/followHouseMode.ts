import { readCorporateDesks } from "../../corporate/corporateDesks";
import { OPEN_HOME_KEY } from "../../session/houseMode";
import { tabStorage } from "../../shell/browserStorage";
import { hear } from "../../shell/houseEvents";
import type { TerminalStore } from "../state/terminalStore";
import { tellConcierge } from "./conciergeEvents";
import { goto } from "./viewRouting";

declare global {
  /** The house mode changes for a panel's sake, not to begin at home. */
  var __zqSuppressNextHouseModeGoHome: boolean | undefined;
}

async function readDesks(store: TerminalStore): Promise<void> {
  const found = await readCorporateDesks();
  const { corporate } = store.get();
  store.change(() => ({ corporate: corporate ?? found, desksKnown: true }));
  // The Private Office has fewer views: whoever is in another one lands in its conversation.
  if (found && !corporate) goto(store, store.get().view, store.get().viewRequest ?? {});
}

/** Takes the member to the concierge of the desk that they switch to. */
export function followHouseMode(store: TerminalStore): () => void {
  void readDesks(store);
  const stops = [
    // The session may have run out before the House could say which desks it has.
    hear("zq:session-restored", () => void readDesks(store)),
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
