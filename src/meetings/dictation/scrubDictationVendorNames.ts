import { asText } from "../../session/requests/replyFields";
import { deployment } from "../../shell/deploymentSettings";

export const DICTATION_UNAVAILABLE = "Voice transcription unavailable.";

/** Finds the names as whole words. Longer ones come first, for one may begin with another. */
function anyOf(names: readonly string[]): RegExp {
  const patterns = [...names]
    .sort((one, other) => other.length - one.length)
    .map((name) => name.replace(/[$()*+.?[\\\]^{|}]/g, "\\$&").replace(/\s+/g, "\\s+"));
  return new RegExp(`(?<![\\p{L}\\p{N}])(?:${patterns.join("|")})(?![\\p{L}\\p{N}])`, "giu");
}

interface Scrubbing {
  names?: readonly string[];
  /** Stands in a name's place. */
  by?: string;
}

/** A failure's words without the names of the services behind the House; the given sentence when none are left. */
export function scrubDictationVendorNames(
  words: unknown,
  otherwise = DICTATION_UNAVAILABLE,
  { names = deployment.hiddenVendorNames, by = "voice service" }: Scrubbing = {},
): string {
  const text = names.length > 0 ? asText(words).replace(anyOf(names), by) : asText(words);
  return text.replace(/\s{2,}/g, " ").trim() || otherwise;
}
