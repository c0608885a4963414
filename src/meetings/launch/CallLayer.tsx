/*
 * Shows whatever call the shared store holds, in a shell that can be full size or small. While a
 * call of the member's own is ringing, a watcher polls the House and writes the answer into the
 * store; the bar, the watcher and the call are then drawn anew from it. Events from the call
 * itself go back the same way, into the store or on to the House.
 */
import { useEffect, useSyncExternalStore } from "react";
import { askHouse } from "../../session/requests/askHouse";
import { asRecord, asText, firstText } from "../../session/requests/replyFields";
import { useEvery } from "../../ui/timing/useEvery";
import { VideoCall } from "../call/VideoCall";
import { CallShell } from "./CallShell";
import styles from "./CallShell.module.css";
import { type ActiveCall, changeCall, closeCall, isCallSmall, openCall, readCallStatus } from "./openCall";
import { ScheduledRoom } from "./ScheduledRoom";

const RING_MS = 2500;

/**
 * The id is escaped, so one with a slash stays a single step of the path: "a/b" becomes "a%2Fb".
 */
const pathOf = (roomId: string, step: string) => `/meetings/room/${encodeURIComponent(roomId)}/${step}`;

/** Asks the House whether somebody has answered. */
function RingWatch({ roomId }: { roomId: string }) {
  useEvery(RING_MS, async () => {
    const reply = asRecord(await askHouse(pathOf(roomId, "status")));
    const call_status = readCallStatus(firstText(reply, "call_status", "status"));
    const responder = asText(reply.responder_name);
    // Any other status ends the polling, because the watcher is shown only during "ringing". An
    // empty name is left out, so it doesn't overwrite one that is already there.
    if (call_status !== "ringing") changeCall(roomId, { call_status, ...(responder && { responder_name: responder }) });
  });
  return null;
}

/** How it goes with somebody the member has rung. */
function RingBar({ call_status, responder_name, target_role }: ActiveCall) {
  // Every status besides these two reads as still ringing.
  const words: Record<string, string> = {
    declined: `Call declined${responder_name && ` (${responder_name})`}`,
    connected: `Connected${responder_name && ` · ${responder_name}`}`,
  };
  return (
    <p role="status" data-testid="call-ringing-status-bar" data-ring-state={call_status} className={styles.ring}>
      {words[call_status ?? ""] ?? "Ringing counterparty…"}
      {target_role && <span className={styles.target}>TARGET: {target_role.toUpperCase()}</span>}
    </p>
  );
}

function OwnCall({ call, isSmall }: { call: ActiveCall; isSmall: boolean }) {
  const { room_id, isCaller, call_status } = call;
  const isRinging = isCaller && call_status === "ringing";
  // Serves both leaving and onUnsaved. The House is told only while it still rings, and a failed
  // request doesn't hold the member up. With the status cleared, the bar goes and people joining
  // later don't turn it to "connected".
  const stopRinging = () => {
    if (isRinging) void askHouse(pathOf(room_id, "end"), { method: "POST", mayBeEmpty: true }).catch(() => {});
    changeCall(room_id, { call_status: null });
  };
  return (
    <>
      {isRinging && <RingWatch roomId={room_id} />}
      {isCaller && call_status && !isSmall && <RingBar {...call} />}
      <VideoCall
        roomId={room_id}
        token={call.join_token}
        userName={call.userName}
        meetingTitle={call.title}
        joinUrl={call.join_url}
        minimized={isSmall}
        onMinimize={() => isCallSmall.set(true)}
        onExpand={() => isCallSmall.set(false)}
        onUnsaved={stopRinging}
        onLeave={() => {
          stopRinging();
          closeCall();
        }}
        onPeerCountChange={(others) => {
          // Whoever was rung may have declined by then.
          if (others > 0 && call_status) changeCall(room_id, { call_status: "connected" });
        }}
      />
    </>
  );
}

/** The page's one call, beside the terminal: new terms and an expired session don't end it. */
export function CallLayer() {
  const open = useSyncExternalStore(openCall.subscribe, openCall.get);
  const isSmall = useSyncExternalStore(isCallSmall.subscribe, isCallSmall.get);
  // As a plain yes or no, this lets the effect run when a call opens or closes, not at each change
  // of its details.
  const isOpen = open !== undefined;
  // The next call begins at full size.
  useEffect(() => {
    if (!isOpen) isCallSmall.set(false);
  }, [isOpen]);
  // Comes after all the hooks, which have to run in the same order at each drawing.
  if (!open) return null;
  // The keys are the rooms, so a call in another room starts afresh instead of taking over the
  // state of the last.
  return (
    <CallShell label={open.call ? "Video call" : "Scheduled video call"}>
      {open.call && <OwnCall key={open.call.room_id} call={open.call} isSmall={isSmall} />}
      {open.room && <ScheduledRoom key={open.room.roomName} room={open.room} isSmall={isSmall} />}
    </CallShell>
  );
}
