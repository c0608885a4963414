import type { FastifyInstance, FastifyRequest } from "fastify";

/** Lets a person or a test see how the pages meet a failure. It meets the next requests for its path, first come. */
export interface OrderedFailure {
  /** Below "/api", such as "/auth/me"; paths below it count too. */
  path: string;
  /** "" for any. */
  method: string;
  /** 0 lets the request through once the delay is over. */
  status: number;
  /** Usually a sentence; tests also send what isn't one. */
  detail: unknown;
  delay_ms: number;
  /** Ends the connection without an answer. */
  break_off: boolean;
  /** How many requests it still meets. */
  times: number;
}

function takeFailure(failures: OrderedFailure[], { url, method }: FastifyRequest): OrderedFailure | undefined {
  const path = url.replace(/^\/api/, "").replace(/\?.*/, "");
  const failure = failures.find(
    (each) => (path === each.path || path.startsWith(`${each.path}/`)) && ["", method].includes(each.method),
  );
  if (!failure) return undefined;
  failure.times -= 1;
  if (failure.times < 1) failures.splice(failures.indexOf(failure), 1);
  return failure;
}

export function failAsOrdered(app: FastifyInstance, { nextFailures }: { nextFailures: OrderedFailure[] }): void {
  app.addHook("onRequest", async (request, reply) => {
    if (request.method === "OPTIONS") return;
    const failure = takeFailure(nextFailures, request);
    if (!failure) return;
    if (failure.delay_ms > 0) await new Promise((resolve) => setTimeout(resolve, failure.delay_ms));
    if (failure.break_off) {
      reply.hijack();
      // A browser quietly repeats a request whose kept connection closes in silence, but not after a broken line.
      request.raw.socket.end("\0\r\n");
      // A page that is still sending hears of it once it can send the rest.
      request.raw.resume();
      return;
    }
    if (failure.status) return reply.status(failure.status).send({ detail: failure.detail });
  });
}
