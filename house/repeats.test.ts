import { connect } from "node:net";
import { beforeAll, expect, test, vi } from "vitest";
import { asList } from "../src/session/requests/replyFields";
import { openTestHouse, type TestHouse } from "./testHouse";

let house: TestHouse;
let address: URL;
let layla = "";
beforeAll(async () => {
  house = await openTestHouse();
  address = new URL(await house.app.listen({ port: 0, host: "127.0.0.1" }));
  layla = await house.signIn("ZQ-LAYLA-FAMILY");
  return house.close;
});

const send = (path: string, key: string, body: BodyInit, token = layla) =>
  fetch(new URL(`/api${path}`, address), {
    method: "POST",
    headers: {
      authorization: `Bearer ${token}`,
      "idempotency-key": key,
      ...(typeof body === "string" && { "content-type": "application/json" }),
    },
    body,
  });
const countNotes = async (q: string) => {
  const headers = { authorization: `Bearer ${layla}` };
  return asList((await house.app.inject({ url: `/api/notes?q=${q}`, headers })).json()).length;
};
const plan = () => {
  const form = new FormData();
  form.append("file", new File(["The plan"], "plan.txt"));
  return form;
};
const note = (title: string) => JSON.stringify({ title, body: "" });

test("what comes again under its key is done once and answered as at first, also in a renewed session", async () => {
  const [first, second] = await Promise.all([send("/notes", "k1", note("Keys")), send("/notes", "k1", note("Keys"))]);
  const third = await send("/notes", "k1", note("Keys"), await house.signIn("ZQ-LAYLA-FAMILY"));
  const answers = await Promise.all([first, second, third].map((reply) => reply.json()));
  expect(answers[0].id).toBeTruthy();
  expect(answers).toEqual([answers[0], answers[0], answers[0]]);
  expect(third.headers.get("content-type")).toBe(first.headers.get("content-type"));
  expect(await countNotes("Keys")).toBe(1);
});

test("another member's key is another one, and what was refused may be tried again", async () => {
  const own = await (await send("/notes", "k2", note("Mine"))).json();
  const other = await (await send("/notes", "k2", note("Mine"), await house.signIn("ZQ-DANIEL-CREEK"))).json();
  expect(other.id).not.toBe(own.id);

  expect((await send("/vault/upload", "k3", new FormData())).status).toBe(400);
  expect((await send("/vault/upload", "k3", plan())).status).toBe(200);
});

/** Sends a request, or its beginning, on a line that the test can break. */
async function sendOnLine(path: string, key: string, type: string, length: number, body: string) {
  const head = [
    `POST /api${path} HTTP/1.1`,
    "Host: house",
    `Authorization: Bearer ${layla}`,
    `Idempotency-Key: ${key}`,
    `Content-Type: ${type}`,
    `Content-Length: ${length}`,
  ];
  const line = connect(Number(address.port), address.hostname);
  await new Promise((sent) => line.write([...head, "", body].join("\r\n"), sent));
  return line;
}

test("a password is changed once, though the line breaks while the House is at it", async () => {
  const [current_password, new_password] = ["a quiet house by the sea", "a loud house by the sea"];
  const body = JSON.stringify({ current_password, new_password });
  const line = await sendOnLine("/auth/password/set", "k5", "application/json", body.length, body);
  await new Promise((resolve) => setTimeout(resolve, 10));
  line.resetAndDestroy();
  expect((await send("/auth/password/set", "k5", body)).status).toBe(200);
});

test("an answer with a secret is kept only while its page waits for it", async () => {
  vi.useFakeTimers({ toFake: ["setTimeout"] });
  const headers = { authorization: `Bearer ${layla}`, "idempotency-key": "k6" };
  const enrol = async () =>
    (await house.app.inject({ method: "POST", url: "/api/auth/mfa/totp/enroll", headers })).json().secret;
  const secret = await enrol();
  vi.advanceTimersByTime(14_000);
  expect(await enrol()).toBe(secret);
  vi.advanceTimersByTime(2000);
  expect(await enrol()).not.toBe(secret);
  vi.useRealTimers();
});

test("a form that broke off within its file isn't waited for", async () => {
  const begun = '--x\r\nContent-Disposition: form-data; name="file"; filename="plan.txt"\r\n\r\nThe pl';
  const line = await sendOnLine("/vault/upload", "k4", "multipart/form-data; boundary=x", 9999, begun);
  await new Promise((resolve) => setTimeout(resolve, 200));
  expect((await send("/vault/upload", "k4", plan())).status).toBe(200);
  line.destroy();
});
