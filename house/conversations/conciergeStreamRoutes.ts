/*
 * Serves the one route over which every written answer streams, and chooses who writes it. A
 * transcription leaves first; other requests take the next ordered reply, if there is one. An
 * order with text is sent as it stands, and otherwise the surface, the role and the conversation
 * decide between calendar, officer, desk draft, console and concierge.
 */
import { isHouseRole } from "../../src/session/houseRoles";
import { asList, asText } from "../../src/session/requests/replyFields";
import { answerCalendarOrder } from "../calendar/conciergeCalendar";
import { answerOfficer } from "../corporate/officerReplies";
import { Refusal } from "../refusal";
import type { Routes } from "../routes";
import { composeReply } from "./concierge/composeReply";
import { nextReplies } from "./concierge/orderedReplies";
import { wordsOf } from "./concierge/question";
import { streamReply } from "./concierge/replyStream";
import { answerConsole } from "./console/answerConsole";
import { isOfConsole } from "./conversations";
import { draftForDesk } from "./deskCopilot";
import { transcribeRecording } from "./dictation/dictation";

/** The concierge's replies as they are written. */
export const conciergeStreamRoutes: Routes = ({ members }, house) => {
  const { store } = house;
  members.post("/ai/stream", async (asked) => {
    const { given, reply, seat } = asked;
    const turns = asList(given.messages);
    if (turns.length === 0) {
      throw new Refusal(400, "There is no message to answer.");
    }
    if (given.purpose === "transcribe") return streamReply(reply, transcribeRecording(house, given));
    // Taken from the queue even where it has no text, since its events and pacing still apply.
    // Transcriptions return before this and leave the queue as it is.
    const order = nextReplies(house).shift();
    // A function, so that nothing is composed when the order brings its own text.
    const compose = () => {
      if (given.surface === "calendar-concierge") return answerCalendarOrder(house, seat, wordsOf(turns.at(-1)));
      if (given.surface === "desk-corporate" && isHouseRole(seat.role)) return answerOfficer(given);
      const draft = isHouseRole(seat.role) && draftForDesk(wordsOf(turns.at(-1)));
      if (draft) return draft;
      return isOfConsole(asText(given.conversation_id))
        ? answerConsole(house, asked, given)
        : composeReply(store, asked, given);
    };
    const written = order?.text === undefined ? compose() : { text: order.text };
    // Ordered events replace the composed ones; an empty list leaves those in place.
    await streamReply(reply, { ...written, ...(order?.events.length ? { events: order.events } : {}) }, order);
  });
};
