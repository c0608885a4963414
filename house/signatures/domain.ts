import type { Domain } from "../domain";
import { signatureMoves } from "./signatureMoves";
import { signatureRoutes } from "./signatureRoutes";

export const domain: Domain = {
  routes: [signatureRoutes],
  moves: [signatureMoves],
  capabilities: [{ id: "client.signatures.open", label: "Signatures", panel_id: "signatures" }],
};
