/*
 * Opens meeting rooms, places and answers calls, and lets guests and moderators into what they may
 * see or change. A room's data lives in rooms and a call's in rings under the same id, so one id
 * leads to both. Members' routes check the seat, mostly through requireModerated, while guests'
 * routes rely on the join token. Moderating works on two things at once: the stored room, which
 * decides for later arrivals, and the attendees connected now, who are sent frames or closed.
 */
import { isHouseRole } from "../../src/session/houseRoles";
import { asText, firstText } from "../../src/session/requests/replyFields";
import { findSeat } from "../accounts";
import { findListing } from "../homes/listings";
import { Refusal } from "../refusal";
import { rooms as deals } from "../rooms/rooms";
import type { Routes } from "../routes";
import { findSignedIn } from "../sessions";
import type { Store } from "../store";
import { attendeesOf, tellRoom, waitingAt } from "./attendance";
import { calleesOf, endRoom, incomingFor, respond, ring, rings } from "./ringing";
import {
  joinPath,
  mayModerate,
  openRoom,
  type Room,
  requireJoinable,
  requireModerated,
  rooms,
  standingOf,
} from "./rooms";
import { letIn, tellModerators } from "./signalRoutes";

const CALLS = "meetings";
/**
 * Calls are on until "off" has been written; any other value counts as on.
 */
export const areCallsOn = (store: Store) => store.readSetting(CALLS) !== "off";
export const switchCalls = (store: Store, to: "on" | "off") => store.writeSetting(CALLS, to);

/**
 * Carries the token that requireJoinable compares when somebody follows the link.
 */
const granted = (room: Room) => ({
  room_id: room.id,
  join_token: room.join_token,
  join_path: joinPath(room),
  title: room.title,
});

/** The home that a meeting is about, or a deal that its host may read, as everybody in it sees it. */
function propertyOf(store: Store, { context_ref, account_id }: Room) {
  const host = findSeat(store, account_id);
  const deal = deals.find(store, context_ref.toUpperCase());
  // A host for whom no seat is found passes like the House's own people; any other host must own
  // the deal. If the deal may not be read, its reference is still tried below as that of a
  // listing.
  const isRead = deal && (!host || isHouseRole(host.role) || deal.account_id === account_id);
  const home = findListing(store, isRead ? deal.ref : context_ref);
  if (!home) return {};
  const { ref, title, community, price, beds, size_sqft, availability } = home;
  // A home without a price or a number of beds is shown with 0 for it.
  const property = { ref, title, community, ask_price: price ?? 0, beds: beds ?? 0, size_sqft, status: availability };
  return { property_context: property };
}

/** Meetings and calls, but for what goes over their signalling. */
export const roomRoutes: Routes = ({ members, anyone }, house) => {
  const { store } = house;

  members.get("/meetings/config", () => ({ enabled: areCallsOn(store) }));

  members.get("/meetings/mine", ({ seat }) => ({
    meetings: rooms
      .all(store)
      .filter(({ id, account_id }) => {
        // Somebody else's room is listed once its call was accepted, and then for each account
        // that was rung, not just for the one that answered. A call still ringing, declined or
        // cancelled doesn't show here.
        const taken = rings.find(store, id);
        return (
          account_id === seat.account_id || (taken?.status === "accepted" && taken.callees.includes(seat.account_id))
        );
      })
      .reverse()
      .map(({ id, title, status }) => ({ room_id: id, title, status })),
  }));

  members.post("/meetings/room", ({ seat, given }) => {
    if (!areCallsOn(store)) throw new Refusal(409, "The House takes no calls at the moment.");
    // Guests wait at the door of a room opened this way, whereas ring opens its rooms without a
    // waiting room. A title of mere spaces becomes "Meeting".
    return granted(openRoom(store, seat, { title: asText(given.title).trim() || "Meeting", waiting_room: true }));
  });

  members.post("/meetings/call", ({ seat, given }) => {
    if (!areCallsOn(store)) throw new Refusal(409, "The House takes no calls at the moment.");
    const target = {
      target_role: asText(given.target_role),
      target_account_id: asText(given.target_account_id),
      target_ref: asText(given.target_ref),
    };
    // Empty for oneself, for a stranger and for an unknown role alike, so the caller isn't told
    // which it was. It must be settled before ring, which opens the room at once.
    const callees = calleesOf(store, seat, target);
    if (callees.length === 0) throw new Refusal(404, "There is nobody to ring there.");
    const { room } = ring(house, seat, callees, {
      title: asText(given.title).trim() || "Video Call",
      target_role: target.target_role,
      context_ref: asText(given.context_ref),
    });
    return { ...granted(room), call_status: "ringing", target_role: target.target_role };
  });

  members.get("/meetings/incoming", ({ seat }) => ({ enabled: areCallsOn(store), incoming: incomingFor(store, seat) }));

  members.post("/meetings/room/:id/respond", ({ seat, id, given }) => {
    const { decision } = given;
    // Checked before respond, which takes just yes or no: a misspelt decision would otherwise
    // count as a decline and end the call for good.
    if (decision !== "accept" && decision !== "decline") throw new Refusal(400, "Accept or decline the call.");
    const room = respond(house, id, seat, decision === "accept");
    return decision === "accept" ? granted(room) : {};
  });

  members.get("/meetings/room/:id/status", ({ seat, id }) => {
    const { status, responder_name } = rings.require(store, id, seat);
    // A caller who asks has come back too late.
    return { call_status: status === "cancelled" ? "declined" : status, responder_name };
  });

  members.post("/meetings/room/:id/end", ({ seat, id }) => {
    requireModerated(store, id, seat);
    // Cancels a call that still rings, marks the room as ended, empties its recorders and tells
    // those connected. A room without a ring ends the same way, as settle then does nothing.
    endRoom(house, id);
    return {};
  });

  members.get("/meetings/room/:id", ({ seat, id }) => granted(requireModerated(store, id, seat)));

  anyone.get("/meetings/:id/me", ({ request, id, given }) => {
    const room = rooms.require(store, id);
    // A visitor who isn't signed in has no seat and so may not moderate; the token must then
    // match. Unlike joining, this also answers for a room that has ended.
    const may = mayModerate(room, findSignedIn(store, request)?.seat);
    if (!may && room.join_token !== given.t) throw new Refusal(403, "This meeting link isn’t valid.");
    const { seat } = findSignedIn(store, request) ?? {};
    return {
      can_save: may,
      can_record: may,
      can_moderate: may,
      host: seat?.account_id === room.account_id,
      house: may && seat?.account_id !== room.account_id,
      ...(may && { join_token: room.join_token }),
      ...standingOf(room),
    };
  });

  anyone.get("/meetings/join/:id", ({ id, given }) => {
    const room = requireJoinable(store, id, asText(given.t));
    return {
      video_backend: "legacy",
      ice_servers: [],
      title: room.title,
      host_name: room.host_name,
      ...standingOf(room),
      ...propertyOf(store, room),
    };
  });

  anyone.post("/meetings/join/:id/consent", ({ id, given }) => {
    requireJoinable(store, id, asText(given.t));
    // One answer is kept for each room and client key. Only a literal true counts as consent, so a
    // missing field is a no.
    store.writeSetting(
      `consent ${id} ${firstText(given, "client_key")}`,
      JSON.stringify({ recording: given.recording_consent === true, ai: given.ai_consent === true }),
    );
    return {};
  });

  members.get("/meetings/room/:id/waiting", ({ seat, id }) => {
    const { waiting_room, room_locked } = requireModerated(store, id, seat);
    const waiting = waitingAt(store, id).map(({ name, clientKey, peerId }) => ({
      user_name: name,
      client_key: clientKey,
      peer_id: peerId,
    }));
    return { waiting, waiting_room, room_locked };
  });

  members.post("/meetings/room/:id/moderate", ({ seat, id, given }) => {
    const room = requireModerated(store, id, seat);
    const { action } = given;
    const target = asText(given.target_peer);
    const attendees = [...attendeesOf(store, id)];
    const asker = attendees.find(({ accountId }) => accountId === seat.account_id);
    const by = asker?.name || room.host_name || "the host";
    // With a target_peer this is that one connection; without it, everybody waiting under the
    // given client key, which may be several windows. Those already inside are left out.
    const atDoor = attendees.filter(
      ({ isWaiting, peerId, clientKey }) => isWaiting && (target ? peerId === target : clientKey === given.client_key),
    );

    if (action === "set_waiting_room" || action === "set_lock") {
      // A missing or non-boolean value switches the lock or waiting room off. The frame carries
      // both settings, though just one was changed.
      const { waiting_room, room_locked } = rooms.change(
        store,
        id,
        action === "set_lock" ? { room_locked: given.locked === true } : { waiting_room: given.enabled === true },
      );
      tellRoom(store, id, { type: "room_policy", waiting_room, room_locked });
    } else if (action === "admit_peer") {
      for (const attendee of atDoor) {
        // Read anew for each attendee, because the pass before has changed the list. With removed
        // [a, b, c] and a and b at the door, the passes write [b, c] and then [c]; the room read
        // at the start would bring a back.
        const { removed } = rooms.require(store, id);
        rooms.change(store, id, { removed: removed.filter((key) => key !== attendee.clientKey) });
        letIn(store, rooms.require(store, id), attendee);
      }
      tellModerators(store, id);
    } else if (action === "deny_peer") {
      // Leaves admitted and removed as they are, so the same client key may come to the door
      // again. The message must go out before the connection closes.
      for (const { send, close } of atDoor) {
        send({ type: "error", message: "The host has declined your request to join." });
        close();
      }
    } else if (action === "mute_all" || action === "mute_peer") {
      const frame = { type: "host_moderation", action, target_peer: target, by };
      // Muting one reaches just that peer; muting all spares every connection of the asker's
      // account. The room itself isn't changed.
      tellRoom(store, id, frame, ({ accountId, peerId }) =>
        action === "mute_peer" ? peerId === target : accountId !== seat.account_id,
      );
    } else if (action === "remove_peer") {
      const attendee = attendees.find(({ peerId }) => peerId === target);
      if (attendee) {
        const { clientKey } = attendee;
        // Both lists change together: with admitted [a, b] and removed [c], sending a away leaves
        // [b] and [c, a]. This is stored before the connection closes, so whoever returns at once
        // is already listed as removed. Admitting them later takes the key out of removed again.
        rooms.change(store, id, {
          admitted: room.admitted.filter((key) => key !== clientKey),
          removed: [...room.removed, clientKey],
        });
        attendee.send({ type: "host_moderation", action, target_peer: target, by });
        attendee.close();
      }
    } else {
      // Only an unknown action is refused; a known one whose target has already left does nothing
      // to anybody and still succeeds.
      throw new Refusal(400, "The House doesn’t know that way to moderate.");
    }
    return {};
  });
};
