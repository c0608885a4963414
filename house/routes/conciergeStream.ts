import { asRecord } from "../../src/session/replyFields";
import { composeReply, lastWords } from "../concierge/composeReply";
import { streamReply } from "../concierge/replyStream";
import { Refusal } from "../refusal";
import { type Routes, requireMember } from "../sessions";

/** Attachments travel inside the request. */
const BODY_LIMIT = 512 * 1024 * 1024;

/** The concierge's replies, as a stream of events. */
export const conciergeStreamRoutes: Routes = (app, house) => {
  app.post("/ai/stream", { bodyLimit: BODY_LIMIT }, async (request, reply) => {
    const signedIn = requireMember(house, request);
    const given = asRecord(request.body);
    if (!Array.isArray(given.messages) || given.messages.length === 0) {
      throw new Refusal(400, "There is no message to answer.");
    }
    const order = house.nextReplies.shift();
    const composed = composeReply(house, signedIn, lastWords(given.messages));
    reply.hijack();
    for (const [name, value] of Object.entries(reply.getHeaders())) if (value) reply.raw.setHeader(name, value);
    reply.raw.writeHead(200, { "Content-Type": "text/event-stream; charset=utf-8", "Cache-Control": "no-store" });
    await streamReply(
      reply.raw,
      { text: order?.text ?? composed.text, events: order?.events.length ? order.events : composed.events },
      order,
    );
  });
};
