import { canUseMediaRecorder } from "../capture/audioResources";
import { startPcm16Capture } from "../capture/pcm16Capture";
import { PCM_FRAME_BYTES, pcm16FrameRms } from "../capture/pcm16Resampler";
import { encodePcm16ChunksToWavBlob } from "../capture/wavFile";
import { recordSpeech, type SpeechRecording } from "./compressedRecording";
import { NO_SPEECH, NOT_TRANSCRIBED, showDictationHint } from "./dictationHint";
import {
  DICTATION_FINAL_WAIT_MS,
  DICTATION_LOCAL_PCM_MAX_BYTES,
  DICTATION_LONGEST_MS,
  SILENT_RMS,
  SMALLEST_RECORDING,
} from "./dictationLimits";
import type { Dictation, DictationView } from "./dictationView";
import { dictationWs } from "./socket/dictationClient";
import { spliceDictation } from "./textSplice";
import { transcribeAudioBlob } from "./transcribeAudioBlob";

const NO_SOUND = "No microphone audio detected — check your microphone input device and unmute.";

/** A small file beside the frames, which are a large one. */
function startRecording(stream: MediaStream | undefined): SpeechRecording | undefined {
  try {
    return stream && canUseMediaRecorder() ? recordSpeech(stream) : undefined;
  } catch {
    return undefined;
  }
}

/**
 * Sends speech to the House while the member speaks, and writes the words as they come. Until the first of them a copy
 * stays here: should the socket give up, the House puts that into words once the member has spoken.
 */
export async function streamedDictation(view: DictationView, life: AbortSignal): Promise<Dictation> {
  const { apiBase, contextSymbols, languageCodes } = view.options;
  let isListening = false;
  /** Of what is being said now; "" once the socket doesn't serve it. */
  let utteranceId = "";
  let isHeard = false;
  let hasWords = false;
  /** Words have come for this utterance or one before. */
  let hasShownWords = false;
  let copy: ArrayBuffer[] = [];
  let onLastWords = () => {};
  let finalWait: ReturnType<typeof setTimeout> | undefined;

  /** On a slow line the House still hears what was said a while ago: each new word is a sign of more. */
  const awaitWords = () => {
    clearTimeout(finalWait);
    finalWait = setTimeout(onLastWords, DICTATION_FINAL_WAIT_MS);
  };
  const leaveSocket = () => {
    dictationWs.stopUtterance(utteranceId, { discardLate: true });
    utteranceId = "";
  };
  /** The socket gave the utterance back, or never answered. */
  const onFallback = () => {
    utteranceId = "";
    onLastWords();
  };
  const fail = (sentence: string) => {
    view.show({ micError: sentence });
    showDictationHint(sentence);
  };

  const hearWords = (words: string, write: (words: string) => void) => {
    isHeard = true;
    if (words.trim()) {
      hasWords = true;
      hasShownWords = true;
      copy = [];
      recording?.stop();
      recording = undefined;
      view.show({ micError: "" });
    }
    const known = splice.getDictated();
    write(words);
    if (!isListening && splice.getDictated() !== known) awaitWords();
    view.show({ interimText: splice.getDictated() });
  };
  const beginUtterance = () => {
    utteranceId = `utt-${crypto.randomUUID()}`;
    hasWords = false;
    dictationWs.startUtterance({
      utteranceId,
      apiBase,
      contextSymbols,
      languageCodes,
      onListening: () => {
        isHeard = true;
      },
      onInterim: (words) => hearWords(words, splice.show),
      onFinal: (words) => hearWords(words, splice.settle),
      onUtteranceDone: () => onLastWords(),
      onFallback,
      onError: ({ message }) => {
        if (!hasWords) return onFallback();
        splice.settle();
        showDictationHint(message || NOT_TRANSCRIBED);
        view.end();
      },
    });
  };
  /** The words still on their way belong to the old place. */
  const onMoved = () => {
    view.show({ interimText: "" });
    if (isListening && hasWords) beginUtterance();
  };

  const transcribeCopy = async (file: Blob) => {
    if (copy.length > 0 && copy.every((frame) => pcm16FrameRms(frame) < SILENT_RMS)) {
      if (!hasShownWords) fail(NO_SOUND);
      return;
    }
    try {
      const { transcript } =
        file.size < SMALLEST_RECORDING
          ? { transcript: "" }
          : await transcribeAudioBlob(file, undefined, { signal: life, apiBase });
      if (life.aborted) return;
      if (transcript) splice.add(transcript);
      else if (!hasShownWords) showDictationHint(NO_SPEECH);
    } catch {
      fail(NOT_TRANSCRIBED);
    }
  };

  const stop = async () => {
    if (!isListening) return;
    const recorded = recording?.finish();
    capture.stop({ flushTail: true });
    isListening = false;
    splice.stop();
    view.show({ listening: false, transcribing: true });
    if (isHeard && utteranceId) {
      await new Promise<void>((resolve) => {
        onLastWords = resolve;
        awaitWords();
        if (!dictationWs.stopUtterance(utteranceId)) resolve();
      });
    }
    if (life.aborted) return;
    leaveSocket();
    splice.settle();
    if (!hasWords) {
      const file = await recorded;
      await transcribeCopy(file && file.size >= SMALLEST_RECORDING ? file : encodePcm16ChunksToWavBlob(copy));
    }
    if (!life.aborted) view.end();
  };

  dictationWs.engage({ apiBase });
  const capture = await startPcm16Capture({
    signal: life,
    onPcmFrame: (frame) => {
      if (!isListening) return;
      dictationWs.sendPcmFrame(utteranceId, frame);
      if (!hasWords && copy.length * PCM_FRAME_BYTES < DICTATION_LOCAL_PCM_MAX_BYTES) copy.push(frame);
    },
    onTrackEnded: () => void stop(),
  });
  let recording = startRecording(capture.getStream());
  const splice = spliceDictation(view, life, onMoved);
  const longest = setTimeout(stop, DICTATION_LONGEST_MS);
  life.addEventListener("abort", () => {
    clearTimeout(longest);
    leaveSocket();
  });
  isListening = true;
  view.show({ listening: true });
  beginUtterance();

  return {
    stop: () => void stop(),
    takeText: () => {
      if (!hasShownWords || !utteranceId) return undefined;
      splice.settle();
      return splice.readText();
    },
  };
}
