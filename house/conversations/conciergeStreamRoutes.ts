import { Refusal } from "../refusal";
import type { Routes } from "../routes";
import { composeReply } from "./concierge/composeReply";
import { nextReplies } from "./concierge/orderedReplies";
import { streamReply } from "./concierge/replyStream";
import { transcribeRecording } from "./dictation/dictation";

/** The concierge's replies as they are written. */
export const conciergeStreamRoutes: Routes = ({ members }, house) => {
  const { store } = house;
  members.post("/ai/stream", async (asked) => {
    const { given, reply } = asked;
    if (!Array.isArray(given.messages) || given.messages.length === 0) {
      throw new Refusal(400, "There is no message to answer.");
    }
    if (given.purpose === "transcribe") return streamReply(reply, transcribeRecording(house, given));
    const order = nextReplies(house).shift();
    const written = order?.text === undefined ? composeReply(store, asked, given) : { text: order.text };
    await streamReply(reply, { ...written, ...(order?.events.length ? { events: order.events } : {}) }, order);
  });
};
