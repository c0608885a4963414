import { afterEach, expect, test, vi } from "vitest";
import { authFailureText, authRequest } from "./authRequest";
import { loginWithPassword, verifyEmailAuth } from "./signInCalls";

const house = "https://house.example/api/";

function answer(status: number, body: string | null) {
  const send = vi.fn(async (_address: string, _request: RequestInit) => new Response(body, { status }));
  vi.stubGlobal("fetch", send);
  return send;
}

afterEach(() => {
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

test.each([
  [400, { detail: "That code has expired." }, "That code has expired."],
  [400, { detail: [{ msg: "too short" }], message: "Check the code." }, "Check the code."],
  [400, { detail: [{ msg: "too short" }] }, "Authentication failed (400)"],
  [500, undefined, "Authentication failed (500)"],
])("a refusal with status %i and %j reads as a sentence", async (status, payload, message) => {
  answer(status, payload ? JSON.stringify(payload) : "<h1>Bad gateway</h1>");
  await expect(authRequest(house, "/auth/seats")).rejects.toMatchObject({ message, status, payload });
});

test("somebody else's page isn't the House's success", async () => {
  answer(200, "<h1>Sign in to this network</h1>");
  const failure = await authRequest(house, "/auth/password/set", { method: "POST" }).catch((thrown: unknown) => thrown);
  expect(authFailureText(failure, "")).toBe("Unable to connect to authentication service.");
});

test("a success without a body is an empty reply", async () => {
  answer(204, null);
  expect(await authRequest(house, "/auth/logout", { method: "POST" })).toEqual({});
});

test("a reply that stalls after its first bytes ends as a time-out", async () => {
  vi.useFakeTimers();
  vi.stubGlobal("fetch", async (_address: string, { signal }: RequestInit) => {
    const start = (body: ReadableStreamDefaultController) => {
      body.enqueue(new TextEncoder().encode('{"token":'));
      signal?.addEventListener("abort", () => body.error(signal.reason));
    };
    return new Response(new ReadableStream({ start }));
  });
  const failed = expect(authRequest(house, "/auth/seats")).rejects.toMatchObject({ code: "AUTH_TIMEOUT" });
  await vi.advanceTimersByTimeAsync(15_000);
  await failed;
});

test("only what the member gave is sent, and without a place to keep a device id none", async () => {
  const send = answer(200, '{"token":"a.b.c","role":7,"requires_mfa":"no"}');
  const result = await loginWithPassword(house, { email: "a@house.example", password: " secret ", accountId: "" });
  expect(result).toMatchObject({ token: "a.b.c", role: undefined, requires_mfa: false });

  const [address, request] = send.mock.calls[0] ?? [];
  expect(address).toBe("https://house.example/api/auth/password/login");
  expect(request?.credentials).toBe("include");
  expect(request?.headers).toEqual({
    Accept: "application/json",
    "Content-Type": "application/json",
    "X-Zorv-Cookie-Session": "1",
  });
  expect(JSON.parse(String(request?.body))).toEqual({
    email: "a@house.example",
    password: " secret ",
    trust_device: false,
  });
});

test.each([
  ["what a signed-in member changes", { method: "POST", token: "a.b.c" }, true],
  ["what they only read", { token: "a.b.c" }, false],
  ["a sign-in", { method: "POST", body: {} }, false],
])("the House does once what comes again, by its key: %s, %j", async (_what, request, hasKey) => {
  vi.stubGlobal("location", new URL("https://house.example/"));
  const send = answer(200, "{}");
  await authRequest(house, "/auth/password/set", request);
  expect(new Headers(send.mock.lastCall?.[1].headers).has("Idempotency-Key")).toBe(hasKey);
});

test("a locked seat reads like wrong credentials after a password, and not after a mailed code", async () => {
  answer(423, '{"detail":"This seat is locked."}');
  await expect(loginWithPassword(house, { email: "a@house.example", password: "x" })).rejects.toMatchObject({
    message: "Those credentials could not be verified.",
    status: 401,
    payload: undefined,
  });
  await expect(verifyEmailAuth(house, { otp: "123456" })).rejects.toMatchObject({
    message: "This seat is locked.",
    status: 423,
  });
});
