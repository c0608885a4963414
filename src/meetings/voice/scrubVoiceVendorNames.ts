/*
 * Turns whatever a voice failure says into words without provider names: the fixed list is
 * replaced first, then the dictation scrubber gets the result with the caller's further names and
 * a fallback sentence.
 */
import { asText } from "../../session/requests/replyFields";
import { scrubDictationVendorNames } from "../dictation/scrubDictationVendorNames";

const VOICE_UNAVAILABLE = "Voice session is unavailable right now — continue in text.";

const OWN_NAME = "Zorv Qent Voice";
/**
 * A model's suffix goes with its name, but a closing stop stays: "gemini-live." loses
 * "gemini-live" and keeps ".".
 */
const PROVIDERS = /\b(?:gemini(?:-[\w.-]*\w)?|vertex(?:\s+ai)?|google(?:\s+cloud)?|whisper|openai)\b/gi;

/** A live conversation's failure without the names of the services behind it. */
export const scrubVoiceVendorNames = (words: unknown, names?: readonly string[]): string =>
  scrubDictationVendorNames(asText(words).replace(PROVIDERS, OWN_NAME), VOICE_UNAVAILABLE, { names, by: OWN_NAME });
