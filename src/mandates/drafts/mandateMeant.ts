import type { ReplyRecord } from "../../session/requests/replyFields";
import { inCommon, isOtherHome, isOtherKind } from "../sales/homeNames";

interface Spoken {
  dedup_key: string;
  /** "confirmed" once the House has it on record. */
  status: string;
}

interface Words<Mandate> {
  text?: string;
  /** What they name of a home. */
  said: ReplyRecord;
  /** They only tell of one, and correct the one at hand where they fit none. */
  tells: boolean;
  /** The mandate whose card came last in the conversation. */
  newest?: string;
  waits: (mandate: Mandate) => boolean;
  homeOf: (mandate: Mandate) => ReplyRecord;
}

/**
 * Which of a conversation's mandates a member's words are about, those touched last coming first: the newest, if it was
 * sent, then those that wait, then the rest. The home that they name decides, or else it is the first that they can mean.
 * Undefined where they begin another.
 */
export function mandateMeant<Mandate extends Spoken>(
  mandates: readonly Mandate[],
  { text = "", said, tells, newest, waits, homeOf }: Words<Mandate>,
): Mandate | undefined {
  const turnOf = (mandate: Mandate) => {
    if (waits(mandate)) return 1;
    return mandate.status === "confirmed" && mandate.dedup_key === newest ? 0 : 2;
  };
  const likeliest = [...mandates].sort((one, other) => turnOf(one) - turnOf(other));
  const possible = likeliest
    .filter((mandate) => !isOtherHome(homeOf(mandate), said, text))
    .map((mandate) => ({ mandate, common: inCommon(homeOf(mandate), said) }))
    .sort((one, other) => other.common - one.common);
  const corrected = likeliest.find((mandate) => !isOtherKind(homeOf(mandate), said)) ?? likeliest[0];
  return possible[0]?.mandate ?? (tells ? corrected : undefined);
}
