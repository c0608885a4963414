import { ASK_AGAIN, askHouse, HouseRefusal, type JsonRequest } from "../../session/requests/askHouse";
import { asList, asRecord, asText, type ReplyRecord } from "../../session/requests/replyFields";
import { asId } from "../../session/requests/replyRecords";

/*
 * Whoever asks here has no session yet, so nothing carries its headers. What is asked with a mailed link fails only when
 * the House can't be reached or, where the reply is needed, can't be understood.
 */

/** A field's text as it is sent: an empty one is left out. */
export const filled = (text: string) => text.trim() || undefined;

export const sendApplication = (application: object) =>
  askHouse("/auth/register", {
    body: application,
    token: "",
    mayBeEmpty: true,
    otherwise: "The desk could not accept that application.",
  });

/** An application that waits for the applicant's word, as far as the House tells. */
export interface ApplicationSummary {
  role: string;
  company: string;
  interests: string[];
  submittedAt: string;
}

const linkPath = (path: string, token: string) => `${path}/${encodeURIComponent(token)}`;

/** Asks with a link that was mailed; null once it is used up, which a House that is busy or down can't tell. */
async function askByLink(path: string, request: JsonRequest = {}) {
  try {
    return { reply: await askHouse(path, { ...request, token: "" }) };
  } catch (failure) {
    const { status = 0 } = failure instanceof HouseRefusal ? failure : {};
    if (status >= 400 && status < 500 && !ASK_AGAIN.includes(status)) return null;
    throw failure;
  }
}

const confirmationPath = (token: string) => linkPath("/auth/register/confirm", token);

/** Null once the link is used up. */
export async function readApplication(token: string): Promise<ApplicationSummary | null> {
  const link = await askByLink(confirmationPath(token), { mayBeEmpty: true }).catch((failure: unknown) => {
    // An answer that can't be read doesn't say that the link is used up: it can be confirmed without its details.
    if (failure instanceof HouseRefusal && (failure.status ?? 400) < 400) return { reply: undefined };
    throw failure;
  });
  if (!link) return null;
  const { role, company_name, interests, submitted_at } = asRecord(asRecord(link.reply).request);
  return {
    role: asText(role),
    company: asText(company_name),
    interests: asList(interests).map(asText).filter(Boolean),
    submittedAt: asText(submitted_at),
  };
}

/** Whether the link was still good. */
export const confirmApplication = async (token: string) =>
  (await askByLink(confirmationPath(token), { method: "POST", mayBeEmpty: true })) !== null;

/** What a link to an access code tells before it is used. */
export interface RevealLink {
  /** It replaces a lost code. */
  recovery: boolean;
  name: string;
  role: string;
  expires: string;
}

export async function readRevealLink(token: string): Promise<RevealLink | null> {
  const link = await askByLink(`${linkPath("/membership/reveal", token)}/info`);
  if (!link) return null;
  const { kind, name, role, expires } = asRecord(link.reply);
  return { recovery: kind === "recover", name: asText(name), role: asText(role), expires: asText(expires) };
}

export interface ClaimedCode {
  name: string;
  code: string;
}

/** Reveals the access code, which uses the link up; null when something else already had. */
export async function claimAccessCode(token: string): Promise<ClaimedCode | null> {
  const request = { method: "POST", confirms: ({ code }: ReplyRecord) => asId(code) };
  const link = await askByLink(`${linkPath("/membership/reveal", token)}/claim`, request);
  if (!link) return null;
  const { name, code } = asRecord(link.reply);
  return { name: asText(name), code: asId(code) };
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

const invitationPath = (token: string) => linkPath("/membership/invite", token);

/** Whether the House says that an invitation no longer counts. One that it can't tell about may. */
export const isInvitationSpent = async (token: string): Promise<boolean> =>
  (await askByLink(invitationPath(token)).catch(() => undefined)) === null;

export async function readInvitation(token: string): Promise<Invitation | null> {
  const link = await askByLink(invitationPath(token));
  if (!link) return null;
  const { name, referral, invited_by, invited_by_org, org } = asRecord(link.reply);
  return {
    name: asText(name),
    referral: referral === true,
    invitedBy: asText(invited_by),
    invitedByOrg: asText(invited_by_org),
    org: asText(org),
  };
}

/** What became of an acceptance: a code, or without one an application that the Desk reviews. */
export interface Accepted {
  name: string;
  code: string;
}

export async function acceptInvitation(token: string, details: { name: string }): Promise<Accepted> {
  const reply = await askHouse(`${invitationPath(token)}/accept`, {
    body: details,
    token: "",
    otherwise: "The invitation could not be completed.",
    confirms: ({ pending, code }) => pending === true || asId(code),
  });
  const { name, pending, code } = asRecord(reply);
  return { name: asText(name) || details.name, code: pending === true ? "" : asId(code) };
}
