import { base64UrlToUint8Array, uint8ArrayToBase64Url } from "../base64Url";
import { asList, asRecord, asText, type ReplyRecord } from "../requests/replyFields";

/** An options reply holds the options as `publicKey`, or is the options itself. */
export function passkeyOptionsOf(reply: ReplyRecord): unknown {
  return reply.publicKey ?? reply;
}

/** A record with its base64url `id` as bytes. */
function withIdBytes(value: unknown): ReplyRecord {
  const record = asRecord(value);
  return { ...record, id: base64UrlToUint8Array(asText(record.id)) };
}

// The browser itself checks every member of the options, so what the House adds to them passes as it stands.

export function prepareRequestOptions(options: unknown): PublicKeyCredentialRequestOptions {
  const given = asRecord(options);
  if (!given.challenge) throw new Error("Missing WebAuthn request options");
  return {
    ...given,
    challenge: base64UrlToUint8Array(asText(given.challenge)),
    allowCredentials: asList(given.allowCredentials).map(withIdBytes),
  } as unknown as PublicKeyCredentialRequestOptions;
}

export function prepareCreationOptions(options: unknown): PublicKeyCredentialCreationOptions {
  const given = asRecord(options);
  if (!given.challenge) throw new Error("Missing WebAuthn creation options");
  return {
    ...given,
    challenge: base64UrlToUint8Array(asText(given.challenge)),
    user: withIdBytes(given.user),
    excludeCredentials: asList(given.excludeCredentials).map(withIdBytes),
  } as unknown as PublicKeyCredentialCreationOptions;
}

/** What both kinds of credential have in common when they go to the House. */
function credentialFields(credential: PublicKeyCredential): ReplyRecord {
  return {
    id: credential.id || uint8ArrayToBase64Url(credential.rawId),
    rawId: uint8ArrayToBase64Url(credential.rawId),
    type: credential.type || "public-key",
    authenticatorAttachment: credential.authenticatorAttachment || undefined,
  };
}

/** A new passkey as the House takes it. */
export function serializeCreatedCredential(given: Credential | null): ReplyRecord {
  const credential = given as PublicKeyCredential | null;
  const response = credential?.response as AuthenticatorAttestationResponse | undefined;
  if (!credential || !response) throw new Error("No passkey credential returned by authenticator");
  return {
    ...credentialFields(credential),
    clientExtensionResults: residentKeyResult(credential),
    response: {
      clientDataJSON: uint8ArrayToBase64Url(response.clientDataJSON),
      attestationObject: uint8ArrayToBase64Url(response.attestationObject),
      transports: response.getTransports?.() ?? [],
    },
  };
}

/** Some authenticators refuse to tell; the passkey is good all the same. */
function residentKeyResult(credential: PublicKeyCredential): ReplyRecord {
  try {
    const rk = credential.getClientExtensionResults().credProps?.rk;
    return typeof rk === "boolean" ? { credProps: { rk } } : {};
  } catch {
    return {};
  }
}

/** A passkey's signature as the House takes it. */
export function serializeAssertionCredential(given: Credential | null): ReplyRecord {
  const credential = given as PublicKeyCredential | null;
  const response = credential?.response as AuthenticatorAssertionResponse | undefined;
  if (!credential || !response) throw new Error("No passkey assertion returned by authenticator");
  return {
    ...credentialFields(credential),
    response: {
      clientDataJSON: uint8ArrayToBase64Url(response.clientDataJSON),
      authenticatorData: uint8ArrayToBase64Url(response.authenticatorData),
      signature: uint8ArrayToBase64Url(response.signature),
      userHandle: response.userHandle ? uint8ArrayToBase64Url(response.userHandle) : null,
    },
  };
}
