import { streamAiReply } from "../../../chat/stream/streamAiReply";
import { asRecord, asText, parsedJson } from "../../../session/requests/replyFields";

const MARK = "§ITEM§";
const LONGEST_BASIS = 80;
const LONGEST_TITLE = 44;
const CLASSES = ["property", "offplan", "land"];

export interface StructuredSupply {
  basis: string;
  title?: string;
  cls?: string;
}

const instruction = (described: string) =>
  `You are the supply desk of ZORV QENT, an institutional UAE real estate investment house. Staff are feeding a secured deal into the Intel system. From this rough description, write a tight one-line internal listing basis (max 14 words — asset essence + acquisition edge, e.g. "Developer launch allocation −11% · 12 units · handover Q3"): "${described}". Then on a NEW final line output exactly: ${MARK}{"title":"concise asset/allocation title (max 9 words)","cls":"one lowercase word category: property, offplan, or land"} Never mention AI.`;

/** The words before the mark, also while only a part of it is there. */
export function wordsBeforeMark(revealed: string): string {
  const at = revealed.indexOf(MARK);
  if (at >= 0) return revealed.slice(0, at).trimEnd();
  const begun = Array.from({ length: MARK.length - 1 }, (_, cut) => MARK.slice(0, MARK.length - 1 - cut));
  const half = begun.find((part) => revealed.endsWith(part));
  return (half ? revealed.slice(0, -half.length) : revealed).trimEnd();
}

/** What a reply makes of a rough description. */
export function readStructured(reply: string): StructuredSupply {
  const [words = "", record] = reply.split(MARK);
  const { title, cls } = asRecord(record && parsedJson(record.trim()));
  const named = asText(cls).toLowerCase();
  const known = named === "development" ? "offplan" : named;
  return {
    basis: words.trim().replace(/^"/, "").replace(/"$/, ""),
    title: asText(title) || undefined,
    cls: CLASSES.includes(known) ? known : undefined,
  };
}

/** Has the House put a secured deal into its own terms; `onWords` sees them arrive, and stay where they break off. */
export async function structureSupply(described: string, onWords: (words: string) => void): Promise<StructuredSupply> {
  try {
    const messages = [{ role: "user" as const, content: instruction(described) }];
    const structured = readStructured(await streamAiReply(messages, (text) => onWords(wordsBeforeMark(text))));
    onWords("");
    return structured;
  } catch {
    return { basis: described.slice(0, LONGEST_BASIS), title: described.slice(0, LONGEST_TITLE) };
  }
}
