import { asList, asRecord, asText, type ReplyRecord } from "../../src/session/replyFields";
import type { ListingWish } from "../records/listings";
import { type Area, findArea, findAreas } from "../seed/areas";
import type { SignedIn } from "../sessions";
import type { Store } from "../store";

/** Who speaks, and from which seat. */
export type Speaker = Pick<SignedIn, "member" | "seat">;

/** What the concierge understands of a turn. */
export interface Question {
  store: Store;
  speaker: Speaker;
  /** The member's last words. */
  words: string;
  /** The areas that they name, else the one that was spoken of last. */
  areas: Area[];
  /** They answer a question card. */
  answersCard: boolean;
  corporate: boolean;
}

/** A turn's text, or the text blocks beside its attachments. */
function wordsOf(message: unknown): string {
  const { content } = asRecord(message);
  if (typeof content === "string") return content;
  return asList(content)
    .map((block) => asText(asRecord(block).text))
    .filter(Boolean)
    .join("\n");
}

export function readQuestion(store: Store, speaker: Speaker, request: ReplyRecord): Question {
  const turns = asList(request.messages);
  const said = wordsOf(turns.at(-1));
  const named = findAreas(said);
  const before = turns.slice(0, -1).map(wordsOf).reverse();
  const spokenOf = named.length > 0 ? undefined : before.map((text) => findArea(text)).find(Boolean);
  return {
    store,
    speaker,
    words: said.replace(/§ANSWER§[\s\S]*/, "").trim(),
    areas: spokenOf ? [spokenOf] : named,
    answersCard: said.includes("§ANSWER§"),
    corporate: /corporate/.test(asText(request.surface)),
  };
}

const numbers = ["studio", "one", "two", "three", "four", "five", "six", "seven"];

export function bedsIn(words: string): number | undefined {
  const [, count = "", name = ""] =
    /(?:(\d{1,2})|\b(one|two|three|four|five|six|seven))[\s-]*(?:bed|br\b)/i.exec(words) ?? [];
  if (count) return Number(count);
  if (name) return numbers.indexOf(name.toLowerCase());
  return /\bstudio/i.test(words) ? 0 : undefined;
}

/** The highest price that is named: "3m", "AED 2.5 million", "900k", "2,400,000". */
export function budgetIn(words: string): number | undefined {
  const amounts = Array.from(
    words.matchAll(/(\d[\d,]*(?:\.\d+)?)\s*(million|mil\b|m\b|k\b|thousand)?/gi),
    ([, digits = "", unit = ""]) => {
      const factor = /^m/i.test(unit) ? 1_000_000 : unit ? 1000 : 1;
      return Number(digits.replaceAll(",", "")) * factor;
    },
  ).filter((amount) => amount >= 100_000);
  return amounts.length > 0 ? Math.max(...amounts) : undefined;
}

export function wishIn({ words, areas: named }: Question): ListingWish {
  return {
    areas: named.map(({ name }) => name),
    bedsMin: bedsIn(words),
    priceMax: budgetIn(words),
    type: /\b(apartment|penthouse|villa|townhouse|office|plot)s?\b/i.exec(words)?.[1]?.toLowerCase() ?? "",
    tenure: /off-?plan|under construction/i.test(words) ? "offplan" : /\bready\b/i.test(words) ? "ready" : "either",
  };
}

/** "AED 2.95 million" */
export const aed = (amount: number) =>
  amount >= 1_000_000
    ? `AED ${(Math.round(amount / 10_000) / 100).toLocaleString("en-US")} million`
    : `AED ${Math.round(amount).toLocaleString("en-US")}`;

export const list = (items: readonly string[]) =>
  items.length < 2 ? (items[0] ?? "") : `${items.slice(0, -1).join(", ")} and ${items.at(-1)}`;
