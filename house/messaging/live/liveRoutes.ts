import { asRecord, asText, type ReplyRecord } from "../../../src/session/requests/replyFields";
import type { Routes } from "../../routes";
import { findSignedIn, requireMember } from "../../sessions";
import { acceptSockets, type OpenedSocket, type SocketListeners } from "../../sockets";
import { followChanges } from "./changes";
import { mergeDocument, readCollection } from "./collections";

interface Listening {
  query: ReplyRecord;
  /** What was sent, as JSON, by the document's id. */
  sent: Map<string, string>;
}

/**
 * The House's stand-in for a hosted document database, in JSON frames. Its client begins with {type: "sign-in", token};
 * every change then tells the changed documents alone.
 *
 * listen  {id, collection, containing?: {field, value}, order_by?}   answered by `documents` or `refused`
 * stop    {id}
 * merge   {path, members}                                            `at` is the House's own time
 *
 * A `listen` without a collection is refused at once: by that a page knows that the link still lives.
 */
export const liveRoutes: Routes = ({ members, app }, house) => {
  const { store } = house;

  members.get("/messaging/live-token", ({ seat, request }) => ({
    token: asText(request.headers.authorization).replace("Bearer ", ""),
    account_id: seat.account_id,
  }));

  function open({ request, send, close }: OpenedSocket): SocketListeners {
    const { seat } = requireMember(house, request);
    /** By the id that the page gave them, of whatever kind. */
    const listenings = new Map<unknown, Listening>();

    /** Sends what is new to the page; with ids only these documents can be. */
    function update(id: unknown, { query, sent }: Listening, whole: boolean, ids?: readonly string[]): void {
      const documents = readCollection(store, seat, query, ids);
      if (!documents) {
        listenings.delete(id);
        send({ type: "refused", id });
        return;
      }
      const known = ids ?? [...sent.keys()];
      const gone = known.filter((each) => sent.has(each) && !documents.some((document) => document.id === each));
      for (const each of gone) sent.delete(each);
      const changed = documents.filter((document) => {
        const data = JSON.stringify(document.data);
        const isNew = sent.get(document.id) !== data;
        sent.set(document.id, data);
        return isNew;
      });
      if (whole) send({ type: "documents", id, whole, documents });
      else if (changed.length + gone.length > 0) send({ type: "documents", id, whole, documents: changed, gone });
    }

    const stop = followChanges(store, (collection, ids) => {
      const concerned = [...listenings].filter(([, { query }]) => query.collection === collection);
      if (concerned.length === 0) return;
      if (!findSignedIn(store, request)) close(4401, "Your session has ended. Please sign in again.");
      else for (const [id, listening] of concerned) update(id, listening, false, ids);
    });

    send({ type: "signed-in", account_id: seat.account_id });
    return {
      text: (frame) => {
        const { id } = frame;
        if (frame.type === "stop") listenings.delete(id);
        if (frame.type === "merge") mergeDocument(store, seat, asText(frame.path), asRecord(frame.members));
        if (frame.type !== "listen") return;
        const listening = { query: frame, sent: new Map() };
        listenings.set(id, listening);
        update(id, listening, true);
      },
      closed: stop,
    };
  }

  acceptSockets(app, house, "/messaging/live", open);
};
