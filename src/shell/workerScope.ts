interface WorkerEvent extends Event {
  /** Keeps the worker alive until the work is done. */
  waitUntil(work: Promise<unknown>): void;
}

interface WorkerEvents {
  install: WorkerEvent & {
    /** Chromium alone has it so far. */
    addRoutes?(routes: { condition: { requestMethod: string }; source: "network" }[]): Promise<void>;
  };
  activate: WorkerEvent;
  message: MessageEvent<unknown>;
  fetch: Event & { readonly request: Request; respondWith(reply: Promise<Response>): void };
  push: WorkerEvent & { readonly data: PushText | null };
  notificationclick: WorkerEvent & { readonly action: string; readonly notification: Notification };
}

export interface PushText {
  json(): unknown;
  text(): string;
}

export interface PageWindow {
  readonly url: string;
  postMessage(message: unknown): void;
  focus(): Promise<unknown>;
}

/** What our service workers use of their global scope; TypeScript's own types of it can't stand beside a page's. */
export interface WorkerScope {
  readonly location: { readonly origin: string };
  readonly registration: ServiceWorkerRegistration;
  readonly clients: {
    matchAll(options: { type: "window"; includeUncontrolled: boolean }): Promise<readonly PageWindow[]>;
    openWindow(address: string): Promise<unknown>;
    claim(): Promise<void>;
  };
  skipWaiting(): Promise<void>;
  addEventListener<Name extends keyof WorkerEvents>(name: Name, listener: (event: WorkerEvents[Name]) => void): void;
}

/** Lets a new version of a worker take over the open pages at once, not only when the last of them has closed. */
export function takeOverAtOnce(worker: WorkerScope, prepare: () => Promise<unknown> = async () => {}): void {
  worker.addEventListener("install", (event) => event.waitUntil(worker.skipWaiting()));
  worker.addEventListener("activate", (event) => event.waitUntil(prepare().then(() => worker.clients.claim())));
}
