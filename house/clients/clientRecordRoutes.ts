/*
 * Serves a client's standing, preferences and notices, and gives the House's own people a list of
 * its clients. Standing and preferences go by the seat of the signed-in member, so a client cannot
 * name another's record. The record itself is read and changed through clientRecords, while
 * refusals are thrown before anything is written.
 */
import { listSeats } from "../accounts";
import { requireHouseSeat } from "../houseSeat";
import { mandatesOf } from "../mandates/mandates";
import { newestOf } from "../notifications/notifications";
import { requireOwnClient } from "../ownClient";
import { Refusal } from "../refusal";
import type { Routes } from "../routes";
import type { Store } from "../store";
import { clientRecords, readPreference, standingOf } from "./clientRecords";

const MOST_NOTICES = 50;

/** Whom the House serves, each with what they look for; who has asked for nothing yet may want a home. */
const customers = (store: Store) =>
  listSeats(store)
    .filter(({ role }) => role === "client")
    .map((seat, _, clients) => {
      // One person may hold several client seats under the same member_id. The office is then
      // added to the name, as the two entries would otherwise look alike.
      const isTwice = clients.filter(({ member_id }) => member_id === seat.member_id).length > 1;
      const { tier, kyc, ceiling } = standingOf(store, seat);
      // Several mandates of one class count once: two for property and one for another class give
      // two interests.
      const wanted = new Set(mandatesOf(store, seat).map(({ cls }) => cls));
      const interests = wanted.size > 0 ? [...wanted] : ["property"];
      return {
        id: seat.ref,
        name: isTwice ? `${seat.name} (${seat.org_name})` : seat.name,
        tier,
        kyc,
        ceiling,
        interests,
      };
    });

/** How a client stands with the House, what they prefer, and what the House has told them. */
export const clientRecordRoutes: Routes = ({ members }, { store }) => {
  members.get("/client/standing", ({ seat }) => standingOf(store, seat));

  // A closed record counts as not on file as well, so it takes no preferences. The reply is read
  // anew from the store and shows the change.
  members.put("/client/standing/preferences", ({ seat, given }) => {
    if (!standingOf(store, seat).on_file)
      throw new Refusal(409, "Your client record is not on file with the House yet.");
    clientRecords.change(store, seat.ref, readPreference(given));
    return standingOf(store, seat);
  });

  members.get("/customers", ({ seat }) => {
    requireHouseSeat(seat);
    return customers(store);
  });

  members.get("/client/notices/:client", ({ seat, given }) => {
    requireOwnClient(seat, given.client);
    // The notices are found by the seat; the reference in the path is only checked against it. The
    // cut comes after the sorting, so the oldest ones drop out.
    const newest = newestOf(store, seat).slice(0, MOST_NOTICES);
    return newest.map(({ id, title, body, created_at, action_required, action_taken }) => ({
      id,
      title,
      body,
      ts: Date.parse(created_at),
      pri: action_required && !action_taken ? "action" : undefined,
    }));
  });
};
