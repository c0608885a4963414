/*
 * Draws the calendar section of the Desk's page and carries out its requests to book, move and
 * cancel. The section lists members' wished-for viewings first, then appointments the House has
 * booked, each with actions that post back to the requests declared below. Times typed at the Desk
 * pass through one function that works out the end before anything is written. Booking passes no
 * seat, while moving and cancelling act as a staff seat looked up in the store.
 */
import type { CalendarItem } from "../../src/market/calendar/records/calendarItem";
import { asText, type ReplyRecord } from "../../src/session/requests/replyFields";
import { houseInstant, houseTimeText } from "../../src/ui/formats/houseTime";
import { findMember, findSeat, listSeats, type Seat } from "../accounts";
import type { DeskPart } from "../domain";
import { html } from "../markup";
import { action, clientField, field, writtenAction } from "../pages/deskParts";
import { Refusal } from "../refusal";
import type { House } from "../sessions";
import type { Store } from "../store";
import { book, changeEntry, removeEntry } from "./booking";
import { itemsOf, standing, writtenStart } from "./entries";

const SHOWN = 10;
const AN_HOUR = 3_600_000;

/** The Desk writes when something begins, in House time; unless an end is given, it takes as long as before, or an hour. */
function timesOf(given: ReplyRecord, { start = "", end = "", all_day }: CalendarItem = {}) {
  // "2026-12-24T11:30" becomes a day and a time; cutting the time to five characters drops
  // seconds. An all-day entry begins at midnight whatever time was sent.
  const [day = "", time = ""] = asText(given.start_at).split("T");
  const begins = houseInstant(day, all_day ? "00:00" : time.slice(0, 5));
  if (Number.isNaN(begins.getTime())) throw new Refusal(400, "Say when it begins.");
  const [lastDay = "", lastTime = ""] = asText(given.end_at).split("T");
  // Without an earlier entry both dates parse to NaN, and NaN, like a length of zero, falls
  // through to an hour. An entry from 10:00 to 11:30 gives 5,400,000 ms, so moved to 15:00 it ends
  // at 16:30.
  const length = Date.parse(end) - Date.parse(start) || AN_HOUR;
  const ends = lastDay ? houseInstant(lastDay, lastTime.slice(0, 5)) : new Date(begins.getTime() + length);
  return { start: houseTimeText(begins), end: houseTimeText(ends) };
}

/** The viewings that members have put into their own calendars, for the Desk to arrange. */
const wishesOf = (store: Store) =>
  standing(store).filter(
    ({ source, kind, end }) => source === "own" && kind === "viewing" && end > houseTimeText(new Date()),
  );

/**
 * Goes from account to seat to member, and gives empty text if either is missing, so the page can
 * still be drawn.
 */
const nameOf = (store: Store, accountId: string) =>
  findMember(store, findSeat(store, accountId)?.member_id ?? "")?.name ?? "";

/** In whose name the Desk acts. */
function deskSeat({ store }: House): Seat {
  // The first staff seat found stands for the whole Desk. Without one, moving and cancelling are
  // refused before any entry is touched.
  const seat = listSeats(store).find(({ role }) => role === "staff");
  if (!seat) throw new Refusal(409, "The House has nobody at its desk.");
  return seat;
}

/*
 * POST /calendar                  {client: <ref>, title, start_at: "2026-12-24T11:30", end_at?, video?, attendees?: "a@b, c@d"}
 * POST /calendar/<id>/move        {start_at, end_at?}
 * POST /calendar/<id>/cancel      {}
 */
export const calendarDesk: DeskPart = {
  sections: [
    {
      id: "calendar",
      title: "Calendar",
      present: ({ store }) => {
        const wishes = wishesOf(store).map(
          (wish) => html`<li><div class="line"><h3>${wish.title}</h3><span class="quiet">Viewing wished for</span></div>
<p class="quiet">${writtenStart(wish)} · ${nameOf(store, wish.account_id)}${wish.notes && ` · “${wish.notes}”`}</p></li>`,
        );
        // Takes the last ten in standing order and turns them round: of twelve entries, the
        // twelfth is shown first and the third last.
        const booked = standing(store)
          .filter(({ source }) => source === "house")
          .slice(-SHOWN)
          .reverse()
          .map((entry) => {
            const { id, title, guests } = entry;
            return html`<li><div class="line"><h3>${title}</h3><span class="quiet">${id}</span></div>
<p class="quiet">${writtenStart(entry)} · ${guests.map(({ email, answer }) => `${email} ${answer}`).join(", ")}</p>
<div class="actions">${writtenAction("Move", `/calendar/${id}/move`, "Moved.", { asks: { start_at: "Begins, in House time" } })}
${action("Cancel", `/calendar/${id}/cancel`, "Cancelled.")}</div></li>`;
          });
        return html`<ul>${wishes}${booked}</ul>`;
      },
      // The field names are the keys that the booking request reads. The form asks for no end, so
      // what is booked here lasts an hour.
      form: ({ store }) => html`<form class="fields" data-post="/calendar" data-done="Booked.">
${clientField(store)}
${field("What for", "title", html`required`)}
${field("Begins, in House time", "start_at", html`type="datetime-local" required`)}
${field("Others, by address", "attendees")}
<label class="check"><input type="checkbox" name="video"><span>By video</span></label>
<div class="actions"><button class="button small">Book</button></div></form>`,
    },
  ],
  requests: ({ anyone }, house) => {
    anyone.post("/calendar", ({ given }) => {
      const attendees = asText(given.attendees).split(/[\s,]+/);
      // The worked-out times and the split addresses come after what was given, so they replace
      // the raw values of the same name.
      const wish = { ...given, ...timesOf(given), attendees, member_ref: given.client };
      return { id: book(house, undefined, wish, { isCall: given.video === true }).id };
    });
    anyone.post("/calendar/:id/move", ({ id, given }) => {
      const seat = deskSeat(house);
      // Looked up for its present length. If the id isn't found, an hour is assumed here and the
      // id is left for changeEntry to judge.
      const moved = itemsOf(house.store, seat, "house").find((item) => item.id === id);
      changeEntry(house, seat, id, timesOf(given, moved));
      return {};
    });
    anyone.post("/calendar/:id/cancel", ({ id }) => {
      removeEntry(house, deskSeat(house), id);
      return {};
    });
  },
};
