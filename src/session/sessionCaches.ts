import { lastingStorage, tabStorage } from "../shell/browserStorage";
import { EMBEDDED_STANDALONE_KEY } from "../shell/displayMode";
import { raise } from "../shell/houseEvents";
import { clearStoredSession, MEMBER_PROFILE_KEY, SESSION_TOKEN_KEY } from "./sessionStore";

export type SessionCacheCleaner = (ended: { apiBase: string }) => void;

declare global {
  /** One set for the whole page, however its modules were loaded. */
  var __zqSessionCacheCleaners: Set<SessionCacheCleaner> | undefined;
}

declare module "../shell/houseEvents" {
  interface HouseEvents {
    /** The active property or client was dropped, or the whole session with it. */
    "zq:clear-active-context": undefined;
  }
}

globalThis.__zqSessionCacheCleaners ??= new Set();

/** Everything that forgets what it kept for the member when they sign out. */
export const SESSION_CACHE_CLEANERS = globalThis.__zqSessionCacheCleaners;

/** What sign-out removes from lasting storage. Nothing writes the last two any more. */
export const SIGN_OUT_KEYS = [SESSION_TOKEN_KEY, MEMBER_PROFILE_KEY, "zorv_desk_mode", "zorv_role", "zorv_user"];

/** Sign-out also removes every key that begins like one of these. */
export const SIGN_OUT_KEY_PREFIXES = [
  "zq_resumable_task",
  "zq_saved_listings_v1",
  "zq_compare_listings_v1",
  "zorv_rooms_seen",
  // Earlier builds have left it.
  "zorv_conversation_projects",
  "zq_vc_ck_",
];

/** Adds a cleaner and returns what removes it. */
export function registerSessionCacheCleaner(cleaner: SessionCacheCleaner): () => void {
  if (typeof cleaner === "function") SESSION_CACHE_CLEANERS.add(cleaner);
  return () => {
    SESSION_CACHE_CLEANERS.delete(cleaner);
  };
}

/** Forgets everything that this browser keeps for the signed-in member; what belongs to the device stays. */
export function clearAllClientSessionCaches({ apiBase = "" }: { apiBase?: string } = {}): void {
  for (const clean of [...SESSION_CACHE_CLEANERS]) {
    try {
      clean({ apiBase });
    } catch {
      // One cache that won't clear must not keep the others.
    }
  }

  const embedded = tabStorage.read(EMBEDDED_STANDALONE_KEY) === "1";
  tabStorage.clear();
  if (embedded) tabStorage.write(EMBEDDED_STANDALONE_KEY, "1");

  clearStoredSession();
  const personal = (key: string) => SIGN_OUT_KEY_PREFIXES.some((prefix) => key.startsWith(prefix));
  for (const key of [...SIGN_OUT_KEYS, ...lastingStorage.keys().filter(personal)]) lastingStorage.remove(key);

  raise("zq:clear-active-context");
}
