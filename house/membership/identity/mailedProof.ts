/*
 * Proves that someone can read a member's mail, for signing in or for recovery. mailProof keeps
 * one token per member and purpose and mails its link along with a six-digit code, whose digest
 * travels in the token's data. checkProof accepts either and returns the member with a spend
 * function, which the caller has to call once it acts on the proof.
 */
import { createHash, randomInt } from "node:crypto";
import { findMember, findMemberByEmail, type Member } from "../../accounts";
import { queueMail } from "../../outbox";
import { Refusal } from "../../refusal";
import type { Store } from "../../store";
import { latestToken, makeToken, readToken, withdrawTokens } from "../../tokens";
import { gateLink } from "../membershipLinks";
import { countAttempt, forgetAttempts } from "./attempts";

/** A mail with a code and a link that prove the same: whichever is used first uses up both. */
type Purpose = "sign-in" | "recovery";

/**
 * Kept with the token. The code is the digest and not the digits that were mailed; the method is
 * handed back when the proof is checked.
 */
interface ProofData {
  code: string;
  method: string;
}

const mails = {
  "sign-in": {
    subject: "Sign in to Zorv Qent",
    text: "Enter this code where you asked for it, or open the link on the device you want to sign in on. Both work once, for 15 minutes. If you did not ask to sign in, ignore this message.",
    parameter: "magic",
  },
  recovery: {
    subject: "Recover your sign-in",
    text: "Enter this recovery code where you asked for it, or open the link. You can then set a new password; all your sessions end. Both work once, for 15 minutes. If you did not ask for this, ignore this message.",
    parameter: "reset",
  },
} as const;

/**
 * The member id is part of the input, so the same six digits give different digests for two
 * members.
 */
const codeDigest = (memberId: string, code: string) =>
  createHash("sha256").update(`${memberId} ${code}`).digest("base64url");

/** Mails a member a code and a link; those of an earlier mail stop working. */
export function mailProof(
  store: Store,
  member: Member,
  purpose: Purpose,
  { method = "", portalHint = "" }: { method?: string; portalHint?: string } = {},
): void {
  const { subject, text, parameter } = mails[purpose];
  // The upper bound is exclusive, so codes run from 000000 to 999999; 4207 becomes "004207".
  const code = String(randomInt(1_000_000)).padStart(6, "0");
  const data: ProofData = { code: codeDigest(member.id, code), method };
  // Has to come before makeToken, or the new token would be withdrawn along with the old ones.
  withdrawTokens(store, purpose, member.id);
  const token = makeToken(store, purpose, { subject: member.id, data, minutes: 15 });
  // An empty hint adds nothing to the link, while "client" adds "&seat=client".
  const seat = portalHint && `&seat=${encodeURIComponent(portalHint)}`;
  queueMail(store, { to: member.email, subject, text, code, link: `${gateLink(parameter, token)}${seat}` });
}

export interface Proven {
  member: Member;
  method: string;
  /** Uses up the code and the link. */
  spend: () => void;
}

/** The member whom a mailed link, or an address with its code, proves. Neither is used up yet. */
export function checkProof(
  store: Store,
  purpose: Purpose,
  { token, email, code }: { token: string; email: string; code: string },
): Proven {
  // A token takes precedence, and the address and code are then ignored.
  const proven = token ? checkLink(store, purpose, token) : checkCode(store, purpose, email, code);
  // Code and link rest on the same token, so withdrawing the member's tokens for this purpose ends
  // both.
  if (proven) return { ...proven, spend: () => withdrawTokens(store, purpose, proven.member.id) };
  throw new Refusal(
    400,
    token
      ? "That link has expired or was already used. Please ask for a new one."
      : "That code is wrong or has expired. Please check it or ask for a new one.",
  );
}

function checkLink(store: Store, purpose: Purpose, token: string) {
  const facts = readToken<ProofData>(store, purpose, token);
  const member = facts && findMember(store, facts.subject);
  return member && { member, method: facts.data.method };
}

function checkCode(store: Store, purpose: Purpose, email: string, code: string) {
  // Trimmed and in lower case, so that different spellings of an address share one count. The
  // purpose keeps sign-in and recovery codes apart.
  const what = `${purpose} code ${email.trim().toLowerCase()}`;
  // Counted before the member is looked up, so the sixth try within the time is refused for
  // unknown addresses too.
  countAttempt(store, what, 423, "Too many wrong codes. Please use the link in the message, or wait 15 minutes.");
  const member = findMemberByEmail(store, email);
  const facts = member && latestToken<ProofData>(store, purpose, member.id);
  // An unknown address, no open token and a wrong code all end the same way, and the attempt stays
  // counted.
  if (!facts || facts.data.code !== codeDigest(member.id, code.trim())) return undefined;
  forgetAttempts(store, what);
  return { member, method: facts.data.method };
}
