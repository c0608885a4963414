import { asList, asText, parsedJson } from "../../../session/requests/replyFields";
import { asTrue, record } from "../../../session/requests/replyRecords";

const asCode = (value: unknown) => (typeof value === "number" ? String(value) : asText(value)) || "dictation_error";

/** What the House says on the socket: provisional words of what is being said, then the settled ones. */
const readFrame = record({
  type: asText,
  utterance_id: asText,
  text: asText,
  code: asCode,
  message: asText,
  fallback: asTrue,
});
export type DictationFrame = ReturnType<typeof readFrame>;

export const readDictationFrame = (data: unknown): DictationFrame => readFrame(parsedJson(asText(data)));

/** Words that the member is likely to say, such as the names on screen, and the languages they speak. */
export interface DictationHints {
  contextSymbols?: readonly string[];
  languageCodes?: readonly string[];
}

/** The first distinct entries that aren't empty. */
function distinctTexts(list: readonly string[] | undefined, most: number): string[] {
  const texts = asList(list).map((entry) => String(entry ?? "").trim());
  return [...new Set(texts.filter(Boolean))].slice(0, most);
}

export const hintFields = ({ contextSymbols, languageCodes }: DictationHints) => ({
  context_symbols: distinctTexts(contextSymbols, 24),
  language_codes: distinctTexts(languageCodes, 6),
});
