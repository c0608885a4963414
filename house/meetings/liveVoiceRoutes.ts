/*
 * Opens two sockets on one handler: members talk on one, the House's own roles on the other.
 * Sound, as bytes or as base64 within a text frame, goes to the talk that holdTalk keeps for the
 * socket, and the talk's answers go back through send.
 */
import { asText } from "../../src/session/requests/replyFields";
import { approvalOf, proposeRun } from "../conversations/console/toolRuns";
import type { Routes } from "../routes";
import { requireMember } from "../sessions";
import { acceptSockets, type OpenedSocket, type SocketListeners } from "../sockets";
import { isLiveVoiceOff } from "./liveVoiceDesk";
import { holdTalk } from "./liveVoiceTalk";

/**
 * WebSocket leaves the codes from 4000 to 4999 to applications.
 */
const closings = { notYours: 4403, off: 4404 };

const DESK_ROLES = ["staff", "mlro", "admin"];

/** Members talk with the House, and its own people do so on a socket of their own. */
export const liveVoiceRoutes: Routes = ({ app }, house) => {
  const open =
    (isDesk: boolean) =>
    ({ request, opening, send, close }: OpenedSocket): SocketListeners => {
      const { seat } = requireMember(house, request);
      if (isDesk && !DESK_ROLES.includes(seat.role)) {
        close(closings.notYours);
        return {};
      }
      const isClient = seat.role === "client" && opening.mode !== "corporate";
      // What waits for approval stands in the console that the talk belongs to.
      const instruct = (said: string) => {
        const proposed = proposeRun(house, seat, asText(opening.conversation_id), said);
        if (proposed?.run) send({ type: "approval", ...approvalOf(proposed.run) });
        return proposed?.text;
      };
      // Without instruct, a member's words are only answered and never proposed as a run.
      const talk = holdTalk(house, { seat, isClient, send, ...(isDesk && { instruct }) });
      const hear = (sound: Buffer) => {
        // Looked up for each sound, so switching off at the Desk ends a talk under way with its
        // next sound.
        if (isLiveVoiceOff(house.store)) close(closings.off);
        else talk.hear(sound);
      };
      const greet = () => {
        if (isLiveVoiceOff(house.store)) close(closings.off);
        else send({ type: "ready" });
      };
      // Members are greeted on opening; on the other socket "ready" waits for a start frame.
      if (!isDesk) greet();
      return {
        bytes: hear,
        text: ({ type, data, text }) => {
          if (type === "start") greet();
          if (type === "audio") hear(Buffer.from(asText(data), "base64"));
          if (type === "text" && asText(text).trim()) talk.read(asText(text).trim());
          if (type === "end") close(1000);
        },
      };
    };
  acceptSockets(app, house, "/workspace/voice/session", open(false));
  acceptSockets(app, house, "/voice/session", open(true));
};
