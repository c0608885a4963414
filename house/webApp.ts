import Fastify, { type FastifyInstance, type FastifyReply, type FastifyRequest } from "fastify";
import { PORTAL_DEV_PORTS } from "../src/shell/portalNames";
import { Refusal } from "./refusal";

const portalOrigins = new Set(Object.values(PORTAL_DEV_PORTS).map((port) => `http://localhost:${port}`));

function answerFailure(failure: Error & { statusCode?: number }, { url }: FastifyRequest, reply: FastifyReply) {
  if (failure instanceof Refusal) {
    const { status, detail } = failure;
    // The Private Office speaks plainly; what concerns the session reads as everywhere.
    const isPlain = url.startsWith("/api/corporate/") && status !== 401 && status !== 428;
    return reply.status(status).send(isPlain ? detail : { detail });
  }
  const status = failure.statusCode ?? 500;
  if (status < 500) return reply.status(status).send({ detail: failure.message });
  console.error(failure);
  return reply.status(500).send({ detail: "The House could not complete that request. Please try again." });
}

/** An application whose failures all carry a `detail` sentence. */
export function newApp(): FastifyInstance {
  // An address that can't be read fails before it reaches any route. Attachments travel inside a message's request.
  const app = Fastify({ frameworkErrors: answerFailure, bodyLimit: 512 * 1024 * 1024 });
  const readJson = app.getDefaultJsonParser("error", "error");
  // A request that says it sends JSON may send nothing.
  app.removeContentTypeParser("application/json");
  app.addContentTypeParser("application/json", { parseAs: "string" }, (request, body, done) =>
    body.length === 0 ? done(null) : readJson(request, String(body), done),
  );
  // The server's own would be the machine's time, which isn't the House's where a test has moved its clock.
  app.addHook("onRequest", async (_request, reply) => void reply.header("Date", new Date().toUTCString()));
  app.setErrorHandler(answerFailure);
  app.setNotFoundHandler((request, reply) =>
    reply.status(404).send({ detail: `The House has nothing at ${request.method} ${request.url.split("?")[0]}.` }),
  );
  return app;
}

/** A page of one portal may call the House on another portal's port, with credentials; other sites may not. */
export function admitPortalOrigins(app: FastifyInstance): void {
  app.addHook("onRequest", async (request, reply) => {
    const { origin } = request.headers;
    reply.header("Vary", "Origin");
    if (!origin || !portalOrigins.has(origin)) return;
    reply.header("Access-Control-Allow-Origin", origin).header("Access-Control-Allow-Credentials", "true");
    if (request.method !== "OPTIONS") return;
    return reply
      .header("Access-Control-Allow-Methods", "GET, POST, PUT, PATCH, DELETE")
      .header("Access-Control-Allow-Headers", request.headers["access-control-request-headers"] ?? "")
      .status(204)
      .send();
  });
}

/** Only the Desk's own page and requests from outside a browser may play the House. */
export function refuseOtherPages(app: FastifyInstance): void {
  app.addHook("onRequest", async ({ headers: { origin, host } }, reply) => {
    // A foreign page could frame this one out of sight and have its buttons pressed.
    reply.header("Content-Security-Policy", "frame-ancestors 'none'");
    if (origin && origin !== `http://${host}`) throw new Refusal(403, "The Desk's page answers its own requests only.");
  });
}
