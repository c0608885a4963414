import { asList, asRecord, firstId, firstText, isRecord, type ReplyRecord } from "../../session/requests/replyFields";

/** A document of the vault that goes with a mandate. */
export interface MandateDocument {
  id: string;
  title: string;
  /** What it tells of a home, where that is known. */
  home?: ReplyRecord;
}

/** A document as its giver names it: the vault, a filing, the member's choice. Without an id it is none. */
export function mandateDocument(given: unknown): MandateDocument | undefined {
  const document = asRecord(given);
  const id = firstId(document, "id", "node_id");
  const { home } = document;
  return id ? { id, title: firstText(document, "title", "name") || id, ...(isRecord(home) && { home }) } : undefined;
}

export const mandateDocuments = (given: unknown): MandateDocument[] =>
  asList(given)
    .map(mandateDocument)
    .filter((document) => document !== undefined);
