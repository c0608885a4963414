import { createHash, randomBytes } from "node:crypto";
import { asRecord, asText, firstText, type ReplyRecord } from "../../src/session/requests/replyFields";
import { Refusal } from "../refusal";
import type { Routes } from "../routes";
import { findSignedIn } from "../sessions";
import { acceptSockets } from "../sockets";
import type { Store } from "../store";
import { type Attendee, attendeesOf, insideOf, tellRecording, tellRoom } from "./attendance";
import { callerIsGone } from "./ringing";
import { mayModerate, type Room, requireJoinable, rooms, standingOf } from "./rooms";

/** Clients say something every 15 seconds; one that has been silent for so long is gone. */
const LONGEST_SILENCE_MS = 30_000;

const RELAYED = ["offer", "answer", "ice-candidate"];
const MESSAGES = ["transcript", "chat"];

/** Lets somebody in: they learn who is there, and those there learn of them. */
export function letIn(store: Store, room: Room, attendee: Attendee): void {
  const present = insideOf(store, room.id);
  attendee.isWaiting = false;
  const { clientKey } = attendee;
  if (clientKey && !room.admitted.includes(clientKey)) {
    rooms.change(store, room.id, { admitted: [...room.admitted, clientKey] });
  }
  attendee.send({
    type: "room_info",
    peer_id: attendee.peerId,
    peers: present.map(({ peerId, name }) => ({ peer_id: peerId, user_name: name })),
    ...standingOf(room),
  });
  const news = { type: "peer_joined", peer_id: attendee.peerId, user_name: attendee.name };
  tellRoom(store, room.id, news, (other) => other !== attendee);
}

/** The same browser comes back under its old id, also after the House has restarted; its further windows have others. */
function peerIdOf(store: Store, { id, join_token }: Room, clientKey: string, isHost: boolean): string {
  const taken = new Set([...attendeesOf(store, id)].map(({ peerId }) => peerId));
  for (let window = 0; ; window += 1) {
    const secret = clientKey ? `${join_token} ${clientKey} ${window}` : randomBytes(12);
    const peerId = `${isHost ? "host" : "peer"}-${createHash("sha256").update(secret).digest("hex").slice(0, 12)}`;
    if (!taken.has(peerId)) return peerId;
  }
}

/** Whether the door stands open for them; a locked one refuses. */
function mayEnter(room: Room, { isHost, clientKey }: Attendee): boolean {
  const isKnown = clientKey !== "" && room.admitted.includes(clientKey);
  if (isHost || isKnown) return true;
  if (room.room_locked) throw new Refusal(403, "This meeting is locked.");
  return !room.waiting_room && !room.removed.includes(clientKey);
}

export const tellModerators = (store: Store, roomId: string) =>
  tellRoom(store, roomId, { type: "waiting_updated" }, ({ isHost }) => isHost);

/** The meetings' signalling: it brings devices together and carries what they tell each other. */
export const signalRoutes: Routes = ({ app }, house) => {
  const { store } = house;
  acceptSockets(
    app,
    house,
    "/meetings/signal/:room",
    ({ request, opening, send, close }) => {
      const { t, ck } = asRecord(request.query);
      const id = asText(asRecord(request.params).room);
      const refuse = (message: string) => {
        send({ type: "error", message });
        close();
        return {};
      };
      const seat = findSignedIn(store, request)?.seat;
      let attendee: Attendee;
      try {
        const room = requireJoinable(store, id, asText(t));
        const isHost = mayModerate(room, seat);
        attendee = {
          send,
          close,
          peerId: peerIdOf(store, room, firstText({ ck, ...opening }, "client_key", "ck"), isHost),
          name: asText(opening.user_name).trim() || "Guest",
          clientKey: firstText({ ck, ...opening }, "client_key", "ck"),
          accountId: seat?.account_id ?? "",
          isHost,
          isWaiting: true,
        };
        const enters = mayEnter(room, attendee);
        if (seat?.account_id === room.account_id && !room.host_name) {
          rooms.change(store, id, { host_name: attendee.name });
        }
        attendeesOf(store, id).add(attendee);
        if (enters) letIn(store, rooms.require(store, id), attendee);
        else {
          send({ type: "waiting_room", peer_id: attendee.peerId });
          tellModerators(store, id);
        }
      } catch (failure) {
        if (failure instanceof Refusal) return refuse(failure.detail);
        throw failure;
      }

      let isGone = false;
      const leave = () => {
        if (isGone) return;
        isGone = true;
        clearTimeout(silence);
        attendeesOf(store, id).delete(attendee);
        if (attendee.isWaiting) tellModerators(store, id);
        else tellRoom(store, id, { type: "peer_left", peer_id: attendee.peerId });
        // Nobody records from outside; a broken line may be gone only after its browser has come back.
        const isBack = [...attendeesOf(store, id)].some(
          ({ accountId, clientKey }) => accountId === attendee.accountId || clientKey === attendee.clientKey,
        );
        if (!isBack) tellRecording(store, id, attendee, false);
        if (attendee.accountId) callerIsGone(house, id, attendee.accountId);
      };
      const silence = setTimeout(() => {
        leave();
        close();
      }, LONGEST_SILENCE_MS).unref();

      return {
        text: (frame) => {
          silence.refresh();
          if (!attendee.isWaiting) relay(store, id, attendee, frame);
        },
        closed: leave,
      };
    },
    { outlastsSession: true },
  );
};

/** Hands on what somebody in the room has sent. Who they are is the House's word, never theirs. */
function relay(store: Store, roomId: string, { peerId, name }: Attendee, frame: ReplyRecord): void {
  const type = asText(frame.type);
  const signed = { ...frame, from: peerId, user_name: name };
  if (RELAYED.includes(type)) tellRoom(store, roomId, signed, (other) => other.peerId === frame.target);
  else if (MESSAGES.includes(type)) tellRoom(store, roomId, signed, (other) => other.peerId !== peerId);
}
