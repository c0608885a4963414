import { failureText, replyFailureText } from "../requests/replyFailure";
import { asRecord, parsedJson, type ReplyRecord } from "../requests/replyFields";
import { bearerHeader, onceHeader } from "../requests/requestHeaders";
import { AUTH_TIMEOUT_MS, fetchWithTimeout } from "../requests/timedRequest";

/** A request that the identity service refused. */
export class AuthRequestError extends Error {
  override readonly name = "AuthRequestError";

  constructor(
    message: string,
    readonly status: number,
    /** The reply's JSON, or nothing when it had none. */
    readonly payload?: unknown,
  ) {
    super(message);
  }
}

export interface AuthRequestOptions {
  method?: string;
  token?: string;
  body?: ReplyRecord;
  timeoutMs?: number;
}

/**
 * What a success says. Text that isn't JSON is somebody else's page, such as a hotel network's: it fails as a lost
 * connection does, for the House was never asked.
 */
export function ownAnswer(text: string): ReplyRecord {
  const answer = parsedJson(text);
  if (answer === undefined && text.trim()) throw new TypeError("The answer isn't the House's.");
  return asRecord(answer);
}

/** Asks the identity service and answers its reply's JSON, an empty record when it says nothing. */
export async function authRequest(
  apiBase: string,
  path: string,
  { method = "GET", token = "", body, timeoutMs = AUTH_TIMEOUT_MS }: AuthRequestOptions = {},
): Promise<ReplyRecord> {
  const headers: Record<string, string> = {
    Accept: "application/json",
    "X-Zorv-Cookie-Session": "1",
    ...bearerHeader(token),
    ...(body && { "Content-Type": "application/json" }),
    ...(token && method !== "GET" && onceHeader(apiBase)),
  };
  let text = "";
  const reply = await fetchWithTimeout(
    apiBase.replace(/\/+$/, "") + path,
    { method, headers, credentials: "include", body: body && JSON.stringify(body) },
    timeoutMs,
    async (address, request) => {
      if (typeof fetch !== "function") throw new Error("Global fetch is unavailable");
      const answer = await fetch(address, request);
      // Within the time-out too: a body that stalls would keep the member waiting for ever.
      text = await answer.text();
      return answer;
    },
  );
  if (reply.ok) return ownAnswer(text);
  const payload = parsedJson(text);
  const message = replyFailureText(payload, `Authentication failed (${reply.status})`, ["detail", "message"]);
  throw new AuthRequestError(message, reply.status, payload);
}

/** What the member reads when an identity request failed: its own words, or `otherwise` when it has none. */
export function authFailureText(failure: unknown, otherwise: string): string {
  return failure instanceof TypeError
    ? "Unable to connect to authentication service."
    : failureText(failure, otherwise);
}

export const UNIFORM_SIGN_IN_FAILURE = "Those credentials could not be verified.";

/** Words a locked seat like wrong credentials, so that guessing tells nothing about a seat. */
export function uniformSignInError(failure: unknown): unknown {
  const { status } = asRecord(failure);
  return status === 401 || status === 423 ? new AuthRequestError(UNIFORM_SIGN_IN_FAILURE, 401) : failure;
}
