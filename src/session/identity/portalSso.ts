import { type BrowserStorage, tabStorage } from "../../shell/browserStorage";
import { uint8ArrayToBase64Url } from "../base64Url";
import { asNumber, asText, parsedRecord, type ReplyRecord } from "../requests/replyFields";
import { authRequest } from "./authRequest";
import { getOrCreateClientDeviceId } from "./clientDeviceId";
import { readSignInResult, type SignInResult } from "./identityRecords";
import { isAllowedPortalOrigin, resolvePortalBaseUrl } from "./portalOrigins";
import { readSsoParamsFromLocation, SSO_VERIFIER_PARAMETER, stripAuthParamsFromCurrentUrl } from "./signInAddress";

/** Per tab: the verifier of a hand-over under way. The code follows the prefix. */
export const SSO_PKCE_KEY_PREFIX = "zq_sso_pkce_v1:";
const PENDING_VERIFIER_LIFE_MS = 120_000;

export interface PkcePair {
  codeVerifier: string;
  codeChallenge: string;
  codeChallengeMethod: "S256";
}

/** A secret, and the digest by which the House knows its holder (RFC 7636). */
export async function generatePkcePair(cryptography: Crypto | undefined = globalThis.crypto): Promise<PkcePair> {
  // A page without a secure context has a random source but no digest.
  if (!cryptography?.subtle || !cryptography.getRandomValues) {
    throw new Error("Web Crypto S256 is required for PKCE Single Sign-On");
  }
  const codeVerifier = uint8ArrayToBase64Url(cryptography.getRandomValues(new Uint8Array(32)));
  const digest = await cryptography.subtle.digest("SHA-256", new TextEncoder().encode(codeVerifier));
  return { codeVerifier, codeChallenge: uint8ArrayToBase64Url(digest), codeChallengeMethod: "S256" };
}

export interface PendingSsoVerifier {
  codeVerifier: string;
  /** When it was stored, in milliseconds. */
  ts: number;
}

export function storePendingSsoVerifier(
  ssoCode: string,
  codeVerifier: string,
  storage: BrowserStorage = tabStorage,
): void {
  if (!ssoCode || !codeVerifier) return;
  const pending: PendingSsoVerifier = { codeVerifier, ts: Date.now() };
  storage.write(SSO_PKCE_KEY_PREFIX + ssoCode, JSON.stringify(pending));
}

/** The verifier stored for a code, "" when there is none or it is too old. It is gone afterwards. */
export function consumePendingSsoVerifier(ssoCode: string, storage: BrowserStorage = tabStorage): string {
  if (!ssoCode) return "";
  const { codeVerifier, ts } = parsedRecord(storage.read(SSO_PKCE_KEY_PREFIX + ssoCode));
  storage.remove(SSO_PKCE_KEY_PREFIX + ssoCode);
  const age = Date.now() - (asNumber(ts) ?? Date.now());
  return age > PENDING_VERIFIER_LIFE_MS ? "" : asText(codeVerifier);
}

/** The House's reply to a hand-over, and where to take the member with it. */
export interface SsoHandoff extends ReplyRecord {
  sso_code: string;
  redirectUrl: string;
  codeVerifier: string;
}

export interface SsoTarget {
  targetPortal: string;
  targetAccountId?: string;
  win?: Window;
}

/** Prepares the way of a signed-in member to another portal; the caller goes to `redirectUrl`. */
export async function authorizePortalSso(
  apiBase: string,
  token: string,
  { targetPortal, targetAccountId, win = window }: SsoTarget,
): Promise<SsoHandoff> {
  const { codeVerifier, codeChallenge, codeChallengeMethod } = await generatePkcePair();
  const reply = await authRequest(apiBase, "/auth/sso/authorize", {
    method: "POST",
    token,
    body: {
      target_portal: targetPortal,
      target_account_id: targetAccountId || undefined,
      code_challenge: codeChallenge,
      code_challenge_method: codeChallengeMethod,
    },
  });
  const ssoCode = asText(reply.sso_code);
  if (!ssoCode) throw new Error("Single Sign-On desk handoff refused.");
  storePendingSsoVerifier(ssoCode, codeVerifier);
  const portalUrl = resolvePortalBaseUrl(targetPortal, win);
  if (!isAllowedPortalOrigin(portalUrl)) {
    throw new Error("Refusing Single Sign-On redirect to an unauthorised origin");
  }
  // The verifier travels in the fragment, which no server ever sees.
  const redirectUrl = `${portalUrl}/?sso=${encodeURIComponent(ssoCode)}#${SSO_VERIFIER_PARAMETER}=${encodeURIComponent(codeVerifier)}`;
  return { ...reply, sso_code: ssoCode, redirectUrl, codeVerifier };
}

/** A session that a hand-over brought. */
export interface SsoArrival extends SignInResult {
  /** The hand-over began in this very tab, and not with anybody's link. */
  isOwn: boolean;
}

/** Signs in a member whom another portal sent here. Undefined when the address carries no code. */
export async function completePortalSsoFromLocation(
  apiBase: string,
  targetPortal: string,
  win: Window | undefined = globalThis.window,
): Promise<SsoArrival | undefined> {
  if (!win) return undefined;
  const { ssoCode, fragmentVerifier } = readSsoParamsFromLocation(win.location.href);
  if (!ssoCode) return undefined;
  const storedVerifier = consumePendingSsoVerifier(ssoCode);
  const codeVerifier = fragmentVerifier || storedVerifier;
  stripAuthParamsFromCurrentUrl(win, ["sso", "sso_code"]);
  if (!codeVerifier) throw new Error("Missing PKCE verifier for Single Sign-On handoff");
  const reply = await authRequest(apiBase, "/auth/sso/exchange", {
    method: "POST",
    body: {
      sso_code: ssoCode,
      code_verifier: codeVerifier,
      target_portal: targetPortal,
      device_id: getOrCreateClientDeviceId() || undefined,
    },
  });
  return { ...readSignInResult(reply), isOwn: storedVerifier !== "" };
}
