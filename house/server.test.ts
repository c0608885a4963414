import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { request } from "node:http";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, beforeAll, expect, test } from "vitest";
import type { HouseApi } from "./api";
import { builtPage } from "./pages/builtPage";
import { openHouse } from "./server";

const folder = mkdtempSync(join(tmpdir(), "house-pages-"));
const pages = { client: builtPage(folder), gate: builtPage(folder), desk: builtPage(folder) };
let house: HouseApi;

beforeAll(async () => {
  mkdirSync(join(folder, "assets"));
  writeFileSync(join(folder, "index.html"), "<title>The page</title>");
  writeFileSync(join(folder, "assets/part-1a2b.js"), "export {}");
  house = await openHouse({ dataFile: ":memory:", pages });
});
afterAll(async () => {
  await house.close();
  rmSync(folder, { recursive: true });
});

test.each([
  ["/", 200, "no-cache", /The page/],
  ["/some/path?x=1", 200, "no-cache", /The page/],
  ["/assets/part-1a2b.js", 200, "public, max-age=31536000, immutable", /export/],
  ["/assets/part-gone.js", 404, null, /^$/],
  ["/assets/part", 404, null, /^$/],
  ["/gone.png", 404, null, /^$/],
  ["/api/auth/me", 401, null, /detail/],
  ["/api/nothing", 404, null, /detail/],
  ["/api/%E0%A4%A", 400, null, /detail/],
  ["/apiary", 200, "no-cache", /The page/],
])("the page's port answers %s with %i", async (path, status, caching, text) => {
  for (const port of [5190, 5195]) {
    const reply = await fetch(`http://localhost:${port}${path}`);
    expect([reply.status, reply.headers.get("cache-control")]).toEqual([status, caching]);
    expect(await reply.text()).toMatch(text);
  }
});

test("a part that a new build took away is missing at once", async () => {
  writeFileSync(join(folder, "assets/part-old.js"), "export {}");
  expect((await fetch("http://localhost:5190/assets/part-old.js")).status).toBe(200);
  rmSync(join(folder, "assets/part-old.js"));
  expect((await fetch("http://localhost:5190/assets/part-old.js")).status).toBe(404);
});

/** `fetch` names its own host. */
const askAs = (host: string) =>
  new Promise<[status?: number, location?: string]>((resolve, reject) => {
    request({ host: "127.0.0.1", port: 5190, path: "/a?b=c", headers: { host } }, (reply) => {
      reply.resume();
      resolve([reply.statusCode, reply.headers.location]);
    })
      .on("error", reject)
      .end();
  });

test("an address in numbers leads to localhost, and another site's name leads nowhere", async () => {
  expect(await askAs("127.0.0.1:5190")).toEqual([307, "http://localhost:5190/a?b=c"]);
  expect(await askAs("elsewhere.example:5190")).toEqual([421, undefined]);
});

test("sockets reach the House through both pages' ports", async () => {
  const headers = {
    Connection: "Upgrade",
    Upgrade: "websocket",
    "Sec-WebSocket-Key": "dGhlIHNhbXBsZSBub25jZQ==",
    "Sec-WebSocket-Version": "13",
  };
  const statusAt = (port: number, path: string) =>
    new Promise((resolve, reject) => {
      const asked = request({ host: "127.0.0.1", port, path, headers: { ...headers, Host: `localhost:${port}` } });
      asked.on("response", ({ statusCode }) => resolve(statusCode)).on("error", () => resolve("closed"));
      asked.on("upgrade", reject).end();
    });
  for (const port of [5190, 5195]) {
    expect(await statusAt(port, "/api/nothing")).toBe(404);
    expect(await statusAt(port, "/elsewhere")).toBe("closed");
  }
});

test("only the portals' own pages may call the House from another port", async () => {
  const allowed = async (origin: string) => {
    const preflight = { method: "OPTIONS", headers: { origin, "access-control-request-headers": "authorization" } };
    const reply = await fetch("http://localhost:5190/api/auth/me", preflight);
    return reply.headers.get("access-control-allow-origin");
  };
  expect(await allowed("http://localhost:5195")).toBe("http://localhost:5195");
  expect(await allowed("http://localhost:8080")).toBeNull();
  const playHouse = {
    method: "POST",
    headers: { origin: "http://localhost:8080", "content-type": "application/json" },
  };
  expect((await fetch("http://localhost:5180/sessions/end-all", { ...playHouse, body: "{}" })).status).toBe(403);
});

test("a second House says which port is taken and leaves the first alone", async () => {
  await expect(openHouse({ dataFile: ":memory:", pages })).rejects.toThrow(/^Port 51\d\d is taken/);
  expect((await fetch("http://localhost:5190/")).status).toBe(200);
});
