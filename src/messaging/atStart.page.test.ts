/*
 * Checks that importing atStart is enough for a device's push endpoint to be unsubscribed once its
 * member signs out or another signs in, but not when the same member only gets a new name.
 */
import { expect, test, vi } from "vitest";
import { clearStoredSession, storeMember, storeToken } from "../session/sessionStore";
import { standInHouse } from "../session/standInHouse";
import "./atStart";
import { enableDesktopNotifications } from "./push/pushRegistration";

/**
 * Only the middle part holds data: the account, as `sub`, and the role.
 */
const sessionOf = (sub: string) => `h.${btoa(JSON.stringify({ sub, role: "client" }))}.s`;

function signInDaniel() {
  storeToken(sessionOf("daniel"));
  storeMember({ role: "client", name: "Daniel Okafor" });
}

test.each([
  ["somebody else has signed in, and reads the terms", signInDaniel],
  ["they have left at the end of their session", clearStoredSession],
])("a device no longer rings for its member once %s", async (_when, change) => {
  vi.stubGlobal("Notification", { permission: "granted" });
  vi.spyOn(navigator.serviceWorker, "getRegistration").mockResolvedValue({} as never);
  const sent = standInHouse();
  const ended = () => sent.filter(({ route }) => route.endsWith("/push-unsubscribe")).map(({ body }) => body.endpoint);
  storeToken(sessionOf("layla"));
  storeMember({ role: "client", name: "Layla Haddad" });
  const { endpoint } = await enableDesktopNotifications();
  // The account is still "layla", so this change must not end the subscription.
  storeMember({ role: "client", name: "Layla H. Haddad" });
  await enableDesktopNotifications();
  expect(ended()).toEqual([]);
  change();
  // Nothing hands the test a promise for the unsubscribing, so it looks until the request has gone
  // out.
  await vi.waitFor(() => expect(ended()).toEqual([endpoint]));
});
