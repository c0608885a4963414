import { ownVisibility } from "../../session/firmPrivacy";
import { HouseRefusal, type HouseRequest } from "../../session/requests/askHouse";
import { askInDetail } from "../../session/requests/askInDetail";
import { replyFailureText } from "../../session/requests/replyFailure";
import { asRecord, asText, firstId, firstText, type ReplyRecord } from "../../session/requests/replyFields";
import { getStoredToken } from "../../session/sessionStore";
import { API_BASE_URL } from "../../shell/apiAddresses";
import { holdPage } from "../../shell/leaveReasons";
import { tellVaultFiled } from "../vaultNews";
import { DIRECT_UPLOAD_THRESHOLD_BYTES, givenFields, type UploadOptions, uploadWorkspaceDoc } from "./workspaceUpload";

export interface VaultSending extends UploadOptions, Pick<HouseRequest, "apiBase" | "token" | "otherwise"> {
  actor?: string;
  role?: string;
  /** What a success says that names no document and has no words of its own. */
  unconfirmed?: string;
}

/** What the Vault says of a document that it has. */
export type VaultDocument = ReplyRecord & {
  id: string;
  /** Text read from it, "" for none. */
  excerpt: string;
};

async function send(file: Blob, name: string, options: VaultSending): Promise<unknown> {
  const { apiBase = API_BASE_URL, token = getStoredToken(), otherwise, signal } = options;
  if (options.forceResumable || file.size > DIRECT_UPLOAD_THRESHOLD_BYTES) {
    const sent = uploadWorkspaceDoc(file, apiBase, token, { ...options, name });
    return sent.finally(holdPage("A large file is on its way into the vault"));
  }
  const form = new FormData();
  form.set("file", file, name);
  const { folderId, visibility, actor, role } = options;
  const fields = givenFields({ folder_id: folderId, visibility, actor, role });
  for (const [field, text] of Object.entries(fields)) form.set(field, text);
  return askInDetail("/workspace/upload-doc", { apiBase, token, signal, otherwise, body: form });
}

/**
 * Puts one file into the member's Vault: in one request, or in parts when it is large. It is filed only once the Vault
 * has given it an id; whatever else happens fails with words for the member.
 */
export async function sendToVault(file: Blob, options: VaultSending = {}): Promise<VaultDocument> {
  const name = options.name || (file instanceof File && file.name) || "attachment";
  const filed = asRecord(await send(file, name, options));
  const id = firstId(filed, "id", "vault_id", "node_id", "doc_id");
  if (id) {
    tellVaultFiled();
    return { ...filed, id, excerpt: firstText(filed, "excerpt", "extracted_text") };
  }
  const unconfirmed = options.unconfirmed ?? `${name} was not confirmed in the Vault.`;
  throw new HouseRefusal(replyFailureText(filed, unconfirmed, ["detail", "message"]), 200);
}

export interface SentDocument {
  id: string;
  name: string;
}

/** Files one of the member's own papers, which are no matter of their firm's. */
export async function fileInVault(file: File): Promise<SentDocument> {
  const visibility = await ownVisibility();
  const { id, name } = await sendToVault(file, { visibility, otherwise: () => `${file.name} could not be uploaded.` });
  return { id, name: asText(name) || file.name };
}
