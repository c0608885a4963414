import { askHouse, askUnlessRefused } from "../../session/requests/askHouse";
import { asList, asNumber, asRecord, asText, firstId, firstText } from "../../session/requests/replyFields";
import { formatByteSize } from "./attachmentLabels";
import { contextBadge } from "./contextChips";

export type AtFilter = "all" | "property" | "vault" | "zip";

interface FilterRule {
  filter: AtFilter;
  label: string;
  /** The kinds of record it asks for, in place of the composer's own. */
  kinds?: string;
  addition?: string;
}

/** The filters of the "@" list, in the order they are offered. */
export const AT_FILTERS: readonly FilterRule[] = [
  { filter: "all", label: "All" },
  { filter: "property", label: "Properties", kinds: "property" },
  { filter: "vault", label: "Vault & PDFs", kinds: "vault" },
  { filter: "zip", label: "ZIP Archives", kinds: "vault", addition: "&vault_filter=zip" },
];

/** A record that the member can name with "@". */
export interface ContextSearchItem {
  kind: string;
  id: string;
  title: string;
  subtitle: string;
  badge: string;
  ext: string;
  /** In bytes. */
  size: number | null;
  is_zip: boolean;
  snippet: string;
}

export interface RecordSearch {
  apiBase: string;
  token: string;
  query: string;
  signal?: AbortSignal;
}

/** The entries of a documents search, which answers with a list or a record that holds one. */
export function readDocumentList(found: unknown): unknown[] {
  const { items, documents } = asRecord(found);
  return [found, items, documents].find(Array.isArray) ?? [];
}

/** What the vault finds when the search over all records is refused. */
async function searchDocuments({ apiBase, token, query, signal }: RecordSearch): Promise<unknown[]> {
  const path = `/documents/search?q=${encodeURIComponent(query)}&limit=14`;
  return readDocumentList(await askHouse(path, { apiBase, token, signal }))
    .map(asRecord)
    .map((document) => ({
      kind: "vault",
      id: firstId(document, "id", "doc_id"),
      title: firstText(document, "title", "name", "filename") || "Document",
      subtitle: asText(document.category),
      badge: "VAULT",
    }));
}

function readItem(value: unknown): ContextSearchItem {
  const item = asRecord(value);
  const kind = asText(item.kind).toLowerCase() || "vault";
  const id = firstId(item, "id");
  const size = asNumber(item.size) ?? null;
  const about = firstText(item, "subtitle", "category");
  const sizeText = formatByteSize(size);
  return {
    kind,
    id,
    title: firstText(item, "title", "name") || id,
    subtitle: about.includes(sizeText) ? about : [about, sizeText].filter(Boolean).join(" · "),
    badge: contextBadge(kind, asText(item.badge)),
    ext: asText(item.ext),
    size,
    is_zip: Boolean(item.is_zip),
    snippet: asText(item.snippet),
  };
}

/** The records that match what was typed after "@". */
export async function searchContext(
  search: RecordSearch & { kinds: string; filter: AtFilter },
): Promise<ContextSearchItem[]> {
  const { apiBase, token, query, signal } = search;
  const rule = AT_FILTERS.find(({ filter }) => filter === search.filter);
  const kinds = encodeURIComponent(rule?.kinds ?? search.kinds);
  const asked = `q=${encodeURIComponent(query)}&kinds=${kinds}${rule?.addition ?? ""}&limit=16`;
  const answer =
    (await askUnlessRefused(`/workspace/context-search?${asked}`, { apiBase, token, signal })) ??
    (await searchDocuments(search));
  const found = Array.isArray(answer) ? answer : asList(asRecord(answer).items);
  return found.map(readItem).filter(({ id }) => id);
}
