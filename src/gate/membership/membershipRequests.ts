import { asList, asRecord, asText, readReply } from "../../session/replyFields";
import { jsonPost } from "../../session/requestHeaders";
import { fetchWithTimeout } from "../../session/timedRequest";
import { API_BASE_URL } from "../../shell/apiAddresses";

/*
 * Whoever asks here has no session yet, so nothing carries its headers. Each request fails only when the House can't be
 * reached or, where the reply is needed, can't be understood.
 */

const linkAddress = (path: string, token: string) => `${API_BASE_URL}${path}/${encodeURIComponent(token)}`;

/** A field's text as it is sent: an empty one is left out. */
export const filled = (text: string) => text.trim() || undefined;

export const requestRecovery = (email: string) =>
  fetchWithTimeout(`${API_BASE_URL}/auth/recover`, jsonPost({ email: email.trim() }));

export const sendApplication = (application: object) => fetch(`${API_BASE_URL}/auth/register`, jsonPost(application));

/** An application that waits for the applicant's word, as far as the House tells. */
export interface ApplicationSummary {
  role: string;
  company: string;
  interests: string[];
  submittedAt: string;
}

const confirmationAddress = (token: string) => linkAddress("/auth/register/confirm", token);

/** Null once the link is used up. */
export async function readApplication(token: string): Promise<ApplicationSummary | null> {
  const reply = await fetch(confirmationAddress(token));
  if (!reply.ok) return null;
  const { role, company_name, interests, submitted_at } = asRecord((await readReply(reply)).request);
  return {
    role: asText(role),
    company: asText(company_name),
    interests: asList(interests).map(asText).filter(Boolean),
    submittedAt: asText(submitted_at),
  };
}

/** Whether the link was still good. */
export const confirmApplication = async (token: string) =>
  (await fetch(confirmationAddress(token), { method: "POST" })).ok;

/** What a link to an access code tells before it is used. */
export interface RevealLink {
  /** It replaces a lost code. */
  recovery: boolean;
  name: string;
  role: string;
  expires: string;
}

export async function readRevealLink(token: string): Promise<RevealLink | null> {
  const reply = await fetch(`${linkAddress("/membership/reveal", token)}/info`);
  if (!reply.ok) return null;
  const { kind, name, role, expires } = asRecord(await reply.json());
  return { recovery: kind === "recover", name: asText(name), role: asText(role), expires: asText(expires) };
}

export interface ClaimedCode {
  name: string;
  code: string;
}

/** Reveals the access code, which uses the link up; null when something else already had. */
export async function claimAccessCode(token: string): Promise<ClaimedCode | null> {
  const reply = await fetch(`${linkAddress("/membership/reveal", token)}/claim`, { method: "POST" });
  if (!reply.ok) return null;
  const { name, code } = asRecord(await reply.json());
  if (!asText(code)) throw new Error("The reply holds no access code.");
  return { name: asText(name), code: asText(code) };
}

export interface Invitation {
  name: string;
  /** A member's introduction: accepting it is applying. */
  referral: boolean;
  invitedBy: string;
  invitedByOrg: string;
  /** The organisation to join. */
  org: string;
}

export async function readInvitation(token: string): Promise<Invitation | null> {
  const reply = await fetch(linkAddress("/membership/invite", token));
  if (!reply.ok) return null;
  const { name, referral, invited_by, invited_by_org, org } = asRecord(await reply.json());
  return {
    name: asText(name),
    referral: referral === true,
    invitedBy: asText(invited_by),
    invitedByOrg: asText(invited_by_org),
    org: asText(org),
  };
}

export const acceptInvitation = (token: string, details: object) =>
  fetch(`${linkAddress("/membership/invite", token)}/accept`, jsonPost(details));
