/*
 * Makes the answers a browser would give to passkey creation and request options, with real
 * signatures. `softPasskey` generates one key pair and one random id and closes over them:
 * `create` hands out the public key, and `get` signs with the private one. Both echo the challenge
 * from the options they receive, so an answer fits that one ceremony.
 */
import { createHash, generateKeyPairSync, randomBytes, sign } from "node:crypto";
import { isoCBOR } from "@simplewebauthn/server/helpers";
import { asRecord, asText, type ReplyRecord } from "../../../src/session/requests/replyFields";

const sha256 = (data: string | Buffer) => createHash("sha256").update(data).digest();
const PRESENT_AND_VERIFIED = 0b101;
/**
 * Bits of the WebAuthn flags byte: with a credential attached, 0b101 | 0b1000000 gives 0b1000101,
 * or 69.
 */
const WITH_CREDENTIAL = 0b1000000;

/** Where a passkey is asked for: a page, and the one around it where it stands in a frame. */
export interface AskingPage {
  origin?: string;
  topOrigin?: string;
}

/** One passkey of an authenticator made of software, for tests of the ceremonies without a browser. */
export function softPasskey() {
  const { privateKey, publicKey } = generateKeyPairSync("ec", { namedCurve: "P-256" });
  const { x = "", y = "" } = publicKey.export({ format: "jwk" });
  const id = randomBytes(16);
  const credential = { id: id.toString("base64url"), rawId: id.toString("base64url"), type: "public-key" };

  const authenticatorData = (flags: number, counter: number) => {
    // One flags byte and a four-byte big-endian counter follow the 32-byte hash: 37 bytes in all.
    const head = Buffer.alloc(5);
    head.writeUInt8(flags);
    head.writeUInt32BE(counter, 1);
    return Buffer.concat([sha256("localhost"), head]);
  };
  const clientData = (
    type: string,
    options: ReplyRecord,
    { origin = "http://localhost:5190", topOrigin }: AskingPage,
  ) => {
    const challenge = asText(asRecord(options.publicKey).challenge);
    // `JSON.stringify` leaves out `topOrigin` where it is undefined, as for a page outside a
    // frame.
    return Buffer.from(JSON.stringify({ type, challenge, origin, crossOrigin: Boolean(topOrigin), topOrigin }));
  };

  return {
    /** Answers creation options. */
    create(options: ReplyRecord, page: AskingPage = {}) {
      // A COSE key: elliptic curve, ES256, P-256, then the two coordinates.
      const key = new Map<number, number | Uint8Array>([
        [1, 2],
        [3, -7],
        [-1, 1],
        [-2, new Uint8Array(Buffer.from(x, "base64url"))],
        [-3, new Uint8Array(Buffer.from(y, "base64url"))],
      ]);
      // The id's length takes two bytes, high one first, so the fixed 0 holds while the id stays
      // under 256 bytes. Before the key stand 37 + 16 + 2 + 16 = 71 bytes.
      const authData = Buffer.concat([
        authenticatorData(PRESENT_AND_VERIFIED | WITH_CREDENTIAL, 0),
        Buffer.alloc(16),
        Buffer.from([0, id.length]),
        id,
        isoCBOR.encode(key),
      ]);
      const attestation = new Map<string, string | Uint8Array | Map<string, string>>();
      attestation.set("fmt", "none").set("attStmt", new Map()).set("authData", new Uint8Array(authData));
      return {
        ...credential,
        response: {
          clientDataJSON: clientData("webauthn.create", options, page).toString("base64url"),
          attestationObject: Buffer.from(isoCBOR.encode(attestation)).toString("base64url"),
          transports: ["internal"],
        },
      };
    },
    /** Answers request options; `counter` tells how often the passkey was used. */
    get(options: ReplyRecord, { counter = 1, ...page }: AskingPage & { counter?: number } = {}) {
      // The signature covers these exact bytes, so the same two buffers are both signed and sent.
      const data = authenticatorData(PRESENT_AND_VERIFIED, counter);
      const client = clientData("webauthn.get", options, page);
      return {
        ...credential,
        response: {
          clientDataJSON: client.toString("base64url"),
          authenticatorData: data.toString("base64url"),
          signature: sign("sha256", Buffer.concat([data, sha256(client)]), privateKey).toString("base64url"),
          userHandle: null,
        },
      };
    },
  };
}
