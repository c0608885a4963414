import { askHouse, askUnlessRefused } from "../../session/requests/askHouse";
import { asList, asRecord, firstId, firstText, type ReplyRecord } from "../../session/requests/replyFields";
import { type RecordSearch, readDocumentList } from "../composer/contextSearch";

/** A vault document as the picker offers it. */
export interface VaultSearchItem {
  kind: "vault";
  id: string;
  title: string;
  subtitle: string;
  badge: "VAULT";
}

const readItem = (document: ReplyRecord, titles: string[], subtitles: string[]): VaultSearchItem => ({
  kind: "vault",
  id: firstId(document, "id", "doc_id", "vault_id"),
  title: firstText(document, ...titles) || "Vault Document",
  subtitle: firstText(document, ...subtitles),
  badge: "VAULT",
});

/** The vault documents that match a text; where the documents search has none, the one over all records is asked. */
export async function searchVault({ apiBase, token, query, signal }: RecordSearch): Promise<VaultSearchItem[]> {
  const house = { apiBase, token, signal };
  const q = encodeURIComponent(query);
  const isNamed = ({ id }: VaultSearchItem) => id !== "";

  const documents = await askUnlessRefused(`/documents/search?q=${q}&limit=16`, house);
  const found = readDocumentList(documents);
  if (found.length || (documents !== undefined && !query)) {
    return found
      .map((document) =>
        readItem(asRecord(document), ["title", "name", "filename"], ["category", "doc_type", "mime_type"]),
      )
      .filter(isNamed);
  }
  // Where both refuse, nobody knows what the vault has.
  const ask = documents === undefined ? askHouse : askUnlessRefused;
  const records = await ask(`/workspace/context-search?kinds=vault&q=${q}&limit=16`, house);
  return asList(asRecord(records).items)
    .map((record) => readItem(asRecord(record), ["title", "name"], ["subtitle", "category"]))
    .filter(isNamed);
}
