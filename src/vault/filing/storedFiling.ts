import { asList, asRecord, asText, firstId } from "../../session/requests/replyFields";
import { readArchiveManifest, readPropertyPack } from "../upload/folderArchive";
import { prefillFromFields } from "./propertyPack";
import type { FiledItem, FilingResult } from "./turnFiling";

function readFiledItem(value: unknown): FiledItem {
  const item = asRecord(value);
  const name = asText(item.name);
  const kind = item.kind === "zip" || item.kind === "folder" || item.kind === "link" ? item.kind : "doc";
  const url = asText(item.url);
  if (item.ok !== true) {
    const status = asText(item.status);
    return {
      kind,
      name,
      ok: false,
      error: asText(item.error) || "not filed",
      ...(url && { url }),
      ...(status && { status }),
    };
  }
  const id = firstId(item, "id");
  if (kind === "link") {
    const uncertain = asList(item.uncertain).map(asText).filter(Boolean);
    return {
      kind,
      name,
      ok: true,
      url,
      id,
      fields: asRecord(item.fields),
      uncertain,
      rungs_used: asList(item.rungs_used),
    };
  }
  if (kind !== "doc") {
    const { folder_id, members, counts, vault_ids, property_pack } = readArchiveManifest(item, kind, name);
    return { kind, name, ok: true, folder_id, members, counts, vault_ids, property_pack };
  }
  const pack = readPropertyPack(item.property_pack);
  return {
    kind,
    name,
    ok: true,
    id,
    folder_id: firstId(item, "folder_id") || null,
    ocr_queued: item.ocr_queued !== false,
    excerpt: asText(item.excerpt),
    is_image: item.is_image === true,
    ...(pack && { property_pack: pack }),
  };
}

/** Reads a filing result that was kept with a conversation; null when there is none. */
export function readFilingResult(value: unknown): FilingResult | null {
  const { filed, docs, prefill, visibility } = asRecord(value);
  if (!Array.isArray(filed) || !filed.length) return null;

  return {
    filed: filed.map(readFiledItem),
    docs: asList(docs).map((doc) => ({ id: firstId(asRecord(doc), "id"), name: asText(asRecord(doc).name) })),
    prefill: prefillFromFields(asRecord(prefill)),
    ...((visibility === "private" || visibility === "firm") && { visibility }),
  };
}
