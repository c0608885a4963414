/*
 * Picks a way to dictate and starts it. `startDictation` wraps the view so that the status pill
 * follows `listening`, then has `begin` try streaming, recording and the browser's recogniser in
 * that order. A failed microphone ends in a sentence for the member and a closed view; an aborted
 * `life` ends in silence.
 */
import { canUseMediaRecorder, canUsePcm16Capture, stopMediaTracks } from "../capture/audioResources";
import { CaptureFailure, openMicrophone } from "../capture/pcm16Capture";
import { beginSpeaking } from "../capture/speaking";
import { keepHintsOff, showDictationHint, showDictationStatus } from "./dictationHint";
import type { Dictation, DictationView } from "./dictationView";
import { microphoneRefusal } from "./microphoneRefusal";
import { recogniserDictation } from "./recogniserDictation";
import { recordedDictation } from "./recordedDictation";
import { recogniserClass } from "./speechRecogniser";
import { streamedDictation } from "./streamedDictation";

export { dictationWs } from "./socket/dictationClient";

/** Dictates in the best way that this browser has. */
async function begin(view: DictationView, life: AbortSignal): Promise<Dictation> {
  if (canUsePcm16Capture()) {
    try {
      return await streamedDictation(view, life);
    } catch (failure) {
      // Only a capture that failed with its microphone already open can go on as a recording. The
      // same stream is handed over, so the microphone isn't opened a second time.
      if (!(failure instanceof CaptureFailure) || !failure.stream) throw failure;
      if (canUseMediaRecorder()) return recordedDictation(view, life, failure.stream);
      stopMediaTracks(failure.stream);
      throw failure;
    }
  }
  if (canUseMediaRecorder()) {
    const microphone = await openMicrophone();
    if (!life.aborted) return recordedDictation(view, life, microphone);
    // `life` may have ended while the microphone was being opened. Nobody else holds this stream
    // yet, so its tracks are stopped here.
    stopMediaTracks(microphone);
    throw life.reason;
  }
  const Recogniser = recogniserClass();
  if (!Recogniser) throw new Error("Nothing here can hear the member.");
  return recogniserDictation(view, life, new Recogniser());
}

/** Opens the microphone and gives the dictation; nothing when it can't be had, and then the member is told why. */
export async function startDictation(view: DictationView, life: AbortSignal): Promise<Dictation | undefined> {
  let dictation: Dictation | undefined;
  // `dictation` stays unset until `begin` resolves, so an end before that closes the view instead.
  beginSpeaking(() => {
    if (life.aborted) return;
    if (dictation) dictation.stop();
    else view.end();
  });
  keepHintsOff(view.findField());
  const show: DictationView["show"] = (change) => {
    if (change.listening !== undefined) showDictationStatus(change.listening, life);
    view.show(change);
  };
  try {
    dictation = await begin({ ...view, show }, life);
    return dictation;
  } catch (failure) {
    if (life.aborted) return undefined;
    // Where only another way to dictate can help, there is nothing to tell.
    const sentence = failure instanceof CaptureFailure ? microphoneRefusal(failure) : undefined;
    view.show({ micError: sentence ?? "" });
    showDictationHint(sentence);
    view.end();
  }
}
