import { originOf } from "../../shell/apiAddresses";
import { getStoredToken } from "../sessionStore";

/** Headers of a signed-in request: the portal mark, then the caller's own, then the stored session. */
export function portalAuthHeaders(extra: Record<string, string> = {}): Record<string, string> {
  const headers: Record<string, string> = { "X-Zorv-Portal": "1", ...extra };
  const token = getStoredToken();
  if (token) {
    for (const name of Object.keys(headers)) if (name.toLowerCase() === "authorization") delete headers[name];
    headers.Authorization = `Bearer ${token}`;
  }
  return headers;
}

/** Headers of the chat's JSON requests; without a token of their own they carry the stored session. */
export function corpAuthHeaders(token?: string | null): Record<string, string> {
  return { "Content-Type": "application/json", Authorization: `Bearer ${token || getStoredToken()}` };
}

/** The session's header alone, for a request whose content type is the browser's matter; none without a token. */
export function bearerHeader(token: string): Record<string, string> {
  return token ? { Authorization: `Bearer ${token}` } : {};
}

/**
 * The key under which the House does once what comes again: when a line breaks before the answer has come, browsers send a
 * request again by themselves. Another origin needn't admit the header, and would then refuse every write.
 */
export const onceHeader = (apiBase: string, key: string = crypto.randomUUID()): Record<string, string> =>
  originOf(apiBase) === globalThis.location?.origin ? { "Idempotency-Key": key } : {};

/** The options of a request that sends a record. `headers` are the session's; before a sign-in there are none. */
export function jsonPost(body: object, headers: Record<string, string> = {}): RequestInit {
  return { method: "POST", headers: { "Content-Type": "application/json", ...headers }, body: JSON.stringify(body) };
}
