/*
 * Puts the call button in the header and shows who is calling. Offers arrive by the notification
 * stream and by a regular look at the House, and both end in `incomingCall`, which the prompt
 * reads. `openCall` holds the one running call: while it is set, the polling stops, the prompt is
 * hidden and a waiting offer is dropped. Outgoing calls go through `startVideoCall`, whose
 * progress and error are shared through `callStart` with the other launchers.
 */
import { useEffect, useEffectEvent, useRef, useState, useSyncExternalStore } from "react";
import { createPortal } from "react-dom";
import { askHouse } from "../../../session/requests/askHouse";
import { asRecord } from "../../../session/requests/replyFields";
import { useHouseEvent } from "../../../shell/useHouseEvent";
import { showAbovePage, useAbovePage } from "../../../ui/dialogs/abovePage";
import { DialogLine } from "../../../ui/dialogs/DialogLine";
import { topDialog } from "../../../ui/dialogs/openDialogs";
import { useFocusBack } from "../../../ui/focus/useFocusBack";
import { PortalButton } from "../../../ui/primitives/PortalButton";
import { SignGlyph } from "../../../ui/primitives/SignGlyph";
import { SignButton, WordButton } from "../../../ui/primitives/WordButton";
import { classNames } from "../../../ui/styles/classNames";
import { useEvery } from "../../../ui/timing/useEvery";
import { hasCallHost, openCall } from "../openCall";
import { callStart, loadCall, startVideoCall } from "../startVideoCall";
import styles from "./HeaderCall.module.css";
import {
  acceptIncomingCall,
  declineIncomingCall,
  dropIncomingCall,
  incomingCall,
  pollIncomingCalls,
  watchMeetingNotifications,
} from "./incomingCalls";

const POLL_MS = 4000;
const ERROR_SHOWN_MS = 5000;
const START = "Start Zorv Qent video call";

/**
 * A component without output, so that the timer can be switched by mounting: a hook can't be
 * called conditionally, but this can be rendered conditionally.
 */
function IncomingPoll({ onDisabled }: { onDisabled: () => void }) {
  useEvery(POLL_MS, async () => {
    // False means that the House offers no calls. The parent then unmounts this component, which
    // ends the polling until the header is mounted anew.
    if (!(await pollIncomingCalls())) onDisabled();
  });
  return null;
}

interface HeaderCallProps {
  /** By what name the others know the member. */
  userName: string;
  /**
   * Makes the call's title: "Sales" gives "Sales Video Call".
   */
  deskName: string;
  /** The header has room for a word. */
  hasRoom: boolean;
}

/** While it rings, the next press on Tab leads to the answer, wherever the member is; what they type stays theirs. */
function useWayToAnswer(isRinging: boolean) {
  // Goes back to the caller, who must attach it to the prompt's element; until then the key
  // handler finds nothing and lets Tab pass.
  const prompt = useRef<HTMLDivElement>(null);
  useFocusBack(isRinging);
  useAbovePage(prompt, isRinging);
  useEffect(() => {
    if (!isRinging) return;
    const onKeyDown = (event: KeyboardEvent) => {
      const { current: element } = prompt;
      // Shift+Tab and an open dialog keep their usual behaviour. The listener stays in place then,
      // so the first plain Tab after the dialog has closed still leads to the prompt.
      if (event.key !== "Tab" || event.shiftKey || !element || topDialog()) return;
      // One press is enough: taken off here, the listener leaves later presses to move the focus
      // as usual and doesn't hold the member in the prompt.
      document.removeEventListener("keydown", onKeyDown, true);
      if (element.contains(document.activeElement)) return;
      // Without this the browser would move the focus once more, past the button focused below.
      // That is the prompt's first button, ACCEPT.
      event.preventDefault();
      element.querySelector("button")?.focus();
    };
    // In the capture phase it hears the key before handlers further down, which might stop it. The
    // removal needs the same `true`, or the listener would stay.
    document.addEventListener("keydown", onKeyDown, true);
    return () => document.removeEventListener("keydown", onKeyDown, true);
  }, [isRinging]);
  return prompt;
}

/** Somebody calls: above everything else that the member does, and within a dialog as a line. */
function IncomingPrompt({ userName }: { userName: string }) {
  const call = useSyncExternalStore(incomingCall.subscribe, incomingCall.get);
  const isBusy = useSyncExternalStore(openCall.subscribe, () => openCall.get() !== undefined);
  // A call in progress silences the offer without deleting it here; `HeaderCall` does the
  // deleting.
  const isRinging = call !== undefined && !isBusy;
  const prompt = useWayToAnswer(isRinging);
  useEffect(() => {
    // Whoever accepts then sees the call at once, whatever becomes of the line.
    if (isRinging) void loadCall().catch(() => {});
  }, [isRinging]);
  // The opposite of `isRinging`, written out so that the type of `call` narrows. It must come
  // after the hooks, which have to run on each render.
  if (!call || isBusy) return null;
  // The second argument is read at the press: with a dialog open, the call begins small.
  const accept = () => void acceptIncomingCall(userName, topDialog() !== undefined);
  const who = `${call.caller_name} — ${call.title}`;
  return (
    <>
      {createPortal(
        <div
          ref={prompt}
          popover="manual"
          role="alertdialog"
          aria-label="Incoming video call"
          data-testid="incoming-call-banner"
          className={styles.incoming}
        >
          <div role="alert" className={styles.told}>
            <p className={styles.label}>
              <SignGlyph sign="camera" /> INCOMING VIDEO CALL
              {call.caller_role && ` · ${call.caller_role.toUpperCase()}`}
            </p>
            <p className={styles.who}>{who}</p>
            {call.context_ref && <p className={styles.about}>REF: {call.context_ref}</p>}
          </div>
          <PortalButton small primary data-testid="incoming-call-accept" onClick={accept}>
            ACCEPT
          </PortalButton>
          <PortalButton small data-testid="incoming-call-decline" onClick={declineIncomingCall}>
            DECLINE
          </PortalButton>
        </div>,
        document.body,
      )}
      <DialogLine>
        <div role="alert" className={styles.line}>
          <span>{who}</span>
          <WordButton onClick={accept}>ACCEPT</WordButton>
          <WordButton quiet onClick={declineIncomingCall}>
            DECLINE
          </WordButton>
        </div>
      </DialogLine>
    </>
  );
}

/** The member's video line: it rings the House, and rings when somebody calls. */
export function HeaderCall({ userName, deskName, hasRoom }: HeaderCallProps) {
  // `isEnabled` governs the button and the polling, `isPolled` the polling alone. The prompt
  // depends on neither, so a call that the stream brings still rings.
  const [isEnabled, setEnabled] = useState(true);
  const [isPolled, setPolled] = useState(true);
  const { starting, error } = useSyncExternalStore(callStart.subscribe, callStart.get);
  const isOpen = useSyncExternalStore(openCall.subscribe, () => openCall.get() !== undefined);
  const start = (request = {}) => void startVideoCall(request, { title: `${deskName} Video Call`, userName });

  // Only an explicit `enabled: false` takes the button away. A failed request counts as no answer
  // and leaves it.
  const readConfig = useEffectEvent(async () => {
    const { enabled } = asRecord(await askHouse("/meetings/config").catch(() => undefined));
    if (enabled === false) setEnabled(false);
  });
  useEffect(() => void readConfig(), []);
  // The function that this returns ends the listening, so it must reach React as the cleanup.
  useEffect(() => watchMeetingNotifications(), []);
  // Tells the rest of the page, for as long as the header is mounted, that a call has a host here.
  useEffect(() => {
    hasCallHost.set(true);
    return () => hasCallHost.set(false);
  }, []);
  useEffect(() => {
    if (isOpen) dropIncomingCall();
  }, [isOpen]);
  useHouseEvent("zq:start-video-call", (request) => start(request ?? {}));
  // Runs anew when the text changes, so a different error gets its own full five seconds. The
  // callback reads `callStart` when it fires, to keep the `starting` of that moment.
  useEffect(() => {
    if (!error) return;
    const timer = setTimeout(() => callStart.set({ ...callStart.get(), error: "" }), ERROR_SHOWN_MS);
    return () => clearTimeout(timer);
  }, [error]);

  // Shared by both forms of the button, so that they behave alike whether or not the header has
  // room for a word.
  const button = {
    "data-testid": "command-video-call",
    title: error || "Start a Sovereign Zorv Qent Video Call",
    disabled: starting,
    // Wrapped, or the click event would be passed on as the call's request.
    onClick: () => start(),
  };
  return (
    <div className={styles.place} data-zq-call-host="1">
      {isEnabled &&
        (hasRoom ? (
          <WordButton {...button} quiet={!isOpen} sign="camera" aria-label={START}>
            {starting ? "…" : "CALL"}
          </WordButton>
        ) : (
          <SignButton {...button} sign="camera" size={15} label={START} className={classNames(isOpen && styles.open)} />
        ))}
      {isEnabled && isPolled && !isOpen && <IncomingPoll onDisabled={() => setPolled(false)} />}
      {error &&
        !isOpen &&
        createPortal(
          <p
            ref={showAbovePage}
            popover="manual"
            role="alert"
            data-testid="command-call-error"
            className={styles.error}
          >
            {error}
          </p>,
          document.body,
        )}
      <IncomingPrompt userName={userName} />
    </div>
  );
}
