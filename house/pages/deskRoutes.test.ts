import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { asList } from "../../src/session/requests/replyFields";
import { openTestHouse, type TestHouse } from "../testHouse";

let house: TestHouse;
beforeEach(async () => {
  house = await openTestHouse();
});
afterEach(async () => {
  vi.useRealTimers();
  await house.close();
});

const order = async (path: string, body: object = {}) => (await house.atDesk(path, body)).status;

const page = async () => (await house.desk.inject("/")).body;

test("the page shows what strangers wrote as text, never as markup", async () => {
  const name = `<img src=x onerror="alert(1)"> & 'co'`;
  await house.post("/auth/register", { name, email: `"><script>@x.example`, nature: "fund", company_name: name });
  const token = new URL(house.latestMail(`"><script>@x.example`).link).searchParams.get("confirm_request");
  await house.post(`/auth/register/confirm/${token}`);
  const shown = await page();
  expect(shown).toContain("&lt;img src=x onerror=&quot;alert(1)&quot;&gt; &amp; &#39;co&#39;");
  expect(shown).not.toContain("<img");
  expect(shown).not.toContain('"><script>@');
});

test("only JSON changes anything, so no foreign page's form can", async () => {
  const token = await house.signIn("ZQ-LAYLA-FAMILY");
  for (const type of [
    "text/plain",
    "application/x-www-form-urlencoded",
    "multipart/form-data; boundary=x",
    undefined,
  ]) {
    const headers = type ? { "content-type": type } : {};
    const reply = await house.desk.inject({ method: "POST", url: "/sessions/end-all", headers, payload: type && "{}" });
    expect(reply.statusCode).toBe(415);
  }
  expect((await house.get("/auth/me", token)).status).toBe(200);
  expect(await order("/sessions/end-all")).toBe(200);
  expect((await house.get("/auth/me", token)).status).toBe(401);
});

test("no foreign page can frame the Desk's page and have it clicked", async () => {
  const { headers } = await house.desk.inject("/");
  expect(headers["content-security-policy"]).toBe("frame-ancestors 'none'");
});

test("the waiting request, the terms and the gate answer to the Desk", async () => {
  const { requests } = (await house.desk.inject("/requests")).json();
  expect(await order(`/requests/${requests[0].id}/approve`)).toBe(200);
  expect(await order(`/requests/${requests[0].id}/decline`)).toBe(409);
  expect(await order("/requests/none/approve")).toBe(404);
  const { mails } = (await house.desk.inject("/outbox?to=amara%40osei.example")).json();
  expect(mails[0].link).toContain("?reveal=");

  const token = await house.signIn("ZQ-LAYLA-FAMILY");
  await order("/terms/publish", { change: "Lifts are free." });
  expect((await house.get("/auth/sessions", token)).status).toBe(428);

  await order("/gate", { on: false });
  expect((await house.post("/auth/login", { code: "" })).body.gate).toBe("disabled");
  await order("/gate", { on: true });
  expect((await house.post("/auth/login", { code: "" })).status).toBe(401);
});

test("ordered refusals meet the next requests for their path alone", async () => {
  await order("/refuse-next", { path: "/api/auth/me", status: "503", detail: "Busy.", times: 2 });
  await order("/refuse-next", { path: "auth/recover", method: "post", status: 429 });
  expect((await house.get("/auth/members")).status).toBe(404);
  expect((await house.get("/auth/recover")).status).toBe(404);
  expect(await house.post("/auth/recover", { email: "a@b.example" })).toEqual({ status: 429, body: {} });
  for (const status of [503, 503, 401]) expect((await house.get("/auth/me")).status).toBe(status);

  expect(await order("/refuse-next", { path: "/", status: 500 })).toBe(400);
  expect(await order("/refuse-next", { path: "/auth/me", status: 200 })).toBe(400);
  await order("/refuse-next", { path: "/auth", status: 500, times: 9 });
  await order("/refuse-next/withdraw");
  expect((await house.get("/auth/me")).status).toBe(401);
});

test("a refusal can keep to its path and leave those below it alone", async () => {
  await order("/refuse-next", { path: "/auth", path_alone: true, status: 500 });
  expect((await house.get("/auth/me")).status).toBe(401);
  expect((await house.get("/auth")).status).toBe(500);
});

test("a request can be broken off without an answer, before or after the House has done it", async () => {
  const address = await house.app.listen({ port: 0, host: "127.0.0.1" });
  const token = await house.signIn("ZQ-LAYLA-FAMILY");
  const save = (name: string) =>
    fetch(`${address}/api/workspace/save`, {
      method: "POST",
      headers: { authorization: `Bearer ${token}`, "content-type": "application/json" },
      body: JSON.stringify({ name, format: "txt", content: "Words" }),
    });
  const filed = async (name: string) =>
    asList(
      (
        await house.app.inject({
          url: `/api/documents/search?q=${name}`,
          headers: { authorization: `Bearer ${token}` },
        })
      ).json(),
    ).length;
  await order("/refuse-next", { path: "/workspace/save", break_off: true });
  await order("/refuse-next", { path: "/workspace/save", break_off: true, after_work: true });
  await order("/refuse-next", { path: "/workspace/save", status: 503, detail: "Busy.", after_work: true });
  await expect(save("unheard")).rejects.toThrow();
  await expect(save("unanswered")).rejects.toThrow();
  const failed = await save("disowned");
  expect([failed.status, await failed.json()]).toEqual([503, { detail: "Busy." }]);
  expect([await filed("unheard"), await filed("unanswered"), await filed("disowned")]).toEqual([0, 1, 1]);
  expect((await save("answered")).status).toBe(200);
});

test("a delayed request is answered as usual once its time is over, and holds up no other", async () => {
  vi.useFakeTimers({ toFake: ["setTimeout"] });
  await order("/refuse-next", { path: "/auth/me", delay_ms: 20_000 });
  const answered: string[] = [];
  const ask = async (name: string) => answered.push(`${name} ${(await house.get("/auth/me")).status}`);
  const late = ask("late");
  await ask("next");
  vi.advanceTimersByTime(19_999);
  await ask("third");
  vi.advanceTimersByTime(1);
  await late;
  expect(answered).toEqual(["next 401", "third 401", "late 401"]);
});
