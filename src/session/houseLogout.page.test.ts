import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { API_BASE_URL, GATE_URL, resolveGateOrigin } from "../shell/apiAddresses";
import { EMBEDDED_STANDALONE_KEY } from "../shell/displayMode";
import { houseLogout } from "./houseLogout";
import { getStoredToken, storeToken } from "./sessionStore";
import { addSignOutTask } from "./signOutTasks";

const ownAddress = location.origin + location.pathname;
const left = vi.fn();
const house = vi.fn(async () => new Response(null, { status: 204 }));
const gate = { postMessage: vi.fn() };

/** Sees where the page would go, and keeps it here. */
const onNavigate = (event: NavigateEvent) => {
  event.preventDefault();
  left(event.navigationType, event.destination.url);
};

beforeEach(async () => {
  await page.viewport(1280, 800);
  navigation.addEventListener("navigate", onNavigate);
  vi.stubGlobal("fetch", house);
  vi.stubGlobal("parent", window);
  storeToken("stored");
});

afterEach(() => {
  navigation.removeEventListener("navigate", onNavigate);
  vi.unstubAllGlobals();
  vi.clearAllMocks();
  sessionStorage.clear();
  localStorage.clear();
});

test("a click signs out everywhere: tasks see the session, the House ends it, the page leaves for the gate", () => {
  const seen: unknown[] = [];
  const failing = addSignOutTask(() => {
    throw new Error("no push service");
  });
  const watching = addSignOutTask((session) => {
    seen.push(session, getStoredToken());
  });
  const exit = document.createElement("button");
  exit.addEventListener("click", houseLogout);
  exit.click();
  failing();
  watching();

  expect(seen).toEqual([{ apiBase: API_BASE_URL, token: "stored" }, "stored"]);
  expect(house).toHaveBeenCalledExactlyOnceWith(`${API_BASE_URL}/auth/logout`, {
    method: "POST",
    credentials: "include",
    keepalive: true,
    headers: { Authorization: "Bearer stored" },
  });
  expect(getStoredToken()).toBe("");
  expect(left).toHaveBeenCalledExactlyOnceWith("replace", new URL(GATE_URL).href);
});

test("an app or a phone starts again at its own address, unless the gate is asked for", async () => {
  await page.viewport(400, 800);
  history.replaceState(null, "", `${ownAddress}?panel=home#top`);
  left.mockClear();
  houseLogout();
  expect(left).toHaveBeenCalledExactlyOnceWith("replace", ownAddress);
  houseLogout({ forceGate: true });
  expect(left).toHaveBeenLastCalledWith("replace", new URL(GATE_URL).href);
});

test("a portal framed by the gate tells it and stays; in any other frame it leaves by itself", () => {
  vi.stubGlobal("parent", gate);
  houseLogout();
  expect(gate.postMessage).not.toHaveBeenCalled();
  expect(left).toHaveBeenCalledOnce();

  sessionStorage.setItem(EMBEDDED_STANDALONE_KEY, "1");
  houseLogout();
  expect(gate.postMessage).toHaveBeenCalledExactlyOnceWith({ type: "zq:standalone-logout" }, resolveGateOrigin());
  expect(sessionStorage.getItem(EMBEDDED_STANDALONE_KEY)).toBe("1");
  expect(left).toHaveBeenCalledOnce();

  houseLogout({ forceGate: true });
  expect(left).toHaveBeenCalledTimes(2);
});

test("without a session and a back end there is nothing to end, but the page still leaves", () => {
  houseLogout({ token: "", apiBase: "" });
  expect(house).not.toHaveBeenCalled();
  expect(left).toHaveBeenCalledOnce();
});
