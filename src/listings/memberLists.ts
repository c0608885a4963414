import { asList, asText, parsedJson } from "../session/requests/replyFields";
import { decodeTokenPayload, getStoredToken, readStoredMember } from "../session/sessionStore";
import { lastingStorage } from "../shell/browserStorage";

/** Whose lists these are. Unlike the session's cache key, the member's own reference goes before the token's. */
export function listingStorageScope(): string {
  const claims = decodeTokenPayload(getStoredToken());
  const member = readStoredMember();
  const first = (...values: unknown[]) => values.map(asText).find(Boolean) ?? "";
  return [
    first(claims.sub, member?.sub, member?.account_id, member?.id, member?.ref) || "anon",
    first(claims.role, member?.role) || "unknown",
    first(member?.ref, claims.ref),
  ].join(":");
}

const NOTES_PREFIX = "zq_listing_notes_";
const SAVED_PREFIX = "zq_saved_listings_v1";
const COMPARED_PREFIX = "zq_compare_listings_v1";

export const savedListingsKey = () => `${SAVED_PREFIX}:${listingStorageScope()}`;
export const compareListingsKey = () => `${COMPARED_PREFIX}:${listingStorageScope()}`;
export const listingNotesKey = (ref: string) => `${NOTES_PREFIX}${listingStorageScope()}_${ref}`;

/** What the browser wouldn't store stays as long as the page. */
const unstored = new Map<string, readonly unknown[]>();

export const readStoredList = (key: string): unknown[] => [
  ...(unstored.get(key) ?? asList(parsedJson(lastingStorage.read(key)))),
];

export function writeStoredList(key: string, list: readonly unknown[]): void {
  if (lastingStorage.write(key, JSON.stringify(list))) unstored.delete(key);
  else unstored.set(key, list);
}

/** Forgets the shortlists, comparisons and notes of everybody who used this browser. */
export function forgetMemberLists(): void {
  const personal = lastingStorage
    .keys()
    .filter((key) => [NOTES_PREFIX, SAVED_PREFIX, COMPARED_PREFIX].some((prefix) => key.startsWith(prefix)));
  for (const key of personal) lastingStorage.remove(key);
  unstored.clear();
}
