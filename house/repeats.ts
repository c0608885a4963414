import type { FastifyInstance, FastifyReply, FastifyRequest } from "fastify";
import { AUTH_TIMEOUT_MS } from "../src/session/requests/timedRequest";
import { findSignedIn, type House } from "./sessions";

const KEPT_MS = 10 * 60_000;
/** What changes an account may be answered with secrets, such as backup codes. Its page waits no longer than this. */
const SECRETS_KEPT_MS = AUTH_TIMEOUT_MS;

interface Answer {
  status: number;
  headers: ReturnType<FastifyReply["getHeaders"]>;
  payload: unknown;
}

interface First {
  asked: string;
  /** While it is under way; its files are large. */
  request?: FastifyRequest;
  /** Undefined where the House refused it. */
  answer: Promise<Answer | undefined>;
  settle: (answer: Answer | undefined) => void;
}

/**
 * Does once what comes again under its key: a browser repeats by itself what was under way as the line broke, and the page
 * what got no answer. What was refused may be tried again.
 */
export function answerRepeats(app: FastifyInstance, house: House): void {
  const known = new Map<string, First>();
  const firsts = new WeakMap<FastifyRequest, First>();

  app.addHook("preHandler", async (request, reply) => {
    const key = request.headers["idempotency-key"];
    if (!key) return;
    // The session may have been renewed between two tries.
    const member = findSignedIn(house.store, request)?.member.id;
    const asked = [member, request.method, request.url, key].join(" ");
    for (let former = known.get(asked); former; former = known.get(asked)) {
      if (former.request && !former.request.raw.complete) {
        // It broke off within a file, and never ends. What of it is still on its way mustn't arrive after all.
        former.request.raw.destroy();
        break;
      }
      const answer = await former.answer;
      if (!answer) continue;
      const { status, headers, payload } = answer;
      return reply
        .status(status)
        .headers({ ...headers, date: reply.getHeader("date") })
        .send(payload);
    }
    let settle: First["settle"] = () => {};
    const answer = new Promise<Answer | undefined>((resolve) => {
      settle = resolve;
    });
    const first = { asked, request, answer, settle };
    known.set(asked, first);
    firsts.set(request, first);
  });

  app.addHook("onSend", async (request, reply, payload) => {
    const first = firsts.get(request);
    if (!first) return;
    const forget = () => {
      if (known.get(first.asked) === first) known.delete(first.asked);
    };
    first.request = undefined;
    const isDone = reply.statusCode < 400;
    if (isDone) setTimeout(forget, request.url.startsWith("/api/auth/") ? SECRETS_KEPT_MS : KEPT_MS).unref();
    else forget();
    first.settle(isDone ? { status: reply.statusCode, headers: reply.getHeaders(), payload } : undefined);
  });
}
