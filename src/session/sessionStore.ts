import { lastingStorage } from "../shell/browserStorage";
import { raise } from "../shell/houseEvents";
import { letPageGo } from "../shell/leaveReasons";
import { base64UrlToUint8Array } from "./base64Url";
import { asRecord, asText, isRecord, parsedJson, parsedRecord, type ReplyRecord } from "./requests/replyFields";

declare module "../shell/houseEvents" {
  interface HouseEvents {
    /** Somebody else may be signed in on this device now, or nobody. */
    "zorv:member-changed": undefined;
    /**
     * The page's member is gone from it: whatever it plays, hears or shows for them ends. The detail is their session
     * where that ended here, none where another window or sign-in has taken its place.
     */
    "zorv:member-left": SessionToken | undefined;
  }
}

export const SESSION_TOKEN_KEY = "hpdc_larxr";
export const MEMBER_PROFILE_KEY = "zorv_me";

/** Three segments joined by "."; the middle one carries the claims. Empty means no session. */
export type SessionToken = string;

export type SeatRole = "client" | "broker" | "developer" | "agent" | "investor" | "staff" | "mlro" | "admin";

/** Who holds the stored token. The session gate writes `role`, `ref` and `name`; the rest is read when present. */
export interface MemberProfile {
  role?: string;
  ref?: string;
  name?: string;
  sub?: string;
  account_id?: string;
  id?: string;
  org_id?: string;
}

/** The signed-in member as the back end describes them. */
export interface SessionMe extends MemberProfile {
  platform_terms?: { required?: boolean };
}

/**
 * Set once somebody else has signed in, here or in another tab, that one has signed out, or a guest has joined a call
 * here: what is stored from then on isn't this page's.
 */
let ownToken: SessionToken | undefined;

/**
 * Leaves this page with the session it was opened in: what it still sends goes out as nobody else's, and it signs nobody in
 * or out any more.
 */
export function keepOwnSession(token: SessionToken): void {
  ownToken ??= token;
}

/** The session that this page keeps, whatever is stored; undefined where it follows what is stored. */
export const keptSession = (): SessionToken | undefined => ownToken;

/** What a full or blocked storage didn't take. It lasts as long as the page. */
const unstored = new Map<string, string>();

function keep(key: string, value: string): boolean {
  // A late answer to a sign-in, such as of an app that was asleep, must not take the place of who is here now.
  if (ownToken !== undefined) return true;
  unstored.delete(key);
  if (lastingStorage.write(key, value)) return true;
  // Whoever was here before must not come back with the next page.
  lastingStorage.remove(key);
  unstored.set(key, value);
  return false;
}

function forget(key: string): void {
  if (ownToken !== undefined) return;
  unstored.delete(key);
  lastingStorage.remove(key);
}

const recall = (key: string) => unstored.get(key) ?? lastingStorage.read(key);

/** The stored session token, or "" when there is none. */
export function getStoredToken(): SessionToken {
  return ownToken ?? recall(SESSION_TOKEN_KEY) ?? "";
}

/** Answers whether the token outlasts the page. */
export function storeToken(token: SessionToken): boolean {
  return keep(SESSION_TOKEN_KEY, token);
}

/** Who somebody is, with numbers as texts: ids may be either. */
const inTexts = (person: ReplyRecord): ReplyRecord =>
  Object.fromEntries(
    Object.entries(person).map(([name, value]) => [name, typeof value === "number" ? String(value) : value]),
  );

/** The stored member, or null when there is none or it can't be read. */
export function readStoredMember(): MemberProfile | null {
  const member = parsedJson(recall(MEMBER_PROFILE_KEY));
  return isRecord(member) ? inTexts(member) : null;
}

/** What the signed-in member is called; "" when nobody knows. */
export const ownName = () => asText(readStoredMember()?.name);

export function storeMember(member: MemberProfile): void {
  keep(MEMBER_PROFILE_KEY, JSON.stringify(member));
  raise("zorv:member-changed");
}

export function forgetStoredMember(): void {
  forget(MEMBER_PROFILE_KEY);
}

/** Forgets who is signed in, on this device only. */
export function clearStoredSession(): void {
  // Without a session nothing more can be saved, whatever the page still holds.
  letPageGo();
  const ended = getStoredToken();
  forget(SESSION_TOKEN_KEY);
  forgetStoredMember();
  raise("zorv:member-left", ended);
  raise("zorv:member-changed");
}

/** The claims of a token, unverified: good for telling seats apart, never for trusting one. */
export function decodeTokenPayload(token: string): ReplyRecord {
  try {
    return inTexts(parsedRecord(new TextDecoder().decode(base64UrlToUint8Array(token.split(".")[1] ?? ""))));
  } catch {
    return {};
  }
}

function seatOf(token: SessionToken): string {
  const payload = decodeTokenPayload(token);
  const member = asRecord(readStoredMember());
  const first = (...values: unknown[]) => values.map(asText).find(Boolean) ?? "";
  return [
    first(payload.sub, member.sub, member.account_id, member.id, member.ref) || "anon",
    first(payload.role, member.role) || "unknown",
    first(member.ref, payload.ref),
    first(member.org_id, payload.org_id),
  ].join(":");
}

/** The last answer, with what it was read from: every key that the member types asks a hundred times. */
let known = { token: "", member: "", seat: "" };

/** Names the signed-in seat. Caches that belong to one session carry it in their keys. */
export function getSessionCacheKey(): string {
  const token = getStoredToken();
  const member = recall(MEMBER_PROFILE_KEY) ?? "";
  if (!known.seat || token !== known.token || member !== known.member) known = { token, member, seat: seatOf(token) };
  return known.seat;
}
