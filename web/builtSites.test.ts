import { mkdtempSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { createServer, type Server } from "node:http";
import type { AddressInfo } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { type Browser, type BrowserContext, chromium, type Page } from "@playwright/test";
import sharp from "sharp";
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { builtPage } from "../house/pages/builtPage";
import { browserLaunch } from "../scripts/browserLaunch";
import { buildPages, type PageName, SITES } from "./pageBuild";

const folder = mkdtempSync(join(tmpdir(), "zorv-sites-"));
const servers: Server[] = [];
let browser: Browser;

/** Serves a built site and answers its address. What `isCut` names breaks off halfway. */
async function serve(site: PageName, isCut = (_path: string) => false): Promise<string> {
  const answer = builtPage(join(folder, site));
  const server = createServer((request, response) => {
    if (!isCut(request.url ?? "")) return answer(request, response);
    const type = request.url?.endsWith(".css") ? "text/css" : "text/javascript";
    response.writeHead(200, { "Content-Length": 1000, "Content-Type": type }).write(" ", () => response.destroy());
  });
  servers.push(server);
  await new Promise<void>((open) => server.listen(0, "localhost", open));
  return `http://localhost:${(server.address() as AddressInfo).port}`;
}

beforeAll(async () => {
  vi.stubEnv("NODE_ENV", "production");
  vi.stubEnv("ZQ_PORTAL_DOMAIN", "house.test");
  vi.stubEnv("ZQ_GATE_URL", "https://door.test/enter");
  await buildPages(SITES, folder);
  browser = await chromium.launch(browserLaunch);
});

afterAll(async () => {
  await browser?.close();
  for (const server of servers) server.close().closeAllConnections();
  rmSync(folder, { recursive: true });
});

test.each(["client", "gate"] as const)("every icon that the %s site names is there in its size", async (site) => {
  const page = readFileSync(join(folder, site, "index.html"), "utf8");
  const manifest = JSON.parse(readFileSync(join(folder, site, "site.webmanifest"), "utf8"));
  const named = [
    ...[...page.matchAll(/sizes="(\d+)x\d+" href="([^"?]+\.png)/g)].map(([, size, path = ""]) => [path, Number(size)]),
    ...manifest.icons.map(({ src, sizes }: Record<string, string>) => [
      src?.split("?")[0],
      Number.parseInt(sizes ?? "", 10),
    ]),
  ];
  const found = named.map(async ([path]) => [path, (await sharp(join(folder, site, path)).metadata()).width]);
  expect(named).toHaveLength(7);
  expect(await Promise.all(found)).toEqual(named);
});

test("the settings of a deployment reach the site's files and its worker", () => {
  const read = (name: string) => readFileSync(join(folder, "gate", name), "utf8");
  const apps = ["door", "client.house", "broker.house", "capital.house", "desk.house", "house", "www.house"];
  const origins = apps.map((name) => `https://${name}.test`);
  expect(JSON.parse(read("site.webmanifest")).scope_extensions).toEqual(
    origins.map((origin) => ({ type: "origin", origin })),
  );
  expect(Object.keys(JSON.parse(read(".well-known/web-app-origin-association")))).toEqual([
    "web_apps",
    ...origins.map((origin) => `${origin}/`),
  ]);
  expect(JSON.parse(read(".well-known/webauthn")).origins).toContain("https://auth.house.test");
  expect(read("siteWorker.js")).toContain("house.test");
});

const ofBoth = ["react", "@fontsource/cinzel", "@fontsource/inter", "@fontsource/jetbrains-mono"];

test.each([
  ["client", [...ofBoth, "@fontsource/tinos", "echarts", "livekit-client", "@mediapipe/selfie_segmentation"]],
  ["gate", ofBoth],
] as const)("the %s site carries the licence notices of what it is made of, each once", (site, packages) => {
  const notices = readFileSync(join(folder, site, "licenses.md"), "utf8");
  const named = [...notices.matchAll(/^## (\S+) - /gm)].map(([, name]) => name);
  for (const name of packages) expect(named.filter((each) => each === name)).toEqual([name]);
  expect(notices).toContain("Copyright 2016 The Inter Project Authors");
});

test.each(["client", "gate"] as const)("the %s page starts with few files, its bootstrap alone first", async (site) => {
  const page = await browser.newPage({ viewport: { width: 390, height: 800 } });
  const scripts: string[] = [];
  const read = (name: string) => readFileSync(join(folder, site, name), "utf8");
  page.on("request", (request) => {
    const { pathname } = new URL(request.url());
    if (pathname.endsWith(".js") && pathname !== "/siteWorker.js") scripts.push(pathname);
  });
  await page.goto(await serve(site));
  await page.locator("#root button").first().waitFor();
  await page.waitForLoadState("networkidle");
  expect(scripts.length).toBeLessThanOrEqual(10);
  // A stale build must be cleared before anything else of the application runs.
  expect(read("index.html").match(/(?<=<script [^>]*src=")[^"]+/g)).toEqual(scripts.slice(0, 1));
  expect(read(scripts[0] ?? "")).not.toMatch(/(from|import)\s*["']/);
  await page.close();
});

test("the terminal's scripts and styles are on their way before its bootstrap is there", async () => {
  const page = await browser.newPage();
  const asked: string[] = [];
  page.on("request", (request) => asked.push(new URL(request.url()).pathname));
  await page.route(/\/assets\/index-.*js$/, () => {});
  await page.goto(await serve("client"), { waitUntil: "commit" });
  for (const file of [
    /startClientTerminal-.*js$/,
    /startClientTerminal-.*css$/,
    /TerminalApp-.*js$/,
    /TerminalApp-.*css$/,
  ]) {
    await expect.poll(() => asked).toContainEqual(expect.stringMatching(file));
  }
  await page.close();
});

/** Answers how often a page has been loaded since. */
function countLoads(page: Page): () => number {
  let loads = 0;
  page.on("request", (request) => {
    if (request.isNavigationRequest()) loads += 1;
  });
  return () => loads;
}

test.each([
  ["application", /startClientTerminal-.*js$/],
  ["first script", /index-.*js$/],
])("a page whose %s was just replaced by a new build loads the new one by itself", async (_part, file) => {
  const page = await browser.newPage({ viewport: { width: 390, height: 800 } });
  const loads = countLoads(page);
  await page.route(file, (route) => (loads() > 1 ? route.continue() : route.fulfill({ status: 404 })));
  await page.goto(await serve("client"));
  await vi.waitFor(() => expect(loads()).toBe(2));
  await page.locator("#root button").first().waitFor();
  await page.close();
});

test("a page whose first script stays missing says so, and doesn't reload for ever", async () => {
  const page = await browser.newPage({ viewport: { width: 390, height: 800 } });
  // Its time passes quickly.
  await page.addInitScript(() => {
    const later = window.setTimeout;
    Object.assign(window, { setTimeout: (act: () => void, wait: number) => later(act, wait / 20) });
  });
  const loads = countLoads(page);
  let asked = 0;
  await page.route(/index-.*js$/, (route) => {
    asked += 1;
    return route.fulfill({ status: 404 });
  });
  await page.goto(await serve("gate"));
  await expect.poll(() => asked).toBeGreaterThan(9);
  expect(loads()).toBe(2);
  expect(await page.getByRole("alert").textContent()).toContain("Check your connection and try again.");
  await page.close();
});

/** Whether a file is asked for the first time. */
const firstAsked = () => {
  const asked = new Set<string>();
  return (path: string) => /^\/(assets|backgrounds)/.test(path) && asked.size < asked.add(path).size;
};

test.each(["client", "gate"] as const)("the %s page opens though each of its files is cut off once", async (site) => {
  const page = await browser.newPage({ viewport: { width: 390, height: 800 } });
  const loads = countLoads(page);
  await page.goto(await serve(site, firstAsked()));
  await page.locator("#root button").first().waitFor();
  await page.waitForLoadState("networkidle");
  expect(loads()).toBe(1);
  await page.close();
});

test("a tab of an earlier build leaves a handed-over sign-in to the page that comes after its reload", async () => {
  const origin = await serve("client");
  const page = await browser.newPage({ viewport: { width: 390, height: 800 } });
  await page.goto(`${origin}/robots.txt`);
  await page.evaluate(() => sessionStorage.setItem("zq_client_version", "20250101-v1"));
  // Holds the reload back, so that the old page gets to do all it wants to.
  await page.addInitScript(() => {
    navigation.addEventListener("navigate", (event) => {
      if (event.navigationType === "reload") event.preventDefault();
    });
  });
  await page.goto(`${origin}/?sso=once#zq_pkce=verifier`);
  await page.waitForFunction(() => sessionStorage.getItem("zq_client_version") !== "20250101-v1");
  await page.evaluate(() => new Promise((idle) => requestIdleCallback(idle)));
  expect(page.url()).toContain("?sso=once#zq_pkce=verifier");
  await page.close();
});

test("a tab that can't keep the stamp of the new build opens instead of reloading for ever", async () => {
  const origin = await serve("client");
  const page = await browser.newPage({ viewport: { width: 390, height: 800 } });
  await page.goto(`${origin}/robots.txt`);
  await page.evaluate(() => sessionStorage.setItem("zq_client_version", "20250101-v1"));
  await page.addInitScript(() => {
    Storage.prototype.setItem = () => {};
  });
  await page.goto(origin);
  await page.locator("#root button").first().waitFor();
  await page.close();
});

/** Opens a plain file of a site, whose window is the worker's as much as the application's, and awaits its worker. */
async function openWithWorker(context: BrowserContext, origin: string): Promise<Page> {
  const page = await context.newPage();
  await page.goto(`${origin}/robots.txt`);
  await page.evaluate(async () => {
    const taken = new Promise((take) => navigator.serviceWorker.addEventListener("controllerchange", take));
    await navigator.serviceWorker.register("/siteWorker.js");
    if (!navigator.serviceWorker.controller) await taken;
  });
  return page;
}

/** Delivers push messages as the browser's push service does, each until the worker is done with it. */
async function pushService(context: BrowserContext, page: Page, origin: string) {
  const tools = await context.newCDPSession(page);
  const registrationId = new Promise<string>((found) => {
    tools.on("ServiceWorker.workerRegistrationUpdated", ({ registrations: [registration] }) => {
      if (registration) found(registration.registrationId);
    });
  });
  await tools.send("ServiceWorker.enable");
  await tools.send("BackgroundService.startObserving", { service: "pushMessaging" });
  await tools.send("BackgroundService.setRecording", { service: "pushMessaging", shouldRecord: true });
  return async (push: object) => {
    const done = new Promise<void>((finish) => {
      tools.on("BackgroundService.backgroundServiceEventReceived", ({ backgroundServiceEvent }) => {
        if (backgroundServiceEvent.eventName === "Push event completed") finish();
      });
    });
    const data = JSON.stringify(push);
    await tools.send("ServiceWorker.deliverPushMessage", { origin, registrationId: await registrationId, data });
    await done;
  };
}

test.each(["client", "gate"] as const)(
  "the %s page brings its worker, and asks nobody but its own site for anything",
  async (site) => {
    const origin = await serve(site);
    const context = await browser.newContext({ viewport: { width: 390, height: 800 } });
    const elsewhere: string[] = [];
    context.on("request", (request) => {
      if (!request.url().startsWith(`${origin}/`)) elsewhere.push(request.url());
    });
    const page = await context.newPage();
    await page.goto(origin);
    const worker = () => page.evaluate(() => navigator.serviceWorker.controller?.scriptURL);
    await expect.poll(worker).toBe(`${origin}/siteWorker.js`);
    expect(await page.textContent("#root")).toBeTruthy();
    expect(elsewhere).toEqual([]);
    await context.close();
  },
);

test("push messages become notifications, and go when the messages were read elsewhere", async () => {
  const origin = await serve("client");
  const context = await browser.newContext({ permissions: ["notifications"] });
  const page = await openWithWorker(context, origin);
  const push = await pushService(context, page, origin);
  const shown = () =>
    page.evaluate(async () => {
      const notifications = await (await navigator.serviceWorker.ready).getNotifications();
      return notifications.map(({ title, tag }) => `${title} ${tag}`).sort();
    });

  for (const title of ["First", "Second"]) await push({ title, conversation_id: "7" });
  await push({ title: "Terms", id: "n" });
  // Read only now: Chromium forgets a notification that is listed while it is being shown.
  expect(await shown()).toEqual(["Second conv:7", "Terms n"]);
  await push({ type: "badge_sync", conversation_id: "7" });
  await expect.poll(shown).toEqual(["Terms n"]);
  await context.close();
});

test("a new version takes over the open pages and clears the caches of the old one", async () => {
  const origin = await serve("client");
  const context = await browser.newContext();
  const page = await openWithWorker(context, origin);
  await page.evaluate(() => Promise.all(["old", "zorv-qent-pwa-v6"].map((name) => caches.open(name))));

  const script = join(folder, "client/siteWorker.js");
  writeFileSync(script, `${readFileSync(script, "utf8")}// newer`);
  await page.evaluate(async () => (await navigator.serviceWorker.ready).update());
  await expect.poll(() => page.evaluate(() => caches.keys())).toEqual(["zorv-qent-pwa-v6"]);
  await context.close();
});

test("a picture whose line broke halfway comes from the worker's cache, else whole from the site", async () => {
  const origin = await serve("client", firstAsked());
  const context = await browser.newContext();
  const page = await openWithWorker(context, origin);
  await page.evaluate(async () => {
    const cache = await caches.open("zorv-qent-pwa-v6");
    await cache.put("/backgrounds/penthouse-day.webp", new Response("kept"));
  });
  const bring = (picture: string) =>
    page.evaluate(async (path) => (await (await fetch(path)).blob()).size, `/backgrounds/${picture}`);
  expect(await bring("penthouse-day.webp")).toBe("kept".length);
  const whole = readFileSync(join(folder, "client/backgrounds/library-dusk.webp")).length;
  expect(await bring("library-dusk.webp")).toBe(whole);
  await context.close();
});

test("without a network the worker answers from its cache, and fails where that is empty", async () => {
  const origin = await serve("client");
  const context = await browser.newContext();
  const page = await openWithWorker(context, origin);
  await page.evaluate(async () => {
    const cache = await caches.open("zorv-qent-pwa-v6");
    await cache.put("/index.html", new Response("kept page", { headers: { "Content-Type": "text/html" } }));
  });
  servers.at(-1)?.close().closeAllConnections();

  await page.goto(`${origin}/listings`);
  expect(await page.textContent("body")).toBe("kept page");
  expect(await page.evaluate(() => fetch("/assets/app.js").catch((failure) => failure.name))).toBe("TypeError");
  await page.evaluate(() => caches.delete("zorv-qent-pwa-v6"));
  await expect(page.goto(`${origin}/listings`)).rejects.toThrow("ERR_");
  await context.close();
});
