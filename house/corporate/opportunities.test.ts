/*
 * Takes one member through her opportunities: asking for access, reading the papers once the desk
 * has opened the room, and indicating amounts. It is a single test because each step rests on the
 * state that the last one left. A second member, who has been shown nothing, is there to be
 * refused.
 */
import { expect, test } from "vitest";
import { asList, asRecord, asText } from "../../src/session/requests/replyFields";
import { openTestHouse } from "../testHouse";

test("a data room is read by whoever the House has opened it to, and an interest counts once", async () => {
  const house = await openTestHouse();
  const layla = await house.signIn("ZQ-LAYLA-FAMILY");
  const daniel = await house.signIn("ZQ-DANIEL-CREEK");
  const list = async (token: string) =>
    asList((await house.get("/corporate/opportunities", token)).body.opportunities).map(asRecord);
  expect(await list(daniel)).toEqual([]);
  // The three are known only by their place in the list, so this relies on the order in which they
  // are seeded.
  const [shut, open, closed] = (await list(layla)).map(({ id }) => `/corporate/opportunities/${id}`);
  const post = async (path: string, body = {}) => (await house.post(path, body, layla)).status;

  expect((await house.get(`${shut}/data-room`, layla)).status).toBe(409);
  expect(await post(`${shut}/eoi`, { amount_indication: "AED 2m" })).toBe(409);
  expect(await post(`${closed}/access-request`)).toBe(409);
  // A repeated request is answered like the first.
  expect([await post(`${shut}/access-request`), await post(`${shut}/access-request`)]).toEqual([200, 200]);
  expect((await list(layla))[0]).toMatchObject({ my_access: "requested" });
  const { id } = (await list(layla))[0] ?? {};
  expect((await house.atDesk(`/opportunities/${id}/open_data_room`, {})).status).toBe(200);
  const news = asList((await house.get("/notifications/unified", layla)).body.notifications).map(asRecord);
  const told = news.find(({ event_type }) => event_type === "corporate_opportunity.granted");
  expect(told).toMatchObject({ target_panel_id: "corporate_investments", entity_id: id });

  for (const room of [shut, open]) {
    const documents = asList((await house.get(`${room}/data-room`, layla)).body.documents).map(asRecord);
    expect(documents.length).toBeGreaterThan(0);
    for (const document of documents) {
      const path = `/documents/${asText(document.id)}`;
      // A document is filed for one account, so the other member gets 403 for it even with its id
      // in hand.
      expect([(await house.get(path, layla)).status, (await house.get(path, daniel)).status]).toEqual([200, 403]);
    }
  }
  expect((await house.get(`${open}/data-room`, daniel)).status).toBe(404);
  // Three posts leave two entries: the second "AED 2m" is already there, and the empty one counts
  // as an interest without an amount.
  for (const amount_indication of ["AED 2m", "AED 2m", ""]) {
    expect(await post(`${shut}/eoi`, { amount_indication })).toBe(200);
  }
  const { opportunities } = (await house.atDesk("/opportunities")).body;
  expect(asList(opportunities).map(asRecord).at(-1)).toMatchObject({ interests: ["AED 2m", ""] });
  await house.close();
});
