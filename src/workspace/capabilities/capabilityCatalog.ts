export type HouseMode = "real_estate" | "corporate";

/** A workflow that the member's words may open as a panel, or prepare as an operation to confirm. */
export interface Capability {
  /** Scope, thing and verb, such as "client.mandate.create". */
  id: string;
  label: string;
  /** "documents" is the document search, "chat_operations" the conversation's action history. */
  panel_id: string;
  mode: "panel" | "confirm";
  /** False for one that the member holds but may not use; `unavailable_reason` or `reason` says why. */
  available?: boolean;
  unavailable_reason?: string;
  reason?: string;
  /** The house modes it may be used in; both without it. */
  house_modes?: HouseMode[];
}

/** What the signed-in member may ask the House for. */
export interface CapabilityCatalog {
  version: 1;
  actor: { role: string; sub?: string; account_id?: string; id?: string };
  capabilities: Capability[];
}
