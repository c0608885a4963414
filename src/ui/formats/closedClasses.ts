/**
 * The words of which English has only a few, as pieces of patterns in any case: each a list that wants brackets around
 * it. Whoever reads what members write takes them from here.
 */

/** What a word grows in speech: "he's", "we’ll", "whats". */
export const GROWN = "(?:['’]?(?:s|re|ve|ll|d|m))?";
export const ASKING = `(?:what|who|whose|when|where|why|how|which)${GROWN}`;
/** Without "is" and the other words that "I'd", "we'll" and the like would be if they had no sign. */
export const PRONOUN = `(?!(?:is|id|ill|well|wed|hell|shell|shed)\\b)(?:i|you|he|she|it|we|they)${GROWN}`;

export const BE = "am|is|are|was|were";
/** Those that are nothing else: no verb, no testament, no month. */
export const PLAIN_AUXILIARY = `${BE}|does|did|has|had|can|could|would|shall|should|must|might`;
export const AUXILIARY = `${PLAIN_AUXILIARY}|do|have|will`;
/** "Don't", "shan’t", "neednt", "cannot". */
export const REFUSING =
  "(?:is|are|was|were|ai|do|does|did|has|have|had|ca|could|wo|would|sha|should|must|might|need)n['’]?t|cannot";
export const MONTH = "january|february|march|april|may|june|july|august|september|october|november|december";
/** What may stand behind a thing that is named in full: "my office in DIFC", "5 for a villa". */
export const GOING_ON = `${PRONOUN}|${ASKING}|${[
  "and|or|but|so|if|then|as|than|because|since|while|about|above|after|around|at|before|below|beside|between|by|for",
  "from|in|into|near|next|of|off|on|out|over|per|through|to|under|until|up|via|with|within|without|now|soon",
  "today|tomorrow|asap|urgently|quickly|fast|early|please|pls|too|also|again|max",
].join("|")}`;
