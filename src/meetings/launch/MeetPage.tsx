/*
 * Takes a guest from a meeting link to the call and back. The address is read once, and its room
 * and token fetch the join record, send the consent and open `VideoCall`. `stage` decides what is
 * seen: "before" and "left" show the same form, "in" shows the call, and leaving the call leads to
 * "left", from where the guest can join again. The form appears only once the record has come, and
 * joining needs both a name and the ticked notice.
 */
import { type ReactNode, type SubmitEvent, useState } from "react";
import { useLoaded } from "../../session/loading/useLoaded";
import { askHouse, HouseRefusal } from "../../session/requests/askHouse";
import { getStoredToken, keepOwnSession, ownName } from "../../session/sessionStore";
import { isFramedPage } from "../../shell/displayMode";
import { CheckField, TextField } from "../../ui/fields/Field";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { SpacedLabel } from "../../ui/primitives/SpacedLabel";
import { useElementSize } from "../../ui/window/useElementSize";
import { type MeetingJoinRecord, readMeetingJoinRecord } from "../call/callRecords";
import { getMeetingClientKey } from "../call/session/meetingClientKey";
import { VideoCall } from "../call/VideoCall";
import styles from "./MeetPage.module.css";
import { meetReturnTarget, readMeetAddress } from "./meetAddress";

/**
 * Stands in for a refusal without usable words, and is also the fallback text handed to
 * `useLoaded`.
 */
const NOT_FOUND = "This meeting was not found, has ended, or the link expired.";
const NOTICE =
  "Encrypted WebRTC session routed via Zorv Qent meeting infrastructure. Live transcription or host recording displays an active in-call notice with opt-out controls in accordance with UAE Federal Decree-Law No. 45/2021 (PDPL).";

/** The page that frames this one has put the call into its corner. */
const DOCKED_BELOW_PX = 240;

/**
 * Taken from the reader's own return type, so a field added there reaches every function here that
 * takes an address.
 */
type Address = ReturnType<typeof readMeetAddress>;

/**
 * The id is encoded so that it stays one path segment: "a/b" gives "/meetings/join/a%2Fb".
 */
const joinPath = (roomId: string) => `/meetings/join/${encodeURIComponent(roomId)}`;

/**
 * An incomplete link fails before anything is asked. The reply is awaited inside the `try`, so a
 * refusal lands in the `catch` below and gets words that suit a guest.
 */
async function readMeeting({ roomId, token }: Address): Promise<MeetingJoinRecord> {
  if (!roomId || !token) throw new Error("This meeting link is incomplete.");
  try {
    // Whoever has the link may read this, with an account or without.
    return readMeetingJoinRecord(await askHouse(`${joinPath(roomId)}?t=${encodeURIComponent(token)}`, { token: "" }));
  } catch (failure) {
    // Whatever is no `HouseRefusal` leaves `status` undefined and is thrown on unchanged. Only
    // refusals are reworded.
    const { status, words = "" } = failure instanceof HouseRefusal ? failure : {};
    if (status === undefined) throw failure;
    // A 403 with words shows those words. A 403 without any, or another status such as 404, gives
    // the general text.
    throw new Error((status === 403 && words) || NOT_FOUND);
  }
}

/**
 * Sends the guest's consent under the trimmed name, with the link's token in the body and not in
 * the query as `readMeeting` has it. `join` calls it only when the notice is ticked.
 */
function consentToMeeting({ roomId, token }: Address, name: string): void {
  const body = {
    t: token,
    name,
    user_name: name,
    client_key: getMeetingClientKey(roomId),
    consent_type: "media_and_ai_notice",
    recording_consent: true,
    ai_consent: true,
    accepted: true,
  };
  // Nobody waits for the reply, so the call opens without delay. The empty `catch` keeps a failure
  // from becoming an unhandled rejection.
  void askHouse(`${joinPath(roomId)}/consent`, { body, mayBeEmpty: true }).catch(() => {});
}

/** The way back; none in a frame, whose own page has it. */
function ReturnLink({ returnTo }: Address) {
  if (isFramedPage()) return null;
  const { address, label } = meetReturnTarget(returnTo, getStoredToken() !== "", window.location);
  return (
    <a href={address} className={styles.back}>
      {label}
    </a>
  );
}

function Frame({ heading, address, children }: { heading: string; address: Address; children: ReactNode }) {
  return (
    <main className={styles.page}>
      <div className={styles.card}>
        <header className={styles.head}>
          <h1>{heading}</h1>
          <ReturnLink {...address} />
        </header>
        {children}
      </div>
    </main>
  );
}

/**
 * Shows what the record tells about the room, each part only where the record has it. The lobby
 * note hangs on the host's line, so without `host_name` it doesn't appear even when `waiting_room`
 * is true.
 */
function Meeting({ record }: { record: MeetingJoinRecord }) {
  const { host_name, waiting_room, recording_active, property_context: property } = record;
  return (
    <>
      {host_name && (
        <p className={styles.quiet}>
          Hosted by {host_name}
          {waiting_room === true && " · Host lobby admission enabled"}
        </p>
      )}
      {recording_active && <p className={styles.recorded}>● RECORDING IS CURRENTLY ACTIVE IN THIS ROOM</p>}
      {property && (
        <div className={styles.property}>
          <SpacedLabel>PROPERTY CONSULTATION · {property.ref}</SpacedLabel>
          <p>
            {property.title}
            {property.community && ` · ${property.community}`}
          </p>
        </div>
      )}
    </>
  );
}

/** This page's address as it is handed on: guests go by their own names. */
function addressForOthers(): string {
  // Works on a copy, so the browser's own address stays as it is. The rest of the query is kept:
  // "?t=k&name=Layla" becomes "?t=k".
  const address = new URL(window.location.href);
  address.searchParams.delete("name");
  return address.href;
}

/** Where a meeting's link leads: the name, the notice, and the call itself. */
export function MeetPage() {
  // Read in the state's initializer, so room and token stay the same for as long as the page is
  // mounted.
  const [address] = useState(() => readMeetAddress(window.location));
  const { answer: record, error } = useLoaded(address.roomId, () => readMeeting(address), { otherwise: NOT_FOUND });
  // A name in the link goes before the member's own. From then on the field alone changes it.
  const [name, setName] = useState(() => address.name || ownName());
  const [consented, setConsented] = useState(false);
  const [audioOnly, setAudioOnly] = useState(false);
  const [measured, { height }] = useElementSize<HTMLElement>();
  const [stage, setStage] = useState<"before" | "in" | "left">("before");
  // Spaces alone are no name. " Layla " joins as "Layla", while the field keeps what was typed.
  const called = name.trim();
  const mayJoin = called !== "" && consented;
  const join = (event: SubmitEvent) => {
    // Otherwise the browser would submit the form itself and load the page anew.
    event.preventDefault();
    if (!mayJoin) return;
    // Whoever signs in or out in another tab meanwhile has nothing to do with a guest's call.
    if (!getStoredToken()) keepOwnSession("");
    // Sent on each join, so a guest who leaves and rejoins sends it a second time.
    consentToMeeting(address, called);
    setStage("in");
  };

  // Tested before `error`, so a later loading error doesn't take a running call off the page while
  // its record is there. In a frame, a height of 239 makes the call small and 240 doesn't; 0
  // counts as not yet measured.
  if (stage === "in" && record) {
    return (
      <main ref={measured} className={styles.call}>
        <VideoCall
          minimized={isFramedPage() && height > 0 && height < DOCKED_BELOW_PX}
          roomId={address.roomId}
          token={address.token}
          userName={called}
          joinUrl={addressForOthers()}
          meetingTitle={record.title}
          initialAudioOnly={audioOnly}
          onLeave={() => setStage("left")}
        />
      </main>
    );
  }
  if (error) {
    return (
      <Frame heading="ZORV QENT · MEETING" address={address}>
        <p role="alert" className={styles.failure}>
          {error}
        </p>
      </Frame>
    );
  }
  // Reached with neither an error nor a record, so the link is still being looked up.
  if (!record) {
    return (
      <main className={styles.page}>
        <p role="status">Loading meeting…</p>
      </main>
    );
  }
  // Name, tick and audio choice live in this component and outlast the call, so whoever has left
  // can rejoin at once.
  const hasLeft = stage === "left";
  return (
    <Frame heading="ZORV QENT · PRIVATE MEETING ROOM" address={address}>
      <h2>{hasLeft ? "You left the meeting" : record.title || "Join the meeting"}</h2>
      <Meeting record={record} />
      <form className={styles.form} onSubmit={join}>
        <TextField
          focusOnOpen
          label="YOUR NAME"
          placeholder="Enter your name"
          autoComplete="name"
          value={name}
          onChange={({ target }) => setName(target.value)}
        />
        <CheckField
          label="Join in Audio-Only mode (recommended on cellular / low bandwidth)"
          checked={audioOnly}
          onChange={({ target }) => setAudioOnly(target.checked)}
        />
        <CheckField label={NOTICE} checked={consented} onChange={({ target }) => setConsented(target.checked)} />
        <PortalButton primary full type="submit" disabled={!mayJoin}>
          {hasLeft ? "REJOIN THE MEETING" : "JOIN THE MEETING"}
        </PortalButton>
        <p role="status" className={styles.lack}>
          {called && !consented && "To join, please tick the notice."}
        </p>
        {hasLeft && <ReturnLink {...address} />}
      </form>
    </Frame>
  );
}
