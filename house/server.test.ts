/*
 * Opens a whole House over a temporary folder of page files and checks over real HTTP how its
 * ports answer. The tests share that House and folder, and ask sends their requests to the port it
 * really listens on while the Host header names the usual one. The last test tries to open a
 * second House on the fixed ports and expects it to fail.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { createServer, type IncomingHttpHeaders, request } from "node:http";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { text } from "node:stream/consumers";
import { afterAll, beforeAll, expect, test } from "vitest";
import { builtPage } from "./pages/builtPage";
import { type OpenHouse, openHouse } from "./server";

const folder = mkdtempSync(join(tmpdir(), "house-pages-"));
/**
 * The handlers are built while the folder is still empty; beforeAll fills it before the House
 * opens, and all three serve the same files.
 */
const pages = { client: builtPage(folder), gate: builtPage(folder), desk: builtPage(folder) };
let house: OpenHouse;

beforeAll(async () => {
  for (const name of ["assets", "segmentation"]) mkdirSync(join(folder, name));
  writeFileSync(join(folder, "index.html"), "<title>The page</title>");
  writeFileSync(join(folder, "assets/part-1a2b.js"), "export {}");
  writeFileSync(join(folder, "segmentation/model.tflite"), "a model");
  // Free ports let these tests run beside a House that holds the usual ones.
  house = await openHouse({ dataFile: ":memory:", pages, onFreePorts: true });
});
afterAll(async () => {
  await house.close();
  rmSync(folder, { recursive: true });
});

interface Answer {
  status?: number;
  headers: IncomingHttpHeaders;
  text: string;
}

/** Sends a request as a browser that looks for the House at its usual address. */
const ask = (port: number, path: string, { method = "GET", body = "", ...headers }: Record<string, string> = {}) =>
  new Promise<Answer>((resolve, reject) => {
    // Only the connection uses the free port. A test's own host header is spread last below, so it
    // replaces the localhost one.
    const to = { host: "127.0.0.1", port: house.listensOn.get(port), path, method };
    request({ ...to, headers: { host: `localhost:${port}`, ...headers } }, async (reply) => {
      resolve({ status: reply.statusCode, headers: reply.headers, text: await text(reply) });
    })
      .on("upgrade", () => reject(new Error("It became a socket")))
      .on("error", reject)
      .end(body);
  });

// A path that names no file gets the page, but a missing asset is a bare 404, even without an
// extension. Of these files only the one in assets may be cached for a year. "/apiary" shows that
// "/api" counts only as a whole segment, and "/api/%E0%A4%A" is cut-off percent-encoding.
test.each([
  ["/", 200, "no-cache", /The page/],
  ["/some/path?x=1", 200, "no-cache", /The page/],
  ["/assets/part-1a2b.js", 200, "public, max-age=31536000, immutable", /export/],
  ["/assets/part-gone.js", 404, undefined, /^$/],
  ["/assets/part", 404, undefined, /^$/],
  ["/gone.png", 404, undefined, /^$/],
  ["/segmentation/model.tflite", 200, "no-cache", /a model/],
  ["/segmentation/gone.tflite", 404, undefined, /^$/],
  ["/api/auth/me", 401, undefined, /detail/],
  ["/api/nothing", 404, undefined, /detail/],
  ["/api/%E0%A4%A", 400, undefined, /detail/],
  ["/apiary", 200, "no-cache", /The page/],
])("the page's port answers %s with %i", async (path, status, caching, content) => {
  for (const port of [5190, 5195]) {
    const reply = await ask(port, path);
    expect([reply.status, reply.headers["cache-control"]]).toEqual([status, caching]);
    expect(reply.text).toMatch(content);
  }
});

test("a part that a new build took away is missing at once", async () => {
  // Written after the House opened, so the first answer shows that new parts are found without a
  // restart, and the second that a served part isn't remembered.
  writeFileSync(join(folder, "assets/part-old.js"), "export {}");
  expect((await ask(5190, "/assets/part-old.js")).status).toBe(200);
  rmSync(join(folder, "assets/part-old.js"));
  expect((await ask(5190, "/assets/part-old.js")).status).toBe(404);
});

test("an address in numbers leads to localhost, and another site's name leads nowhere", async () => {
  const inNumbers = await ask(5190, "/a?b=c", { host: "127.0.0.1:5190" });
  expect([inNumbers.status, inNumbers.headers.location]).toEqual([307, "http://localhost:5190/a?b=c"]);
  expect((await ask(5190, "/", { host: "elsewhere.example:5190" })).status).toBe(421);
});

test("sockets reach the House through both pages' ports", async () => {
  const socket = {
    Connection: "Upgrade",
    Upgrade: "websocket",
    "Sec-WebSocket-Key": "dGhlIHNhbXBsZSBub25jZQ==",
    "Sec-WebSocket-Version": "13",
  };
  for (const port of [5190, 5195]) {
    // A 404 shows that the House answered the upgrade request. This House was given no
    // pageSockets, so a path outside "/api" has no taker and its socket is destroyed, which the
    // client reports as a hang-up.
    expect((await ask(port, "/api/nothing", socket)).status).toBe(404);
    await expect(ask(port, "/elsewhere", socket)).rejects.toThrow("socket hang up");
  }
});

test("only the portals' own pages may call the House from another port", async () => {
  const allowed = async (origin: string) => {
    const preflight = { method: "OPTIONS", origin, "access-control-request-headers": "authorization" };
    return (await ask(5190, "/api/auth/me", preflight)).headers["access-control-allow-origin"];
  };
  expect(await allowed("http://localhost:5195")).toBe("http://localhost:5195");
  expect(await allowed("http://localhost:8080")).toBeUndefined();
  const playHouse = { method: "POST", origin: "http://localhost:8080", "content-type": "application/json", body: "{}" };
  // The Host header is the usual one, so welcome lets the request through and the 403 comes from
  // the Desk's own app.
  expect((await ask(5180, "/sessions/end-all", playHouse)).status).toBe(403);
});

test("a House whose port is taken says that another one may be running", async () => {
  // A House that runs beside the tests has it already.
  const taker = createServer().on("error", () => {});
  // Both outcomes resolve, since the port is in use whether taker got it or failed because another
  // process has it.
  await new Promise((resolve) => taker.on("error", resolve).listen(5191, "127.0.0.1", () => resolve(undefined)));
  // Without onFreePorts the House wants its fixed ports. The pattern leaves two digits open
  // because openHouse throws the first failure in the order of its sites, which may be another
  // port if a House is running.
  await expect(openHouse({ dataFile: ":memory:", pages })).rejects.toThrow(/^Port 51\d\d is taken\. The House may be/);
  taker.close();
});
