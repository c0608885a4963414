import { askHouse } from "../../../session/requests/askHouse";
import { asList, asRecord } from "../../../session/requests/replyFields";
import { asId, record, textOf } from "../../../session/requests/replyRecords";

const readVaultHit = record({
  id: (value, hit) => asId(value) || asId(hit.node_id),
  title: textOf("title", "name"),
  kind: textOf("doc_type", "ext"),
  folder_id: asId,
  /** It was shared with the member, who can't share it on. */
  isShared: (_value, { share }) => Boolean(share),
});
export type VaultSearchHit = ReturnType<typeof readVaultHit>;

/** The member's documents, newest first, as far as they fit the words and lie in the folder. */
export async function searchDocuments(
  query: string,
  folderId?: string,
  signal?: AbortSignal,
  limit?: number,
): Promise<VaultSearchHit[]> {
  const inFolder = folderId === undefined ? "" : `&folder_id=${encodeURIComponent(folderId)}`;
  const path = `/documents/search?q=${encodeURIComponent(query)}${inFolder}${limit ? `&limit=${limit}` : ""}`;
  const reply = await askHouse(path, { signal }).catch(() => {
    throw new Error("Search is unavailable right now.");
  });
  const { results, hits } = asRecord(reply);
  const found = [reply, results, hits].find(Array.isArray);
  return asList(found)
    .map(readVaultHit)
    .filter((hit) => folderId === undefined || hit.folder_id === folderId);
}

/** The one document of this title, or the newest of all without one; undefined when there is none, or nobody can say. */
export async function findDocument(title = "", signal?: AbortSignal): Promise<VaultSearchHit | undefined> {
  const found = await searchDocuments(title, undefined, signal).catch(() => []);
  if (!title) return found[0];
  const named = found.filter((hit) => hit.title === title);
  return named.length === 1 ? named[0] : undefined;
}
