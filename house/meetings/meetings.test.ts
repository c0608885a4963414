/*
 * Runs meetings through the test house's HTTP routes and signalling sockets. come brings a device
 * to a room's door and collects the frames that it is told, and the tests wait on those frames
 * rather than for a fixed time. Rooms from /meetings/room keep guests waiting at the door, while
 * those from /meetings/call let them straight in, so each test picks the kind that it needs. A
 * fresh house and fresh sessions before each test keep rooms and rings from carrying over.
 */
import type { WebSocket } from "@fastify/websocket";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { asText, parsedRecord, type ReplyRecord } from "../../src/session/requests/replyFields";
import { notifications } from "../notifications/notifications";
import { openTestHouse, type TestHouse } from "../testHouse";

/**
 * The three strings are session tokens: Layla hosts, Daniel is a member without a part in her
 * rooms, and Nadia belongs to the House.
 */
let house: TestHouse;
let layla: string;
let daniel: string;
let nadia: string;
beforeEach(async () => {
  house = await openTestHouse();
  layla = await house.signIn("ZQ-LAYLA-FAMILY");
  daniel = await house.signIn("ZQ-DANIEL-CREEK");
  nadia = await house.signIn("ZQ-NADIA-DESK");
});
afterEach(() => house.close());

/** A device at a room's door, with all that it was told. */
async function come(room: ReplyRecord, user_name: string, token = "", key = `key-of-${user_name}`) {
  // The key is made from the name unless one is given, so the same name coming back counts as the
  // same device.
  const path = `/api/meetings/signal/${room.room_id}?t=${room.join_token}&ck=${key}`;
  const socket: WebSocket = await house.app.injectWS(path);
  const told: ReplyRecord[] = [];
  // Listens before join is sent, so that no reply to it is missed.
  socket.on("message", (data: Buffer) => told.push(parsedRecord(String(data))));
  socket.send(JSON.stringify({ type: "join", user_name, client_key: key, auth_token: token }));
  const hears = (type: string) =>
    vi.waitFor(() => {
      // Takes the latest frame of that type, so a wait for one that has already come returns at
      // once.
      const frame = told.findLast((each) => each.type === type);
      if (!frame) throw new Error(`${user_name} has not heard ${type}, only ${told.map((each) => each.type)}`);
      return frame;
    });
  return { socket, told, hears, say: (frame: object) => socket.send(JSON.stringify(frame)) };
}

const open = async () => (await house.post("/meetings/room", { title: "Two villas" }, layla)).body;
/**
 * Acts as the host unless another session is given.
 */
const moderate = (room: ReplyRecord, body: object, token = layla) =>
  house.post(`/meetings/room/${room.room_id}/moderate`, body, token);

test("a guest waits at the door, is admitted, and comes back without waiting until the host removes them", async () => {
  const room = await open();
  const host = await come(room, "Layla", layla);
  await host.hears("room_info");
  const guest = await come(room, "Omar");
  const { peer_id } = await guest.hears("waiting_room");
  // Sent while Omar still waits; further down it is checked that it never reached him.
  host.say({ type: "transcript", kind: "chat", text: "Only for those inside" });
  const { waiting } = (await house.get(`/meetings/room/${room.room_id}/waiting`, layla)).body;
  expect(waiting).toEqual([{ user_name: "Omar", client_key: "key-of-Omar", peer_id }]);

  // The admission outlasts this socket: Omar later comes back under the same key and goes straight
  // in.
  await moderate(room, { action: "admit_peer", client_key: "key-of-Omar", target_peer: peer_id });
  expect(await guest.hears("room_info")).toMatchObject({ peers: [{ user_name: "Layla" }] });
  expect(guest.told.some(({ type }) => type === "transcript")).toBe(false);
  await host.hears("peer_joined");

  // Drops the line without a closing handshake, as a lost connection does. Waiting for peer_left
  // makes sure that the House has noticed before he returns.
  guest.socket.terminate();
  await host.hears("peer_left");
  // The lock turns away Sara, who was never admitted, but not Omar, who was.
  await moderate(room, { action: "set_lock", locked: true });
  const again = await come(room, "Omar");
  const inside = await again.hears("room_info");
  expect(await (await come(room, "Sara")).hears("error")).toMatchObject({ message: "This meeting is locked." });

  await moderate(room, { action: "remove_peer", target_peer: inside.peer_id });
  expect(await again.hears("host_moderation")).toMatchObject({ by: "Layla", target_peer: inside.peer_id });
  await moderate(room, { action: "set_lock", locked: false });
  // With the lock and the waiting room both off, the removal alone can be why Omar has to wait
  // again.
  await moderate(room, { action: "set_waiting_room", enabled: false });
  await (await come(room, "Omar")).hears("waiting_room");
});

test("whoever waits at the door learns that the meeting has ended", async () => {
  const room = await open();
  const guest = await come(room, "Omar");
  // Makes sure that the end of the meeting finds him at the door.
  await guest.hears("waiting_room");
  await house.post(`/meetings/room/${room.room_id}/end`, {}, layla);
  await guest.hears("room_ended");
});

test("nobody but the host and the House moderates, ends or reads a room, and only its link leads there", async () => {
  const room = await open();
  const path = `/meetings/room/${room.room_id}`;
  // Four tries by a member on somebody else's room, then two with a guessed join token.
  for (const reply of [
    await moderate(room, { action: "mute_all" }, daniel),
    await house.get(`${path}/waiting`, daniel),
    await house.get(path, daniel),
    await house.post(`${path}/end`, {}, daniel),
    await house.get(`/meetings/join/${room.room_id}?t=guess`),
    await house.get(`/meetings/${room.room_id}/me?t=guess`, daniel),
  ]) {
    expect(reply.status).toBe(403);
  }
  // All three ask with the right join token, so the answers differ by person alone.
  const rights = async (token: string) =>
    (await house.get(`/meetings/${room.room_id}/me?t=${room.join_token}`, token)).body;
  expect(await rights(daniel)).toMatchObject({ can_moderate: false, can_record: false, host: false, house: false });
  expect(await rights(nadia)).toMatchObject({ can_moderate: true, house: true });
  expect(await rights(layla)).toMatchObject({ can_save: true, host: true, house: false });
  // From here on even the right join token yields nothing but the message that the meeting has
  // ended.
  await house.post(`${path}/end`, {}, layla);
  expect((await house.get(`/meetings/join/${room.room_id}?t=${room.join_token}`)).body.detail).toBe(
    "This meeting has ended.",
  );
});

test("what devices send goes to whom it is meant for, signed by the House; the host who mutes all still speaks", async () => {
  const room = (await house.post("/meetings/call", { title: "Call" }, layla)).body;
  const host = await come(room, "Layla", layla);
  const { peer_id } = await host.hears("room_info");
  const omar = await come(room, "Omar");
  const sara = await come(room, "Sara");
  await sara.hears("room_info");
  // Omar claims another id and Layla's name. The House passes the offer on under his own name and
  // with an id that begins with "peer-", whatever the frame says.
  omar.say({ type: "offer", target: peer_id, from: "host-x", user_name: "Layla", sdp: { type: "offer" } });
  expect(await host.hears("offer")).toMatchObject({ user_name: "Omar", from: expect.stringMatching(/^peer-/) });
  await moderate(room, { action: "mute_all" });
  await omar.hears("host_moderation");
  await sara.hears("host_moderation");
  // Sara has heard of the mute, which went out after the offer, so an offer sent to her would be
  // in her list by now. One in both lists together means that it reached its target alone.
  expect([...host.told, ...sara.told].filter(({ type }) => type === "offer")).toHaveLength(1);
  // The host's own device isn't told, or it would fall silent with the others.
  expect(host.told.some(({ type }) => type === "host_moderation")).toBe(false);
});

test("a room counts as recorded until the last who records it has stopped or left", async () => {
  const room = (await house.post("/meetings/call", { title: "Call" }, layla)).body;
  await (await come(room, "Layla", layla)).hears("room_info");
  const desk = await come(room, "Nadia", nadia);
  await desk.hears("room_info");
  const omar = await come(room, "Omar");
  await omar.hears("room_info");
  const record = (active: boolean, token: string) =>
    house.post(`/meetings/${room.room_id}/recording/state`, { active }, token);
  const hears = (active: boolean, by: string) =>
    vi.waitFor(() =>
      expect(omar.told.findLast(({ type }) => type === "recording_state")).toMatchObject({ active, by }),
    );
  await record(true, layla);
  await hears(true, "Layla");
  await record(true, nadia);
  // Two were recording, so one is left: the state stays active and now names Nadia.
  await record(false, layla);
  await hears(true, "Nadia");
  // Whoever comes later learns from room_info who is recording.
  expect(await (await come(room, "Sara")).hears("room_info")).toMatchObject({ recording_started_by: "Nadia" });
  // Nadia never says that she has stopped; losing her line has to count as that.
  desk.socket.terminate();
  await hears(false, "Nadia");
});

// Both cases share the recorder's display name, and the second shares the session too. Neither
// departure may end a recording whose own device is still in the room.
test.each([
  ["somebody of the recorder's name", () => ""],
  ["the recorder's other device", () => layla],
])("a room still counts as recorded when %s leaves", async (_who, session) => {
  const room = (await house.post("/meetings/call", { title: "Call" }, layla)).body;
  const host = await come(room, "PRIVATE CLIENT", layla);
  await host.hears("room_info");
  await house.post(`/meetings/${room.room_id}/recording/state`, { active: true }, layla);
  // Needs a key of its own, because the default is made from the name and would equal the host's.
  const other = await come(room, "PRIVATE CLIENT", session(), "another-device");
  await other.hears("room_info");
  other.socket.terminate();
  // Without this wait the check could run before the House has dealt with the departure.
  await host.hears("peer_left");
  expect(await (await come(room, "Omar")).hears("room_info")).toMatchObject({ recording_active: true });
});

test("parts of a recording come in their order, and what comes twice counts once", async () => {
  const room = await open();
  const path = `/meetings/${room.room_id}/recording`;
  const upload_id = "rec-0123";
  const part = (index: number, token = layla) => {
    const form = new FormData();
    form.append("file", new Blob([`part ${index}`]), "part.webm");
    form.append("upload_id", upload_id);
    form.append("index", String(index));
    return house.post(`${path}/parts`, form, token);
  };
  // Part 1 may come twice. Part 3 would leave a gap and gets 409, and part 2 is refused to Daniel
  // and to Nadia alike, as the upload is Layla's.
  const sent = [
    await part(0),
    await part(1),
    await part(1),
    await part(3),
    await part(2, daniel),
    await part(2, nadia),
  ];
  expect(sent.map(({ status }) => status)).toEqual([200, 200, 200, 409, 403, 403]);
  const complete = (parts: number) => house.post(`${path}/complete`, { upload_id, parts, title: "Terrace" }, layla);
  // Parts 0 and 1 have arrived, so a claim of three is refused; the upload stays open and can
  // still be completed with two.
  expect((await complete(3)).status).toBe(409);
  // Completing twice gives the same answer, as a device needs whose first reply got lost.
  for (const { body } of [await complete(2), await complete(2)]) expect(body).toEqual({ scope: "own" });
  const { items } = (await house.get("/workspace/context-search?kinds=vault&limit=16&q=Terrace", layla)).body;
  // "part 0" and "part 1" have six bytes each, which makes 12: the repeated part was not added.
  // The single item shows that completing twice filed one recording.
  expect(items).toMatchObject([{ title: expect.stringMatching(/^Terrace, recorded/), size: 12 }]);
});

test("a meeting's record takes the place of an earlier one, unless words would go with that", async () => {
  const room = await open();
  // Answers whether an earlier record was replaced (true) or a new one begun (false).
  const save = async (...words: string[]) => {
    const transcript = words.map((text) => ({ speaker: "Layla", text }));
    return (await house.post(`/meetings/${room.room_id}/save-record`, { transcript }, layla)).body.updated;
  };
  expect(await save("The terrace stays.")).toBe(false);
  // Contains the line saved before, so nothing is lost by replacing it.
  expect(await save("Good morning.", "The terrace stays.", "So does the pool.")).toBe(true);
  // She has come back.
  expect(await save("One more thing.")).toBe(false);
  // Extends the second record. That one was begun because its words lacked those of the first,
  // which replacing would have lost.
  expect(await save("One more thing.", "The keys.")).toBe(true);
  const { items } = (await house.get("/workspace/context-search?kinds=vault&limit=16&q=Two+villas", layla)).body;
  // Four saves leave two records, as the second and the fourth each took an earlier one's place.
  expect(items).toHaveLength(2);
});

/**
 * The rings that wait for an answer from whoever holds this session.
 */
const incoming = async (token: string) => (await house.get("/meetings/incoming", token)).body.incoming;

test("a member's call rings the House under their name, and its first answer counts", async () => {
  const call = (await house.post("/meetings/call", { title: "A question", target_role: "desk" }, layla)).body;
  // The pattern is built from a string, hence the doubled backslash before the question mark.
  expect(call).toMatchObject({ call_status: "ringing", join_path: expect.stringMatching(`^/meet/${call.room_id}\\?`) });
  expect(await incoming(nadia)).toMatchObject([{ room_id: call.room_id, caller_name: "Layla Haddad" }]);
  expect(notifications.all(house.house.store).at(-1)).toMatchObject({ title: "Layla Haddad calls" });
  expect(await incoming(daniel)).toEqual([]);
  const answer = (decision: string, token: string) =>
    house.post(`/meetings/room/${call.room_id}/respond`, { decision }, token);
  // Daniel isn't rung, so for him there is no such call: 404 and not 403.
  expect((await answer("accept", daniel)).status).toBe(404);
  expect((await answer("accept", nadia)).body).toMatchObject({ join_token: call.join_token });
  // The first answer has settled the ring, so a later one gets 409 and the status stays accepted.
  expect((await answer("decline", nadia)).status).toBe(409);
  const { body } = await house.get(`/meetings/room/${call.room_id}/status`, layla);
  // The caller sees the Desk's name, not that of the person who answered.
  expect(body).toEqual({ call_status: "accepted", responder_name: "Zorv Qent Desk" });
  expect(await incoming(nadia)).toEqual([]);
});

test.each([
  ["another member, whom they share nothing with", { target_ref: "CL-1002" }],
  ["a broker that they don't have", { target_role: "broker" }],
  ["a role that nobody has", { target_role: "captain" }],
])("nobody is rung for %s", async (_whom, target) => {
  // The target is spread into an otherwise valid call, so it alone can be why the call is refused.
  expect((await house.post("/meetings/call", { title: "Call", ...target }, daniel)).status).toBe(404);
});

test("a ring outlasts a short break in its caller's line, but not their window, and ends by itself after a minute", async () => {
  // Only setTimeout is faked, so sockets go on in real time while the ring's long waits are run
  // through by hand.
  vi.useFakeTimers({ toFake: ["setTimeout"] });
  try {
    const call = (await house.post("/meetings/call", { title: "Call" }, layla)).body;
    // Comes under the same name each time, hence with the same key: to the House it is the same
    // device.
    const arrive = async () => {
      const caller = await come(call, "PRIVATE CLIENT", layla);
      await caller.hears("room_info");
      return caller;
    };
    const guest = await come(call, "Omar");
    await guest.hears("room_info");
    const breakOff = async ({ socket }: Awaited<ReturnType<typeof arrive>>) => {
      // Looks only at frames that came after this break, so that an earlier peer_left can't pass
      // for the new one.
      const heard = guest.told.length;
      socket.terminate();
      await vi.waitFor(() => expect(guest.told.slice(heard)).toMatchObject([{ type: "peer_left" }]));
    };
    await breakOff(await arrive());
    vi.advanceTimersByTime(3000);
    const back = await arrive();
    // Three seconds away and six more make nine. Further down, eight are enough to end the ring of
    // a caller who stays away, so a ring that is still there shows that coming back called off the
    // wait.
    vi.advanceTimersByTime(6000);
    expect(await incoming(nadia)).toHaveLength(1);
    await breakOff(back);
    vi.advanceTimersByTime(8000);
    expect(await incoming(nadia)).toEqual([]);
    const { body } = await house.get(`/meetings/room/${call.room_id}/status`, layla);
    // A caller who stays away leaves the ring declined, though nobody answered it.
    expect(body.call_status).toBe("declined");

    const ring = await house.atDesk("/meetings/ring", { client: "CL-1001", title: "Your villa" });
    expect(asText(ring.body.link)).toContain("/meet/");
    expect(await incoming(layla)).toMatchObject([{ caller_name: "Zorv Qent Desk", title: "Your villa" }]);
    // The newest first, as the stream shows it: a prompt doesn't turn into another under the member's finger.
    await house.atDesk("/meetings/ring", { client: "CL-1001", title: "The terms" });
    expect(await incoming(layla)).toMatchObject([{ title: "The terms" }, { title: "Your villa" }]);
    // Nobody answers and no caller's line breaks here, so time alone ends both rings.
    vi.advanceTimersByTime(60_000);
    expect(await incoming(layla)).toEqual([]);
  } finally {
    // Runs after a failed expectation too, or later tests would be left with the faked setTimeout.
    vi.useRealTimers();
  }
});
