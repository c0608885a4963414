import { sendOnce } from "../../session/actions/sendOnce";
import { askHouse, type JsonRequest } from "../../session/requests/askHouse";
import { asList, asRecord, asText, firstId } from "../../session/requests/replyFields";
import { tellVaultFiled } from "../vaultNews";

export type SaveFormat = "html" | "md" | "txt";
export type VaultVisibility = "firm" | "private";

/** Folder ids go back exactly as they came: as a text or as a number. */
export type FolderId = string | number;

export interface SaveTargets {
  /** The folders that the member may save into, in display order. */
  folders: { id: FolderId; name: string }[];
  /** The folder to begin with. */
  preselected: FolderId | undefined;
  /** Present for a member of a firm. */
  firm: { allowPrivate: boolean } | null;
}

export interface DocumentToSave {
  name: string;
  folderId: FolderId;
  format: SaveFormat;
  content: string;
  title: string;
  /** Where the content comes from, in the surface's own words. */
  source: unknown;
  /** Only for a member of a firm. */
  visibility?: VaultVisibility;
}

/** The vault's word that it holds a new document, in the folder it was meant for. */
export interface VaultSaveReceipt {
  ok: true;
  id: string;
  name: string;
  folder_id: FolderId;
}

const readFolderId = (value: unknown): FolderId | undefined =>
  typeof value === "number" || (typeof value === "string" && value) ? value : undefined;

export async function fetchSaveTargets(apiBase: string, token: string): Promise<SaveTargets> {
  const targets = asRecord(await askHouse("/workspace/save-targets", { apiBase, token }));
  const folders = asList(targets.folders).flatMap((value) => {
    const { id, name } = asRecord(value);
    const folderId = readFolderId(id);
    return folderId === undefined ? [] : [{ id: folderId, name: asText(name) }];
  });
  // A folder that isn't offered would be chosen out of sight.
  const preselected = folders.find(({ id }) => id === targets.default) ?? folders[0];
  return {
    folders,
    preselected: preselected?.id,
    firm: targets.firm ? { allowPrivate: asRecord(targets.firm).allow_private === true } : null,
  };
}

/**
 * Nothing tells which document came of which save. What is in it doesn't count, for a transcript differs with each minute.
 * Charts can have one title: they are told apart by their `figures`.
 */
export function saveOnce(
  body: { format: string; content: string },
  request: JsonRequest,
  figures = "",
): Promise<unknown> {
  const send = () => askHouse("/workspace/save", { ...request, body });
  return sendOnce(`/workspace/save ${body.format}`, { ...body, content: figures }, { send });
}

/** Saves a text as a new document. It counts only when the vault confirms the document in the chosen folder. */
export async function saveToVault(
  apiBase: string,
  token: string,
  { folderId, ...document }: DocumentToSave,
): Promise<VaultSaveReceipt> {
  const body = { ...document, folder_id: folderId };
  const reply = asRecord(await saveOnce(body, { apiBase, token, otherwise: "save failed", mayBeEmpty: true }));
  const id = firstId(reply, "id");
  const name = asText(reply.name);
  if (reply.ok !== true || !id || !name || reply.folder_id !== folderId) {
    throw new Error(
      "The server did not confirm this document in the selected folder. Check your Vault before retrying.",
    );
  }
  tellVaultFiled();
  return { ok: true, id, name, folder_id: folderId };
}
