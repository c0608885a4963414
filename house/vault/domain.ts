/*
 * Gathers the Vault's routes, the seeding of its shares and its capabilities into one `Domain`
 * value; each capability names the panel it belongs to, and two of them share "documents".
 */
import type { Domain } from "../domain";
import { seedShares } from "./sharing/seedShares";
import { sharingRoutes } from "./sharing/sharingRoutes";
import { vaultRoutes } from "./vaultRoutes";

export const domain: Domain = {
  routes: [vaultRoutes, sharingRoutes],
  seed: { shares: seedShares },
  capabilities: [
    { id: "client.vault.open", label: "Vault", panel_id: "documents" },
    { id: "documents.search", label: "Documents", panel_id: "documents" },
    { id: "shared.files.open", label: "Shared Files", panel_id: "shared_files" },
    { id: "shared.chat_files.open", label: "Chat Files", panel_id: "shared_chat_files" },
  ],
};
