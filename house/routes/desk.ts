import type { FastifyInstance } from "fastify";
import { asNumber, asRecord, asText } from "../../src/session/replyFields";
import { isNature } from "../accounts";
import { publishNextVersions, readTermsAnswers } from "../agreements/agreementRecords";
import { readOrderedReply } from "../concierge/orderedReplies";
import { sendInvitation } from "../membershipLinks";
import { readMails } from "../outbox";
import { deskPage } from "../pages/deskPage";
import { Refusal } from "../refusal";
import { demoMembers } from "../seed/members";
import { endAllSessions, type House, isAccessGateOff, switchAccessGate } from "../sessions";
import { readEmail } from "./membership";

/*
 * The Desk's page, where a person or a test plays the House, at http://localhost:5180/.
 * Its plain requests; those that change something take a JSON body, {} when there is nothing to say:
 *
 * GET  /outbox?to=<address>       {mails: [{recipient, subject, text, link, code, sent_at}]}, newest first
 * GET  /members                   {members: [{name, email, about, password?, authenticatorKey?, seats: [{accessCode, …}]}]}
 * GET  /requests                  {requests: [{id, name, email, nature, status, details, interests, created_at}]}
 * POST /requests/<id>/<move>      "approve" extends a position and mails the link to its access code; "decline". So for
 *                                 every kind of record in the list `moves` of api.ts
 * POST /invitations               {email, nature, name?, org?, referral?, invited_by?, invited_by_org?}: {link}
 * GET  /terms/answers             {answers: [{kind: "declined" | "amendment", text, name, ref, terms_id, answered_at}]}
 * POST /terms/publish             {change?}: the next version of every agreement; each seat must accept it
 * POST /sessions/end-all          {ended}: how many sessions
 * POST /gate                      {on: boolean}: the access gate
 * POST /refuse-next               {path, method?, status?, detail?, delay_ms?, break_off?, times?}: what meets the next
 *                                 request(s) for a path below "/api" or under it; without a status it is only delayed
 * POST /refuse-next/withdraw      forgets what is still ordered
 * POST /begin-again               everything as on the House's first day
 * POST /concierge/next            {text?, events?, pieces?, chunk_bytes?, pace_ms?, stall_after?, break_after?}: how the
 *                                 concierge or the counsel line answers next; several wait their turn. Without a text it
 *                                 answers from the House's records. See concierge/orderedReplies.ts. To refuse, order a
 *                                 failure of /ai/stream above
 * POST /concierge/withdraw        forgets the answers that are still ordered
 */

export function deskRoutes(app: FastifyInstance, house: House): void {
  const { store } = house;

  // A form on a foreign page can send anything but JSON.
  app.addHook("preValidation", async ({ method, headers }) => {
    if (method === "GET" || method === "HEAD" || headers["content-type"]?.startsWith("application/json")) return;
    throw new Refusal(415, "Send a JSON body.");
  });

  app.get("/", (_request, reply) => reply.type("text/html; charset=utf-8").send(deskPage(house)));

  app.get("/outbox", async ({ query }) => ({ mails: readMails(store, asText(asRecord(query).to)) }));

  app.get("/members", async () => ({ members: demoMembers }));

  for (const { path, list, make } of house.moves) {
    app.get(`/${path}`, async () => ({ [path]: list(store).map(({ record }) => record) }));
    app.post<{ Params: { id: string; move: string } }>(`/${path}/:id/:move`, async ({ params, body }) => {
      make(house, params.id, params.move, asRecord(body));
      return {};
    });
  }

  app.post("/invitations", async ({ body }) => {
    const given = asRecord(body);
    const { nature } = given;
    if (!isNature(nature)) throw new Refusal(400, "Please choose the nature of their business.");
    const text = (field: string) => asText(given[field]).trim();
    const link = sendInvitation(store, {
      name: text("name"),
      email: readEmail(given),
      nature,
      org: text("org"),
      referral: given.referral === true,
      invited_by: text("invited_by"),
      invited_by_org: text("invited_by_org"),
    });
    return { link };
  });

  app.get("/terms/answers", async () => ({ answers: readTermsAnswers(store) }));

  app.post("/terms/publish", async ({ body }) => {
    publishNextVersions(store, asText(asRecord(body).change).trim());
    return {};
  });

  app.post("/sessions/end-all", async () => ({ ended: endAllSessions(store) }));

  app.post("/gate", async ({ body }) => {
    const { on } = asRecord(body);
    if (typeof on !== "boolean") throw new Refusal(400, 'Say whether the gate is "on": true or false.');
    switchAccessGate(store, on ? "on" : "off");
    return { on: !isAccessGateOff(store) };
  });

  app.post("/refuse-next", async ({ body }) => {
    const given = asRecord(body);
    const path = `/${asText(given.path)
      .trim()
      .replace(/^\/?(api\/)?/, "")
      .replace(/\/$/, "")}`;
    const status = asNumber(given.status) ?? 0;
    if (path === "/") throw new Refusal(400, "Name a path, such as /auth/me.");
    if (status !== 0 && !(Number.isInteger(status) && status >= 400 && status <= 599)) {
      throw new Refusal(400, "A refusal has a status from 400 to 599.");
    }
    house.nextFailures.push({
      path,
      method: asText(given.method).toUpperCase(),
      status,
      detail: given.detail,
      delay_ms: asNumber(given.delay_ms) ?? 0,
      break_off: given.break_off === true,
      times: asNumber(given.times) ?? 1,
    });
    return {};
  });

  app.post("/begin-again", async () => {
    await house.beginAgain();
    return {};
  });

  app.post("/refuse-next/withdraw", async () => {
    house.nextFailures.length = 0;
    return {};
  });

  app.post("/concierge/next", async ({ body }) => {
    house.nextReplies.push(readOrderedReply(body));
    return {};
  });

  app.post("/concierge/withdraw", async () => {
    house.nextReplies.length = 0;
    return {};
  });
}
