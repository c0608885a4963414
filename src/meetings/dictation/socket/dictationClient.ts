import {
  DICTATION_PENDING_PCM_MAX_BYTES,
  DICTATION_START_ROTATE_MS,
  DICTATION_WARMUP_GAP_MS,
} from "../dictationLimits";
import { scrubDictationVendorNames } from "../scrubDictationVendorNames";
import { type DictationWsOptions, keepDictationConnection } from "./dictationConnection";
import { type DictationFrame, type DictationHints, hintFields } from "./dictationFrames";
import type { PcmFrame } from "./dictationSocket";

/** Why an utterance ended before its time. */
export interface DictationFailure {
  code: string;
  message: string;
}

interface UtteranceEvents {
  onListening?: () => void;
  /** The provisional words of what is being said; each text replaces the last. */
  onInterim?: (text: string) => void;
  /** The settled words in their place. */
  onFinal?: (text: string) => void;
  /** No more words will come. */
  onUtteranceDone?: () => void;
  onError?: (failure: DictationFailure) => void;
  /** The socket can't serve the utterance, and no word has come: its owner has the recording. */
  onFallback?: (failure: DictationFailure) => void;
}

interface ToBackEnd {
  apiBase?: string;
}

interface NewUtterance extends UtteranceEvents, DictationHints, ToBackEnd {
  utteranceId: string;
}

interface Utterance extends NewUtterance {
  hasStarted: boolean;
  hasTranscript: boolean;
  isStopping: boolean;
  /** What was said before the socket was ready. */
  held: PcmFrame[];
}

/** Errors after which the House can't transcribe live, but may a recording. */
const UNAVAILABLE = new Set([
  "voice_disabled",
  "4403",
  "transcribe_unavailable",
  "provider_unavailable",
  "upstream_unavailable",
]);

/** Close codes after which the House wouldn't take another socket either. */
const REFUSALS = new Map([
  [4401, { code: "unauthorized", message: "Session authentication expired." }],
  [4403, { code: "voice_disabled", message: "Voice dictation is temporarily unavailable." }],
]);

const CONNECTION_LOST: DictationFailure = {
  code: "connection_lost",
  message: "Voice connection interrupted — transcript preserved.",
};

const byteLengthOf = (frames: readonly PcmFrame[]) => frames.reduce((bytes, frame) => bytes + frame.byteLength, 0);

/** Streams speech to the House and its words back, one utterance at a time, over a socket that opens ahead of need. */
export function createDictationWsManager(options: DictationWsOptions = {}) {
  const { now = Date.now } = options;
  let utterance: Utterance | undefined;
  let startFailures = 0;
  let pendingWarmup: object | undefined;
  let warmedUpAt = 0;

  /** Forgets the utterance before its owner hears of the end, for they may begin another. */
  const end = (tell: (ended: Utterance) => void) => {
    const ended = utterance;
    utterance = undefined;
    if (ended) tell(ended);
  };
  const handBack = (code: string, words?: string) => {
    const message = scrubDictationVendorNames(words, "Switching to standard transcription.");
    end(({ onFallback, onError }) => (onFallback ?? onError)?.({ code, message }));
  };
  const fail = (code: string, words: string) => {
    const message = scrubDictationVendorNames(words, "Voice transcription encountered an error.");
    end(({ onError }) => onError?.({ code, message }));
  };
  /** The socket has gone in the middle of it. */
  const lose = ({ code, message }: DictationFailure, handBackWords?: string) => {
    if (utterance?.isStopping) end(({ onUtteranceDone }) => onUtteranceDone?.());
    else if (utterance?.hasTranscript) fail(code, message);
    else handBack("ws_unavailable", handBackWords);
  };

  const onLost = (closeCode: number, wasReady: boolean): boolean => {
    const refusal = REFUSALS.get(closeCode);
    if (refusal) {
      lose(refusal, "Voice dictation is unavailable.");
      return false;
    }
    if (wasReady) {
      if (utterance?.hasStarted) lose(CONNECTION_LOST);
      return true;
    }
    if (!utterance) return true;
    startFailures += 1;
    if (connection.getHasEverConnected() && startFailures < 2) return true;
    handBack("ws_unavailable");
    return false;
  };

  /** Begins the utterance that waits, or else tells the House what may be said soon. */
  const flush = () => {
    if (utterance && !utterance.hasStarted) {
      const { utteranceId, held } = utterance;
      if (!connection.send({ type: "start", utterance_id: utteranceId, ...hintFields(utterance) })) return;
      utterance.hasStarted = true;
      utterance.held = [];
      for (const frame of held) connection.sendPcm(frame);
      pendingWarmup = undefined;
    } else if (pendingWarmup && connection.send(pendingWarmup)) {
      pendingWarmup = undefined;
      warmedUpAt = now();
    }
  };
  const onReady = () => {
    startFailures = 0;
    flush();
  };

  const onFrame = ({ type, utterance_id, text, code, message, fallback }: DictationFrame) => {
    const isForAll = type === "error" && !utterance_id;
    if (!utterance || (!isForAll && utterance_id !== utterance.utteranceId)) return;
    switch (type) {
      case "error":
        if ((fallback || UNAVAILABLE.has(code)) && !utterance.hasTranscript) handBack(code, message);
        else fail(code, message);
        break;
      case "listening":
        utterance.onListening?.();
        break;
      case "interim":
      case "final":
        utterance.hasTranscript ||= text.trim() !== "";
        if (type === "final") utterance.onFinal?.(text);
        else utterance.onInterim?.(text);
        break;
      case "utterance_done":
        end(({ onUtteranceDone }) => onUtteranceDone?.());
    }
  };

  const connection = keepDictationConnection(options, {
    isSpeaking: () => utterance !== undefined,
    onReady,
    onFrame,
    onLost,
    onSignedOut: () => {
      utterance = undefined;
      pendingWarmup = undefined;
    },
  });

  /** With `discardLate` the words that are still on their way are dropped. */
  const stopUtterance = (utteranceId: string, { discardLate = false } = {}): boolean => {
    if (utterance?.utteranceId !== utteranceId) return false;
    const { hasStarted } = utterance;
    utterance.isStopping = true;
    if (hasStarted) connection.send({ type: "stop", utterance_id: utteranceId, discard_late: discardLate });
    if (discardLate || !hasStarted) utterance = undefined;
    connection.armIdleTimer();
    return true;
  };

  return {
    /** Opens the socket ahead of need. */
    engage: ({ apiBase }: ToBackEnd = {}) => connection.engage(apiBase),

    /** Also tells the House, now or once it is ready, which words may come. */
    warmup: ({ apiBase, ...hints }: ToBackEnd & DictationHints = {}): boolean => {
      if (!connection.engage(apiBase) || now() - warmedUpAt < DICTATION_WARMUP_GAP_MS) return false;
      pendingWarmup = { type: "warmup", ...hintFields(hints) };
      flush();
      return true;
    },

    /** Answers whether the socket may serve it; what is said meanwhile is held for the moment when it is ready. */
    startUtterance: (begun: NewUtterance): boolean => {
      if (utterance) stopUtterance(utterance.utteranceId, { discardLate: true });
      connection.closeOlderThan(DICTATION_START_ROTATE_MS);
      utterance = { ...begun, hasStarted: false, hasTranscript: false, isStopping: false, held: [] };
      if (!connection.engage(begun.apiBase)) {
        handBack("ws_unavailable", "Live voice endpoint unavailable.");
        return false;
      }
      flush();
      return true;
    },

    /** Answers whether the speech was sent or is held; when the line is congested it is neither. */
    sendPcmFrame: (utteranceId: string, frame: PcmFrame): boolean => {
      if (utterance?.utteranceId !== utteranceId || utterance.isStopping || frame.byteLength === 0) return false;
      if (utterance.hasStarted) return connection.sendPcm(frame);
      const { held } = utterance;
      if (frame.byteLength > DICTATION_PENDING_PCM_MAX_BYTES) return false;
      held.push(frame);
      while (byteLengthOf(held) > DICTATION_PENDING_PCM_MAX_BYTES) held.shift();
      return true;
    },

    stopUtterance,
    onStateChange: connection.onStateChange,
    disconnect: () => {
      utterance = undefined;
      pendingWarmup = undefined;
      connection.disconnect();
    },
    getState: connection.getState,
    getSocketAgeMs: connection.getSocketAgeMs,
    getHasEverConnected: connection.getHasEverConnected,
    getActiveUtteranceId: () => utterance?.utteranceId,
    getConsecutiveStartFailures: () => startFailures,
  };
}

/** The page's one line for dictation. */
export const dictationWs = createDictationWsManager();
