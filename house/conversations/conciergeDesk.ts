import { asText } from "../../src/session/requests/replyFields";
import type { DeskPart } from "../domain";
import { nextReplies, readOrderedReply } from "./concierge/orderedReplies";
import { nextDictations } from "./dictation/dictation";

/*
 * POST /concierge/next            {text?, events?, pieces?, chunk_bytes?, pace_ms?, stall_after?, break_after?}: how the
 *                                 concierge or the counsel line answers next; several wait their turn. Without a text it
 *                                 answers from the House's records. See concierge/orderedReplies.ts. To refuse, order a
 *                                 failure of /ai/stream
 * POST /concierge/withdraw        forgets the answers that are still ordered
 * POST /dictation/next            {text?, refuse?}: what the next utterance or recording says, nothing for silence; or a
 *                                 refusal, with "voice_disabled" or another code of the dictation socket
 */
export const conciergeDesk: DeskPart = {
  requests: ({ anyone }, house) => {
    anyone.post("/concierge/next", ({ given }) => {
      nextReplies(house).push(readOrderedReply(given));
      return {};
    });

    anyone.post("/concierge/withdraw", () => {
      nextReplies(house).length = 0;
      return {};
    });

    anyone.post("/dictation/next", ({ given }) => {
      nextDictations(house).push({ text: asText(given.text), refuse: asText(given.refuse) });
      return {};
    });
  },
};
