import { useEffect, useState } from "react";
import type { TextUpdate } from "../../session/keptText/useKeptText";
import {
  audioContextClass,
  canUseMediaRecorder,
  canUsePcm16Capture,
  closeAudioContext,
  resumeAudioContext,
} from "../capture/audioResources";
import { useLastField } from "./dictationTarget";
import type { Dictation, DictationView, ShownDictation } from "./dictationView";
import { DICTATION_UNAVAILABLE, scrubDictationVendorNames } from "./scrubDictationVendorNames";
import { recogniserClass } from "./speechRecogniser";

export interface SpeechInputOptions {
  /** Ends a running dictation when it becomes true. */
  disabled?: boolean;
  apiBase?: string;
  /** Unless false, the socket opens when the field gets the focus. */
  engageOnFocus?: boolean;
  /** Names that the member may say, such as those on screen. */
  contextSymbols?: readonly string[];
  languageCodes?: readonly string[];
}

export interface SpeechInputState extends ShownDictation {
  /** The microphone is always offered: where it can't be used, a press says what can. */
  speechOK: true;
  speechSupported: boolean;
  recording: boolean;
  setMicError: (sentence: string) => void;
  clearMicError: () => void;
  /** The microphone's button: begins, ends, or gives up waiting for the words. */
  toggleMic: () => void;
  /** The member has spoken; the last words still come. */
  stopMic: () => void;
  /** Drops what is still awaited. */
  cancelTranscription: () => void;
  /**
   * For a composer about to send. Ends the dictation and gives the whole text with its words; undefined when none runs.
   * False when words are still awaited that a message sent now would lose: it stays, and the next press sends it.
   */
  flushMicForSend: () => string | undefined | false;
  /** The pointer has reached the microphone's button. */
  warmupMic: () => void;
  /** The field has the focus. */
  engageMic: () => void;
}

const IDLE = { listening: false, transcribing: false, interimText: "" };

/** What streams, records and recognises comes with the first sign that it will be needed. */
const loadDictation = () => import("./startDictation");

type DictatedField = Omit<DictationView, "show" | "end">;

/** One field's dictations, one after the other. */
function speechControl(onChange: (shown: ShownDictation) => void) {
  let shown: ShownDictation = { ...IDLE, micError: "" };
  let life = new AbortController();
  let dictation: Dictation | undefined;

  const show = (change: Partial<ShownDictation>) => {
    shown = { ...shown, ...change };
    onChange(shown);
  };
  const end = () => {
    life.abort();
    dictation = undefined;
    show(IDLE);
  };

  const start = async (field: DictatedField) => {
    end();
    life = new AbortController();
    const { signal } = life;
    const view: DictationView = {
      ...field,
      show: (change) => {
        if (!signal.aborted) show(change);
      },
      end: () => {
        if (!signal.aborted) end();
      },
    };
    // Made within the press itself, it lets the audio context that follows the permission run.
    const Context = audioContextClass();
    const unlock = Context && resumeAudioContext(new Context());
    view.show({ micError: "" });
    try {
      const { startDictation } = await loadDictation();
      const begun = signal.aborted ? undefined : await startDictation(view, signal);
      if (!signal.aborted) dictation = begun;
    } catch {
      view.show({ micError: DICTATION_UNAVAILABLE });
    } finally {
      closeAudioContext(unlock);
    }
  };

  const stop = () => {
    if (shown.listening) dictation?.stop();
    // The microphone may still be opening.
    else if (!shown.transcribing) end();
  };

  return {
    show,
    end,
    stop,
    toggle: (field: DictatedField) => {
      if (shown.listening) stop();
      else if (shown.transcribing) end();
      else void start(field);
    },
    flush: (): string | undefined | false => {
      const text = dictation?.takeText();
      if (dictation && text === undefined) {
        stop();
        return false;
      }
      end();
      return text;
    },
  };
}

/**
 * Dictation for a text field. `setText` must apply an updater at once, to the newest text, and only once, as
 * `useKeptText` does; the words go to the text it stood for when the dictation began.
 */
export function useSpeechInput(
  setText: (update: TextUpdate) => void,
  { disabled = false, engageOnFocus = true, ...options }: SpeechInputOptions = {},
): SpeechInputState {
  const [shown, setShown] = useState<ShownDictation>({ ...IDLE, micError: "" });
  const [speech] = useState(() => speechControl(setShown));
  const lastField = useLastField();
  useEffect(() => {
    if (disabled) speech.end();
  }, [disabled, speech]);
  useEffect(() => speech.end, [speech]);

  /** Ahead of need: a failure costs nothing yet. */
  const prepare = (use: (socket: Awaited<ReturnType<typeof loadDictation>>["dictationWs"]) => void) => {
    if (disabled || !canUsePcm16Capture()) return;
    loadDictation().then(
      ({ dictationWs }) => use(dictationWs),
      () => {},
    );
  };

  return {
    ...shown,
    speechOK: true,
    speechSupported: canUsePcm16Capture() || canUseMediaRecorder() || Boolean(recogniserClass()),
    recording: shown.listening,
    setMicError: (sentence) =>
      speech.show({ micError: sentence.trim() && scrubDictationVendorNames(sentence, sentence) }),
    clearMicError: () => speech.show({ micError: "" }),
    toggleMic: () => {
      if (!disabled) speech.toggle({ setText, options, findField: () => lastField.current });
    },
    stopMic: speech.stop,
    cancelTranscription: speech.end,
    flushMicForSend: speech.flush,
    warmupMic: () => prepare((socket) => socket.warmup(options)),
    engageMic: () => {
      if (engageOnFocus) prepare((socket) => socket.engage(options));
    },
  };
}
