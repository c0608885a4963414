import { askInDetail } from "../../session/askInDetail";
import { asRecord, asText, firstId } from "../../session/replyFields";
import { getStoredToken } from "../../session/sessionStore";
import { API_BASE_URL } from "../../shell/apiAddresses";
import { DIRECT_UPLOAD_THRESHOLD_BYTES, uploadWorkspaceDoc } from "./workspaceUpload";

export interface FiledDocument {
  id: string;
  name: string;
}

/** Sends one file to the member's Vault, a large one in chunks; answers what the Vault says of it. */
export async function sendToVault(file: File, otherwise: string): Promise<unknown> {
  if (file.size > DIRECT_UPLOAD_THRESHOLD_BYTES) return uploadWorkspaceDoc(file, API_BASE_URL, getStoredToken());
  const form = new FormData();
  form.set("file", file, file.name);
  return askInDetail("/workspace/upload-doc", { body: form, otherwise: () => otherwise, mayBeEmpty: true });
}

/** Files one document of the member's in their vault; a large one travels in chunks. */
export async function fileInVault(file: File): Promise<FiledDocument> {
  const filed = await sendToVault(file, `${file.name} could not be uploaded.`);
  const id = firstId(asRecord(filed), "id");
  if (!id) throw new Error(`${file.name} was not confirmed in the Vault.`);
  return { id, name: asText(asRecord(filed).name) || file.name };
}
