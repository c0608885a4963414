/*
 * Puts a whole call together, either at full size with header, stage, panels and controls, or as a
 * dock in the corner. It measures its own box and the stage, derives the layout from that, and
 * holds the set of open panels that the header, the bar and the sheet share. What the call says
 * and does comes from the session's state. The waiting list and the spoken announcements sit
 * outside the choice of size, so they go on while the call is minimized.
 */
import { useEffect, useState } from "react";
import { useFocusBack } from "../../../ui/focus/useFocusBack";
import { HiddenText } from "../../../ui/primitives/HiddenText";
import { useEvery } from "../../../ui/timing/useEvery";
import { isCompactViewport } from "../../../ui/window/compactViewport";
import { useElementSize } from "../../../ui/window/useElementSize";
import { MeetingTranscriptPanel } from "../copilot/MeetingTranscriptPanel";
import { type CallView, useCallView } from "../layout/callView";
import { BackgroundPanel } from "../media/BackgroundPanel";
import { DevicesPanel } from "../media/DevicesPanel";
import { HostPanel } from "../moderation/HostPanel";
import { refreshWaitingList } from "../moderation/hostModeration";
import { RecordingBanner } from "../moderation/RecordingBanner";
import { RecordingNotice } from "../recording/RecordingNotice";
import { type CallSession, useCall, useIsOver } from "../session/callState";
import { CallControls, type CallPanel, MoreSheet } from "./CallControls";
import { CallDock } from "./CallDock";
import { CallHeader } from "./CallHeader";
import styles from "./CallScreen.module.css";
import { CallStage } from "./CallStage";

/**
 * Time between two looks at who waits at the door, in milliseconds.
 */
const WAITING_LIST_MS = 3000;

/** Nobody but moderators in a call asks who is at the door. */
function WaitingList({ call }: { call: CallSession }) {
  // Asks once on mounting, so the first answer needn't wait for the interval. The void keeps the
  // promise from being returned to React, which expects a cleanup function or nothing.
  useEffect(() => void refreshWaitingList(call), [call]);
  useEvery(WAITING_LIST_MS, () => refreshWaitingList(call));
  return null;
}

/** Who comes, goes and waits, for those who don't see it. */
function Announcements({ call, view }: { call: CallSession; view: CallView }) {
  const waiting = useCall(call, (state) => state.waiting);
  // A shared screen has a tile of its own; without this filter it would be announced as a person
  // who joined.
  const others = view.tiles.filter(({ me, screen }) => !me && !screen);
  // Starts with those already there, so they aren't announced as newcomers.
  const [known, setKnown] = useState(others);
  const [said, setSaid] = useState("");
  // Compares by id, so a changed name is neither a coming nor a going. With A and B known and B
  // and C there now, C has joined and A has left.
  const without = (people: typeof others, gone: typeof others) =>
    people.filter(({ id }) => !gone.some((other) => other.id === id)).map(({ name }) => name || "Guest");
  const came = without(others, known);
  const went = without(known, others);
  // When the member's own call ends, nobody has left it.
  if (came.length + went.length > 0 && !call.isStopped) {
    // Set during rendering, which makes React render again at once. As known then equals others,
    // both differences are empty and it ends there; without this line it would go round without
    // end.
    setKnown(others);
    setSaid([...came.map((name) => `${name} has joined.`), ...went.map((name) => `${name} has left.`)].join(" "));
  }
  // Built anew from the state in each render, so the text empties when nobody waits any more.
  const atDoor = waiting.map(({ user_name }) => `${user_name || "Guest"} waits to join.`).join(" ");
  return (
    <HiddenText>
      <span role="status">{said}</span>
      <span role="status">{atDoor}</span>
    </HiddenText>
  );
}

interface CallScreenProps {
  call: CallSession;
  minimized: boolean;
  joinUrl?: string;
  onMinimize?: () => void;
  onExpand?: () => void;
  onLeave: () => void;
}

/** A call at full size, or in its corner. */
export function CallScreen({ call, minimized, joinUrl, onMinimize, onExpand, onLeave }: CallScreenProps) {
  // The size of the call's own box decides on the compact form; the element itself goes to the
  // header, which makes it fill the screen.
  const [measuredRoot, root, rootElement] = useElementSize<HTMLElement>();
  const [measuredStage, stage] = useElementSize<HTMLDivElement>();
  const view = useCallView(call, stage);
  const status = useCall(call, (state) => state.status);
  const notice = useCall(call, (state) => state.notice);
  const told = useCall(call, (state) => state.line);
  const backgroundNote = useCall(call, (state) => state.backgroundNote);
  const panel = useCall(call, (state) => state.panel);
  const mayModerate = useCall(call, (state) => state.rights.can_moderate);
  // Kept here and not in the bar or the header, so what was open is still open when a minimized
  // call is enlarged again.
  const [open, setOpen] = useState<ReadonlySet<CallPanel>>(new Set());
  const isOver = useIsOver(call);
  // Closes all panels when the call ends. The check of the size matters: a new empty set in every
  // render would never let the rendering settle.
  if (isOver && open.size > 0) setOpen(new Set());
  const isCompact = isCompactViewport(root.width, root.height);
  // The open panel of the backgrounds has this note itself.
  const line = open.has("background") && told === backgroundNote ? "" : told;

  useFocusBack(open.has("more"));
  useFocusBack(panel !== "");
  // In full screen a small call would still cover everything.
  useEffect(() => {
    if (minimized && document.fullscreenElement) void document.exitFullscreen().catch(() => {});
  }, [minimized]);

  // Works from the latest set, so two calls in one press both count. From "more" alone, pressing
  // DEVICES in the sheet gives "more" and "devices", and the sheet's own handler then leaves
  // "devices".
  const toggle = (pressed: CallPanel) =>
    setOpen((now) => {
      // Copied because React compares by identity and would miss a change made in the old set.
      const next = new Set(now);
      // delete says whether the panel was in the set: if so it is closed now, if not it is added.
      if (!next.delete(pressed)) next.add(pressed);
      return next;
    });
  const onHost = () => {
    // Asks at the press, so the host needn't wait for the next turn of the interval.
    void refreshWaitingList(call);
    toggle("host");
  };
  // Goes unchanged to both the bar and the sheet, so a panel opened from one shows as open in the
  // other.
  const control = { call, open, toggle };
  const isGallery = view.view === "gallery";
  return (
    <section ref={measuredRoot} aria-label="Call" className={styles.call} data-compact={isCompact ? "1" : "0"}>
      {mayModerate && status === "in" && <WaitingList call={call} />}
      <Announcements call={call} view={view} />
      {minimized ? (
        <CallDock call={call} view={view} onExpand={onExpand} onLeave={onLeave} />
      ) : (
        <>
          <CallHeader
            call={call}
            view={view}
            isCompact={isCompact}
            root={rootElement}
            hostOpen={open.has("host")}
            onHost={onHost}
            joinUrl={joinUrl}
            onMinimize={onMinimize}
          />
          <p role="status" className={styles.notice}>
            {notice}
          </p>
          {status === "reconnecting" && (
            <p role="status" className={styles.notice}>
              ⟳ RECONNECTING MEDIA & SIGNALING — YOUR SESSION WILL RESUME AUTOMATICALLY…
            </p>
          )}
          <RecordingNotice call={call} />
          <RecordingBanner call={call} onLeave={onLeave} />
          <HostPanel call={call} isOpen={open.has("host")} />
          <div className={styles.middle}>
            <CallStage view={view} size={stage} measured={measuredStage} isWaiting={status === "waiting"} />
            {panel && <MeetingTranscriptPanel call={call} sheet={isCompact} />}
          </div>
          {open.has("devices") && <DevicesPanel call={call} isCompact={isCompact} />}
          {open.has("background") && <BackgroundPanel call={call} />}
          {isCompact && open.has("more") && (
            <MoreSheet
              {...control}
              isGallery={isGallery}
              onView={view.people > 1 ? view.toggleView : undefined}
              onChosen={() => toggle("more")}
            />
          )}
          <CallControls {...control} isCompact={isCompact} onLeave={onLeave} />
          <p role="status" className={styles.line} data-done={line.startsWith("✓") || undefined}>
            {line}
          </p>
        </>
      )}
    </section>
  );
}
