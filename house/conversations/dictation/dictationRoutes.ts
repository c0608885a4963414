/*
 * Puts live speech into words over one socket, which has to open with an auth frame of protocol
 * version 1. A start frame begins an utterance, binary frames feed it, and a stop frame ends it;
 * the socket holds one utterance at a time.
 */
import { asText } from "../../../src/session/requests/replyFields";
import { Refusal } from "../../refusal";
import type { Routes } from "../../routes";
import { requireMember } from "../../sessions";
import { acceptSockets } from "../../sockets";
import { hearUtterance } from "./dictation";

/** Speech that is put into words while the member speaks. Recordings go to "/ai/stream". */
export const dictationRoutes: Routes = ({ app }, house) => {
  acceptSockets(app, house, "/ws/voice/transcribe", ({ request, opening, send }) => {
    requireMember(house, request);
    if (opening.type !== "auth" || opening.protocol_version !== 1) throw new Refusal(400, "Begin with an auth frame.");
    let id = "";
    let utterance: ReturnType<typeof hearUtterance> | undefined;
    send({ type: "ready" });
    return {
      text: ({ type, utterance_id, discard_late }) => {
        if (type === "ping") send({ type: "pong" });
        if (type === "start") {
          id = asText(utterance_id);
          utterance = hearUtterance(house, id, send);
        }
        // A stop that names an earlier utterance is ignored. Afterwards the utterance is gone, so
        // sound that arrives late is dropped.
        if (type === "stop" && utterance_id === id) {
          if (discard_late !== true) utterance?.stop();
          utterance = undefined;
        }
      },
      bytes: (sound) => utterance?.hear(sound),
    };
  });
};
