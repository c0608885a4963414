/*
 * Runs the browser's speech recogniser for a call, adds what it hears to the call's transcript and
 * sends it to the other devices. Each call has at most one current Listening, and callbacks that
 * belong to a replaced one return at once. A recogniser that ends is brought back through its
 * onend and the restart policy, one that stalls through the watch interval, and one that was
 * paused through a subscription to the call's state. Announcements from other devices start and
 * stop the same machinery, but their stop isn't announced again. followTranscription has to be
 * called for pauses and remote lines to take effect.
 */
import { asText } from "../../../session/requests/replyFields";
import { recogniserClass, type SpeechRecogniser } from "../../dictation/speechRecogniser";
import { subscribeMeetingData } from "../moderation/meetingData";
import { isTranscriptLine, sendMeetingData } from "../moderation/sendMeetingData";
import type { CallSession } from "../session/callState";
import {
  CHAT_DATA_KIND,
  TRANSCRIBE_ANNOUNCE_MS,
  TRANSCRIBE_DATA_KIND,
  TRANSCRIPT_STALL_MS,
} from "./transcriptionLimits";
import { transcriptionRestartPolicy } from "./transcriptionPolicy";

const WATCH_MS = 5000;
const START_AGAIN_MS = 500;

/** The member's own part in writing the call down. */
export interface TranscriptionState {
  running: boolean;
  /** Another device has said that the call is written down; all of them repeat it for whoever joins. */
  announced: boolean;
  /** Their microphone alone stays out of it. */
  optedOut: boolean;
  note: string;
  error: string;
  /** What is spoken, by its code. */
  language: string;
}

export const isTranscribable = () => recogniserClass() !== undefined;

/** What listens for a call, with all that ends with it. Whatever belongs to an older one counts no more. */
interface Listening {
  recogniser?: SpeechRecogniser;
  restart?: ReturnType<typeof setTimeout>;
  watch?: ReturnType<typeof setInterval>;
  announce?: ReturnType<typeof setInterval>;
  /**
   * Ends by "network" since the last result; a result sets it back to 0, so the wait grows only
   * over an unbroken run.
   */
  networkErrors: number;
  /**
   * Set anew when a recogniser begins, when it brings a result and when a stall is noticed; the
   * watch measures from the latest of these.
   */
  heardAt: number;
}

/**
 * Entries are compared by identity: stopping and starting again makes a new object, so a late
 * onend of the first run no longer matches.
 */
const listening = new WeakMap<CallSession, Listening>();

const show = (call: CallSession, patch: Partial<TranscriptionState>) =>
  call.change({ transcription: { ...call.state.get().transcription, ...patch } });

function addLine(call: CallSession, speaker: string, text: string): void {
  call.change({ transcript: [...call.state.get().transcript, { speaker, text }] });
}

export const ownSpeaker = ({ wish }: CallSession) => `${wish.userName || "You"} (you)`;

/** Why nothing is written down though it runs; "" while it is. */
function pausedBecause({ state }: CallSession): string {
  const { muted, transcription } = state.get();
  // Opting out goes first, so unmuting an opted-out microphone leaves the reason as it was and
  // starts nothing.
  if (transcription.optedOut) return "Your microphone is opted out of live transcription";
  return muted ? "Transcription paused while your microphone is muted" : "";
}

const announce = (call: CallSession, on: boolean) =>
  sendMeetingData(call, {
    kind: TRANSCRIBE_DATA_KIND,
    on,
    by: call.wish.userName,
    lang: call.state.get().transcription.language,
  });

/**
 * The entry goes before stop() is called, so an onend that follows isn't current and neither
 * restarts nor shows an error. It also works when nothing is listening, as clearing an undefined
 * timer does nothing.
 */
function forget(call: CallSession): void {
  const known = listening.get(call);
  listening.delete(call);
  clearTimeout(known?.restart);
  clearInterval(known?.watch);
  clearInterval(known?.announce);
  try {
    known?.recogniser?.stop();
  } catch {
    // It had ended by itself.
  }
}

function runRecogniser(call: CallSession, own: Listening) {
  const Recogniser = recogniserClass();
  const isCurrent = () => listening.get(call) === own;
  if (!isCurrent() || !Recogniser) return;
  const again = (delay: number) => {
    // At most one restart may be pending, or two recognisers would run side by side.
    clearTimeout(own.restart);
    own.restart = setTimeout(() => runRecogniser(call, own), delay);
  };
  const paused = pausedBecause(call);
  // No recogniser is set here, which is what followPauses looks for when the reason has gone.
  if (paused) return show(call, { note: paused });

  const recogniser = new Recogniser();
  let lastError: string | undefined;
  // The results of a continuous recogniser pile up in one list, and this counts those dealt with.
  // After two lines it is 2, so an event with three results handles just the third. A new
  // recogniser has a new list and begins at 0.
  let taken = 0;
  own.recogniser = recogniser;
  own.heardAt = Date.now();
  recogniser.continuous = true;
  recogniser.interimResults = false;
  recogniser.lang = call.state.get().transcription.language;
  recogniser.onresult = ({ results }) => {
    if (!isCurrent() || pausedBecause(call)) return;
    own.heardAt = Date.now();
    own.networkErrors = 0;
    if (call.state.get().transcription.note) show(call, { note: "" });
    for (const result of Array.from(results).slice(taken)) {
      // Stops rather than skips: lines stay in the order spoken, and the count stays a prefix of
      // the list.
      if (!result.isFinal) break;
      taken += 1;
      const text = result[0]?.transcript.trim();
      if (!text) continue;
      addLine(call, ownSpeaker(call), text);
      sendMeetingData(call, { speaker: call.wish.userName || "You", text });
    }
  };
  recogniser.onerror = ({ error }) => {
    // Only noted here; the decision falls in onend, which the Web Speech API fires after an error
    // as well.
    lastError = error || "unknown";
  };
  recogniser.onend = () => {
    // The second test is for a recogniser that followPauses has detached while its Listening is
    // still current.
    if (!isCurrent() || own.recogniser !== recogniser) return;
    own.recogniser = undefined;
    if (pausedBecause(call)) return;
    // The policy gets the count from before this error, so a first lost connection is judged with
    // 0.
    const { action, delay, message } = transcriptionRestartPolicy(lastError, own.networkErrors);
    if (lastError === "network") own.networkErrors += 1;
    if (action === "restart") {
      show(call, { note: message });
      return again(delay);
    }
    forget(call);
    show(call, { running: false, note: "", error: message });
  };
  try {
    recogniser.start();
  } catch {
    own.recogniser = undefined;
    // A start() that throws may bring no onend, so the next try is set here.
    again(START_AGAIN_MS);
  }
}

/** Writes down what the member says: because they wish it, or because somebody else in the call does. */
export function startLiveTranscription(call: CallSession, { remote = false, by = "" } = {}) {
  const { running, optedOut } = call.state.get().transcription;
  if (call.isStopped) return;
  if (!isTranscribable()) return show(call, { error: "Live transcription isn't supported in this browser." });
  // Announcements repeat, so one that finds transcription running must change nothing. An opt-out
  // holds against other people's wish, while the member's own start lifts it below.
  if (running || (remote && optedOut)) return;
  const note = remote ? `Transcription started by ${by || "a participant"}` : "";
  show(call, { running: true, optedOut: false, error: "", note });
  const own: Listening = { networkErrors: 0, heardAt: Date.now() };
  // Has to come before the new entry is set, as it deletes whatever entry the call has.
  forget(call);
  listening.set(call, own);
  if (!remote) announce(call, true);
  own.announce = setInterval(() => announce(call, true), TRANSCRIBE_ANNOUNCE_MS);
  own.watch = setInterval(() => {
    if (!own.recogniser || pausedBecause(call) || Date.now() - own.heardAt <= TRANSCRIPT_STALL_MS) return;
    // Gives the abort a full stall period to work before the watch tries again.
    own.heardAt = Date.now();
    show(call, { note: "Transcription restarting…" });
    try {
      // Leads to onend, which begins a new recogniser after the policy's delay; only an abort that
      // throws needs one begun directly.
      own.recogniser.abort();
    } catch {
      runRecogniser(call, own);
    }
  }, WATCH_MS);
  runRecogniser(call, own);
}

/** Ends it; for everybody, when the member wishes it. */
export function stopLiveTranscription(call: CallSession, { remote = false } = {}): void {
  if (!call.state.get().transcription.running) return;
  if (!remote) announce(call, false);
  forget(call);
  show(call, { running: false, announced: false, note: "" });
}

/** Keeps the member's microphone out of it, or lets it in again. */
export function optOutOfTranscription(call: CallSession, optedOut: boolean): void {
  // Changes the state alone; the subscription in followPauses then aborts the recogniser or begins
  // a new one.
  show(call, { optedOut });
}

/** Pauses while the member isn't to be heard, and goes on afterwards. */
function followPauses(call: CallSession): () => void {
  let before = pausedBecause(call);
  return call.state.subscribe(() => {
    const paused = pausedBecause(call);
    if (paused === before) return;
    // Stored before acting, because the notes shown below change the state and call this
    // subscriber again.
    before = paused;
    const own = listening.get(call);
    if (!own) return;
    // A restart left pending would otherwise bring a second recogniser once the pause is over.
    clearTimeout(own.restart);
    if (paused) {
      const { recogniser } = own;
      own.recogniser = undefined;
      try {
        recogniser?.abort();
      } catch {
        recogniser?.stop();
      }
      show(call, { note: paused });
    } else if (!own.recogniser) {
      show(call, { note: "" });
      runRecogniser(call, own);
    }
  });
}

/** The transcript belongs to the call: it grows whether its panel is open or not. */
export function followTranscription(call: CallSession): void {
  const stopPauses = followPauses(call);
  const stopHearing = subscribeMeetingData(call, (message) => {
    if (message.kind === TRANSCRIBE_DATA_KIND) {
      show(call, { announced: message.on === true });
      if (message.on === true) startLiveTranscription(call, { remote: true, by: asText(message.by) });
      else stopLiveTranscription(call, { remote: true });
    } else if (isTranscriptLine(message)) {
      const text = asText(message.text);
      if (text && message.type !== CHAT_DATA_KIND) addLine(call, asText(message.speaker), text);
    }
  });
  // Stops as if told by another device, so that leaving doesn't end transcription for those who
  // stay.
  call.releases.add(() => {
    stopPauses();
    stopHearing();
    stopLiveTranscription(call, { remote: true });
  });
}
