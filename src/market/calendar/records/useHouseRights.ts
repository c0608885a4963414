import { useLoaded } from "../../../session/loading/useLoaded";
import type { CalendarConfig } from "./calendarItem";
import { loadAppointmentsConfig, loadCalendarConfig } from "./calendarSources";

export interface HouseRights extends CalendarConfig {
  /** Why nobody knows what the member may do; "" when it is known. */
  failed: string;
  /** The House keeps appointments, and no whole calendar. */
  appointmentsOnly: boolean;
}

const NONE: HouseRights = { house: false, kinds: [], tz: "", failed: "", appointmentsOnly: false };

async function readRights(): Promise<HouseRights> {
  const whole = await loadCalendarConfig();
  const config = whole.kind === "off" ? await loadAppointmentsConfig() : whole;
  if (config.kind === "off") return NONE;
  if (config.kind === "failed") return { ...NONE, failed: config.detail };
  const { house, kinds, tz } = config;
  return { house, kinds, tz, failed: "", appointmentsOnly: whole.kind === "off" };
}

/** What the member may do in the House's calendar: nothing until it is known. */
export const useHouseRights = (): HouseRights =>
  useLoaded("calendar rights", readRights, { onReturn: true }).answer ?? NONE;
