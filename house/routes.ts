import type { FastifyInstance, FastifyReply, FastifyRequest, HTTPMethods } from "fastify";
import { asRecord, asText, type ReplyRecord } from "../src/session/requests/replyFields";
import { type House, requireMember, requireSession, type SignedIn } from "./sessions";

/** A request as its route reads it. */
export interface Asked {
  /** What stands in the query, in the JSON body and in the named parts of the path. */
  given: ReplyRecord;
  /** The ":id" of the path. */
  id: string;
  request: FastifyRequest;
  reply: FastifyReply;
}

/** Returns the reply's record, `{}` when there is nothing to say, or throws a `Refusal`. */
type Answer<Who> = (asked: Asked & Who) => unknown;

/** Adds the requests of those whom `admit` lets in, with what it says about them. */
function requestsOf<Who extends object>(app: FastifyInstance, admit: (request: FastifyRequest) => Who) {
  const on =
    (method: HTTPMethods) =>
    (url: string, answer: Answer<Who>): void => {
      const handler = (request: FastifyRequest, reply: FastifyReply) => {
        const who = admit(request);
        const path = asRecord(request.params);
        const given = { ...asRecord(request.query), ...asRecord(request.body), ...path };
        return answer({ ...who, given, id: asText(path.id), request, reply });
      };
      app.route({ method, url, handler });
    };
  return { get: on("GET"), post: on("POST"), put: on("PUT"), patch: on("PATCH"), delete: on("DELETE") };
}

type Requests<Who extends object> = ReturnType<typeof requestsOf<Who>>;

/** Who may send a request; `members.get("/notes", …)` adds one. */
export interface Senders {
  members: Requests<SignedIn>;
  /** Members who may have yet to accept the platform terms. */
  newcomers: Requests<SignedIn>;
  anyone: Requests<object>;
  /** For what is no plain request, such as a socket. */
  app: FastifyInstance;
}

/** Adds a domain's requests. */
export type Routes = (senders: Senders, house: House) => void;

export const sendersTo = (app: FastifyInstance, house: House): Senders => ({
  members: requestsOf(app, (request) => requireMember(house, request)),
  newcomers: requestsOf(app, (request) => requireSession(house, request)),
  anyone: requestsOf(app, () => ({})),
  app,
});
