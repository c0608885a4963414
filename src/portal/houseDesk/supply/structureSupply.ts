import { markedPieces, readPayload } from "../../../chat/directives/markedPieces";
import { streamAiReply } from "../../../chat/stream/streamAiReply";
import { asRecord, asText } from "../../../session/requests/replyFields";
import { draftWords } from "../draftWords";

const LONGEST_BASIS = 80;
const LONGEST_TITLE = 44;
const CLASSES = ["property", "offplan", "land"];

export interface StructuredSupply {
  basis: string;
  title?: string;
  cls?: string;
}

const instruction = (described: string) =>
  `You are the supply desk of ZORV QENT, an institutional UAE real estate investment house. Staff are feeding a secured deal into the Intel system. From this rough description, write a tight one-line internal listing basis (max 14 words — asset essence + acquisition edge, e.g. "Developer launch allocation −11% · 12 units · handover Q3"): "${described}". Then on a NEW final line output exactly: §ITEM§{"title":"concise asset/allocation title (max 9 words)","cls":"one lowercase word category: property, offplan, or land"} Never mention AI.`;

const itemIn = (reply: string) => markedPieces(reply).find(({ name }) => name === "ITEM");

/** The words of a reply, also of one that is still arriving: those before the item, or else those after it. */
export const basisIn = (reply: string): string => draftWords(reply.slice(0, itemIn(reply)?.start)) || draftWords(reply);

/** What a reply makes of a rough description. */
export function readStructured(reply: string): StructuredSupply {
  const item = itemIn(reply);
  const { title, cls } = asRecord(item && readPayload(item));
  const named = asText(cls).toLowerCase();
  const known = named === "development" ? "offplan" : named;
  return {
    basis: basisIn(reply).replace(/^"/, "").replace(/"$/, ""),
    title: asText(title) || undefined,
    cls: CLASSES.includes(known) ? known : undefined,
  };
}

interface SupplyForm {
  title: string;
  basis: string;
  cls: string;
  /** What the House wrote into it last. */
  drafted: { title: string; basis: string };
}

/** Fills in what the House has made of a description. What the officer wrote themselves stays. */
export function filledIn<Form extends SupplyForm>(form: Form, found: StructuredSupply): Form {
  const drafted = { title: found.title || form.drafted.title, basis: found.basis || form.drafted.basis };
  const own = (field: keyof typeof drafted) => (form[field] === form.drafted[field] ? "" : form[field].trim());
  const words = { title: own("title") || drafted.title, basis: own("basis") || drafted.basis };
  return { ...form, ...words, cls: found.cls ?? form.cls, drafted };
}

/** Has the House put a secured deal into its own terms; `onWords` sees them arrive, and stay where they break off. */
export async function structureSupply(described: string, onWords: (words: string) => void): Promise<StructuredSupply> {
  try {
    const messages = [{ role: "user" as const, content: instruction(described) }];
    const structured = readStructured(await streamAiReply(messages, (text) => onWords(basisIn(text))));
    onWords("");
    return structured;
  } catch {
    return { basis: described.slice(0, LONGEST_BASIS), title: described.slice(0, LONGEST_TITLE) };
  }
}
