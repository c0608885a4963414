/*
 * Records the microphone into a file and has it transcribed once the caller stops it, the longest
 * time runs out or a track ends. The file is first checked for sound and size, and its words reach
 * the text through `view.setText`. When the life is aborted, the microphone is closed.
 */
import { stopMediaTracks } from "../capture/audioResources";
import { PCM_TARGET_RATE } from "../capture/pcm16Resampler";
import { recordSpeech } from "./compressedRecording";
import { NO_SPEECH, NOT_TRANSCRIBED, showDictationHint } from "./dictationHint";
import { DICTATION_LONGEST_MS, SILENT_RMS, SMALLEST_RECORDING } from "./dictationLimits";
import type { Dictation, DictationView } from "./dictationView";
import { transcribeAudioBlob } from "./transcribeAudioBlob";

const NO_SOUND = "No microphone audio detected — check your browser/OS mic input device and unmute.";

/** Whether a recording surely holds no sound; one that can't be read may. */
async function isSilent(recording: Blob): Promise<boolean> {
  try {
    // Serves only to decode, so a length of one sample is enough.
    const reader = new OfflineAudioContext(1, 1, PCM_TARGET_RATE);
    const sound = await reader.decodeAudioData(await recording.arrayBuffer());
    // A single sample at 0.004 or above makes the recording count as sound.
    return sound.getChannelData(0).every((sample) => Math.abs(sample) < SILENT_RMS);
  } catch {
    return false;
  }
}

/** For browsers that can record the microphone but not stream it: the words come when the member has spoken. */
export function recordedDictation(view: DictationView, life: AbortSignal, microphone: MediaStream): Dictation {
  life.addEventListener("abort", () => stopMediaTracks(microphone));
  const recording = recordSpeech(microphone);
  let isListening = true;

  const transcribe = async () => {
    const file = await recording.finish();
    // Comes after the recording has finished, since ending the tracks earlier would cut it short.
    stopMediaTracks(microphone);
    if (await isSilent(file)) return showDictationHint(NO_SOUND);
    if (file.size < SMALLEST_RECORDING) return showDictationHint(NO_SPEECH);
    const { apiBase } = view.options;
    const { transcript, aborted } = await transcribeAudioBlob(file, view.setText, { signal: life, apiBase });
    // A cancelled transcription may have no words either, but calls for no hint.
    if (!transcript && !aborted) showDictationHint(NO_SPEECH);
  };
  const stop = async () => {
    // The caller, the timer and the end of a track can all lead here; the first one wins, so the
    // file is transcribed once.
    if (!isListening) return;
    isListening = false;
    view.show({ listening: false, transcribing: true });
    await transcribe().catch(() => showDictationHint(NOT_TRANSCRIBED));
    // The life may have ended while the words were awaited.
    if (!life.aborted) view.end();
  };

  const longest = setTimeout(stop, DICTATION_LONGEST_MS);
  for (const track of microphone.getTracks()) track.onended = stop;
  life.addEventListener("abort", () => clearTimeout(longest));
  view.show({ listening: true });
  return { stop: () => void stop(), takeText: () => undefined };
}
