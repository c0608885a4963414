/*
 * Drives the invitation routes over HTTP against a fresh test house, as two signed-in clients and
 * as the desk. The first client starts with the seeded invitations and the second with none, which
 * is how the tests tell what is private to one seat. The helpers below send a client's token
 * along; `read` is no neutral look, since opening a sent invitation marks it viewed.
 */
import { afterEach, beforeEach, expect, test } from "vitest";
import { asList, asRecord, asText } from "../../src/session/requests/replyFields";
import { openTestHouse, type TestHouse } from "../testHouse";

let house: TestHouse;
let layla = "";
let daniel = "";
// A new house for every test, so an answer given in one can't settle an invitation that another
// needs.
beforeEach(async () => {
  house = await openTestHouse();
  [layla, daniel] = [await house.signIn("ZQ-LAYLA-FAMILY"), await house.signIn("ZQ-DANIEL-CREEK")];
});
afterEach(() => house.close());

/**
 * Gives the records on a 200 and the bare status code otherwise, so one assertion can compare a
 * list with a refusal.
 */
async function list(client: string, token: string) {
  const headers = { authorization: `Bearer ${token}` };
  const reply = await house.app.inject({ url: `/api/client/invitations/${client}`, headers });
  return reply.statusCode === 200 ? asList(reply.json()).map(asRecord) : reply.statusCode;
}
const respond = (id: string, body: object, token = layla) =>
  house.post(`/client/invitation/${id}/respond`, body, token);
const read = async (id: string) => (await house.get(`/client/invitation/${id}`, layla)).body;

test("what was released to one client nobody else reads, keeps or passes on", async () => {
  const own = await list("CL-1001", layla);
  const statuses = new Set(asList(own).map((invitation) => asRecord(invitation).status));
  // A set drops repeats: two of the nine seeded invitations are still sent, which leaves eight
  // statuses.
  expect(statuses.size).toBe(8);
  // An own but empty list is [], while another client's list is refused with 403.
  expect([await list("CL-1003", daniel), await list("CL-1001", daniel)]).toEqual([[], 403]);
  // Another seat's invitation answers 404, the same as one that doesn't exist.
  expect((await house.get("/client/invitation/INV-1009", daniel)).status).toBe(404);
  expect((await respond("INV-1009", { action: "passed" }, daniel)).status).toBe(404);

  // The dossier comes first in `media` and the pictures follow, so these two ids cover both kinds
  // of document.
  const [preview, picture] = asList((await read("INV-1009")).media).map(asText);
  for (const id of [preview, picture]) {
    expect((await house.get(`/documents/${id}/content`, layla)).status).toBe(200);
    expect((await house.get(`/documents/${id}/content`, daniel)).status).toBe(403);
    expect((await house.get(`/documents/${id}/download`, layla)).status).toBe(403);
    expect((await house.post(`/documents/${id}/share`, { to: [] }, layla)).status).toBe(403);
  }
  expect((await house.get("/client/zorv-listings/ZQ-2721", layla)).status).toBe(404);
});

test("an invitation is opened, asked about, answered, and leads into a room; once settled it takes no other answer", async () => {
  expect((await read("INV-1009")).status).toBe("viewed");
  // No action, interest without confirmation and a blank question are refused, and the history
  // below shows that none of them left an event.
  for (const refused of [{}, { action: "interested" }, { action: "information_requested", note: " " }]) {
    expect((await respond("INV-1009", refused)).status).toBe(422);
  }
  await respond("INV-1009", { action: "information_requested", note: "Is there a paddock?" });
  await house.atDesk("/private-invitations/INV-1009/answer", { reply: "Two, both fenced." });
  // The answer goes in front of the standing interest note, hence a pattern and not the whole
  // text.
  expect(await read("INV-1009")).toMatchObject({
    status: "viewed",
    interest_note: expect.stringMatching(/Two, both fenced/),
  });

  await respond("INV-1009", { action: "interested", confirm: true });
  const { status, room_id, events } = await read("INV-1009");
  // Neither the desk's answer nor the later readings add an event, since a reading is recorded
  // only while the status is sent.
  expect([status, asList(events).map((event) => asRecord(event).kind)]).toEqual([
    "interested",
    ["created", "sent", "viewed", "information_requested", "interested"],
  ]);
  const headers = { authorization: `Bearer ${layla}` };
  const rooms = (await house.app.inject({ url: "/api/client/rooms/CL-1001", headers })).json();
  expect(rooms).toContainEqual(expect.objectContaining({ id: room_id, project: "Saddle Row" }));
  const again = await respond("INV-1009", { action: "passed" });
  expect([again.status, again.body.detail]).toEqual([409, expect.stringContaining("your interest is on record")]);
});

test("the desk sends another, holds, reissues and withdraws it, and each time its client hears of it", async () => {
  const { id } = (await house.atDesk("/private-invitations", { client: "CL-1003" })).body;
  // Listing doesn't open an invitation, so it stays sent until the desk moves it.
  const standing = async () => asList(await list("CL-1003", daniel)).map((invitation) => asRecord(invitation).status);
  const heard = [await standing()];
  for (const move of ["hold", "reissue", "withdraw"]) {
    await house.atDesk(`/private-invitations/${id}/${move}`, {});
    heard.push(await standing());
  }
  expect(heard).toEqual([["sent"], ["stale"], ["sent"], ["revoked"]]);
  // No move starts from revoked, so holding it again is a conflict.
  expect((await house.atDesk(`/private-invitations/${id}/hold`, {})).status).toBe(409);
  const headers = { authorization: `Bearer ${daniel}` };
  const notices = (await house.app.inject({ url: "/api/client/notices/CL-1003", headers })).json();
  // One notice for the sending and one for each of the three moves; the refused hold adds none.
  expect(notices.filter(({ title }: { title: string }) => /invitation/.test(title))).toHaveLength(4);
});
