import type { FastifyInstance, FastifyRequest } from "fastify";
import { asRecord, asText, firstText, parsedRecord, type ReplyRecord } from "../src/session/requests/replyFields";
import { Refusal } from "./refusal";
import { findSignedIn, type House, requireSession } from "./sessions";

/** Why the House closes a socket; clients read the first as "sign in again". */
const closings = { signIn: 4401, refused: 1008, failed: 1011 };

/** A socket whose client has said its first words. */
export interface OpenedSocket {
  /** For `requireMember`, or for `findSignedIn` where guests are welcome. */
  request: FastifyRequest;
  /** The first frame. */
  opening: ReplyRecord;
  send: (frame: object | Buffer) => void;
  close: (code?: number, reason?: string) => void;
}

/** What happens with the frames that follow; one that is no JSON object comes as an empty record. */
export interface SocketListeners {
  text?: (frame: ReplyRecord) => void;
  bytes?: (bytes: Buffer) => void;
  closed?: () => void;
}

/**
 * Accepts the sockets of one path. `open` is called with the first frame, which says who is there: browsers send no
 * headers with a socket, so their token comes in that frame or in the query. A session that ends takes its sockets along,
 * but for those that outlast it, such as a call's.
 */
export function acceptSockets(
  app: FastifyInstance,
  house: House,
  path: string,
  open: (socket: OpenedSocket) => SocketListeners,
  { outlastsSession = false } = {},
): void {
  app.get(path, { websocket: true }, (socket, request) => {
    let listeners: SocketListeners | undefined;
    let isGuest = false;

    function begin(opening: ReplyRecord): SocketListeners {
      const token = firstText(opening, "token", "auth_token") || asText(asRecord(request.query).t);
      request.headers.authorization = `Bearer ${token}`;
      isGuest = outlastsSession || !findSignedIn(house.store, request);
      return open({
        request,
        opening,
        send: (frame) => socket.send(Buffer.isBuffer(frame) ? frame : JSON.stringify(frame)),
        close: (code, reason) => socket.close(code, reason),
      });
    }

    socket.on("message", (data: Buffer, isBinary) => {
      try {
        if (!listeners) {
          listeners = begin(parsedRecord(String(data)));
        } else if (isBinary) {
          listeners.bytes?.(data);
        } else {
          if (!isGuest) requireSession(house, request);
          listeners.text?.(parsedRecord(String(data)));
        }
      } catch (failure) {
        if (failure instanceof Refusal) {
          const { status, detail } = failure;
          return socket.close(status === 401 || status === 428 ? closings.signIn : closings.refused, detail);
        }
        console.error(failure);
        socket.close(closings.failed);
      }
    });
    socket.on("close", () => listeners?.closed?.());
  });
}
