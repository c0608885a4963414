import { resolveGateOrigin } from "../shell/apiAddresses";
import { lastingStorage } from "../shell/browserStorage";
import { rememberEmbeddedStandalone } from "../shell/displayMode";
import { hear } from "../shell/houseEvents";
import { tokenPerson } from "./seatIdentity";

/** What a portal framed by the gate tells it. */
export type GateFrameMessage =
  | { type: "zq:standalone-logout"; declined?: boolean }
  | { type: "zq:standalone-auth"; portal: string; token: string }
  | { type: "zq:standalone-token-refresh"; portal: string; token: string };

/** Whose session the installed gate keeps. Once they sign out, wherever that is, it is over. */
const GATE_TOLD_KEY = "zorv_gate_told";
hear("zorv:member-left", (ended) => {
  if (ended && lastingStorage.read(GATE_TOLD_KEY) === tokenPerson(ended)) lastingStorage.remove(GATE_TOLD_KEY);
});

/** Whether the session that the installed gate keeps may still open a portal. */
export const isGateUpToDate = () => lastingStorage.read(GATE_TOLD_KEY) !== null;

/** Posts a message to the gate around this page; no other parent can read it. */
export function postToGate(message: GateFrameMessage): void {
  if (message.type === "zq:standalone-token-refresh") lastingStorage.write(GATE_TOLD_KEY, tokenPerson(message.token));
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
