import { asText } from "../../src/session/requests/replyFields";
import { readMails } from "../outbox";
import { Refusal } from "../refusal";
import type { Routes } from "../routes";
import { deskPage } from "./deskPage";
import { failureDesk } from "./failureDesk";
import { timeDesk } from "./timeDesk";

/*
 * The Desk's page, where a person or a test plays the House, at http://localhost:5180/.
 * Its plain requests; those that change something take a JSON body, {} when there is nothing to say:
 *
 * GET  /outbox?to=<address>       {mails: [{recipient, subject, text, link, code, sent_at}]}, newest first
 * POST /begin-again               everything as on the House's first day
 * GET  /<records>                 {<records>: [{id, status, …}]} for every kind that a domain has `moves` for, such as
 *                                 "requests", "viewings", "homes"
 * POST /<records>/<id>/<move>     makes that move, with what it asks for as the body: /enquiries/<id>/reply {reply}
 *
 * The others stand in the files that are named after it: each domain's `…Desk.ts`, timeDesk.ts and failureDesk.ts.
 */
export const deskRoutes: Routes = (senders, house) => {
  const { anyone, app } = senders;
  const { store, domains } = house;

  // A form on a foreign page can send anything but JSON.
  app.addHook("preValidation", async ({ method, headers }) => {
    if (method === "GET" || method === "HEAD" || headers["content-type"]?.startsWith("application/json")) return;
    throw new Refusal(415, "Send a JSON body.");
  });

  anyone.get("/", ({ reply }) => reply.type("text/html; charset=utf-8").send(deskPage(house)));

  anyone.get("/outbox", ({ given }) => ({ mails: readMails(store, asText(given.to)) }));

  anyone.post("/begin-again", () => {
    house.beginAgain();
    return {};
  });

  for (const { path, list, make } of domains.flatMap(({ moves = [] }) => moves)) {
    anyone.get(`/${path}`, () => ({ [path]: list(store).map(({ record }) => record) }));
    anyone.post(`/${path}/:id/:move`, ({ id, given }) => {
      make(house, id, asText(given.move), given);
      return {};
    });
  }

  for (const { requests } of [...domains.flatMap(({ desk = [] }) => desk), timeDesk, failureDesk])
    requests?.(senders, house);
};
