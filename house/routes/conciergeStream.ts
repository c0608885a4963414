import { asRecord } from "../../src/session/replyFields";
import { composeReply } from "../concierge/composeReply";
import { streamReply } from "../concierge/replyStream";
import { findRun, webRunTables } from "../records/webRuns";
import { Refusal } from "../refusal";
import { type Routes, requireMember } from "../sessions";

/** Attachments travel inside the request. */
const BODY_LIMIT = 512 * 1024 * 1024;

/** The concierge's replies as they are written, and what was searched for them. */
export const conciergeStreamRoutes: Routes = (app, house) => {
  const { store } = house;
  webRunTables(store);

  app.post("/ai/stream", { bodyLimit: BODY_LIMIT }, async (request, reply) => {
    const signedIn = requireMember(house, request);
    const given = asRecord(request.body);
    if (!Array.isArray(given.messages) || given.messages.length === 0) {
      throw new Refusal(400, "There is no message to answer.");
    }
    const order = house.nextReplies.shift();
    const written = order?.text === undefined ? composeReply(store, signedIn, given) : { text: order.text };
    await streamReply(reply, { ...written, ...(order?.events.length ? { events: order.events } : {}) }, order);
  });

  app.get<{ Params: { id: string } }>("/workspace/web-results/:id", (request) => {
    const { seat } = requireMember(house, request);
    const results = findRun(store, seat, request.params.id);
    if (!results) throw new Refusal(404, "Those results are no longer kept.");
    return { web_results: results };
  });
};
