import type { Domain } from "../domain";
import { seedContracts } from "../membership/demoMembers";
import { signatureMoves } from "./signatureMoves";
import { signatureRoutes } from "./signatureRoutes";

export const domain: Domain = {
  routes: [signatureRoutes],
  moves: [signatureMoves],
  // Behind the rooms, whose own contracts move back with their days.
  seed: { "executed contracts": seedContracts },
  capabilities: [{ id: "client.signatures.open", label: "Signatures", panel_id: "signatures" }],
};
