import { resolveGateOrigin } from "../shell/apiAddresses";
import { rememberEmbeddedStandalone } from "../shell/displayMode";
import { noteGateTold } from "./sessionStore";

/** What a portal framed by the gate tells it. */
export type GateFrameMessage =
  | { type: "zq:standalone-logout"; declined?: boolean }
  | { type: "zq:standalone-auth"; portal: string; token: string }
  | { type: "zq:standalone-token-refresh"; portal: string; token: string };

/** Posts a message to the gate around this page; no other parent can read it. */
export function postToGate(message: GateFrameMessage): void {
  if (message.type === "zq:standalone-token-refresh") noteGateTold();
  try {
    window.parent.postMessage(message, resolveGateOrigin());
  } catch {
    // A parent that can't be reached leaves the portal as it is.
  }
}

/** Leaves the portal to the gate around it. The mark lets a reload inside the frame still find the gate. */
export function returnToFramingGate(declined?: boolean): void {
  rememberEmbeddedStandalone();
  postToGate(declined === undefined ? { type: "zq:standalone-logout" } : { type: "zq:standalone-logout", declined });
}
