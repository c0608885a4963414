import { displayPushes } from "../../../src/messaging/worker/pushDisplay";
import { takeOverAtOnce, type WorkerScope } from "../../../src/shell/workerScope";

declare const self: WorkerScope;

/** Shows push messages and nothing else, for a host that brings the page's files itself. */
export function DesktopPushServiceWorker(worker: WorkerScope): void {
  takeOverAtOnce(worker);
  displayPushes(worker);
}

DesktopPushServiceWorker(self);
