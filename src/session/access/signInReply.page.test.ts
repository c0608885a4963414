import { afterEach, expect, test, vi } from "vitest";
import { handleSignInReply } from "./signInReply";

afterEach(() => vi.unstubAllGlobals());

test.each([
  [{ role: "client", token: "t" }, { type: "zq:standalone-token-refresh", portal: "client", token: "t" }, ["t"]],
  [{ role: "broker", portal: "broker", token: "t" }, { type: "zq:standalone-auth", portal: "broker", token: "t" }, []],
  // A gate that stored an empty token would open the portal without a session at its next start.
  [{ gate: "disabled" }, undefined, [""]],
])("inside the gate's frame %j tells the gate %j", async (reply, message, adopted) => {
  const postMessage = vi.fn();
  const adopt = vi.fn(async () => {});
  vi.stubGlobal("parent", { postMessage });
  vi.stubGlobal("matchMedia", () => ({ matches: true }));
  expect(await handleSignInReply(reply, adopt)).toBe("");
  expect(postMessage.mock.calls.map(([told]) => told)).toEqual(message ? [message] : []);
  expect(adopt.mock.calls.flatMap(([token]: unknown[]) => token)).toEqual(adopted);
});
