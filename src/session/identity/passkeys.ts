import { authRequest, uniformSignInError } from "./authRequest";
import { getOrCreateClientDeviceId } from "./clientDeviceId";
import { readSignInResult, type SignInResult } from "./identityRecords";
import { passkeyOptionsOf, prepareRequestOptions, serializeAssertionCredential } from "./passkeyCodecs";

/** Whether this page can use passkeys; they need a secure context. */
export function isPasskeySupported(page: (Window & typeof globalThis) | undefined = globalThis.window): boolean {
  if (!page || page.isSecureContext === false) return false;
  const credentials: Partial<CredentialsContainer> | undefined = page.navigator.credentials;
  return (
    typeof page.PublicKeyCredential === "function" &&
    typeof credentials?.create === "function" &&
    typeof credentials.get === "function"
  );
}

export function assertPasskeySupport(): void {
  if (!isPasskeySupported()) throw new Error("Passkeys are not supported in this browser context");
}

const authenticatorLabels: readonly [mark: RegExp, label: string][] = [
  [/iphone|ipad|macintosh|mac os|macos/, "Face ID / Touch ID"],
  [/windows|win32|win64/, "Windows Hello"],
  [/android/, "Biometric Passkey"],
];

/** What members call the authenticator that is built into their device. */
export function detectPlatformAuthenticatorLabel(
  platform: string | { userAgent?: string; platform?: string } = globalThis.navigator ?? "",
): string {
  const description = typeof platform === "string" ? platform : `${platform.userAgent} ${platform.platform}`;
  const known = authenticatorLabels.find(([mark]) => mark.test(description.toLowerCase()));
  return known?.[1] ?? "Passkey / Security Key";
}

export interface PasskeySignIn {
  email?: string;
  portalHint?: string;
  trustDevice?: boolean;
  deviceLabel?: string;
}

export async function authenticateWithPasskey(
  apiBase: string,
  { email = "", portalHint, trustDevice = false, deviceLabel }: PasskeySignIn = {},
): Promise<SignInResult> {
  assertPasskeySupport();
  const options = await authRequest(apiBase, "/auth/passkeys/login/options", {
    method: "POST",
    body: { email: email.trim() || undefined, portal_hint: portalHint || undefined },
  });
  const publicKey = prepareRequestOptions(passkeyOptionsOf(options));
  const credential = serializeAssertionCredential(await navigator.credentials.get({ publicKey }));
  try {
    const reply = await authRequest(apiBase, "/auth/passkeys/login/verify", {
      method: "POST",
      body: {
        challenge_id: options.challenge_id,
        credential,
        portal_hint: portalHint || undefined,
        trust_device: trustDevice,
        device_id: getOrCreateClientDeviceId() || undefined,
        device_label: deviceLabel || undefined,
      },
    });
    return readSignInResult(reply);
  } catch (failure) {
    throw uniformSignInError(failure);
  }
}
