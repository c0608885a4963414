import { Refusal } from "../refusal";
import type { Routes } from "../routes";
import { findRun, webRunTables } from "../web/webRuns";
import { composeReply } from "./concierge/composeReply";
import { streamReply } from "./concierge/replyStream";
import { transcribeRecording } from "./dictation/dictation";

/** The concierge's replies as they are written, and what was searched for them. */
export const conciergeStreamRoutes: Routes = ({ members }, house) => {
  const { store } = house;
  webRunTables(store);

  members.post("/ai/stream", async (asked) => {
    const { given, reply } = asked;
    if (!Array.isArray(given.messages) || given.messages.length === 0) {
      throw new Refusal(400, "There is no message to answer.");
    }
    if (given.purpose === "transcribe") return streamReply(reply, transcribeRecording(house, given));
    const order = house.nextReplies.shift();
    const written = order?.text === undefined ? composeReply(store, asked, given) : { text: order.text };
    await streamReply(reply, { ...written, ...(order?.events.length ? { events: order.events } : {}) }, order);
  });

  members.get("/workspace/web-results/:id", ({ seat, id }) => {
    const results = findRun(store, seat, id);
    if (!results) throw new Refusal(404, "Those results are no longer kept.");
    return { web_results: results };
  });
};
