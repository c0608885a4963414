import { lastingStorage, tabStorage } from "../shell/browserStorage";
import { raise } from "../shell/houseEvents";
import { askHouse } from "./requests/askHouse";

/** Which of the House's two desks the member is at: property, or the Private Office. */
export type HouseMode = "real_estate" | "corporate";

declare module "../shell/houseEvents" {
  interface HouseEvents {
    "zorv-house-mode": { mode: HouseMode };
    /** Back to the conversation, from wherever the member is. */
    "zq:go-chat-home": { fromSplitView?: boolean; fromCommandHeader?: boolean } | undefined;
  }
}

const MODE_KEY = "zorv_desk_mode";

/** The mode of a browser that keeps nothing, until the page goes. */
let unstored: HouseMode | null = null;

export const readHouseMode = (): HouseMode =>
  unstored ?? (lastingStorage.read(MODE_KEY) === "corporate" ? "corporate" : "real_estate");

/** Changes the mode and nothing else. */
export function setHouseMode(mode: HouseMode): void {
  unstored = lastingStorage.write(MODE_KEY, mode) ? null : mode;
  raise("zorv-house-mode", { mode });
}

/** "1" asks the concierge to show its home board next. */
export const OPEN_HOME_KEY = "zq_open_home";

/** Takes the member to the other desk, where its home board stands first. The House is told, and needn't answer. */
export function switchHouseMode(mode: HouseMode): void {
  tabStorage.write(OPEN_HOME_KEY, "1");
  setHouseMode(mode);
  raise("zq:go-chat-home");
  askHouse("/corporate/desk-preference", { body: { desk: mode }, mayBeEmpty: true }).catch(() => {});
}
