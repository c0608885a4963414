import { reloadAfterOtherBuild } from "../startup/buildStampGuard";
import { installChunkReloadGuard } from "../startup/chunkReloadGuard";
import { installViewportCalibration } from "../viewport/viewportCalibration";
import { startDeployRefreshWatcher } from "./deployRefresh";
import { startSiteWorker } from "./siteWorkerRegistration";

let started = false;

/** Starts what every page of ours runs beside its views. Only the first call in a page does more than measure it. */
export function registerPwaServiceWorker(): void {
  if (typeof window === "undefined") return;
  installViewportCalibration();
  if (started) return;
  started = true;
  installChunkReloadGuard();
  if (reloadAfterOtherBuild()) return;
  startDeployRefreshWatcher();
  startSiteWorker();
}
