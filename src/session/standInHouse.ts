import { vi } from "vitest";
import { asRecord, type ReplyRecord } from "./replyFields";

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

/**
 * Stands in for the House at the network's edge, below "https://house.example". A route without an answer gets an empty
 * success. Gives back what it is sent, newest last.
 */
export function standInHouse(answers: Record<string, Answer> = {}): SentRequest[] {
  const sent: SentRequest[] = [];
  vi.stubGlobal("fetch", async (address: string, { method = "GET", body }: RequestInit = {}) => {
    const request = {
      route: `${method} ${address.replace("https://house.example", "")}`,
      body: asRecord(JSON.parse(String(body ?? "{}"))),
    };
    sent.push(request);
    const answer = answers[request.route] ?? {};
    const reply = asRecord(typeof answer === "function" ? await answer(request.body) : answer);
    return Response.json(reply, { status: typeof reply.status === "number" ? reply.status : 200 });
  });
  return sent;
}
