/*
 * Gathers the calendar's routes, its desk, one capability and the seed function into a single
 * object of type Domain.
 */
import type { Domain } from "../domain";
import { calendarDesk } from "./calendarDesk";
import { calendarRoutes } from "./calendarRoutes";
import { seedCalendar } from "./seedCalendar";

export const domain: Domain = {
  routes: [calendarRoutes],
  desk: [calendarDesk],
  capabilities: [{ id: "calendar.open", label: "Calendar", panel_id: "calendar" }],
  seed: { calendar: seedCalendar },
};
