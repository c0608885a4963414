import type { Server } from "node:http";
import { resolve } from "node:path";
import { createServer } from "vite";
import type { PageHandler } from "../house/server";
import { type PageName, pageConfig } from "../web/pageBuild";

/** Serves a page from its sources and reloads it when they change; `socket` brings the page's own websocket. */
export async function livePage(page: PageName, socket: Server): Promise<PageHandler> {
  const vite = await createServer({
    ...pageConfig(page, "development"),
    appType: "spa",
    server: { middlewareMode: true, ws: { server: socket } },
  });
  // It lies outside the page's root, where each file would be watched alone, and lost once git replaces it.
  vite.watcher.add(resolve(import.meta.dirname, "../src"));
  return (request, response) => {
    // Only built pages have parts there. One that is still open must learn that they are gone, not get this page.
    if (request.url?.startsWith("/assets/")) response.writeHead(404).end();
    else vite.middlewares(request, response);
  };
}
