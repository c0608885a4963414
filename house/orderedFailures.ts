import type { FastifyInstance, FastifyRequest } from "fastify";
import { asNumber, asText, type ReplyRecord } from "../src/session/requests/replyFields";
import { ordersOf } from "./orders";
import { Refusal } from "./refusal";
import type { House } from "./sessions";

/** Lets a person or a test see how the pages meet a failure. It meets the next requests for its path, first come. */
export interface OrderedFailure {
  /** Below "/api", such as "/auth/me". */
  path: string;
  /** Leaves the paths below it alone. */
  path_alone: boolean;
  /** "" for any. */
  method: string;
  /** 0 lets the request through once the delay is over. */
  status: number;
  /** Usually a sentence; tests also send what isn't one. */
  detail: unknown;
  delay_ms: number;
  /** Ends the connection without an answer, in a way after which no browser sends the request again by itself. */
  break_off: boolean;
  /** Cuts the line, as happens to members: browsers then send a request again by themselves, and its page knows nothing. */
  cut_line: boolean;
  /** Strikes once the House has done what it was asked: the member can't know that it is done. */
  after_work: boolean;
  /** How many requests it still meets. */
  times: number;
}

export const nextFailures = ordersOf<OrderedFailure>("failures");

export function readOrderedFailure(given: ReplyRecord): OrderedFailure {
  const path = `/${asText(given.path)
    .trim()
    .replace(/^\/?(api\/)?/, "")
    .replace(/\/$/, "")}`;
  const status = asNumber(given.status) ?? 0;
  if (path === "/") throw new Refusal(400, "Name a path, such as /auth/me.");
  if (status !== 0 && !(Number.isInteger(status) && status >= 400 && status <= 599)) {
    throw new Refusal(400, "A refusal has a status from 400 to 599.");
  }
  return {
    path,
    path_alone: given.path_alone === true,
    method: asText(given.method).toUpperCase(),
    status,
    detail: given.detail,
    delay_ms: asNumber(given.delay_ms) ?? 0,
    break_off: given.break_off === true,
    cut_line: given.cut_line === true,
    after_work: given.after_work === true,
    times: asNumber(given.times) ?? 1,
  };
}

/** The failure that a request meets, once its delay is over. */
async function meetFailure(
  failures: OrderedFailure[],
  { url, method }: FastifyRequest,
  afterWork: boolean,
): Promise<OrderedFailure | undefined> {
  const path = url.replace(/^\/api/, "").replace(/\?.*/, "");
  const failure = failures.find(
    (each) =>
      each.after_work === afterWork &&
      (path === each.path || (!each.path_alone && path.startsWith(`${each.path}/`))) &&
      (each.method ? each.method === method : method !== "OPTIONS"),
  );
  if (!failure) return undefined;
  failure.times -= 1;
  if (failure.times < 1) failures.splice(failures.indexOf(failure), 1);
  if (failure.delay_ms > 0) await new Promise((resolve) => setTimeout(resolve, failure.delay_ms));
  return failure;
}

/** Answers whether the request's connection has ended, and with it the request. */
function endsLine({ raw }: FastifyRequest, { break_off, cut_line }: OrderedFailure): boolean {
  if (cut_line) raw.socket.resetAndDestroy();
  else if (break_off) {
    // Words that are no answer.
    raw.socket.end("\0\r\n");
    // A page that is still sending hears of it once it can send the rest.
    raw.resume();
  }
  return cut_line || break_off;
}

export function failAsOrdered(app: FastifyInstance, house: House): void {
  app.addHook("onRequest", async (request, reply) => {
    const failure = await meetFailure(nextFailures(house), request, false);
    if (failure && endsLine(request, failure)) {
      reply.hijack();
    } else if (failure?.status) {
      return reply.status(failure.status).send({ detail: failure.detail });
    }
  });

  app.addHook("onSend", async (request, reply, payload) => {
    const failure = reply.statusCode < 400 ? await meetFailure(nextFailures(house), request, true) : undefined;
    if (failure && endsLine(request, failure)) return new Promise(() => {});
    if (!failure?.status) return payload;
    reply.status(failure.status).type("application/json; charset=utf-8");
    return JSON.stringify({ detail: failure.detail });
  });
}
