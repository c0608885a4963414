import { askHouse, HouseRefusal } from "../../session/requests/askHouse";
import { editedOver } from "../../session/requests/sameFields";
import type { MarketState } from "./calendarViews";
import {
  type MarketCalendarPayload,
  type MarketCalendarPrefs,
  readMarketCalendar,
  readMarketPrefs,
} from "./marketEvents";

/** What came of a request: the state it leads to, with its payload or its reason. */
export interface MarketReading {
  state: MarketState;
  payload?: MarketCalendarPayload;
  detail: string;
}

const UNREADABLE = "the market calendar returned an unreadable body";

const refusalOf = (failure: unknown): Pick<HouseRefusal, "status" | "message"> =>
  failure instanceof HouseRefusal ? failure : { message: String(failure) };

/** Reads so many days of the market calendar. It throws only when it is stopped, or nobody answers. */
export async function loadMarketCalendar(start: string, days: number, signal: AbortSignal): Promise<MarketReading> {
  try {
    const query = new URLSearchParams({ ...(start && { start }), days: String(days) });
    const payload = readMarketCalendar(await askHouse(`/calendar/market?${query}`, { signal }));
    if (!payload) return { state: "failed", detail: UNREADABLE };
    return { state: payload.events ? "ready" : "unavailable", payload, detail: "" };
  } catch (failure) {
    const { status } = refusalOf(failure);
    if (!status) throw failure;
    if (status === 404) return { state: "off", detail: "" };
    if (status === 401 || status === 403) {
      return { state: "denied", detail: "this session may not read the market calendar" };
    }
    return { state: "failed", detail: status < 400 ? UNREADABLE : `the market calendar returned ${status}` };
  }
}

const PREFS = "/calendar/market/prefs";

/** Keeps the preferences, always whole: what was changed of those `shown` goes over what another device has changed. */
export async function saveMarketPrefs(
  prefs: MarketCalendarPrefs,
  shown: MarketCalendarPrefs,
): Promise<MarketCalendarPrefs> {
  const now = readMarketPrefs(await askHouse(PREFS)) ?? shown;
  const body = { ...now, ...editedOver(now, prefs, shown) };
  return readMarketPrefs(await askHouse(PREFS, { method: "PUT", body })) ?? body;
}

/** Where a failed save leaves the calendar. */
export function unsavedReading(failure: unknown): MarketReading {
  const { status = 0, message } = refusalOf(failure);
  if (status === 404) return { state: "off", detail: "" };
  return { state: "failed", detail: status >= 400 ? "the change could not be saved" : message };
}
