import { asText, type ReplyRecord } from "../../src/session/replyFields";
import { isNature } from "../accounts";
import { readOrderedReply } from "../conversations/concierge/orderedReplies";
import { publishNextVersions, readTermsAnswers } from "../membership/agreements/agreementRecords";
import { demoMembers } from "../membership/demoMembers";
import { type Invitation, sendInvitation } from "../membership/membershipLinks";
import { readEmail } from "../membership/membershipRoutes";
import { readOrderedFailure } from "../orderedFailures";
import { readMails } from "../outbox";
import { Refusal } from "../refusal";
import type { Routes } from "../routes";
import { endAllSessions, isAccessGateOff, switchAccessGate } from "../sessions";
import { deskPage } from "./deskPage";

/*
 * The Desk's page, where a person or a test plays the House, at http://localhost:5180/.
 * Its plain requests; those that change something take a JSON body, {} when there is nothing to say:
 *
 * GET  /outbox?to=<address>       {mails: [{recipient, subject, text, link, code, sent_at}]}, newest first
 * GET  /members                   {members: [{name, email, about, password?, authenticatorKey?, seats: [{accessCode, …}]}]}
 * GET  /requests                  {requests: [{id, name, email, nature, status, details, interests, created_at}]}
 * POST /requests/<id>/<move>      "approve" extends a position and mails the link to its access code; "decline". So for
 *                                 every kind of record in the list `moves` of api.ts, with what a move `asks` as the body:
 * POST /enquiries/<id>/reply      {reply}
 * POST /viewings/<id>/<move>      "propose" {proposed_start_at, note?}, "confirm", "reschedule", "cancel" …
 * POST /offers/<id>/<move>        "acknowledge", "counter", "accept", "reject" … {note?}
 * POST /clients/<ref>/<move>      "verify", "review" {tier?, ceiling?, market_on_file?}, "close": how a client stands
 * POST /notices                   {client: <ref>, title, body?, action?: boolean}: the House tells a client something
 * POST /papers/<id>/<move>        "verify", "reject" {note?}
 * POST /disposals/<id>/<move>     "verify", "value" {house_figure_aed?, figure_basis?}, "send_mandate", "list" …
 * POST /homes/<ref>/<move>        "reserve", "sell", "release": any home by its reference
 * POST /invitations               {email, nature, name?, org?, referral?, invited_by?, invited_by_org?}: {link}
 * GET  /terms/answers             {answers: [{kind: "declined" | "amendment", text, name, ref, terms_id, answered_at}]}
 * POST /terms/publish             {change?}: the next version of every agreement; each seat must accept it
 * POST /sessions/end-all          {ended}: how many sessions
 * POST /gate                      {on: boolean}: the access gate
 * POST /private-office            {on: boolean}: whether members may choose it beside the real estate
 * POST /refuse-next               {path, path_alone?, method?, status?, detail?, delay_ms?, break_off?, after_work?,
 *                                 times?}: what meets the next request(s) for a path below "/api" or under it; without
 *                                 a status it is only delayed. See orderedFailures.ts
 * POST /refuse-next/withdraw      forgets what is still ordered
 * POST /operations/next           {status: "refused" | "failed" | "running" | ""}: how the next operation or action card
 *                                 ends that a member confirms. One that keeps running has moves at /operations
 * POST /begin-again               everything as on the House's first day
 * POST /concierge/next            {text?, events?, pieces?, chunk_bytes?, pace_ms?, stall_after?, break_after?}: how the
 *                                 concierge or the counsel line answers next; several wait their turn. Without a text it
 *                                 answers from the House's records. See conversations/concierge/orderedReplies.ts. To refuse, order a
 *                                 failure of /ai/stream above
 * POST /concierge/withdraw        forgets the answers that are still ordered
 * POST /dictation/next            {text?, refuse?}: what the next utterance or recording says, nothing for silence; or a
 *                                 refusal, with "voice_disabled" or another code of the dictation socket
 */

function readInvitation(given: ReplyRecord): Invitation {
  const { nature } = given;
  if (!isNature(nature)) throw new Refusal(400, "Please choose the nature of their business.");
  const text = (field: string) => asText(given[field]).trim();
  return {
    name: text("name"),
    email: readEmail(given),
    nature,
    org: text("org"),
    referral: given.referral === true,
    invited_by: text("invited_by"),
    invited_by_org: text("invited_by_org"),
  };
}

export const deskRoutes: Routes = ({ anyone, app }, house) => {
  const { store } = house;

  // A form on a foreign page can send anything but JSON.
  app.addHook("preValidation", async ({ method, headers }) => {
    if (method === "GET" || method === "HEAD" || headers["content-type"]?.startsWith("application/json")) return;
    throw new Refusal(415, "Send a JSON body.");
  });

  anyone.get("/", ({ reply }) => reply.type("text/html; charset=utf-8").send(deskPage(house)));

  anyone.get("/outbox", ({ given }) => ({ mails: readMails(store, asText(given.to)) }));

  anyone.get("/members", () => ({ members: demoMembers }));

  for (const { path, list, make } of house.moves) {
    anyone.get(`/${path}`, () => ({ [path]: list(store).map(({ record }) => record) }));
    anyone.post(`/${path}/:id/:move`, ({ id, given }) => {
      make(house, id, asText(given.move), given);
      return {};
    });
  }

  anyone.post("/invitations", ({ given }) => ({ link: sendInvitation(store, readInvitation(given)) }));

  anyone.get("/terms/answers", () => ({ answers: readTermsAnswers(store) }));

  anyone.post("/terms/publish", ({ given }) => {
    publishNextVersions(store, asText(given.change).trim());
    return {};
  });

  anyone.post("/sessions/end-all", () => ({ ended: endAllSessions(store) }));

  anyone.post("/gate", ({ given: { on } }) => {
    if (typeof on !== "boolean") throw new Refusal(400, 'Say whether the gate is "on": true or false.');
    switchAccessGate(store, on ? "on" : "off");
    return { on: !isAccessGateOff(store) };
  });

  anyone.post("/refuse-next", ({ given }) => {
    house.nextFailures.push(readOrderedFailure(given));
    return {};
  });

  anyone.post("/refuse-next/withdraw", () => {
    house.nextFailures.length = 0;
    return {};
  });

  anyone.post("/begin-again", () => {
    house.beginAgain();
    return {};
  });

  anyone.post("/concierge/next", ({ given }) => {
    house.nextReplies.push(readOrderedReply(given));
    return {};
  });

  anyone.post("/concierge/withdraw", () => {
    house.nextReplies.length = 0;
    return {};
  });
};
