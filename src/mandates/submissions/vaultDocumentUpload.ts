import { replyFailureText } from "../../session/replyFailure";
import { asRecord, firstId, firstText } from "../../session/replyFields";
import { sendToVault } from "../../vault/upload/fileInVault";

/** A document of the member's Vault that belongs to a mandate. */
export interface VaultUpload {
  id: string;
  title: string;
  mime: string;
}

const REFUSED = "Document could not be uploaded to your Vault.";

/** Files one document in the member's Vault; it counts only once the Vault has given it an id. */
export async function uploadVaultDocument(file: File): Promise<VaultUpload> {
  const filed = asRecord(await sendToVault(file, REFUSED));
  const id = firstId(filed, "id");
  if (!id) throw new Error(replyFailureText(filed, REFUSED, ["detail", "message"]));
  return {
    id,
    title: firstText(filed, "title", "name") || file.name || id,
    mime: firstText(filed, "mime") || file.type || "application/octet-stream",
  };
}
