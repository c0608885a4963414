import { PCM_TARGET_RATE, pcm16FrameRms } from "../../../src/meetings/capture/pcm16Resampler";
import { asList, asRecord, asText, type ReplyRecord } from "../../../src/session/requests/replyFields";
import { ordersOf } from "../../orders";
import { Refusal } from "../../refusal";
import type { House } from "../../sessions";
import type { Reply } from "../concierge/replyStream";

/** What the House understands of the next utterance or recording: tests order it on the Desk's page. */
export interface OrderedDictation {
  /** "" is silence. */
  text: string;
  /** The code of an error, in place of words. */
  refuse: string;
}

export const nextDictations = ordersOf<OrderedDictation>("dictations");

/** Nobody here can understand speech, so every member says the same. */
const SPEECH =
  "I am looking for a villa on the Palm, with a beach of its own. Five bedrooms would suit us, and we could spend up to forty million dirhams. Could we see two or three of them on Thursday afternoon?";

const REFUSED = "The speech service is busy.";

/** A recording in a request, as the words of a reply. */
export function transcribeRecording(house: House, request: ReplyRecord): Reply {
  const [message] = asList(request.messages).map(asRecord);
  const recording = asList(message?.content)
    .map(asRecord)
    .find(({ type }) => type === "audio");
  if (!asText(asRecord(recording?.source).data)) throw new Refusal(400, "There is no recording to put into words.");
  const { text, refuse } = nextDictations(house).shift() ?? {
    text: SPEECH.slice(0, SPEECH.indexOf(".") + 1),
    refuse: "",
  };
  return refuse ? { text: "", events: [{ error: { message: REFUSED } }] } : { text };
}

/** About as fast as a person speaks. */
const WORD_BYTES = PCM_TARGET_RATE * 2 * 0.35;
const SILENT_RMS = 0.004;
const ENDS_SENTENCE = /[.?!]$/;

/** Hears one utterance: its words come with the sound, each sentence first as a guess and then settled. */
export function hearUtterance(house: House, utteranceId: string, send: (frame: object) => void) {
  const order = nextDictations(house).shift();
  const words = (order?.text ?? SPEECH).match(/\S+/g) ?? [];
  let soundBytes = 0;
  let said = 0;
  let settled = 0;
  let sentence = 0;

  const tell = (type: "interim" | "final") =>
    send({ type, utterance_id: utteranceId, segment_seq: sentence, text: words.slice(settled, said).join(" ") });
  const settle = () => {
    if (said === settled) return;
    tell("final");
    settled = said;
    sentence += 1;
  };

  if (order?.refuse) {
    send({ type: "error", code: order.refuse, message: REFUSED, fallback: true, utterance_id: utteranceId });
  } else {
    send({ type: "listening", utterance_id: utteranceId });
  }
  return {
    hear: (sound: Buffer) => {
      if (order?.refuse || (soundBytes === 0 && pcm16FrameRms(new Uint8Array(sound).buffer) < SILENT_RMS)) return;
      soundBytes += sound.length;
      while (said < Math.min(words.length, soundBytes / WORD_BYTES)) {
        said += 1;
        if (ENDS_SENTENCE.test(words[said - 1] ?? "")) settle();
        else tell("interim");
      }
    },
    /** Whoever answers what was said needs it `whole`. */
    stop: (whole = false) => {
      while (whole && said > settled && said < words.length && !ENDS_SENTENCE.test(words[said - 1] ?? "")) said += 1;
      // Ordered words come whole, however short the test's speech was.
      if (order) said = words.length;
      settle();
      send({ type: "utterance_done", utterance_id: utteranceId });
    },
  };
}
