/*
 * Draws the host's controls for a call and sends each press to the House. What it shows comes from
 * the call's state through useCall, while the buttons go through sendHostControl, which posts the
 * action and then fetches the waiting list and policy again. The panel changes nothing in that
 * state itself, so a toggle or a row changes only once the state does. A refused action shows up
 * as the call's line, not in here.
 */
import { useFocusBack } from "../../../ui/focus/useFocusBack";
import { useFocusKept } from "../../../ui/focus/useFocusKept";
import { SpacedLabel } from "../../../ui/primitives/SpacedLabel";
import { WordButton } from "../../../ui/primitives/WordButton";
import { LOCAL_SCREEN_ID } from "../callRecords";
import styles from "../screen/CallPanel.module.css";
import { type CallSession, useCall } from "../session/callState";
import { type HostControlAction, sendHostControl } from "./hostModeration";

interface HostPanelProps {
  call: CallSession;
  /** Opened by the host; it also comes by itself while somebody waits. */
  isOpen: boolean;
}

/** Who comes in, who is heard and who goes: for whoever may decide it. */
export function HostPanel({ call, isOpen }: HostPanelProps) {
  // Both flags are the room's policy as last read, and the toggles ask for the opposite of what is
  // drawn. Two quick presses before the reply therefore ask for the same value twice instead of
  // switching back.
  const { waiting_room, room_locked } = useCall(call, (state) => state.policy);
  const waiting = useCall(call, (state) => state.waiting);
  const participants = useCall(call, (state) => state.participants);
  const mayModerate = useCall(call, (state) => state.rights.can_moderate);
  // With the panel closed and one person waiting this is true for a moderator; with nobody waiting
  // it is false. Without the right to moderate it is false even when isOpen is set.
  const isShown = mayModerate && (isOpen || waiting.length > 0);
  // Whoever is let in, turned away or removed takes the pressed button along.
  const panel = useFocusKept<HTMLElement>(`${waiting.length} ${participants.size}`);
  // The hooks stand before the early return because React needs the same hooks in the same order
  // on every render, hidden or not.
  useFocusBack(isShown);
  if (!isShown) return null;
  // Builds the click handler for one action. The promise can be dropped because sendHostControl
  // catches a failed request and writes the reason to the call's line.
  const send = (action: HostControlAction) => () => void sendHostControl(call, action);
  // Leaves out the member's own shared screen; screens shared by others stay in this list and are
  // skipped when the rows are drawn.
  const others = [...participants].filter(([id]) => id !== LOCAL_SCREEN_ID);
  return (
    <section ref={panel} tabIndex={-1} aria-label="Host moderation and lobby" className={styles.panel}>
      <SpacedLabel>HOST MODERATION & LOBBY</SpacedLabel>
      <div className={styles.row}>
        <WordButton aria-pressed={waiting_room} onClick={send({ action: "set_waiting_room", enabled: !waiting_room })}>
          {waiting_room ? "✓ WAITING ROOM ON" : "WAITING ROOM OFF"}
        </WordButton>
        <WordButton aria-pressed={room_locked} sign="lock" onClick={send({ action: "set_lock", locked: !room_locked })}>
          {room_locked ? "ROOM LOCKED" : "LOCK ROOM"}
        </WordButton>
        <WordButton onClick={send({ action: "mute_all" })}>MUTE ALL</WordButton>
      </div>
      {waiting.length > 0 && (
        <>
          <SpacedLabel>WAITING TO JOIN:</SpacedLabel>
          <ul className={styles.people} aria-live="polite">
            {waiting.map(({ user_name, client_key, peer_id }) => (
              <li key={peer_id || client_key}>
                <span>{user_name || "Guest"}</span>
                <WordButton onClick={send({ action: "admit_peer", client_key, target_peer: peer_id })}>
                  ADMIT
                </WordButton>
                <WordButton quiet onClick={send({ action: "deny_peer", client_key, target_peer: peer_id })}>
                  DECLINE
                </WordButton>
              </li>
            ))}
          </ul>
        </>
      )}
      {isOpen && others.length > 0 && (
        <>
          <SpacedLabel>IN ROOM:</SpacedLabel>
          <ul className={styles.people}>
            {others.map(([id, { name, screen }]) =>
              screen ? null : (
                <li key={id}>
                  <span>{name || "Participant"}</span>
                  <WordButton quiet onClick={send({ action: "mute_peer", target_peer: id })}>
                    MUTE
                  </WordButton>
                  <WordButton quiet onClick={send({ action: "remove_peer", target_peer: id })}>
                    REMOVE
                  </WordButton>
                </li>
              ),
            )}
          </ul>
        </>
      )}
    </section>
  );
}
