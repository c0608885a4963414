import { newestOf } from "../notifications/notifications";
import { requireOwnClient } from "../ownClient";
import { Refusal } from "../refusal";
import type { Routes } from "../routes";
import { clientRecords, readPreference, standingOf } from "./clientRecords";

const MOST_NOTICES = 50;

/** How a client stands with the House, what they prefer, and what the House has told them. */
export const clientRecordRoutes: Routes = ({ members }, { store }) => {
  members.get("/client/standing", ({ seat }) => standingOf(store, seat));

  members.put("/client/standing/preferences", ({ seat, given }) => {
    if (!standingOf(store, seat).on_file)
      throw new Refusal(409, "Your client record is not on file with the House yet.");
    clientRecords.change(store, seat.ref, readPreference(given));
    return standingOf(store, seat);
  });

  members.get("/client/notices/:client", ({ seat, given }) => {
    requireOwnClient(seat, given.client);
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
