import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { CHUNK_RELOADED_KEY } from "../startup/chunkReloadGuard";
import { reloadPage } from "../startup/reloadPage";
import { startSiteWorker } from "./siteWorkerRegistration";

vi.mock("../startup/reloadPage", () => ({ reloadPage: vi.fn() }));

/** The browser's side of service workers, with one registration. */
function makeWorkers(controller: object | null) {
  const installing = Object.assign(new EventTarget(), { state: "installing", postMessage: vi.fn() });
  const registration = Object.assign(new EventTarget(), {
    installing,
    update: vi.fn(async () => {}),
    unregister: vi.fn(async () => true),
  });
  const workers = Object.assign(new EventTarget(), {
    controller,
    register: vi.fn(async () => registration),
    getRegistrations: vi.fn(async () => [registration]),
  });
  const takeOver = () => workers.dispatchEvent(new Event("controllerchange"));
  return { container: workers as unknown as ServiceWorkerContainer, workers, registration, installing, takeOver };
}

beforeEach(() => {
  sessionStorage.clear();
  vi.useFakeTimers({ toFake: ["Date"], now: new Date("2026-12-22T10:00:00Z") });
});

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
  vi.mocked(reloadPage).mockClear();
});

test("a new worker is told to take over, on a page that already has one", async () => {
  const { container, workers, registration, installing } = makeWorkers(null);
  startSiteWorker(container);
  await vi.waitFor(() => expect(registration.update).toHaveBeenCalled());
  expect(workers.register).toHaveBeenCalledExactlyOnceWith("/siteWorker.js");

  const install = () => {
    registration.dispatchEvent(new Event("updatefound"));
    installing.state = "installed";
    installing.dispatchEvent(new Event("statechange"));
  };
  install();
  expect(installing.postMessage).not.toHaveBeenCalled();
  workers.controller = {};
  install();
  expect(installing.postMessage).toHaveBeenCalledWith({ type: "SKIP_WAITING" });
});

test("the first worker of a page takes over without a reload, the next one with a single one", () => {
  const { container, takeOver } = makeWorkers(null);
  startSiteWorker(container);
  takeOver();
  expect(reloadPage).not.toHaveBeenCalled();

  sessionStorage.setItem(CHUNK_RELOADED_KEY, "preload:old.js");
  takeOver();
  vi.setSystemTime(Date.now() + 90_000);
  takeOver();
  expect(reloadPage).toHaveBeenCalledOnce();
  expect(sessionStorage.getItem(CHUNK_RELOADED_KEY)).toBeNull();
});

test("a tab reloads for new workers at most once a minute, and never when it can't keep count", () => {
  const openPage = () => {
    const { container, takeOver } = makeWorkers({});
    startSiteWorker(container);
    takeOver();
  };
  openPage();
  vi.setSystemTime(Date.now() + 59_999);
  openPage();
  expect(reloadPage).toHaveBeenCalledTimes(1);
  vi.setSystemTime(Date.now() + 1);
  openPage();
  expect(reloadPage).toHaveBeenCalledTimes(2);

  vi.spyOn(Storage.prototype, "setItem").mockImplementation(() => {});
  vi.setSystemTime(Date.now() + 60_000);
  openPage();
  expect(reloadPage).toHaveBeenCalledTimes(2);
});

test("a code that is shown once outlasts a new worker", () => {
  const code = document.body.appendChild(document.createElement("code"));
  code.toggleAttribute("data-zq-unrepeatable");
  const { container, takeOver } = makeWorkers({});
  startSiteWorker(container);
  takeOver();
  expect(reloadPage).not.toHaveBeenCalled();
  code.remove();
});

test.each([
  ["the mobile app", "__ZORV_QENT_NATIVE__", {}],
  ["the desktop shell", "__ZORV_DESKTOP__", { invoke: async () => true }],
])("in %s no worker stays registered", async (_app, name, bridge) => {
  vi.stubGlobal(name, bridge);
  const { container, workers, registration } = makeWorkers({});
  startSiteWorker(container);
  await vi.waitFor(() => expect(registration.unregister).toHaveBeenCalledOnce());
  expect(workers.register).not.toHaveBeenCalled();
});
