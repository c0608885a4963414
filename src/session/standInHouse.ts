import { vi } from "vitest";
import { API_BASE_URL } from "../shell/apiAddresses";
import { asRecord, isRecord, type ReplyRecord } from "./requests/replyFields";

export interface SentRequest {
  /** Method and path, such as "POST /auth/mfa/verify". */
  route: string;
  body: ReplyRecord;
}

type Answer = object | ((body: ReplyRecord) => object | Promise<object>);

/** A refusal with a sentence for the member. */
export const refused = (status: number, detail: string) => ({ status, detail });

/** An answer that the test gives when it is time. */
export function heldAnswer() {
  let give: (reply: object) => void = () => {};
  const reply = new Promise<object>((resolve) => {
    give = resolve;
  });
  return { answer: () => reply, give: (value: object) => give(value) };
}

const bodyOf = (body: unknown): ReplyRecord =>
  body instanceof FormData ? Object.fromEntries(body) : asRecord(JSON.parse(String(body ?? "{}")));

/**
 * Stands in for the House at the network's edge, below the page's own API base and "https://house.example". A route
 * without an answer gets an empty success; an answer's own `status` is the reply's. Gives back what it is sent, newest
 * last.
 */
export function standInHouse(answers: Record<string, Answer> = {}): SentRequest[] {
  const sent: SentRequest[] = [];
  vi.stubGlobal("fetch", async (address: string, { method = "GET", body, signal }: RequestInit = {}) => {
    signal?.throwIfAborted();
    const path = address.replace(API_BASE_URL, "").replace("https://house.example", "");
    const request = { route: `${method} ${path}`, body: bodyOf(body instanceof Blob ? await body.text() : body) };
    sent.push(request);
    const answer = answers[request.route] ?? {};
    const reply = typeof answer === "function" ? await answer(request.body) : answer;
    if (reply instanceof Response) return reply;
    return Response.json(reply, { status: isRecord(reply) && typeof reply.status === "number" ? reply.status : 200 });
  });
  return sent;
}
