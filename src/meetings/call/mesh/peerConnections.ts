import { asList, asRecord, asText, type ReplyRecord } from "../../../session/requests/replyFields";
import { asId } from "../../../session/requests/replyRecords";
import { getStoredToken } from "../../../session/sessionStore";
import { API_BASE_URL } from "../../../shell/apiAddresses";
import { iceServersIn, policyIn } from "../callRecords";
import { noticeThatHolds } from "../media/outgoingMedia";
import { applyHostModeration, refreshWaitingList } from "../moderation/hostModeration";
import { handleMeetingData } from "../moderation/meetingData";
import { broadcastPeerState, sendMeetingData } from "../moderation/sendMeetingData";
import {
  type CallSession,
  dropParticipant,
  patchParticipant,
  showParticipant,
  showRemoteRecording,
} from "../session/callState";
import { teardownCall } from "../session/endCall";
import { openSignalSocket } from "./signalSocket";

type Kind = "audio" | "video";

/** Everybody connected with everybody; the House's signalling brings them together. */
export interface Mesh {
  send: (frame: object) => void;
  /** Gives every peer another track of the member's, or none. */
  replaceTrack: (kind: Kind, track: MediaStreamTrack | undefined) => void;
  /** Enters the room anew, with whatever session there is now. */
  rejoin: () => void;
  close: () => void;
}

const CONNECTION_ERROR = "Connection error.";
/** By then, two who reach each other over the House have restarted their connection. */
const LONGEST_RESTART_MS = 10_000;

/** What a video may take for each of so many connections. */
function limitsFor(connections: number): RTCRtpEncodingParameters {
  if (connections <= 1) return { maxBitrate: 4_500_000, maxFramerate: 30, scaleResolutionDownBy: 1 };
  if (connections <= 4) return { maxBitrate: 1_500_000, maxFramerate: 24, scaleResolutionDownBy: 1.25 };
  return { maxBitrate: 650_000, maxFramerate: 20, scaleResolutionDownBy: 2 };
}

/** The line for a kind, also while nothing goes over it. */
const lineFor = (connection: RTCPeerConnection, kind: Kind) =>
  connection.getTransceivers().find(({ receiver }) => receiver.track.kind === kind);

/** One that is restarted from another network may look connected, though the other side has never heard of it. */
const stands = ({ connectionState, signalingState }: RTCPeerConnection) =>
  connectionState === "connected" && signalingState === "stable";

function signalAddress({ wish, clientKey }: CallSession): string {
  const { roomId, token } = wish;
  const query = new URLSearchParams({ t: token, ck: clientKey });
  return `${API_BASE_URL.replace(/^http/, "ws")}/meetings/signal/${encodeURIComponent(roomId)}?${query}`;
}

export function joinMesh(call: CallSession): Mesh {
  const peers = new Map<string, RTCPeerConnection>();
  const { state, change } = call;

  const ownTrack = (kind: Kind) => (kind === "audio" ? call.media.local.getAudioTracks()[0] : call.media.outgoing);

  async function limitVideo(connection: RTCPeerConnection): Promise<void> {
    const sender = lineFor(connection, "video")?.sender;
    if (!sender) return;
    const parameters = sender.getParameters();
    const [first, ...others] = parameters.encodings ?? [];
    parameters.encodings = [{ ...first, ...limitsFor(peers.size) }, ...others];
    await sender.setParameters(parameters).catch(() => {});
  }

  function forget(id: string): void {
    peers.get(id)?.close();
    peers.delete(id);
  }

  /** Closes the connection to a peer that has one, and takes them out of the call. */
  function remove(id: string): void {
    forget(id);
    dropParticipant(call, id);
  }

  const isCurrent = (id: string, connection: RTCPeerConnection) => peers.get(id) === connection;

  async function offer(id: string, connection: RTCPeerConnection, options?: RTCOfferOptions): Promise<void> {
    await connection.setLocalDescription(await connection.createOffer(options));
    if (!isCurrent(id, connection)) return;
    socket.send({ type: "offer", target: id, sdp: connection.localDescription });
    await limitVideo(connection);
  }

  /** Of two whose connection has failed, one offers and the other waits for it. */
  function restart(id: string, connection: RTCPeerConnection): void {
    connection.restartIce?.();
    if (state.get().ownId < id) void offer(id, connection, { iceRestart: true }).catch(() => {});
  }

  /** With nobody left, it may be the member's own network that has changed: the line is dead then, and looks open. */
  function renewIfAlone(id: string, connection: RTCPeerConnection): void {
    // Where several have failed, the first to be missed has renewed it.
    if (state.get().status !== "in" || !isCurrent(id, connection)) return;
    if (![...peers.values()].some(stands)) socket.renew();
  }

  function connectTo(id: string): RTCPeerConnection {
    const connection = new RTCPeerConnection({ iceServers: [...call.iceServers] });
    let hasWorked = false;
    peers.set(id, connection);
    connection.onicecandidate = ({ candidate }) => {
      if (candidate) socket.send({ type: "ice-candidate", target: id, candidate });
    };
    connection.ontrack = ({ track }) => {
      if (!isCurrent(id, connection)) return;
      const { stream } = showParticipant(call, id, {});
      // What a former connection brought has ended.
      for (const old of stream.getTracks()) if (old.kind === track.kind) stream.removeTrack(old);
      stream.addTrack(track);
      showParticipant(call, id, { stream });
    };
    connection.onconnectionstatechange = () => {
      if (!isCurrent(id, connection)) return;
      const { connectionState: now } = connection;
      patchParticipant(call, id, { quality: now === "connected" ? "good" : now === "connecting" ? "fair" : "poor" });
      if (now === "connected") hasWorked = true;
      if (now !== "failed") return;
      restart(id, connection);
      // Once for each time: whoever has gone for good isn't waited for again and again.
      if (hasWorked) setTimeout(() => renewIfAlone(id, connection), LONGEST_RESTART_MS);
      hasWorked = false;
    };
    return connection;
  }

  /** Sound and picture go both ways from the start, also without a track: one that comes later needs no new offer. */
  async function offerTo(id: string, connection: RTCPeerConnection): Promise<void> {
    for (const kind of ["audio", "video"] as const) {
      connection.addTransceiver(ownTrack(kind) ?? kind, { direction: "sendrecv", streams: [call.media.local] });
    }
    await offer(id, connection);
  }

  async function answer(id: string, sdp: RTCSessionDescriptionInit): Promise<void> {
    const known = peers.get(id);
    // Of two who come back at once the later one offers; the other's offer was meant for the line before.
    if (known && !known.remoteDescription) return;
    const connection = known ?? connectTo(id);
    await connection.setRemoteDescription(sdp);
    for (const line of connection.getTransceivers()) {
      if (line.direction === "sendrecv" || line.direction === "stopped") continue;
      line.direction = "sendrecv";
      line.sender.setStreams?.(call.media.local);
      await line.sender.replaceTrack(ownTrack(line.receiver.track.kind as Kind) ?? null);
    }
    await connection.setLocalDescription(await connection.createAnswer());
    if (!isCurrent(id, connection)) return;
    socket.send({ type: "answer", target: id, sdp: connection.localDescription });
    await limitVideo(connection);
  }

  function enter(frame: ReplyRecord): void {
    const servers = iceServersIn(frame.ice_servers);
    if (servers.length > 0) call.iceServers = servers;
    if (frame.recording_active === true) showRemoteRecording(call, true, asText(frame.recording_started_by));
    const present = asList(frame.peers).map(asRecord);
    const ids = present.map(({ peer_id }) => asId(peer_id)).filter(Boolean);
    for (const id of [...state.get().participants.keys()]) if (!ids.includes(id)) remove(id);
    for (const id of [...peers.keys()]) forget(id);
    change({
      status: "in",
      notice: state.get().notice === CONNECTION_ERROR ? "" : state.get().notice,
      ownId: asId(frame.peer_id) || state.get().ownId,
      policy: { ...state.get().policy, ...policyIn(frame) },
    });
    for (const { peer_id, user_name } of present) {
      if (asId(peer_id)) showParticipant(call, asId(peer_id), { name: asText(user_name) });
    }
    // Also that the screen isn't shared any more: that may have ended while the line was down.
    sendMeetingData(call, { kind: "share", on: state.get().sharing });
    broadcastPeerState(call);
    // All at once: an offer to one who leaves meanwhile never settles, and the others mustn't wait for it.
    for (const id of ids) void offerTo(id, connectTo(id)).catch(() => {});
  }

  const handlers: Record<string, (frame: ReplyRecord, from: string) => unknown> = {
    waiting_room: ({ peer_id }) => {
      const { notice, ownId } = state.get();
      change({ status: "waiting", notice: noticeThatHolds(notice), ownId: asId(peer_id) || ownId });
    },
    room_info: enter,
    peer_joined: ({ peer_id, user_name }) => {
      // One who comes back under their old id begins anew.
      forget(asId(peer_id));
      if (state.get().sharing) sendMeetingData(call, { kind: "share", on: true });
      broadcastPeerState(call);
      if (asId(peer_id)) showParticipant(call, asId(peer_id), { name: asText(user_name) });
    },
    peer_left: ({ peer_id }) => remove(asId(peer_id)),
    offer: async ({ sdp, user_name }, from) => {
      if (!from) return;
      showParticipant(call, from, { name: asText(user_name) });
      await answer(from, sdp as RTCSessionDescriptionInit);
    },
    answer: ({ sdp }, from) => peers.get(from)?.setRemoteDescription(sdp as RTCSessionDescriptionInit),
    "ice-candidate": ({ candidate }, from) =>
      candidate ? peers.get(from)?.addIceCandidate(candidate as RTCIceCandidateInit) : undefined,
    waiting_updated: () => refreshWaitingList(call),
    room_policy: (frame) => change({ policy: { ...state.get().policy, ...policyIn(frame) } }),
    recording_state: ({ active, by }) => showRemoteRecording(call, active === true, asText(by) || "Host"),
    host_moderation: (frame) => applyHostModeration(call, frame),
    room_ended: () => {
      teardownCall(call);
      change({ status: "ended" });
    },
    error: ({ message }) => {
      // Others may still be connected, and nothing here would keep the member out of their hearing.
      teardownCall(call);
      change({ status: "error", notice: asText(message) || "Meeting unavailable." });
    },
  };

  /** Names in a message are those by which the call knows its sender, whatever the message says. */
  function takeMessage(frame: ReplyRecord, from: string): void {
    const name = state.get().participants.get(from)?.name || asText(frame.user_name) || "Guest";
    handleMeetingData(call, { ...frame, from, user_name: name, speaker: name, by: name });
  }
  handlers.transcript = takeMessage;
  handlers.chat = takeMessage;

  const socket = openSignalSocket(signalAddress(call), {
    hello: () => ({
      type: "join",
      user_name: call.wish.userName || "Guest",
      client_key: call.clientKey,
      auth_token: getStoredToken() || undefined,
    }),
    opened: () => {
      if (state.get().notice === CONNECTION_ERROR) change({ notice: "" });
    },
    frame: async (frame) => {
      const type = asText(frame.type);
      if (!Object.hasOwn(handlers, type)) return;
      try {
        await handlers[type]?.(frame, asId(frame.from));
      } catch {
        // What a peer sends may not fit any more; the next offer begins anew.
      }
    },
    // The others' sound and picture don't need the House.
    isMissed: () => peers.size > 0,
    down: (willRetry) => {
      const { status } = state.get();
      if (willRetry && status !== "ended" && status !== "error") change({ status: "reconnecting" });
      if (!willRetry && (status === "in" || status === "reconnecting")) change({ status: "left" });
    },
    troubled: () => change({ notice: CONNECTION_ERROR }),
  });

  let connected = 0;
  const stopCounting = state.subscribe(() => {
    const { size } = state.get().participants;
    if (size === connected) return;
    connected = size;
    for (const connection of peers.values()) void limitVideo(connection);
  });

  return {
    send: socket.send,
    rejoin: socket.renew,
    replaceTrack: (kind, track) => {
      for (const connection of peers.values()) {
        void lineFor(connection, kind)
          ?.sender.replaceTrack(track ?? null)
          .catch(() => {});
      }
    },
    close: () => {
      stopCounting();
      socket.close();
      for (const id of [...peers.keys()]) forget(id);
    },
  };
}
