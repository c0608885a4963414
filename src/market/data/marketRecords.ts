import { asNumber, asRecord, asText, type ReplyRecord } from "../../session/requests/replyFields";

declare module "../../chat/memory/chatMessage" {
  interface ChatAnswerParts {
    market?: MarketPayload;
  }
}

/**
 * An answer about the market as its cards draw it: the House's reply with what the terminal adds. `kind` tells its
 * form: "comps", "rents", "comps_and_rents", "trend", "public", "multi" or "error". Money is whole AED.
 */
export type MarketPayload = ReplyRecord & { kind: string };

/** A reply as a payload; one that names its own kind keeps it. */
export const asPayload = (kind: string, reply: ReplyRecord): MarketPayload => ({
  ...reply,
  kind: asText(reply.kind) || kind,
});

/** Abu Dhabi publishes a dated sample, no register. */
export const isPublicSample = (reply: ReplyRecord | null): reply is ReplyRecord => reply?.provider === "ADREC_PUBLIC";

/** Missing counts and prices compare as nothing. */
export const amountIn = (record: ReplyRecord, name: string): number => asNumber(record[name]) ?? 0;

export const filtersOf = (reply: ReplyRecord | null): ReplyRecord => asRecord(reply?.filters);

/** The first of these that holds a text. */
export const firstOf = (...values: unknown[]): string => values.map(asText).find((text) => text.trim()) ?? "";

/** A query of what is given. */
export function marketQuery(fields: Record<string, unknown>): string {
  const given = Object.entries(fields).filter(([, value]) => asText(value).trim());
  return String(new URLSearchParams(given.map(([name, value]) => [name, asText(value)])));
}
