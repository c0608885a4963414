/*
 * Wraps the join page in a frame and gives it a header, in a full and a small form. The room's
 * token comes with the room or is asked for; the address is built from it, and the frame and the
 * link buttons wait for that address. Leaving is a handshake: where a call runs inside, the framed
 * page is given a callback, and the room closes when that is called.
 */
import { useEffect, useRef } from "react";
import { useLoaded } from "../../session/loading/useLoaded";
import { UNREPEATABLE } from "../../shell/startup/unrepeatable";
import { useHouseEvent } from "../../shell/useHouseEvent";
import { DialogLine } from "../../ui/dialogs/DialogLine";
import { copyText } from "../../ui/files/copyText";
import { ExternalLink } from "../../ui/primitives/ExternalLink";
import { WordButton } from "../../ui/primitives/WordButton";
import { useBriefly } from "../../ui/timing/useBriefly";
import { markOpenCall } from "../call/session/callMarker";
import { endSpeaking } from "../capture/speaking";
import { closeCall, type FramedRoom, isCallSmall } from "./openCall";
import { readRoomJoinToken } from "./roomJoinToken";
import styles from "./ScheduledRoom.module.css";

/**
 * The browser features handed to the framed page, since the call runs there and not out here.
 */
const MAY = "camera; microphone; display-capture; autoplay; fullscreen; clipboard-write";

/**
 * Room "r1" with token "k" and no user name gives "/meet/r1?t=k&name=Participant" on this page's
 * origin. The shared origin matters: `leave` reads the frame's document, which the browser refuses
 * across origins.
 */
function joinAddress({ roomName, userName }: FramedRoom, token: string): string {
  const query = new URLSearchParams({ t: token, name: userName || "Participant" });
  return `${window.location.origin}/meet/${encodeURIComponent(roomName)}?${query}`;
}

/** A scheduled call: the join page in a frame, which runs the call itself. */
export function ScheduledRoom({ room, isSmall }: { room: FramedRoom; isSmall: boolean }) {
  const { roomName, title } = room;
  // The room's own token goes first. An empty one, which `VideoRoomModal` passes by default,
  // counts as missing, and then the answer asked for here is used.
  const asked = useLoaded(room.token ? null : roomName, () => readRoomJoinToken(roomName));
  const token = room.token || asked.answer;
  const address = token && joinAddress(room, token);
  const [copied, tellCopied] = useBriefly();
  // Handed over as the effect itself, so it runs on mount, and a function it returns would be the
  // cleanup.
  useEffect(markOpenCall, []);
  // The call in the frame can't reach what listens to the member out here.
  useEffect(endSpeaking, []);
  // The label changes only after the copying has succeeded; a failure leaves it as it was. The
  // button exists only with an address, so the empty token is there for the types.
  const copy = () =>
    // Guests go by their own names.
    copyText(joinAddress({ ...room, userName: "" }, token ?? ""))
      .then(tellCopied)
      .catch(() => {});
  // Stays null until there is an address and the frame is rendered; `leave` allows for that.
  const frame = useRef<HTMLIFrameElement>(null);
  /** The call in the frame first saves what is the member's to save. */
  const leave = (then?: () => void) => {
    const framed = frame.current?.contentWindow;
    // The call is closed before `then` runs, so whatever follows finds no open call of this room.
    const end = () => {
      closeCall();
      then?.();
    };
    // Without the mark on the framed page's root element, or without a frame, there is no call to
    // wind up, and the room closes at once.
    if (!framed?.document.documentElement.dataset.zqCall) return end();
    // From here the framed page decides the moment: the room closes when it calls `end`.
    framed.dispatchEvent(new CustomEvent("zorv:leave-call", { detail: end }));
  };
  // The same event raised on this page takes the same path as the buttons, and what it carries
  // arrives as `then`.
  useHouseEvent("zorv:leave-call", leave);
  // Loading goes before an error, and the last text covers the moments with neither.
  const waiting = asked.loading ? "AUTHENTICATING VIDEO ROOM…" : asked.error || "PREPARING VIDEO ROOM…";
  return (
    <div className={styles.room} data-room-id={roomName} data-minimized={isSmall ? "1" : "0"} {...UNREPEATABLE}>
      <header className={styles.head}>
        {isSmall ? (
          <>
            <span className={styles.title}>● {title || "LIVE CALL"}</span>
            <WordButton onClick={() => isCallSmall.set(false)}>EXPAND</WordButton>
            <WordButton className={styles.leave} onClick={() => leave()}>
              END
            </WordButton>
          </>
        ) : (
          <>
            <span className={styles.live}>● LIVE VIDEO ROOM</span>
            <span className={styles.title}>{title || "SCHEDULED VIDEO CALL"}</span>
            <span className={styles.id}>ROOM: {roomName}</span>
            {address && (
              <>
                <WordButton quiet onClick={copy}>
                  {copied ? "LINK COPIED" : "COPY INVITE LINK"}
                </WordButton>
                <ExternalLink href={address} className={styles.tab}>
                  OPEN IN NEW TAB ↗
                </ExternalLink>
              </>
            )}
            <WordButton quiet onClick={() => isCallSmall.set(true)}>
              — MINIMIZE TO DOCK
            </WordButton>
            <WordButton className={styles.leave} onClick={() => leave()}>
              LEAVE CALL
            </WordButton>
          </>
        )}
      </header>
      {address ? (
        <iframe
          ref={frame}
          src={address}
          title={title || "Scheduled Video Call"}
          allow={MAY}
          className={styles.frame}
        />
      ) : (
        <p
          role={asked.error ? "alert" : "status"}
          className={styles.waiting}
          data-failed={asked.error ? "" : undefined}
        >
          {waiting}
        </p>
      )}
      <DialogLine>
        <div className={styles.head}>
          <span className={styles.title}>● {title || "LIVE CALL"}</span>
          <WordButton className={styles.leave} onClick={() => leave()}>
            END
          </WordButton>
        </div>
      </DialogLine>
    </div>
  );
}
