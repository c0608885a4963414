import { asList, asRecord, isRecord, type ReplyRecord } from "../../session/requests/replyFields";

export const EXTERNAL_LABEL = "External listing — public web, not verified by Zorv Qent";
export const EXTERNAL_SOURCES_LABEL = "External sources — public web, not verified by Zorv Qent";
export const HOUSE_LABEL = "Zorv Qent listing";

export type WebBlockKind = "google" | "external" | "house";

export const WEB_BLOCK_KINDS: ReadonlySet<unknown> = new Set<WebBlockKind>(["google", "external", "house"]);

/**
 * A part of a web search's outcome: a grounded answer ("google"), findings of the public web ("external") or the
 * House's own listings ("house"). It is outside input: whoever shows it reads each member leniently.
 */
export interface WebResultsBlock {
  kind: WebBlockKind;
  /** The search that found it. */
  run_id?: unknown;
  [member: string]: unknown;
}

/** What a web search brought a reply. */
export interface WebResultsPayload {
  kind: "web_results";
  blocks: WebResultsBlock[];
  run_ids?: unknown;
  [member: string]: unknown;
}

declare module "../memory/chatMessage" {
  interface ChatAnswerParts {
    webResults?: readonly WebResultsPayload[];
    /** What older records call `webResults`. */
    web_results?: unknown;
  }
}

/** The records of a list; whatever else stands in it is passed over. */
export function recordsIn(list: unknown): ReplyRecord[] {
  return asList(list).filter(isRecord);
}

function isWebBlock(block: unknown): block is WebResultsBlock {
  return WEB_BLOCK_KINDS.has(asRecord(block).kind);
}

/** The web results that a tool event of a reply stream or a back-end reply carries, if any. */
export function extractWebResults(carrier: unknown): WebResultsPayload | null {
  const record = asRecord(carrier);
  const candidates = [record.web_results, asRecord(record.result).web_results, record, record.result].map(asRecord);
  const found = candidates.find(({ kind, blocks }) => kind === "web_results" && Array.isArray(blocks));
  const blocks = asList(found?.blocks).filter(isWebBlock);
  return blocks.length > 0 ? { ...found, kind: "web_results", blocks } : null;
}
