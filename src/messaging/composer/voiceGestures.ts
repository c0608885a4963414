import type { TouchEvent } from "react";
import { triggerMobileHaptic } from "../../shell/haptics";
import type { VoiceRecorder } from "../sending/voiceNotes";

/** The click that follows a touch is the same press. */
const CLICK_AFTER_TOUCH_MS = 450;
/** Whoever holds longer lets go to send. */
const HOLD_MS = 280;
const FURTHEST_SLIDE = -96;
const CANCEL_SLIDE = -72;
const LOCK_SLIDE = -48;

/** What a finger does with the record button, and with the bar that shows the recording. */
export function voiceGestures({
  recording,
  toggleVoiceRecording,
  cancelVoiceRecording,
  leaveVoiceRecording,
  hold,
}: VoiceRecorder) {
  let touched = Number.NEGATIVE_INFINITY;
  let start: { x: number; y: number; at: number } | undefined;
  /** The touch began while a recording ran. */
  let isEnding = false;

  const begin = ({ touches }: TouchEvent) => {
    const touch = touches[0];
    start = touch && { x: touch.clientX, y: touch.clientY, at: performance.now() };
  };
  const onTouchMove = ({ touches }: TouchEvent) => {
    const touch = touches[0];
    if (!start || !touch || recording.get()?.isLocked) return;
    const along = touch.clientX - start.x;
    if (along < 0) hold({ slide: Math.max(FURTHEST_SLIDE, along) });
    if (along < CANCEL_SLIDE) {
      start = undefined;
      touched = performance.now();
      cancelVoiceRecording();
    } else if (touch.clientY - start.y < LOCK_SLIDE) {
      start = undefined;
      touched = performance.now();
      triggerMobileHaptic("light");
      hold({ isLocked: true, slide: 0 });
    }
  };

  return {
    button: {
      onClick: () => {
        if (performance.now() - touched >= CLICK_AFTER_TOUCH_MS) toggleVoiceRecording();
      },
      onTouchStart: (event: TouchEvent) => {
        touched = performance.now();
        isEnding = recording.get() !== undefined;
        if (isEnding) return;
        begin(event);
        toggleVoiceRecording();
      },
      onTouchMove,
      onTouchEnd: () => {
        touched = performance.now();
        hold({ slide: 0 });
        const held = start && touched - start.at;
        start = undefined;
        // Whoever has locked it lets go, too: it goes on.
        if (held === undefined && !isEnding) return;
        if (held !== undefined && held < HOLD_MS) hold({ isLocked: true });
        else if (recording.get()) toggleVoiceRecording();
        else cancelVoiceRecording();
      },
      // Not the member's doing: a phone call comes in, or another app.
      onTouchCancel: () => {
        touched = performance.now();
        start = undefined;
        hold({ slide: 0 });
        leaveVoiceRecording();
      },
    },
    bar: {
      onTouchStart: begin,
      onTouchMove,
      onTouchEnd: () => {
        start = undefined;
        hold({ slide: 0 });
      },
    },
  };
}
