import { isNativeShellWindow } from "../desktopShell";
import { deleteResponseCaches } from "../startup/responseCaches";
import styles from "./deployRefresh.module.css";

const DEPLOY_CHECK_INTERVAL_MS = 300_000;
const DEPLOY_CHECK_MIN_GAP_MS = 30_000;
const NATIVE_DEPLOY_CHECK_INTERVAL_MS = 60_000;
const NATIVE_DEPLOY_CHECK_MIN_GAP_MS = 10_000;
const NATIVE_DEPLOY_FIRST_CHECK_MS = 4_000;

export const DEPLOY_REFRESH_BANNER_ID = "zq-deploy-refresh";

declare module "../houseEvents" {
  interface HouseEvents {
    /** A hosting shell may raise it when its window comes to the front. */
    "zq:window-focus": undefined;
  }
}

interface WatcherOverrides {
  window?: Window;
  document?: Document;
  request?: typeof fetch;
}

/** Ends the watch of this page, while there is one. */
let removePageWatcher: (() => void) | undefined;

/** The path of the script that a built page starts with; its name changes with every build. */
function findBuildScript(page: Document): string | undefined {
  const scripts = [...page.querySelectorAll<HTMLScriptElement>('script[type="module" i][src*="/assets/" i]')];
  return scripts.map(({ src }) => new URL(src, document.baseURI).pathname).find((path) => /\.js$/i.test(path));
}

/** Says that a new build is live. Drawn by hand, for the views below it may be the ones that need the new build. */
export function showDeployRefreshBanner(view: Document, refresh: () => void): void {
  if (view.getElementById(DEPLOY_REFRESH_BANNER_ID)) return;
  const button = view.createElement("button");
  button.type = "button";
  button.className = styles.refresh ?? "";
  button.textContent = "REFRESH";
  button.addEventListener("click", refresh);

  const text = view.createElement("span");
  text.textContent = "A NEW VERSION OF ZORV QENT IS LIVE — REFRESH TO USE IT";

  const banner = view.createElement("div");
  banner.id = DEPLOY_REFRESH_BANNER_ID;
  banner.className = styles.banner ?? "";
  banner.setAttribute("role", "status");
  banner.setAttribute("data-testid", "deploy-refresh");
  banner.append(text, button);
  view.body.append(banner);
}

/** The build that the site serves now, or nothing when it can't be told. */
async function findLiveBuild(request: typeof fetch, address: string): Promise<string | undefined> {
  try {
    const reply = await request(address, { cache: "no-store" });
    return reply.ok ? findBuildScript(new DOMParser().parseFromString(await reply.text(), "text/html")) : undefined;
  } catch {
    // Offline, or the site is just being replaced: the next check will tell.
    return undefined;
  }
}

/** Looks now and then whether another build is live, and then offers to refresh. Returns what ends the watch. */
export function startDeployRefreshWatcher(overrides: WatcherOverrides = {}): () => void {
  if (!overrides.window && removePageWatcher) return removePageWatcher;
  const page = overrides.window ?? globalThis.window;
  const view = overrides.document ?? page?.document;
  const request = overrides.request ?? globalThis.fetch;
  const running = view && findBuildScript(view);
  if (!page || !request || !running) return () => {};

  const native = isNativeShellWindow(page);
  const leastGap = native ? NATIVE_DEPLOY_CHECK_MIN_GAP_MS : DEPLOY_CHECK_MIN_GAP_MS;
  const watch = new AbortController();
  let lastCheck = Number.NEGATIVE_INFINITY;

  const refresh = async () => {
    // The apps' caches could bring the old build back.
    if (native) await deleteResponseCaches().catch(() => {});
    page.location.reload();
  };

  const check = async () => {
    if (Date.now() - lastCheck < leastGap) return;
    lastCheck = Date.now();
    const live = await findLiveBuild(request, native ? `/?_zq_ts=${lastCheck}` : "/");
    if (!live || live === running || watch.signal.aborted) return;
    watch.abort();
    showDeployRefreshBanner(view, refresh);
  };

  const listen = (target: EventTarget, event: string, listener: (event: Event) => void) =>
    target.addEventListener(event, listener, { signal: watch.signal });
  listen(view, "visibilitychange", () => {
    if (view.visibilityState === "visible") check();
  });
  listen(page, "focus", check);
  listen(page, "zq:window-focus", check);
  listen(page, "zorv:part-missing", check);
  listen(page, "pageshow", (event) => {
    if ((event as PageTransitionEvent).persisted) check();
  });
  const period = setInterval(check, native ? NATIVE_DEPLOY_CHECK_INTERVAL_MS : DEPLOY_CHECK_INTERVAL_MS);
  const early = native ? setTimeout(check, NATIVE_DEPLOY_FIRST_CHECK_MS) : undefined;
  watch.signal.addEventListener("abort", () => {
    clearInterval(period);
    clearTimeout(early);
  });

  const remove = () => {
    watch.abort();
    if (removePageWatcher === remove) removePageWatcher = undefined;
  };
  if (!overrides.window) removePageWatcher = remove;
  return remove;
}
