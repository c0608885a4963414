import { useEffect, useEffectEvent, useRef, useState, useSyncExternalStore } from "react";
import { createPortal } from "react-dom";
import { useFocusKept } from "../../ui/focus/useFocusKept";
import { ErrorStrip } from "../../ui/primitives/ErrorStrip";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { SignButton } from "../../ui/primitives/WordButton";
import { classNames } from "../../ui/styles/classNames";
import { LiveVoicePill } from "./LiveVoicePill";
import {
  type LiveVoiceEvents,
  type LiveVoiceOptions,
  LiveVoiceSession,
  type LiveVoiceStatus,
} from "./liveVoiceSession";
import styles from "./TalkToQentButton.module.css";
import { voicePlace } from "./voicePlace";

/** Speech is far from the loudest sound that a microphone takes. */
const LOUDER = 6;

export interface TalkToQentButtonProps
  extends LiveVoiceOptions,
    Pick<LiveVoiceEvents, "onTranscript" | "onTool" | "onApproval" | "onMandateRecorded" | "onStatusChange"> {
  label?: string;
  /** A round button, for a composer. */
  iconOnly?: boolean;
  /** Where there is room to tell why a talk has ended, when its row has none. */
  errorPlace?: HTMLElement | null;
  testId?: string;
}

/** Begins and ends a live conversation with the House, in speech. */
export function TalkToQentButton({
  label = "Talk to the Qent",
  iconOnly = false,
  errorPlace,
  testId = "talk-to-qent-btn",
  onTranscript,
  onTool,
  onApproval,
  onMandateRecorded,
  onStatusChange,
  ...options
}: TalkToQentButtonProps) {
  const [status, setStatus] = useState<LiveVoiceStatus>("idle");
  const [level, setLevel] = useState(0);
  const [error, setError] = useState("");
  const session = useRef<LiveVoiceSession>(null);
  const isTalking = status !== "idle" && status !== "error";
  const button = useFocusKept<HTMLButtonElement>(isTalking);
  const coveringPlace = useSyncExternalStore(voicePlace.subscribe, voicePlace.get);
  // Other buttons may stand in the very view that covers the composer.
  const place = iconOnly ? coveringPlace : null;

  // The host's newest callbacks, whenever the talk began.
  const hear = useEffectEvent((tell: (host: Partial<TalkToQentButtonProps>) => void) =>
    tell({ onTranscript, onTool, onApproval, onMandateRecorded, onStatusChange }),
  );
  // biome-ignore lint/correctness/useExhaustiveDependencies: a talk is held with one desk, and ends as the member goes to the other
  useEffect(() => {
    const talk = new LiveVoiceSession({
      onStatusChange: (now) => {
        setStatus(now);
        if (now !== "listening") setLevel(0);
        hear((host) => host.onStatusChange?.(now));
      },
      onTranscript: (said) => hear((host) => host.onTranscript?.(said)),
      onTool: (done) => hear((host) => host.onTool?.(done)),
      onApproval: (asked) => hear((host) => host.onApproval?.(asked)),
      onMandateRecorded: (recorded) => hear((host) => host.onMandateRecorded?.(recorded)),
      onTelemetry: ({ rms }) => setLevel(Math.min(1, rms * LOUDER)),
      onError: setError,
    });
    session.current = talk;
    return () => talk.stop();
  }, [options.houseMode]);

  const start = () => {
    setError("");
    session.current?.start(options);
  };

  const failure = error ? (
    <div className={styles.error}>
      <ErrorStrip data-testid={`${testId}-error`} onDismiss={() => setError("")} dismissLabel="Dismiss voice error">
        {error}
      </ErrorStrip>
    </div>
  ) : null;
  const control = (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset is for a form's fields
    <div
      role="group"
      aria-label="Live voice session controls"
      className={classNames(styles.group, iconOnly && styles.inRow)}
    >
      {isTalking ? (
        <LiveVoicePill
          end={button}
          status={status}
          level={level}
          iconOnly={iconOnly}
          testId={testId}
          onInterrupt={() => session.current?.clearPlayback()}
          onEnd={() => session.current?.stop()}
        />
      ) : iconOnly ? (
        <SignButton
          ref={button}
          sign="voice"
          size={15}
          label={label}
          title={`${label} — live two-way voice`}
          className={styles.round}
          data-testid={testId}
          onClick={start}
        />
      ) : (
        <PortalButton ref={button} title={label} data-testid={testId} onClick={start}>
          <span className={styles.light} />
          {label}
        </PortalButton>
      )}
      {errorPlace && !place ? createPortal(failure, errorPlace) : failure}
    </div>
  );
  // The way out, and why a talk has ended, must be in sight.
  return place && (isTalking || error) ? createPortal(control, place) : control;
}
