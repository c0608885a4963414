/*
 * Answers members' calendar requests: reading and changing lists, replying to invitations,
 * blocking days and booking calls. Handlers check and reshape what was sent, then hand it with the
 * asking seat to the booking functions, which do the writing. Reading goes through that seat as
 * well, so two members can get different answers from one path. Several paths share a handler, and
 * refusals are thrown, which ends a request before its later steps run.
 */
import { invitationText } from "../../src/market/calendar/invitation/invitationText";
import { isHouseRole } from "../../src/session/houseRoles";
import { asNumber, asText, firstText } from "../../src/session/requests/replyFields";
import { houseInstant, houseTimeText } from "../../src/ui/formats/houseTime";
import type { Seat } from "../accounts";
import { askedDay } from "../askedDay";
import { askedLimit } from "../askedLimit";
import { Refusal } from "../refusal";
import type { Routes } from "../routes";
import { addBlock, addOwn, answerInvitation, book, callGrant, changeEntry, removeEntry } from "./booking";
import { blocksOf, type CalendarEntry, itemsOf, within } from "./entries";

const LONGEST_DAYS = 62;
const KINDS = ["meeting", "viewing", "milestone", "deadline", "followup"];

/**
 * Throws instead of giving an answer to test, so it has to be called before anything is booked.
 */
const ofHouse = (seat: Seat) => {
  if (!isHouseRole(seat.role)) throw new Refusal(403, "Only the House books appointments. Write to the Desk.");
};

/** Where each list of entries lies, and who keeps what is in it. */
const LISTS: readonly (readonly [path: string, source: CalendarEntry["source"]])[] = [
  ["/calendar/events", "outside"],
  ["/calendar/appointments", "house"],
  ["/calendar/personal", "own"],
  ["/calendar/appointments/personal", "own"],
];

/** The House's calendar: appointments, members' own entries, blocked days and calls. */
export const calendarRoutes: Routes = ({ members }, house) => {
  const { store } = house;

  for (const path of ["/calendar/config", "/calendar/appointments/config"]) {
    members.get(path, ({ seat }) => ({ house: isHouseRole(seat.role), kinds: KINDS, tz: "Asia/Dubai" }));
  }

  for (const [path, source] of LISTS) {
    // Without a usable start the day is empty text, and the list then begins with what hasn't
    // ended.
    members.get(path, ({ seat, given }) => ({
      events: within(
        itemsOf(store, seat, source),
        askedDay(given.start) ?? "",
        askedLimit(given.days, 14, LONGEST_DAYS),
      ),
    }));
    // Whatever isn't a personal list books a House appointment, the outside list included, and so
    // needs a House role.
    members.post(path, ({ seat, given }) => {
      if (source === "own") return { id: addOwn(house, seat, given).id };
      ofHouse(seat);
      return { id: book(house, seat, given).id };
    });
    // The id and the seat decide, not the list in the path. A House entry sent through a personal
    // path reaches the same check in changeEntry.
    members.patch(`${path}/:id`, ({ seat, id, given }) => {
      changeEntry(house, seat, id, given);
      return {};
    });
    members.delete(`${path}/:id`, ({ seat, id }) => {
      removeEntry(house, seat, id);
      return {};
    });
  }

  members.patch("/calendar/appointments/:id/rsvp", ({ seat, id, given }) => {
    const { status } = given;
    // Checked before the entry is looked at, so any other word gets 400 even when the appointment
    // doesn't exist.
    if (status !== "accepted" && status !== "declined") throw new Refusal(400, "Accept or decline the invitation.");
    answerInvitation(house, seat, id, status);
    return {};
  });

  members.get("/calendar/appointments/:id/invite.ics", ({ seat, id, reply }) => {
    // Searched in what this seat may see, so an appointment outside its list gets 404 and the file
    // is written from the seat's own view of it.
    const item = itemsOf(store, seat, "house").find((each) => each.id === id);
    if (!item) throw new Refusal(404, "That appointment is no longer in the calendar.");
    reply.type("text/calendar; charset=utf-8");
    return invitationText(item);
  });

  for (const path of ["/calendar/appointments/block", "/calendar/blocks"]) {
    members.post(path, ({ seat, given }) => {
      const times = {
        start: firstText(given, "date", "start_date", "start"),
        end: firstText(given, "end_date", "end"),
      };
      // A block covers whole days unless all_day is exactly false; leaving it out counts as whole.
      const isWhole = given.all_day !== false;
      // For part of a day, start and end win over the date fields: given both a date and a start
      // of "2026-12-24T10:00", the start is kept with its hour.
      const written = isWhole
        ? times
        : { start: asText(given.start) || times.start, end: asText(given.end) || times.end };
      return { id: addBlock(house, seat, { ...given, ...written, all_day: isWhole }).id };
    });
    members.delete(`${path}/:id`, ({ seat, id }) => {
      // removeEntry takes other entries' ids too, so this keeps the path to blocks alone.
      if (!blocksOf(store, seat).some((block) => block.id === id))
        throw new Refusal(404, "That day is no longer blocked.");
      removeEntry(house, seat, id);
      return {};
    });
  }
  members.get("/calendar/blocks", ({ seat }) => ({
    blocks: blocksOf(store, seat).map(({ id, start, end, reason }) => ({
      id,
      start_date: start.slice(0, 10),
      end_date: end.slice(0, 10),
      reason,
    })),
  }));
  members.post("/calendar/appointments/unblock-date", ({ seat, given }) => {
    // A day that can't be read is treated like one without blocks, and both end in the same 404.
    const day = askedDay(given.date);
    const touching = day ? blocksOf(store, seat, day) : [];
    if (touching.length === 0) throw new Refusal(404, "That day isn’t blocked.");
    // Removes each block that touches the day, whole: freeing the 21st of a block from the 20th to
    // the 21st frees the 20th as well.
    for (const { id } of touching) removeEntry(house, seat, id);
    return {};
  });

  // Has no check for a House role, since members may book calls themselves.
  members.post("/calendar/appointments/video-call", ({ seat, given }) =>
    callGrant(house, book(house, seat, given, { isCall: true })),
  );
  members.post("/calendar/video-calls/schedule", ({ seat, given }) => {
    const begins = houseInstant(asText(given.scheduled_date), asText(given.scheduled_time));
    const minutes = asNumber(given.duration_minutes) ?? 30;
    if (Number.isNaN(begins.getTime())) throw new Refusal(400, "Say when the call begins.");
    // Scheduled at 10:00 for 45 minutes, a call gains 2,700,000 ms and ends at 10:45. The start is
    // checked first, as an invalid date would spoil the end too.
    const times = {
      start: houseTimeText(begins),
      end: houseTimeText(new Date(begins.getTime() + minutes * 60_000)),
    };
    return callGrant(house, book(house, seat, { ...given, ...times }, { isCall: true }));
  });
};
