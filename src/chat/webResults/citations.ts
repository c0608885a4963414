import { asList, asRecord, type ReplyRecord } from "../../session/requests/replyFields";
import { safeHttpsUrl } from "../media/publicWebAddress";
import { recordsIn, type WebResultsPayload } from "./webResultsPayload";

/** A source of an answer. */
export interface Citation {
  n: number;
  /** Its address when it may be opened. */
  href: string | null;
  record: ReplyRecord;
}

/** The sources among a block's citations. One without a number of its own goes by its place in the list. */
export function readCitations(citations: unknown): Citation[] {
  return recordsIn(citations).map((record, index) => ({
    n: Number.isInteger(record.n) ? Number(record.n) : index + 1,
    href: safeHttpsUrl(record.url),
    record,
  }));
}

/**
 * The address a card came from: its own, else that of the first of its pictures that has one, else that of the citation
 * it names.
 */
export function resolveCardSourceUrl(card: unknown, gallery?: unknown, citations?: unknown): string | null {
  const { source_url, url, origin_url, citation_n, index } = asRecord(card);
  const pages = asList(gallery).map((image) => asRecord(image).origin_url || asRecord(image).source_url);
  for (const address of [source_url, url, origin_url, ...pages]) {
    const safe = safeHttpsUrl(address);
    if (safe) return safe;
  }
  const number = Number.isInteger(citation_n) ? citation_n : index;
  return readCitations(citations).find(({ n }) => n === number)?.href ?? null;
}

/** The pages that searches have found. What a search was asked for stands in its results, too, and is none of them. */
export const foundPages = (results: readonly WebResultsPayload[] = []): string[] =>
  results
    .flatMap(({ blocks }) => blocks)
    .flatMap(({ citations, properties, portal_sources, videos, documents }) =>
      [citations, properties, portal_sources, videos, documents]
        .flatMap(recordsIn)
        .map((found) => resolveCardSourceUrl(found) ?? ""),
    );
