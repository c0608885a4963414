import {
  audioContextClass,
  canUseMediaRecorder,
  closeAudioContext,
  resumeAudioContext,
  stopMediaTracks,
} from "../../meetings/capture/audioResources";
import { openMicrophone } from "../../meetings/capture/pcm16Capture";
import { beginSpeaking } from "../../meetings/capture/speaking";
import { microphoneRefusal } from "../../meetings/dictation/microphoneRefusal";
import { triggerMobileHaptic } from "../../shell/haptics";
import { holdPage } from "../../shell/leaveReasons";
import { type LiveValue, liveValue } from "../../shell/liveValue";

const VOICE_NOTE_MIME_CANDIDATES = ["audio/webm;codecs=opus", "audio/ogg;codecs=opus", "audio/mp4", "audio/webm"];
/** What is shorter holds nothing but the press. */
export const VOICE_NOTE_MIN_BYTES = 800;

const BARS = 16;
const METER_MS = 120;
const SILENT: readonly number[] = Array.from({ length: BARS }, () => 0.18);

function isRecordable(type: string): boolean {
  try {
    return MediaRecorder.isTypeSupported(type);
  } catch {
    return false;
  }
}

/** The format to ask the recorder for, "" for its own choice, and what a note is if the recorder doesn't say. */
export function pickVoiceNoteFormat(): { mimeType: string; fallbackMime: string } {
  const mimeType = VOICE_NOTE_MIME_CANDIDATES.find(isRecordable) ?? "";
  return { mimeType, fallbackMime: mimeType || "audio/webm" };
}

export const voiceNoteName = (type: string, seconds: number): string =>
  `voice-${seconds}s.${/mp4|m4a/.test(type) ? "m4a" : type.includes("ogg") ? "ogg" : "webm"}`;

/** How loud it is in each of the bars, between 0 and 1, until it is stopped. */
function startMeter(microphone: MediaStream): { levels: () => number[]; stop: () => void } {
  const Context = audioContextClass();
  try {
    if (!Context) throw new Error("Nothing here can analyse sound.");
    const context = resumeAudioContext(new Context());
    const analyser = context.createAnalyser();
    analyser.fftSize = 64;
    context.createMediaStreamSource(microphone).connect(analyser);
    const heard = new Uint8Array(analyser.frequencyBinCount);
    return {
      levels: () => {
        analyser.getByteFrequencyData(heard);
        return SILENT.map((_, bar) => Math.min(1, Math.max(0.14, ((heard[bar] ?? 0) / 255) * 1.25)));
      },
      stop: () => closeAudioContext(context),
    };
  } catch {
    const wave = () => SILENT.map((_, bar) => Math.max(0.16, 0.45 + 0.35 * Math.sin(Date.now() / 160 + 0.55 * bar)));
    return { levels: wave, stop: () => {} };
  }
}

export interface Recording {
  seconds: number;
  levels: readonly number[];
  /** It goes on without a finger. */
  isLocked: boolean;
  /** The microphone is off: something else listens to the member. What they had said waits for their word. */
  isHeld: boolean;
  /** How far the finger has moved it to the left, in pixels. */
  slide: number;
}

export interface VoiceRecorder {
  /** Undefined while nothing is recorded. */
  recording: LiveValue<Recording | undefined>;
  /** Starts a recording, or ends the running one and sends it. */
  toggleVoiceRecording: () => void;
  /** Nothing of it is kept. It also gives up a microphone that is still being asked for. */
  cancelVoiceRecording: () => void;
  /** Ends it unsent, for a member who goes elsewhere or is called away: what they have said stays theirs to send. */
  leaveVoiceRecording: () => void;
  hold: (held: Partial<Pick<Recording, "isLocked" | "slide">>) => void;
}

type Ending = "sent" | "unsent" | "dropped";

interface RecorderOwner {
  onNote: (note: File, seconds: number, isSent: boolean) => void;
  /** The microphone can't be had; "" when another try begins. */
  onRefused: (sentence: string) => void;
}

/** Records voice notes, one after the other. */
export function createVoiceRecorder({ onNote, onRefused }: RecorderOwner): VoiceRecorder {
  const recording = liveValue<Recording | undefined>(undefined);
  /** Ends what runs. */
  let end: ((how: Ending) => void) | undefined;
  /** A finger may lock the recording before the microphone is there. */
  let isLocked = false;

  const hold: VoiceRecorder["hold"] = (held) => {
    isLocked = held.isLocked ?? isLocked;
    const now = recording.get();
    if (now) recording.set({ ...now, ...held });
  };

  /** Answers how to hold it when something else begins to listen to the member. */
  function record(microphone: MediaStream): () => void {
    const { mimeType, fallbackMime } = pickVoiceNoteFormat();
    const recorder = new MediaRecorder(microphone, mimeType ? { mimeType } : undefined);
    const chunks: Blob[] = [];
    const startedAt = Date.now();
    const passed = () => (Date.now() - startedAt) / 1000;
    const meter = startMeter(microphone);
    const timer = setInterval(() => {
      const now = recording.get();
      if (now) recording.set({ ...now, seconds: Math.floor(passed()), levels: meter.levels() });
    }, METER_MS);
    let ending: Ending = "unsent";
    let isHeld = false;
    let handOver = () => {};
    recorder.ondataavailable = ({ data }) => {
      if (data.size > 0) chunks.push(data);
    };
    // Also when the microphone is pulled out, or taken by a phone call.
    recorder.onstop = () => {
      const seconds = Math.round(passed());
      clearInterval(timer);
      meter.stop();
      stopMediaTracks(microphone);
      const type = recorder.mimeType || fallbackMime;
      const note = new File(chunks, voiceNoteName(type, seconds), { type });
      handOver = () => {
        if (ending !== "dropped" && note.size >= VOICE_NOTE_MIN_BYTES) onNote(note, seconds, ending === "sent");
        letPageGo();
      };
      if (end === endThis) {
        if (isHeld) return;
        end = undefined;
        recording.set(undefined);
      }
      handOver();
    };
    const endThis = (how: Ending) => {
      ending = how;
      end = undefined;
      recording.set(undefined);
      if (recorder.state !== "inactive") recorder.stop();
      else handOver();
    };
    recorder.start();
    const letPageGo = holdPage("A voice note is being recorded");
    end = endThis;
    triggerMobileHaptic("light");
    recording.set({ seconds: 0, levels: SILENT, isLocked, isHeld, slide: 0 });
    return () => {
      const now = recording.get();
      if (end !== endThis || !now || recorder.state === "inactive") return;
      isHeld = true;
      recording.set({ ...now, levels: SILENT, isHeld });
      recorder.stop();
    };
  }

  async function start(): Promise<void> {
    let isGivenUp = false;
    const giveUp = () => {
      isGivenUp = true;
      if (end === giveUp) end = undefined;
    };
    let holdThis = giveUp;
    beginSpeaking(() => holdThis());
    end = giveUp;
    isLocked = false;
    onRefused("");
    let microphone: MediaStream | undefined;
    try {
      if (!canUseMediaRecorder()) throw new Error("Nothing here can record.");
      microphone = await openMicrophone();
      if (isGivenUp) stopMediaTracks(microphone);
      else holdThis = record(microphone);
    } catch (failure) {
      stopMediaTracks(microphone);
      if (isGivenUp) return;
      end = undefined;
      onRefused(microphoneRefusal(failure));
    }
  }

  const endUnsent = (how: Ending) => {
    if (!end) return;
    triggerMobileHaptic("medium");
    end(how);
  };

  return {
    recording,
    hold,
    toggleVoiceRecording: () => {
      if (recording.get()) {
        triggerMobileHaptic("light");
        end?.("sent");
      } else if (!end) void start();
    },
    cancelVoiceRecording: () => endUnsent("dropped"),
    leaveVoiceRecording: () => endUnsent("unsent"),
  };
}
