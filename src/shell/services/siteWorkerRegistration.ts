import { tabStorage } from "../browserStorage";
import { isNativeShellWindow } from "../desktopShell";
import { CHUNK_RELOADED_KEY } from "../startup/chunkReloadGuard";
import { reloadPage } from "../startup/reloadPage";
import { holdsUnrepeatable } from "../startup/unrepeatable";

/** Both sites serve their worker here. */
export const SITE_WORKER_URL = "/siteWorker.js";

/** Per tab: when the page last reloaded for a new worker, in milliseconds. */
export const WORKER_RELOAD_KEY = "zq_sw_controller_reload_ts";
const WORKER_RELOAD_GAP_MS = 60_000;

const ignore = () => {};

async function forEachRegistration(
  workers: ServiceWorkerContainer,
  act: (registration: ServiceWorkerRegistration) => Promise<unknown>,
): Promise<void> {
  const registrations = await workers.getRegistrations();
  await Promise.allSettled(registrations.map(act));
}

/** Lets a new worker take over at once instead of when the last tab closes. */
function takeOverWhenInstalled(workers: ServiceWorkerContainer, registration: ServiceWorkerRegistration): void {
  registration.addEventListener("updatefound", () => {
    const worker = registration.installing;
    worker?.addEventListener("statechange", () => {
      if (worker.state === "installed" && workers.controller) worker.postMessage({ type: "SKIP_WAITING" });
    });
  });
}

/** Reloads the page when another worker takes over, for its files may belong to another build. */
function reloadWithNewWorker(workers: ServiceWorkerContainer): void {
  let controlled = workers.controller !== null;
  let reloading = false;
  workers.addEventListener("controllerchange", () => {
    if (!controlled) {
      controlled = true;
      return;
    }
    // The refresh banner offers the new build instead.
    if (holdsUnrepeatable()) return;
    const last = Number(tabStorage.read(WORKER_RELOAD_KEY));
    if (reloading || Date.now() - last < WORKER_RELOAD_GAP_MS) return;
    if (!tabStorage.write(WORKER_RELOAD_KEY, String(Date.now()))) return;
    reloading = true;
    tabStorage.remove(CHUNK_RELOADED_KEY);
    reloadPage();
  });
}

async function registerSiteWorker(workers: ServiceWorkerContainer): Promise<void> {
  reloadWithNewWorker(workers);
  try {
    const registration = await workers.register(SITE_WORKER_URL);
    takeOverWhenInstalled(workers, registration);
  } catch (error) {
    console.debug("[ZazaDude] ServiceWorker registration skipped:", error);
  }
  await forEachRegistration(workers, (registration) => registration.update());
}

/** Registers the site's service worker once the page has loaded. The apps bring their own files, so there none stays. */
export function startSiteWorker(workers: ServiceWorkerContainer | undefined = navigator.serviceWorker): void {
  if (!workers) return;
  if (isNativeShellWindow()) {
    forEachRegistration(workers, (registration) => registration.unregister()).catch(ignore);
    return;
  }
  const register = () => {
    registerSiteWorker(workers).catch(ignore);
  };
  if (document.readyState === "complete") register();
  else window.addEventListener("load", register, { once: true });
}
