import { askHouse, HouseRefusal } from "../../session/askHouse";
import type { MarketState } from "./calendarViews";
import {
  type MarketCalendarPayload,
  type MarketCalendarPrefs,
  readMarketCalendar,
  readMarketPrefs,
} from "./marketEvents";

/** What came of a reading: the state it leads to, with its payload or its reason. */
export interface MarketReading {
  state: MarketState;
  payload?: MarketCalendarPayload;
  detail: string;
}

const DENIED = "this session may not read the market calendar";
const UNREADABLE = "the market calendar returned an unreadable body";

/** Reads so many days of the market calendar. It never throws. */
export async function loadMarketCalendar(start: string, days: number, signal: AbortSignal): Promise<MarketReading> {
  try {
    const query = new URLSearchParams({ ...(start && { start }), days: String(days) });
    const payload = readMarketCalendar(await askHouse(`/calendar/market?${query}`, { signal }));
    if (!payload) return { state: "failed", detail: UNREADABLE };
    return { state: payload.events ? "ready" : "unavailable", payload, detail: "" };
  } catch (failure) {
    signal.throwIfAborted();
    const { status, message } = failure instanceof HouseRefusal ? failure : { message: String(failure) };
    if (status === 404) return { state: "off", detail: "" };
    if (status === 401 || status === 403) return { state: "denied", detail: DENIED };
    const isAnswer = status !== undefined && status < 400;
    return {
      state: "failed",
      detail: isAnswer ? UNREADABLE : status ? `the market calendar returned ${status}` : message,
    };
  }
}

/** Keeps the preferences, always whole. Answers what the House has kept. */
export async function saveMarketPrefs(prefs: MarketCalendarPrefs): Promise<MarketCalendarPrefs> {
  const reply = await askHouse("/calendar/market/prefs", {
    method: "PUT",
    body: prefs,
    otherwise: () => "the change could not be saved",
  });
  return readMarketPrefs(reply) ?? prefs;
}
