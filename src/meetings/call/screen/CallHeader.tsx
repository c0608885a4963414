/*
 * Draws the line above the stage: the call's status, the marks for recording and transcript, and
 * the buttons for host, invite, view and size. It keeps no state of the call itself but reads it
 * from the session and the view, and passes presses on to handlers that come in as props. Buttons
 * whose handler or link is absent are left out, and a compact window gets fewer of them.
 */
import { useSyncExternalStore } from "react";
import { copyText } from "../../../ui/files/copyText";
import { WordButton } from "../../../ui/primitives/WordButton";
import { useBriefly } from "../../../ui/timing/useBriefly";
import { OptOutButton } from "../copilot/OptOutButton";
import type { CallView } from "../layout/callView";
import { type CallSession, useCall, useIsOver } from "../session/callState";
import styles from "./CallHeader.module.css";

/**
 * Stands outside the component so that it stays the same function; a new one in every render would
 * make React unsubscribe and subscribe each time.
 */
const onFullScreen = (changed: () => void) => {
  document.addEventListener("fullscreenchange", changed);
  return () => document.removeEventListener("fullscreenchange", changed);
};

function FullScreenButton({ root }: { root: Element | null }) {
  // Read from the document, not remembered from the press, so the button is also right after the
  // member leaves full screen with the Escape key.
  const isFull = useSyncExternalStore(onFullScreen, () => document.fullscreenElement !== null);
  // Without a root nothing is asked for, and the second question mark skips the catch. A refusal
  // by the browser is dropped: the label follows the document and so stays as it was.
  const toggle = () => void (isFull ? document.exitFullscreen() : root?.requestFullscreen())?.catch(() => {});
  return (
    <WordButton
      quiet
      sign={isFull ? "contract" : "expand"}
      title={isFull ? "Exit full screen" : "Full screen"}
      onClick={toggle}
    >
      {isFull ? "EXIT FULL SCREEN" : "FULL SCREEN"}
    </WordButton>
  );
}

function InviteButton({ link }: { link: string }) {
  const [copied, tellCopied] = useBriefly();
  const copy = async () => {
    try {
      await copyText(link);
      // Reached only after the copying has worked, so the button never claims a copy that failed.
      tellCopied();
    } catch {
      // Where the clipboard can't be written, the link is shown in a prompt to be copied by hand.
      window.prompt("Copy this meeting invite link:", link);
    }
  };
  return (
    <WordButton quiet sign={copied ? "check" : "copy"} title={link} onClick={copy}>
      {copied ? "LINK COPIED" : "COPY INVITE"}
    </WordButton>
  );
}

interface CallHeaderProps {
  call: CallSession;
  view: CallView;
  isCompact: boolean;
  /** What fills the screen. */
  root: Element | null;
  /**
   * Whether the host panel was opened by a press; people at the door light the button regardless
   * of it.
   */
  hostOpen: boolean;
  onHost: () => void;
  joinUrl?: string;
  onMinimize?: () => void;
}

export function CallHeader(props: CallHeaderProps) {
  const { call, view, isCompact, root, hostOpen, onHost, joinUrl, onMinimize } = props;
  const status = useCall(call, (state) => state.status);
  const isRecorded = useCall(call, ({ recording, remoteRecording }) => recording === "on" || remoteRecording.active);
  // The open copilot says itself that the call is written down.
  const isWrittenDown = useCall(call, ({ transcription, panel }) => transcription.running && panel === "");
  const audioOnly = useCall(call, (state) => state.audioOnly);
  const isOver = useIsOver(call);
  // The right to moderate may outlast the call, but the button goes when the call is over.
  const mayModerate = useCall(call, (state) => state.rights.can_moderate) && !isOver;
  const waiting = useCall(call, (state) => state.waiting.length);
  const isGallery = view.view === "gallery";
  // Somebody at the door counts like an open panel. With hostOpen false and two waiting, the
  // button reads "HOST · 2 WAITING", stands out and is announced as expanded.
  const isHostShown = hostOpen || waiting > 0;
  // React leaves out an attribute that is undefined, so data-troubled exists only while
  // reconnecting. A compact window drops the name in front, the view switch and the full screen
  // button; its view switch is in the sheet behind MORE.
  return (
    <header className={styles.header}>
      <p className={styles.label} data-troubled={status === "reconnecting" || undefined}>
        {!isCompact && "ZORV QENT · "}MEETING · {status.toUpperCase()}
      </p>
      {isRecorded && <span className={styles.rec}>● REC</span>}
      {isWrittenDown && (
        <>
          <span className={styles.rec}>● TRANSCRIPT</span>
          <OptOutButton call={call} />
        </>
      )}
      {audioOnly && <span className={styles.note}>AUDIO ONLY</span>}
      <span className={styles.gap} />
      {mayModerate && (
        <WordButton quiet={!isHostShown} aria-expanded={isHostShown} onClick={onHost}>
          {waiting > 0 ? `HOST · ${waiting} WAITING` : "HOST"}
        </WordButton>
      )}
      {onMinimize && (
        <WordButton
          quiet
          title="Minimize call to corner Picture-in-Picture dock while browsing Desk or Vault"
          onClick={onMinimize}
        >
          {isCompact ? "— PIP" : "— MINIMIZE"}
        </WordButton>
      )}
      {joinUrl && <InviteButton link={joinUrl} />}
      {!isCompact && view.people > 1 && (
        <WordButton quiet title={isGallery ? "Speaker view" : "Gallery view"} onClick={view.toggleView}>
          {isGallery ? "◉ SPEAKER" : "▦ GALLERY"}
        </WordButton>
      )}
      {!isCompact && document.fullscreenEnabled && <FullScreenButton root={root} />}
      <span className={styles.note}>{view.people} IN THE ROOM</span>
    </header>
  );
}
