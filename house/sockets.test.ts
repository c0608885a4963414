/*
 * Tries acceptSockets against a test House through a small route that counts bytes and notes who
 * said what. The route answers the opening frame with "ready", reports the length of binary frames
 * to the client and writes text frames and departures into heard. Both heard and the House are
 * made anew for each test, so nothing carries over.
 */
import websocket from "@fastify/websocket";
import Fastify, { type FastifyInstance } from "fastify";
import { afterEach, beforeEach, expect, test } from "vitest";
import { requireMember } from "./sessions";
import { acceptSockets } from "./sockets";
import { openTestHouse, type TestHouse } from "./testHouse";

let house: TestHouse;
let app: FastifyInstance;
/** What the House was told, by whom. */
let heard: string[];

beforeEach(async () => {
  house = await openTestHouse();
  heard = [];
  app = Fastify();
  app.register(websocket);
  // The route sits in a plugin of its own, which loads after the websocket plugin; that one has to
  // be in place before a route can ask for a websocket.
  app.register(async (api) => {
    acceptSockets(api, house.house, "/counting/:room", ({ request, opening, send }) => {
      const { member } = requireMember(house.house, request);
      send({ type: "ready", wish: opening.wish });
      return {
        text: ({ type }) => heard.push(`${member.name}: ${type}`),
        bytes: (bytes) => send({ type: "counted", bytes: bytes.length }),
        closed: () => heard.push(`${member.name} left`),
      };
    });
  });
  await app.ready();
});
afterEach(async () => {
  await app.close();
  await house.close();
});

async function connect(path = "/counting/one") {
  const frames: unknown[] = [];
  // Listening from onInit on means that a frame sent right after the opening isn't missed.
  const socket = await app.injectWS(
    path,
    {},
    { onInit: (opened) => opened.on("message", (data) => frames.push(JSON.parse(String(data)))) },
  );
  const closed = new Promise<string>((resolve) => socket.on("close", (code, reason) => resolve(`${code} ${reason}`)));
  return { socket, frames, closed, say: (frame: object) => socket.send(JSON.stringify(frame)) };
}

test("a member signs in with the first frame or the query, and the House knows who speaks", async () => {
  const token = await house.signIn("ZQ-LAYLA-FAMILY");
  const first = await connect();
  first.say({ type: "auth", token, wish: "quick" });
  first.socket.send(Buffer.alloc(1280));
  first.say({ type: "ping" });
  await expect
    .poll(() => first.frames)
    .toEqual([
      { type: "ready", wish: "quick" },
      { type: "counted", bytes: 1280 },
    ]);
  // Here the token comes in the query, so "hello" is merely the opening frame: it brings "ready"
  // but never reaches heard.
  const second = await connect(`/counting/two?t=${token}`);
  second.say({ type: "hello" });
  await expect.poll(() => second.frames).toHaveLength(1);
  second.socket.terminate();
  // The first socket stays open, so one departure is noted.
  await expect.poll(() => heard).toEqual(["Layla Haddad: ping", "Layla Haddad left"]);
});

test.each([
  ["no token", "", "4401 Your session has ended. Please sign in again."],
  ["terms to accept", "ZQ-MEI-MARINA", "4401 Please accept the platform terms first."],
])("a socket with %s is closed", async (_, code, reason) => {
  const { say, closed, frames } = await connect();
  // An empty code skips signing in and sends an empty token. In both cases requireMember throws
  // before "ready" is sent, hence no frames.
  say({ type: "auth", token: code && (await house.signIn(code)) });
  expect(await closed).toBe(reason);
  expect(frames).toEqual([]);
});

test("a session that ends takes its sockets along", async () => {
  const { say, closed } = await connect();
  say({ type: "auth", token: await house.signIn("ZQ-LAYLA-FAMILY") });
  await house.atDesk("/sessions/end-all", {});
  // The session is checked again at each text frame after the opening, so this ping is refused
  // before the listener hears it.
  say({ type: "ping" });
  expect(await closed).toMatch(/^4401/);
  expect(heard).not.toContain("Layla Haddad: ping");
});
