import { displayPushes } from "../../../src/messaging/worker/pushDisplay";
import { serveNetworkFirst } from "../../../src/shell/networkFirst";
import type { WorkerScope } from "../../../src/shell/workerScope";

declare const self: WorkerScope;

/** The Client Terminal's worker: it answers the page's requests and shows push messages. */
export function PwaServiceWorker(worker: WorkerScope): void {
  serveNetworkFirst(worker);
  displayPushes(worker);
}

PwaServiceWorker(self);
