import { afterEach, expect, test, vi } from "vitest";
import { base64UrlToUint8Array, uint8ArrayToBase64Url } from "../base64Url";
import { asRecord } from "../requests/replyFields";
import { enrollPasskey, passkeyEnrollmentError } from "./passkeyEnrolment";
import { authenticateWithPasskey, detectPlatformAuthenticatorLabel } from "./passkeys";
import { withAuthenticator } from "./virtualAuthenticator";

const encode = (text: string) => uint8ArrayToBase64Url(new TextEncoder().encode(text));
const sent: Record<string, Record<string, unknown>> = {};

/** An identity service that keeps what it is sent and answers with these options. */
function houseWith(options: Record<string, Record<string, unknown>>, verifyStatus = 200) {
  vi.stubGlobal("fetch", async (address: string, request: RequestInit) => {
    const route = address.replace("https://house.example/auth/passkeys/", "");
    sent[route] = JSON.parse(String(request.body));
    return Response.json(options[route] ?? { token: "a.b.c" }, { status: options[route] ? 200 : verifyStatus });
  });
}

const credentialOf = (route: string) => {
  const credential = asRecord(sent[route]?.credential);
  const response = asRecord(credential.response);
  const clientData = new TextDecoder().decode(base64UrlToUint8Array(String(response.clientDataJSON)));
  return { id: credential.id, response, challenge: JSON.parse(clientData).challenge };
};

afterEach(() => vi.unstubAllGlobals());

test("a passkey enrolled on this device signs its member in", () =>
  withAuthenticator(async () => {
    houseWith({
      "register/options": {
        challenge_id: "c1",
        publicKey: {
          challenge: encode("first"),
          rp: { name: "Zorv Qent" },
          user: { id: encode("member-1"), name: "a@house.example", displayName: "A" },
          pubKeyCredParams: [{ type: "public-key", alg: -7 }],
          authenticatorSelection: { residentKey: "required" },
        },
      },
      // Options may also come as the reply itself.
      "login/options": { challenge_id: "c2", challenge: encode("second"), allowCredentials: null },
    });

    await enrollPasskey("https://house.example", "a.b.c", { label: " Office " });
    expect(sent["register/verify"]).toMatchObject({ challenge_id: "c1", label: "Office" });
    const created = credentialOf("register/verify");
    expect(created).toMatchObject({ challenge: encode("first"), response: { transports: ["internal"] } });

    const result = await authenticateWithPasskey("https://house.example", { trustDevice: true });
    expect(result.token).toBe("a.b.c");
    expect(sent["login/verify"]).toMatchObject({ challenge_id: "c2", trust_device: true });
    expect(credentialOf("login/verify")).toMatchObject({
      id: created.id,
      challenge: encode("second"),
      response: { userHandle: encode("member-1") },
    });

    houseWith({ "login/options": { challenge: encode("third") } }, 423);
    await expect(authenticateWithPasskey("https://house.example")).rejects.toMatchObject({
      message: "Those credentials could not be verified.",
      status: 401,
    });
  }));

test("a reply without options asks no authenticator", async () => {
  houseWith({ "login/options": { challenge_id: "c1" }, "register/options": { publicKey: [] } });
  await expect(authenticateWithPasskey("https://house.example")).rejects.toThrow("Missing WebAuthn request options");
  await expect(enrollPasskey("https://house.example", "t")).rejects.toThrow("Missing WebAuthn creation options");
});

test("only an authenticator that can't keep a passkey is explained in the House's words", () => {
  const cancelled = new DOMException("The operation was not allowed.", "NotAllowedError");
  expect(passkeyEnrollmentError(cancelled)).toBe(cancelled);
  for (const failure of [new DOMException("", "NotSupportedError"), new Error("No ResidentKey support")]) {
    expect(passkeyEnrollmentError(failure)).toMatchObject({
      name: "NotSupportedError",
      message: expect.stringContaining("cannot store a passkey"),
      cause: failure,
    });
  }
});

test.each([
  ["Mozilla/5.0 (iPhone; CPU iPhone OS 18_0 like Mac OS X)", "Face ID / Touch ID"],
  [{ userAgent: "Mozilla/5.0 (Windows NT 10.0; Win64; x64)", platform: "Win32" }, "Windows Hello"],
  ["Mozilla/5.0 (Linux; Android 16; Pixel 10)", "Biometric Passkey"],
  ["Mozilla/5.0 (X11; Linux x86_64)", "Passkey / Security Key"],
])("%o unlocks with %s", (platform, label) => {
  expect(detectPlatformAuthenticatorLabel(platform)).toBe(label);
});
