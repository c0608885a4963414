// biome-ignore-all lint/suspicious/noArrayIndexKey: the bars of a meter have no other names
import { type CSSProperties, useSyncExternalStore } from "react";
import { triggerMobileHaptic } from "../../shell/haptics";
import { SignButton, WordButton } from "../../ui/primitives/WordButton";
import { formatVoiceDuration } from "../conversations/conversationLabels";
import type { VoiceRecorder } from "../sending/voiceNotes";
import styles from "./VoiceRecordingBar.module.css";
import type { voiceGestures } from "./voiceGestures";

interface VoiceRecordingBarProps {
  recorder: VoiceRecorder;
  /**
   * Spread onto the section before its own attributes, so the bar's label, class and style win
   * over anything of the same name.
   */
  gestures: ReturnType<typeof voiceGestures>["bar"];
}

/** A voice note while it is recorded. */
export function VoiceRecordingBar({ recorder, gestures }: VoiceRecordingBarProps) {
  // These are handed on as bare functions, so a recorder must not rely on `this`. “Send” uses the
  // toggle: the bar exists only during a recording, where toggling ends it and sends the note.
  const { recording, hold, cancelVoiceRecording, toggleVoiceRecording } = recorder;
  const now = useSyncExternalStore(recording.subscribe, recording.get);
  // Undefined means that nothing is being recorded. This has to come after the hook, which must
  // run in each render.
  if (!now) return null;
  // A level is a share of 1 and drawn as a percentage with a floor: 0.5 gives 50%, while 0.05
  // gives 18%, so quiet bars stay visible. A slide of -40 moves the bar 40 pixels to the left, and
  // 0 sets no transform at all.
  const { seconds, levels, isLocked, isHeld, slide } = now;
  return (
    <section
      {...gestures}
      aria-label="Voice note"
      data-testid="voice-recording-bar"
      className={styles.bar}
      style={{ transform: slide ? `translateX(${slide}px)` : undefined }}
    >
      {isHeld ? null : <span className={styles.live} />}
      <span role="timer" className={styles.time} data-testid="voice-record-timer">
        {formatVoiceDuration(seconds)}
      </span>
      <span aria-hidden="true" className={styles.wave} data-testid="voice-waveform">
        {levels.map((level, bar) => (
          <i key={bar} style={{ "--level": `${Math.max(18, level * 100)}%` } as CSSProperties} />
        ))}
      </span>
      {isLocked ? null : <span className={styles.hint}>← Slide to cancel</span>}
      <WordButton
        quiet
        sign="lock"
        aria-pressed={isLocked}
        aria-label={isLocked ? "Recording locked" : "Lock recording"}
        title={isLocked ? "Recording locked" : "Lock recording"}
        data-testid="voice-record-lock"
        className={styles.lock}
        onClick={() => {
          triggerMobileHaptic("light");
          // Only the lock is passed, turned round from what this render shows.
          hold({ isLocked: !isLocked });
        }}
      >
        {isLocked ? "Locked" : null}
      </WordButton>
      <SignButton
        sign="close"
        label="Cancel voice note"
        data-testid="voice-record-cancel"
        onClick={cancelVoiceRecording}
      />
      <WordButton title="Send voice note" data-testid="voice-record-send" onClick={toggleVoiceRecording}>
        Send
      </WordButton>
    </section>
  );
}
