import { CalendarView } from "./CalendarView";

interface HouseCalendarPageProps {
  /** The entry whose day is to be open, as a notification asks for it. */
  record?: string;
  /** Differs with each request, so that the same entry opens again. */
  seq?: number;
}

/** The calendar as a panel or a page of its own. */
export const HouseCalendarPage = ({ record, seq }: HouseCalendarPageProps) => (
  <CalendarView embedded asked={record} seq={seq} />
);
