import { askInDetail } from "../../session/askInDetail";
import { asRecord, asText, firstId } from "../../session/replyFields";
import { getStoredToken } from "../../session/sessionStore";
import { API_BASE_URL } from "../../shell/apiAddresses";
import { DIRECT_UPLOAD_THRESHOLD_BYTES, uploadWorkspaceDoc } from "./workspaceUpload";

export interface FiledDocument {
  id: string;
  name: string;
}

/** Files one document of the member's in their vault; a large one travels in chunks. */
export async function fileInVault(file: File): Promise<FiledDocument> {
  const form = new FormData();
  form.set("file", file, file.name);
  const filed = await (file.size > DIRECT_UPLOAD_THRESHOLD_BYTES
    ? uploadWorkspaceDoc(file, API_BASE_URL, getStoredToken())
    : askInDetail("/workspace/upload-doc", {
        body: form,
        otherwise: () => `${file.name} could not be uploaded.`,
        mayBeEmpty: true,
      }));
  const id = firstId(asRecord(filed), "id");
  if (!id) throw new Error(`${file.name} was not confirmed in the Vault.`);
  return { id, name: asText(asRecord(filed).name) || file.name };
}
