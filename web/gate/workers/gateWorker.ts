import {
  bringToWindow,
  pushPlace,
  pushWords,
  readPush,
  showNotification,
} from "../../../src/messaging/worker/pushDisplay";
import { asRecord, asText, firstText, type ReplyRecord } from "../../../src/session/requests/replyFields";
import { API_PATH_PREFIXES, serveNetworkFirst } from "../../../src/shell/networkFirst";
import { isTrustedZorvOrigin } from "../../../src/shell/viewport/parentSafeArea";
import type { WorkerScope } from "../../../src/shell/workerScope";

declare const self: WorkerScope;

const gateApiPaths = API_PATH_PREFIXES.filter((path) => path !== "/notifications/" && path !== "/house/");

/** The address that a click opens. A push may lead to another of the House's sites, but nowhere else. */
function clickAddress(notification: ReplyRecord, siteOrigin: string): string {
  try {
    const { origin, href } = new URL(asText(notification.url), siteOrigin);
    return origin === siteOrigin || isTrustedZorvOrigin(origin) ? href : "/";
  } catch {
    return "/";
  }
}

/** The gate's worker: it answers the page's requests and shows push messages plainly. */
export function GatePwaServiceWorker(worker: WorkerScope): void {
  serveNetworkFirst(worker, gateApiPaths);
  worker.addEventListener("push", (event) => {
    const push = readPush(event.data);
    event.waitUntil(
      showNotification(worker, {
        ...pushWords(push),
        tag: firstText(push, "dedup_key", "id") || "zq-push",
        data: { ...pushPlace(push), url: asText(push.url) || "/" },
      }),
    );
  });
  worker.addEventListener("notificationclick", (event) => {
    event.notification.close();
    const notification = asRecord(event.notification.data);
    event.waitUntil(
      bringToWindow(
        worker,
        { type: "zq:push-notification-click", notification },
        clickAddress(notification, worker.location.origin),
      ),
    );
  });
}

GatePwaServiceWorker(self);
