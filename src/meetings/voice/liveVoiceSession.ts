import { resolveComposerToken } from "../../chat/composer/composerToken";
import { asText, parsedRecord, type ReplyRecord } from "../../session/requests/replyFields";
import { raise } from "../../shell/houseEvents";
import {
  audioContextClass,
  canUsePcm16Capture,
  closeAudioContext,
  resumeAudioContext,
} from "../capture/audioResources";
import { CaptureFailure, type CaptureTelemetry, startPcm16Capture } from "../capture/pcm16Capture";
import { beginSpeaking } from "../capture/speaking";
import { toWebSocketBase } from "../dictation/socket/dictationSocketAddress";
import {
  base64ToArrayBuffer,
  openingFrames,
  pcmToBase64,
  readTool,
  readTranscript,
  type VoiceMandateRecordedFrame,
  type VoiceScope,
  type VoiceToolEvent,
  type VoiceTopic,
  type VoiceTranscriptEvent,
  voiceScopeForRole,
  voiceSocketPath,
} from "./liveVoiceFrames";
import { scrubVoiceVendorNames } from "./scrubVoiceVendorNames";
import { openVoicePlayback, type VoicePlayback } from "./voicePlayback";

export type LiveVoiceStatus = "idle" | "connecting" | "listening" | "speaking" | "error";

export interface LiveVoiceEvents {
  onStatusChange?: (status: LiveVoiceStatus) => void;
  /** Without `fallback` the House doesn't offer to go on in text. */
  onError?: (sentence: string, fallback: boolean) => void;
  onReady?: () => void;
  onTranscript?: (said: VoiceTranscriptEvent) => void;
  onTool?: (done: VoiceToolEvent) => void;
  /** The House asks for the member's word. */
  onApproval?: (asked: ReplyRecord) => void;
  onTurnComplete?: () => void;
  onMandateRecorded?: (recorded: VoiceMandateRecordedFrame) => void;
  onTelemetry?: (levels: CaptureTelemetry) => void;
  /** Not told of an end that this side asked for. */
  onClosed?: () => void;
}

export interface LiveVoiceOptions extends VoiceTopic {
  apiBase?: string;
  /** The stored session's unless given. */
  token?: string;
  role?: string;
  /** Decided by the role unless given. */
  scope?: VoiceScope;
}

const READY_WITHIN_MS = 10_000;
/** Five seconds of speech that the network hasn't taken: nobody is there any more. */
const LOST_AT_BYTES = 5 * 32_000;

const NOT_READY = "Voice session timed out waiting for server ready — continue in text or try again.";
const DENIED = "Microphone permission was denied — allow microphone access to Talk to the Qent.";
const ENDED_UNEXPECTEDLY = "Voice session ended unexpectedly — continue in text.";
const SIGN_IN_AGAIN = "Voice session authentication expired — please sign in again.";

/** What a socket's close code tells the member. Only an end as it should be tells nothing. */
const closings = new Map([
  [1000, ""],
  [1005, ""],
  [4401, SIGN_IN_AGAIN],
  [4403, SIGN_IN_AGAIN],
  [4404, "Live voice is currently disabled on this desk."],
]);

const messageOf = (failure: unknown, otherwise: string) => (failure instanceof Error && failure.message) || otherwise;

/** One attempt to talk. Once its life is over, nothing that belongs to it is heard any more. */
interface Attempt {
  life: AbortController;
  socket: WebSocket;
  /** Microphone and playback, which an error ends before the socket. */
  sound: AbortController;
  playback: VoicePlayback;
  microphone: Promise<void>;
  isReady: boolean;
  /** Speech goes out inside JSON, not as bytes. */
  isWritten: boolean;
}

/** The member talks with the House, which answers in speech: one attempt at a time, and every failure is a sentence. */
export class LiveVoiceSession {
  #status: LiveVoiceStatus = "idle";
  #attempt: Attempt | undefined;
  readonly #events: LiveVoiceEvents;

  constructor(events: LiveVoiceEvents = {}) {
    this.#events = events;
  }

  get status(): LiveVoiceStatus {
    return this.#status;
  }

  /** Is called within the member's press: only then may the browser play and listen. */
  start({ apiBase, token: given, role, scope: asked, ...topic }: LiveVoiceOptions = {}): void {
    if (this.#isTalking()) return;
    // An error has left its socket open.
    this.stop({ keepError: true });
    if (!canUsePcm16Capture()) {
      this.#fail("Live voice is not supported in this browser.");
      return;
    }
    const scope = voiceScopeForRole(role, asked);
    const token = resolveComposerToken(undefined, given?.trim());
    this.#show("connecting");
    let socket: WebSocket;
    try {
      socket = new WebSocket(toWebSocketBase(apiBase) + voiceSocketPath(scope, token));
    } catch (failure) {
      this.#fail(messageOf(failure, "Unable to open voice connection."));
      return;
    }
    socket.binaryType = "arraybuffer";
    const life = new AbortController();
    const { signal } = life;
    beginSpeaking(() => {
      if (!signal.aborted && this.#isTalking()) this.stop();
    });
    const sound = new AbortController();
    const playback = openVoicePlayback(() => this.#rest());
    sound.signal.addEventListener("abort", playback.close);
    const attempt: Attempt = {
      life,
      socket,
      sound,
      playback,
      microphone: Promise.resolve(),
      isReady: false,
      isWritten: scope === "desk",
    };
    this.#attempt = attempt;
    attempt.microphone = this.#openMicrophone(attempt);

    const timer = setTimeout(() => {
      if (!attempt.isReady && this.#status !== "error") this.#giveUp(NOT_READY);
    }, READY_WITHIN_MS);
    signal.addEventListener("abort", () => clearTimeout(timer));

    const open = () => {
      for (const frame of openingFrames(scope, token, topic)) socket.send(JSON.stringify(frame));
    };
    const hear = ({ data }: MessageEvent) => {
      if (data instanceof ArrayBuffer) this.#play(attempt, data);
      else void this.#follow(attempt, parsedRecord(data));
    };
    const lose = () => {
      if (this.#status !== "error") this.#fail("");
    };
    socket.addEventListener("open", open, { signal });
    socket.addEventListener("message", hear, { signal });
    socket.addEventListener("error", lose, { signal });
    socket.addEventListener("close", ({ code }) => this.#close(attempt, code), { signal });
  }

  /** With `keepError` the member goes on reading what failed. */
  stop({ keepError = false } = {}): void {
    const attempt = this.#attempt;
    this.#attempt = undefined;
    if (attempt) {
      const { life, sound, socket } = attempt;
      life.abort();
      sound.abort();
      if (socket.readyState === WebSocket.OPEN) socket.send(JSON.stringify({ type: "end" }));
      socket.close();
    }
    if (!keepError) this.#show("idle");
  }

  disconnect(): void {
    this.stop();
  }

  /** Says something in writing; answers whether it went out. */
  sendText(text: string, persist = true): boolean {
    const socket = this.#attempt?.socket;
    if (!text.trim() || socket?.readyState !== WebSocket.OPEN) return false;
    socket.send(JSON.stringify({ type: "text", text: text.trim(), persist }));
    return true;
  }

  /** The House falls silent; what it says from now on is heard again. */
  clearPlayback(): void {
    this.#attempt?.playback.clear();
    this.#rest();
  }

  #isTalking(): boolean {
    return this.#status !== "idle" && this.#status !== "error";
  }

  /** A host that fails doesn't end the talk. */
  #tell<Name extends keyof LiveVoiceEvents>(name: Name, ...said: Parameters<NonNullable<LiveVoiceEvents[Name]>>): void {
    try {
      (this.#events[name] as ((...said: unknown[]) => void) | undefined)?.(...said);
    } catch (failure) {
      console.error(failure);
    }
  }

  #show(status: LiveVoiceStatus): void {
    if (status === this.#status) return;
    this.#status = status;
    this.#tell("onStatusChange", status);
  }

  /** All that the House had to say has been heard. */
  #rest(): void {
    if (this.#status === "speaking") this.#show("listening");
  }

  #fail(sentence: string, fallback = true): void {
    this.#attempt?.sound.abort();
    this.#show("error");
    this.#tell("onError", scrubVoiceVendorNames(sentence), fallback);
  }

  #giveUp(sentence: string): void {
    this.#fail(sentence);
    this.stop({ keepError: true });
  }

  #close({ life, sound }: Attempt, code: number): void {
    life.abort();
    sound.abort();
    this.#attempt = undefined;
    const sentence = closings.get(code) ?? ENDED_UNEXPECTEDLY;
    if (this.#status !== "error") {
      if (sentence) this.#fail(sentence);
      else this.#show("idle");
    }
    this.#tell("onClosed");
  }

  /** What the microphone hears before the House is ready is lost. */
  async #openMicrophone(attempt: Attempt): Promise<void> {
    const { sound, socket } = attempt;
    const send = (frame: ArrayBuffer) => {
      if (!attempt.isReady || socket.readyState !== WebSocket.OPEN) return;
      if (socket.bufferedAmount > LOST_AT_BYTES) this.#giveUp(ENDED_UNEXPECTEDLY);
      else socket.send(attempt.isWritten ? JSON.stringify({ type: "audio", data: pcmToBase64(frame) }) : frame);
    };
    const Context = audioContextClass();
    let unlock: AudioContext | undefined;
    try {
      // Made within the press, it lets the capture's own context run, which comes after the permission.
      unlock = Context && resumeAudioContext(new Context());
      await startPcm16Capture({
        signal: sound.signal,
        keepStreamOnIncompatible: false,
        onPcmFrame: send,
        onTelemetry: (levels) => this.#tell("onTelemetry", levels),
        onTrackEnded: () => this.stop(),
      });
    } catch (failure) {
      if (sound.signal.aborted) return;
      const isDenied = failure instanceof CaptureFailure && failure.code === "mic_denied";
      this.#giveUp(isDenied ? DENIED : messageOf(failure, "Unable to access microphone."));
    } finally {
      closeAudioContext(unlock);
    }
  }

  #play({ sound, playback }: Attempt, speech: ArrayBuffer): void {
    if (!sound.signal.aborted && playback.play(speech)) this.#show("speaking");
  }

  async #follow(attempt: Attempt, frame: ReplyRecord): Promise<void> {
    const { sound, playback } = attempt;
    switch (frame.type) {
      case "ready":
      case "listening": {
        const encoding = asText(frame.audio_encoding);
        if (["base64", "json", "binary", "pcm16"].includes(encoding)) {
          attempt.isWritten = encoding === "base64" || encoding === "json";
        }
        attempt.isReady = true;
        // The browser may still be asking for it.
        await attempt.microphone;
        if (sound.signal.aborted) break;
        if (!playback.isPlaying()) this.#show("listening");
        this.#tell("onReady");
        break;
      }
      case "audio":
        this.#play(attempt, base64ToArrayBuffer(frame.data));
        break;
      case "interrupted":
        this.clearPlayback();
        break;
      case "transcript": {
        const said = readTranscript(frame);
        if (said.text) this.#tell("onTranscript", said);
        break;
      }
      case "tool":
        this.#tell("onTool", readTool(frame));
        break;
      case "approval":
        this.#tell("onApproval", frame);
        break;
      case "turn_complete":
        if (!playback.isPlaying()) this.#rest();
        this.#tell("onTurnComplete");
        break;
      case "mandate_recorded":
        this.#tell("onMandateRecorded", frame);
        raise("zq:voice-mandate-recorded", frame);
        break;
      case "error":
        this.#fail(asText(frame.message) || "Voice session encountered an error.", frame.fallback !== false);
    }
  }
}
