import { asRecord, asText, type ReplyRecord } from "../requests/replyFields";
import { authRequest } from "./authRequest";
import { passkeyOptionsOf, prepareCreationOptions, serializeCreatedCredential } from "./passkeyCodecs";
import { assertPasskeySupport, detectPlatformAuthenticatorLabel } from "./passkeys";

export const DISCOVERABLE_PASSKEY_UNSUPPORTED =
  "This authenticator cannot store a passkey that signs you in on its own. Use your device's built-in passkey (for example iCloud Keychain, Google Password Manager or Windows Hello) or a newer security key.";

/** Says in the House's words when an authenticator can't keep a passkey; any other failure stays as it is. */
export function passkeyEnrollmentError(failure: unknown): unknown {
  const { name, message } = asRecord(failure);
  if (name !== "NotSupportedError" && !/resident|discoverable/i.test(asText(message))) return failure;
  const worded = new Error(DISCOVERABLE_PASSKEY_UNSUPPORTED, { cause: failure });
  worded.name = "NotSupportedError";
  return worded;
}

/** Adds a passkey of this device to the signed-in member's account. */
export async function enrollPasskey(
  apiBase: string,
  token: string,
  { label = "" }: { label?: string } = {},
): Promise<ReplyRecord> {
  assertPasskeySupport();
  const passkeyLabel = label.trim() || detectPlatformAuthenticatorLabel();
  const options = await authRequest(apiBase, "/auth/passkeys/register/options", {
    method: "POST",
    token,
    body: { label: passkeyLabel },
  });
  const publicKey = prepareCreationOptions(passkeyOptionsOf(options));
  const created = await navigator.credentials.create({ publicKey }).catch((failure: unknown) => {
    throw passkeyEnrollmentError(failure);
  });
  return authRequest(apiBase, "/auth/passkeys/register/verify", {
    method: "POST",
    token,
    body: {
      challenge_id: options.challenge_id,
      label: passkeyLabel,
      credential: serializeCreatedCredential(created),
    },
  });
}
