/** How the call's sentences about a failed screen share begin. */
const SCREEN_SHARE_FAILURE_PREFIXES = [
  "Screen sharing is blocked",
  "Screen sharing isn't available",
  "The screen could not be captured",
  "Screen share could not start",
];

/** Whether a status says that sharing the screen failed: the next attempt takes it away, and leaves any other. */
export const isScreenShareErrorText = (status: unknown): boolean =>
  typeof status === "string" && SCREEN_SHARE_FAILURE_PREFIXES.some((beginning) => status.startsWith(beginning));

const LONGEST_REASON = 60;
const SHARE_FAILURES: Readonly<Record<string, string>> = {
  NotAllowedError:
    "Screen sharing is blocked — allow screen recording for this browser in your system settings, then try again.",
  NotSupportedError: "Screen sharing isn't available in this browser or on this device.",
  TypeError: "Screen sharing isn't available in this browser or on this device.",
  NotReadableError: "The screen could not be captured — close other apps that are sharing it and try again.",
};

/** Why the screen isn't shared; "" when the member took it back themselves. */
export function screenShareErrorMessage(failure: unknown): string {
  const { name = "", message = String(failure ?? "") } = failure instanceof Error ? failure : {};
  const isTakenBack = name === "NotAllowedError" && message.trim().toLowerCase() === "permission denied";
  if (name === "AbortError" || isTakenBack) return "";
  const reason = message ? ` (${message.slice(0, LONGEST_REASON)})` : "";
  return SHARE_FAILURES[name] ?? `Screen share could not start${reason}.`;
}
