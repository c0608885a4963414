/*
 * Binds the members' conversation requests to the functions that carry them out. Each route that
 * names a conversation hands the seat and the id to `requireChat` before anything is read or
 * written, and the work then goes on with the chat it returns or with the id it let through.
 * Fetching messages does not move the read mark; that takes the separate read request or a message
 * of one's own. The handoff text on the chat decides whether the House takes part, and in what
 * state.
 */
import { isHouseRole } from "../../src/session/houseRoles";
import { asText } from "../../src/session/requests/replyFields";
import { askedLimit } from "../askedLimit";
import { Refusal } from "../refusal";
import type { Routes } from "../routes";
import { say } from "./assistant";
import { postCard, readCard } from "./cards";
import { membersOf, openHouseRoom, requireChat, touchChat } from "./chats";
import { listChats } from "./conversationList";
import { readMessages, shownMessage } from "./messages";
import { markRead } from "./posting";

/** What members write to the House and to each other. */
export const messagingRoutes: Routes = ({ members }, house) => {
  const { store } = house;

  members.get("/messaging/conversations", ({ seat }) => listChats(store, seat));

  // An empty `last_read` turns into undefined, so the field drops out of the JSON reply.
  members.get("/messaging/conversations/:id", ({ seat, id }) => ({
    members: membersOf(store, requireChat(store, seat, id)).map(({ account_id, name, last_read }) => ({
      id: account_id,
      name,
      last_read: last_read || undefined,
    })),
  }));

  members.get("/messaging/conversations/:id/messages", ({ seat, id, given }) => {
    // The returned chat is not needed, but the call must stay ahead of the read: `readMessages`
    // gets no seat and cannot tell who asks.
    requireChat(store, seat, id);
    return readMessages(store, id, { limit: askedLimit(given.limit, 200, 1000) }).map((message) => ({
      id: message.id,
      conversation_id: id,
      ...shownMessage(message),
    }));
  });

  members.post("/messaging/conversations/:id/messages", ({ seat, member, id, given }) => {
    const message = say(house, requireChat(store, seat, id), { seat, member }, given.body);
    return { id: message.id };
  });

  members.post("/messaging/conversations/:id/read", ({ seat, id }) => {
    markRead(house, requireChat(store, seat, id), seat);
    return {};
  });

  members.post("/messaging/conversations/:id/share-card", ({ seat, id, given }) => {
    const chat = requireChat(store, seat, id);
    // The card is read for the seat that shares it, before anything is posted.
    postCard(house, seat, chat, readCard(store, seat, given.ctype, asText(given.ref_id)));
    return {};
  });

  // With "requested" the assistant is still active but no handoff is on offer; with "human" both
  // are false.
  members.get("/messaging/conversations/:id/handoff", ({ seat, id }) => {
    const { handoff, claimed_by } = requireChat(store, seat, id);
    return {
      house_room: handoff !== "",
      state: handoff,
      assistant_active: handoff === "assistant" || handoff === "requested",
      handoff_available: handoff === "assistant" && !isHouseRole(seat.role),
      claimed_by_name: claimed_by,
    };
  });

  members.post("/messaging/conversations/:id/handoff", ({ seat, id }) => {
    const { handoff } = requireChat(store, seat, id);
    if (!handoff) throw new Refusal(409, "The House takes no part in this conversation.");
    // Only "assistant" moves on. Asking again, or asking once the state is "human", changes
    // nothing and still succeeds.
    if (handoff === "assistant") touchChat(store, id, { handoff: "requested" });
    return {};
  });

  members.post("/messaging/house", ({ seat }) => {
    const { chat, existing } = openHouseRoom(store, seat);
    return { id: chat.id, existing };
  });
};
