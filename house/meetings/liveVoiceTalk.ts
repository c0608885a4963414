import { extractChatRequirement } from "../../src/chat/intents/chatRequirement";
import { extractClientMandateIntake, extractPanelFilters } from "../../src/chat/intents/listingFilters";
import { PCM_FRAME_BYTES, pcm16FrameRms } from "../../src/meetings/capture/pcm16Resampler";
import { asRecord, asText, type ReplyRecord } from "../../src/session/requests/replyFields";
import type { Seat } from "../accounts";
import { hearUtterance } from "../conversations/dictation/dictation";
import { recordMandateWish } from "../mandates/mandates";
import type { House } from "../sessions";
import { newId } from "../store";
import { lengthOf, type Sentence, sentences, speechOf } from "./liveVoiceSpeech";

/** Speech is louder than a room. */
const SPOKEN_RMS = 0.015;
/** In frames of 40 ms: a click interrupts nobody, and a breath ends no sentence. */
const INTERRUPTS_AFTER = 4;
const ENDS_AFTER = 20;
/** A quarter of a second at 24000 Hz. */
const PIECE_BYTES = 12_000;

/** What the House answers to, but for a wish. */
const topics: [Sentence, RegExp][] = [
  ["thanks", /\b(thanks?|thank you|goodbye|that is all)\b/i],
  ["greeting", /^\W*(hello|hi|good (morning|afternoon|evening|day))\b/i],
];

interface Caller {
  seat: Seat;
  /** They talk with the Private Office or as one of the House's own people, who file no mandates. */
  isClient: boolean;
  /** Does what somebody of the House's own asks for; answers what the House says to it, if it was an instruction. */
  instruct?: (said: string) => string | undefined;
  send: (frame: object | Buffer) => void;
}

/** A live conversation: hears the member out, answers in speech, and falls silent when they speak over it. */
export function holdTalk(house: House, { seat, isClient, instruct, send }: Caller) {
  const talkId = newId("talk");
  let utterance: ReturnType<typeof hearUtterance> | undefined;
  /** What was said since the House spoke last, its settled sentences and the one that is still a guess. */
  let settled: string[] = [];
  let isRefused = false;
  let loudFrames = 0;
  let quietFrames = 0;
  let speaksUntil = 0;

  const takeWords = ({ type, text, message }: ReplyRecord) => {
    if (type === "error") {
      isRefused = true;
      send({ type: "error", message });
    }
    if (type !== "interim" && type !== "final") return;
    const words = [...settled, asText(text)];
    if (type === "final") settled = words;
    send({ type: "transcript", who: "user", text: words.join(" ") });
  };

  const sentenceFor = (said: string): Sentence => {
    const { purpose } = extractPanelFilters(said);
    if (purpose === "sell") return "sale";
    if (isClient && purpose !== "rent" && extractChatRequirement(said)) return "home";
    return topics.find(([, words]) => words.test(said))?.[0] ?? "other";
  };
  /** What they look for, in their own words. */
  const fileWish = (said: string) => {
    const wish = { brief: said, ...extractClientMandateIntake(said) };
    const { id } = recordMandateWish(house.store, seat, `${talkId} ${said}`, wish);
    send({ type: "mandate_recorded", mandate_id: id, record: { id } });
  };

  const answer = (said: string) => {
    const told = instruct?.(said);
    if (told) {
      send({ type: "transcript", who: "desk", text: told });
      send({ type: "turn_complete" });
      return;
    }
    const sentence = sentenceFor(said);
    const speech = speechOf(sentence);
    send({ type: "transcript", who: "desk", text: sentences[sentence] });
    if (sentence === "home") fileWish(said);
    for (let at = 0; at < speech.length; at += PIECE_BYTES) send(speech.subarray(at, at + PIECE_BYTES));
    send({ type: "turn_complete" });
    speaksUntil = Date.now() + lengthOf(speech);
  };

  const begin = () => {
    settled = [];
    isRefused = false;
    utterance = hearUtterance(house, "", (frame) => takeWords(asRecord(frame)));
  };
  const end = () => {
    utterance?.stop(true);
    utterance = undefined;
    const said = settled.join(" ");
    if (said && !isRefused) answer(said);
  };

  const hearFrame = (sound: Buffer) => {
    const isLoud = pcm16FrameRms(new Uint8Array(sound).buffer) > SPOKEN_RMS;
    loudFrames = isLoud ? loudFrames + 1 : 0;
    quietFrames = isLoud ? 0 : quietFrames + 1;
    if (!utterance && loudFrames >= INTERRUPTS_AFTER) {
      if (Date.now() < speaksUntil) send({ type: "interrupted" });
      speaksUntil = 0;
      begin();
    }
    utterance?.hear(sound);
    if (utterance && quietFrames >= ENDS_AFTER) end();
  };

  return {
    hear: (sound: Buffer) => {
      for (let at = 0; at < sound.length; at += PCM_FRAME_BYTES) hearFrame(sound.subarray(at, at + PCM_FRAME_BYTES));
    },
    read: answer,
  };
}
