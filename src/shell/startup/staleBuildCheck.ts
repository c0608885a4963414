import { lastingStorage } from "../browserStorage";
import { APP_VERSION_KEY, BUILD_VERSION } from "./buildVersion";
import { reloadPage } from "./reloadPage";
import { deleteResponseCaches } from "./responseCaches";

/** Throws away what an earlier build left in the browser. Answers whether the page reloads instead of going on. */
export async function clearStaleBuild(): Promise<boolean> {
  try {
    const stored = lastingStorage.read(APP_VERSION_KEY);
    if (stored === BUILD_VERSION) return false;
    const controlled = Boolean(navigator.serviceWorker?.controller);
    const stale = stored !== null || controlled || (await caches.keys()).length > 0;
    if (stale) await deleteResponseCaches();
    const marked = lastingStorage.write(APP_VERSION_KEY, BUILD_VERSION);
    // Without the mark the next start would reload again, and so on.
    if (!stale || !marked) return false;
    reloadPage();
    return true;
  } catch {
    return false;
  }
}
