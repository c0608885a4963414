/*
 * Serves a member's bell: the list, a live stream, the marks for what is read, the answers and the
 * channels. Reading and answering go through notifications.change, which spreads the news to the
 * open streams, so a change made in one window shows in the others. An answer is first carried out
 * by the domains that know the event and then recorded, both in one transaction.
 */
import { asRecord, asText } from "../../src/session/requests/replyFields";
import { askedLimit } from "../askedLimit";
import { beginEventStream } from "../eventStream";
import type { Kept } from "../jsonRecords";
import { Refusal } from "../refusal";
import type { Routes } from "../routes";
import { findSignedIn } from "../sessions";
import type { Store } from "../store";
import { hearNews } from "./notificationNews";
import { type Notification, newestOf, notifications, readNow } from "./notifications";
import { changeChannels, preferencesOf } from "./preferences";

const MOST = 200;

/**
 * One transaction for all of them, so that a failure midway leaves none marked.
 */
const readAll = (store: Store, unread: Kept<Notification>[]) =>
  store.inTransaction(() => {
    for (const { id } of unread) notifications.change(store, id, readNow());
  });

/** What its member may answer it with. */
const offeredBy = ({ action_card, action_required }: Notification): string[] =>
  action_card?.actions.map(({ id }) => id) ?? (action_required ? ["acknowledge"] : []);

/** The terminal's bell: what the House has told a member, as it stands and as it comes. */
export const notificationRoutes: Routes = ({ members }, house) => {
  const { store } = house;
  const unreadOf = (seat: { account_id: string }) => notifications.of(store, seat).filter(({ unread }) => unread);

  members.get("/notifications/unified", ({ seat, given }) => {
    const limit = askedLimit(given.limit, 50, MOST);
    // However much has come since, what waits for its member stays in the list.
    const waits = (each: Notification) => each.unread || (offeredBy(each).length > 0 && !each.action_taken);
    // With a limit of 50, the record at index 55 still comes if it is unread or unanswered. The
    // count covers all unread ones, and the list holds every one of them.
    return {
      notifications: newestOf(store, seat).filter((each, at) => at < limit || waits(each)),
      unread_count: unreadOf(seat).length,
    };
  });

  members.get("/notifications/stream", ({ seat, request, reply }) => {
    const response = beginEventStream(reply);
    const stop = hearNews(store, seat.account_id, (news) => {
      const { event } = news;
      // Looked up when the news arrives, not when it was spread: a record whose transaction came
      // to nothing isn't found and isn't sent.
      const record = "passing" in news ? news.passing : notifications.find(store, news.id);
      // Whoever has signed out meanwhile hears nothing more.
      if (!findSignedIn(store, request)) response.end();
      else if (record) response.write(`event: ${event}\ndata: ${JSON.stringify(record)}\n\n`);
    });
    // Without this the listener would outlive the connection and go on writing to a closed
    // response.
    response.once("close", stop);
  });

  members.post("/notifications/:id/read", ({ seat, id }) => {
    // What is read already stays untouched, which keeps its first read_at and spares the streams
    // an update.
    if (notifications.require(store, id, seat).unread) notifications.change(store, id, readNow());
    return {};
  });

  members.post("/notifications/mark-all-read", ({ seat }) => {
    readAll(store, unreadOf(seat));
    return {};
  });

  members.post("/notifications/:id/action", ({ seat, id, given }) => {
    const notification = notifications.require(store, id, seat);
    const action = asText(given.action);
    // Comes before the check of the answer, so a second try gets 409 whatever it says.
    if (notification.action_taken) throw new Refusal(409, "You have answered this already.");
    // A notification that offers nothing refuses every answer here, such as a proposal whose card
    // has been withdrawn.
    if (!offeredBy(notification).includes(action)) throw new Refusal(400, "The House doesn't know that answer.");
    return store.inTransaction(() => {
      // Runs before the answer is recorded. If a domain refuses by throwing, the transaction is
      // undone and the notification still waits; an event that no domain handles is merely
      // recorded.
      for (const { answers = {} } of house.domains) answers[notification.event_type]?.(house, notification, action);
      return { ok: true, notification: notifications.change(store, id, { ...readNow(), action_taken: action }) };
    });
  });

  members.get("/notifications/preferences", ({ seat }) => preferencesOf(store, seat));
  members.patch("/notifications/preferences", ({ seat, given }) =>
    changeChannels(store, seat, asRecord(given.channels)),
  );
};
