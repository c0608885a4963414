/** What stands right after a word. */
const LEADING_PUNCTUATION = /^[,.;:!?)\]}]/;

/** Adds a segment to the words before it, as a person would write them. */
export function joinTranscriptSegments(text: string, segment: string): string {
  const addition = segment.trim();
  if (!addition) return text;
  const before = text.trimEnd();
  return before && !LEADING_PUNCTUATION.test(addition) ? `${before} ${addition}` : before + addition;
}

/** A text around the place where the member dictates: settled words, then those that may still change. */
export interface DictationSlices {
  prefix: string;
  committed: string;
  interim: string;
  suffix: string;
}

/** The whole text with the dictated part in it, and the caret's place right after that. */
export function composeDictationSlices({ prefix, committed, interim, suffix }: DictationSlices) {
  const dictated = joinTranscriptSegments(committed, interim);
  if (!dictated) return { text: prefix + suffix, caret: prefix.length, dictated };
  const isApart = !prefix || /\s$/.test(prefix) || LEADING_PUNCTUATION.test(dictated);
  const isFollowed = !suffix || /^\s/.test(suffix) || LEADING_PUNCTUATION.test(suffix);
  const before = prefix + (isApart ? "" : " ") + dictated;
  return { text: before + (isFollowed ? "" : " ") + suffix, caret: before.length, dictated };
}
