import { ownVisibility } from "../../session/firmPrivacy";
import { firstText } from "../../session/requests/replyFields";
import { sendToVault } from "../../vault/upload/sendToVault";

/** A document of the member's Vault that belongs to a mandate. */
export interface VaultUpload {
  id: string;
  title: string;
  mime: string;
}

const REFUSED = "Document could not be uploaded to your Vault.";

/** Files one document in the member's Vault; it counts only once the Vault has given it an id. */
export async function uploadVaultDocument(file: File): Promise<VaultUpload> {
  const visibility = await ownVisibility();
  const filed = await sendToVault(file, { visibility, otherwise: () => REFUSED, unconfirmed: REFUSED });
  return {
    id: filed.id,
    title: firstText(filed, "title", "name") || file.name || filed.id,
    mime: firstText(filed, "mime") || file.type || "application/octet-stream",
  };
}
