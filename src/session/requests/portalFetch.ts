import { API_BASE_URL } from "../../shell/apiAddresses";
import { raise } from "../../shell/houseEvents";
import { getStoredToken } from "../sessionStore";

declare module "../../shell/houseEvents" {
  interface HouseEvents {
    /** The back end no longer accepts the stored session. */
    "zq:session-expired": undefined;
    /** The back end answers nothing more until the platform terms are accepted. */
    "zq:terms-required": undefined;
  }
}

/** Where a refusal speaks of what the member typed, not of their session. */
const SIGN_IN_ROUTES = [
  "/auth/login",
  "/auth/recover",
  "/auth/passkeys/login/",
  "/auth/email/",
  "/auth/password/login",
  "/auth/recovery/",
  "/auth/mfa/verify",
  "/auth/sso/exchange",
];

const PORTAL_MARK = "X-Zorv-Portal";

function hasHeader(names: string[], wanted: string): boolean {
  return names.some((name) => name.toLowerCase() === wanted.toLowerCase());
}

/** The caller's headers, in the form they came in, with the portal mark and the session unless they name another. */
export function withPortalHeaders(headers: HeadersInit | undefined, token: string): HeadersInit {
  const bearer = `Bearer ${token}`;
  if (headers instanceof Headers) {
    const copy = new Headers(headers);
    copy.set(PORTAL_MARK, "1");
    if (token && !copy.has("Authorization")) copy.set("Authorization", bearer);
    return copy;
  }
  if (Array.isArray(headers)) {
    const names = headers.map(([name]) => name);
    const copy = [...headers];
    if (!hasHeader(names, PORTAL_MARK)) copy.push([PORTAL_MARK, "1"]);
    if (token && !hasHeader(names, "Authorization")) copy.push(["Authorization", bearer]);
    return copy;
  }
  const copy: Record<string, string> = { ...headers, [PORTAL_MARK]: "1" };
  if (token && !hasHeader(Object.keys(copy), "Authorization")) copy.Authorization = bearer;
  return copy;
}

function addressText(target: RequestInfo | URL): string {
  if (typeof target === "string") return target;
  return target instanceof URL ? target.href : target.url;
}

/** Matches the API base as a whole: a host that merely begins like the House's must never see the token. */
function isBackEndAddress(address: string): boolean {
  return address.startsWith(API_BASE_URL) && /^([/?#]|$)/.test(address.slice(API_BASE_URL.length));
}

function noticeRefusal(status: number, sentToken: string): void {
  // A session that was replaced while the request was under way has not expired.
  if (status === 401 && (!sentToken || sentToken === getStoredToken())) raise("zq:session-expired");
  if (status === 428) raise("zq:terms-required");
}

let installed = false;

/** Gives every request to the back end the session's headers, and tells the page when the session or the terms lapse. */
export function installPortalFetch(): void {
  if (installed) return;
  installed = true;
  const send = window.fetch;

  window.fetch = async (target: RequestInfo | URL, options?: RequestInit) => {
    const address = addressText(target);
    if (!isBackEndAddress(address)) return send(target, options);

    const token = getStoredToken();
    const given = options?.headers ?? (target instanceof Request ? target.headers : undefined);
    const headers = withPortalHeaders(given, token);
    const reply = await send(target, { ...options, headers });
    // The caller may have captured its token before the session was renewed.
    const sentToken = (new Headers(headers).get("Authorization") ?? "").replace(/^Bearer\s*/, "");
    if (!SIGN_IN_ROUTES.some((route) => address.includes(route))) noticeRefusal(reply.status, sentToken);
    return reply;
  };
}
