import { lastingStorage, tabStorage } from "../browserStorage";
import { APP_VERSION_KEY, BUILD_VERSION } from "./buildVersion";
import { CHUNK_RELOADED_KEY } from "./chunkReloadGuard";
import { reloadPage } from "./reloadPage";
import { deleteResponseCaches } from "./responseCaches";

const readStamp = () => lastingStorage.read(APP_VERSION_KEY) ?? tabStorage.read(APP_VERSION_KEY);

/** Notes the build that runs. Answers whether the page reloads because another one ran here last. */
export function reloadAfterOtherBuild(): boolean {
  const last = readStamp();
  for (const storage of [lastingStorage, tabStorage]) {
    if (storage.read(APP_VERSION_KEY) !== BUILD_VERSION) storage.write(APP_VERSION_KEY, BUILD_VERSION);
  }
  // A stamp that doesn't read back would reload the page again and again.
  if (!last || last === BUILD_VERSION || readStamp() !== BUILD_VERSION) return false;
  deleteResponseCaches().catch(() => {});
  tabStorage.remove(CHUNK_RELOADED_KEY);
  reloadPage();
  return true;
}
