import { type HouseEventName, type HouseEvents, hear, raise } from "../../shell/houseEvents";
import type { TerminalStore } from "../state/terminalStore";
import { goto } from "./viewRouting";

declare module "../../shell/houseEvents" {
  interface HouseEvents {
    "zq:new-chat": undefined;
    "zq:toggle-history": undefined;
    /** Puts words into the concierge's composer. */
    "zq:concierge-prompt": string | { prompt: string };
    /** The concierge is on screen and hears what is raised for it. */
    "zorv:concierge-ready": undefined;
  }
}

let listening = false;

/** The concierge says so while it is on screen. */
export function setConciergeListening(now: boolean): void {
  listening = now;
  if (now) raise("zorv:concierge-ready");
}

export const conciergeHears = (store: TerminalStore): boolean => store.get().view === "concierge" && listening;

/**
 * Shows the concierge and raises an event for it: after the delay, and not before the concierge hears it, which takes
 * longer on a slow device.
 */
export function tellConcierge<Name extends HouseEventName>(
  store: TerminalStore,
  name: Name,
  detail: HouseEvents[Name],
  delay = 20,
): void {
  const tell = () => {
    window.dispatchEvent(new CustomEvent(name, { detail }));
  };
  if (conciergeHears(store)) {
    tell();
    return;
  }
  goto(store, "concierge");
  setTimeout(() => {
    if (listening) tell();
    else {
      const stop = hear("zorv:concierge-ready", () => {
        stop();
        tell();
      });
    }
  }, delay);
}
