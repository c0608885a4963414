import { asRecord, asText } from "./replyFields";

export const AUTH_TIMEOUT_MS = 15_000;

/** What the member reads when a sign-in, session check or recovery gets no answer in time. */
class AuthTimeoutError extends Error {
  override readonly name = "AbortError";
  readonly code = "AUTH_TIMEOUT";
  readonly status = 504;

  constructor() {
    super("Verification timed out — please try again.");
  }
}

/** Whether a failure is a time-out or an abort of any origin. */
export function isAuthTimeout(failure: unknown): boolean {
  const { code, name, message } = asRecord(failure);
  return (
    code === "AUTH_TIMEOUT" ||
    name === "AbortError" ||
    name === "TimeoutError" ||
    /timed?\s*out|aborted/i.test(asText(message))
  );
}

/** A request that gives up after a bounded wait. The caller's own abort is reported with the same failure. */
export async function fetchWithTimeout(
  address: RequestInfo | URL,
  options: RequestInit = {},
  timeoutMs: number = AUTH_TIMEOUT_MS,
  send: typeof fetch = globalThis.fetch,
): Promise<Response> {
  const callerSignal = options.signal;
  const controller = new AbortController();
  const followCaller = () => controller.abort(callerSignal?.reason);
  if (callerSignal?.aborted) followCaller();
  else callerSignal?.addEventListener("abort", followCaller, { once: true });

  const wait = Number.isFinite(timeoutMs) && timeoutMs > 0 ? timeoutMs : AUTH_TIMEOUT_MS;
  const timer = setTimeout(() => controller.abort(), wait);
  try {
    return await send(address, { ...options, signal: controller.signal });
  } catch (failure) {
    throw controller.signal.aborted || isAuthTimeout(failure) ? new AuthTimeoutError() : failure;
  } finally {
    clearTimeout(timer);
    callerSignal?.removeEventListener("abort", followCaller);
  }
}
