import type { ServerResponse } from "node:http";
import type { FastifyReply } from "fastify";

/** Turns a reply into an event stream, which its page may leave at any time. */
export function beginEventStream(reply: FastifyReply): ServerResponse {
  reply.hijack();
  const response = reply.raw;
  for (const [name, value] of Object.entries(reply.getHeaders())) if (value) response.setHeader(name, value);
  response.writeHead(200, { "Content-Type": "text/event-stream; charset=utf-8", "Cache-Control": "no-store" });
  response.flushHeaders();
  return response;
}
