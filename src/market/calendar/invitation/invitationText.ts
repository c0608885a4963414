import { deployment } from "../../../shell/deploymentSettings";
import type { CalendarItem } from "../records/calendarItem";

/** For an entry that says no readable time. */
const SOME_TIME = "20260101T100000Z";

/** An instant as calendar files write it: "20260312T110000Z". */
function utcTime(time: string | Date | undefined): string | undefined {
  const instant = new Date(time ?? "");
  if (Number.isNaN(instant.getTime())) return undefined;
  return `${instant.toISOString().slice(0, 19).replace(/[-:]/g, "")}Z`;
}

/** A text as a value: these signs would part it, and a line break would begin a line of the file's own. */
const inLine = (text: string) => text.replace(/[\\,;]/g, "\\$&").replace(/\r\n|[\r\n]/g, "\\n");

/** An entry as the file that other calendars read. */
export function invitationText({ id, start, end, title, location }: CalendarItem): string {
  const begins = utcTime(start) ?? SOME_TIME;
  return [
    "BEGIN:VCALENDAR",
    "VERSION:2.0",
    "PRODID:-//Zorv Qent//Institutional Calendar//EN",
    "BEGIN:VEVENT",
    `UID:${inLine(String(id))}@${deployment.portalDomain}`,
    `DTSTAMP:${utcTime(new Date())}`,
    `DTSTART:${begins}`,
    `DTEND:${utcTime(end || start) ?? begins}`,
    `SUMMARY:${inLine(title || "Zorv Qent Appointment")}`,
    ...(location ? [`LOCATION:${inLine(location)}`] : []),
    "END:VEVENT",
    "END:VCALENDAR",
  ].join("\r\n");
}
