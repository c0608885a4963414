/*
 * Walks one member's WhatsApp link through its life: a code is handed out, the Desk's move sends
 * it, a message of the House goes out to the phone, and the member disconnects. The steps build on
 * each other in one house, so their order matters. Daniel's seat is there to show that the link
 * stays with one account.
 */
import { expect, test } from "vitest";
import { asText } from "../../src/session/requests/replyFields";
import { openTestHouse } from "../testHouse";

test("a member's number is linked by sending its code, once, and never shown whole", async () => {
  const house = await openTestHouse();
  const [layla, daniel] = [await house.signIn("ZQ-LAYLA-FAMILY"), await house.signIn("ZQ-DANIEL-CREEK")];
  const status = async (token: string) => (await house.get("/messaging/whatsapp/status", token)).body;
  const { body: link } = await house.post("/messaging/whatsapp/connect-link", {}, layla);
  const picture = Buffer.from(asText(link.qr_svg_data_uri).split(",")[1] ?? "", "base64").toString();
  expect(picture).toMatch(/^<svg/);
  expect(link.wa_me_url).toContain(link.short_code);
  expect(await status(layla)).toMatchObject({ enabled: true, can_connect: true, verified: false });

  const { account_id } = (await house.get("/messaging/profile", layla)).body;
  // The link's record goes by the account's id, so that id is what the Desk's path takes.
  const send = () => house.atDesk(`/whatsapp-links/${account_id}/send_code`, { number: "+44 7700 900123" });
  await send();
  // The mask keeps the first four characters, trimmed, and the last four: "+44 7700 900123" gives
  // "+44" and "0123".
  expect(await status(layla)).toMatchObject({ verified: true, wa_id_masked: "+44 •• 0123" });
  expect(await status(daniel)).toMatchObject({ verified: false, wa_id_masked: "" });
  // The link has left "waiting", the one status that send_code starts from.
  expect((await send()).status).toBe(409);
  expect((await house.post("/messaging/whatsapp/connect-link", {}, layla)).status).toBe(409);

  // What the House writes to her goes on to her phone.
  const nadia = await house.signIn("ZQ-NADIA-DESK");
  const { id } = (await house.post("/messaging/house", {}, layla)).body;
  await house.post(`/messaging/conversations/${id}/messages`, { body: "Good morning" }, nadia);
  const reply = await house.app.inject({
    url: `/api/messaging/conversations/${id}/messages`,
    headers: { authorization: `Bearer ${nadia}` },
  });
  expect(reply.json().at(-1)).toMatchObject({ body: "Good morning", wa_delivery: "sent" });

  await house.post("/messaging/whatsapp/disconnect", {}, layla);
  expect(await status(layla)).toMatchObject({ can_connect: true, verified: false });
  await house.close();
});
