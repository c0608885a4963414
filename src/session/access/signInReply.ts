import { deployment } from "../../shell/deploymentSettings";
import { isFramedStandalone, isStandaloneApp } from "../../shell/displayMode";
import { postToGate } from "../gateMessages";
import type { SignInResult } from "../identity/identityRecords";
import type { MemberProfile } from "../sessionStore";

/** The terminal a seat belongs to, as the wrong-seat message names it. The gate and the terms use words of their own. */
export const TERMINAL_NAMES_BY_ROLE: Readonly<Record<string, string>> = {
  client: "Client Terminal",
  broker: "Partner & Agent Desk",
  developer: "Partner & Agent Desk",
  agent: "Partner & Agent Desk",
  investor: "Capital LP Desk",
  staff: "The Desk",
  mlro: "The Desk",
  admin: "The Desk",
};

export function wrongSeatMessage(role: string, wanted: string): string {
  const terminal = Object.hasOwn(TERMINAL_NAMES_BY_ROLE, role)
    ? TERMINAL_NAMES_BY_ROLE[role]
    : "another Zorv Qent terminal";
  return `This code belongs to ${terminal}. Enter a ${wanted} code or install ${terminal} at ${deployment.downloadAddress}.`;
}

export type AdoptSignIn = (token: string, member: MemberProfile | null) => Promise<void>;

export const CLIENTS: readonly string[] = ["client"];

/**
 * Takes the sign-in of somebody over whom the page admits, hands another seat's to the gate around it, or answers why it
 * can't be used.
 */
export async function handleSignInReply(
  reply: SignInResult,
  adopt: AdoptSignIn,
  admits: readonly string[] = CLIENTS,
): Promise<string> {
  const { token = "", role = "", ref = "", name = "", portal = "" } = reply;
  const framed = isFramedStandalone();
  if (reply.gate === "disabled" || admits.includes(role)) {
    if (framed && token) postToGate({ type: "zq:standalone-token-refresh", portal: portal || "client", token });
    await adopt(token, { role, ref, name });
    return "";
  }
  if (framed && portal && token) {
    postToGate({ type: "zq:standalone-auth", portal, token });
    return "";
  }
  return isStandaloneApp()
    ? wrongSeatMessage(role, "Client Terminal")
    : `Access code does not have ${admits === CLIENTS ? "Client" : "House Desk"} permissions.`;
}
