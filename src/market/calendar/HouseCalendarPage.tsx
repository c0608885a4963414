import { HouseCalendar } from "./HouseCalendar";

/** The calendar as a panel or a page of its own. */
export const HouseCalendarPage = () => <HouseCalendar embedded />;
