import { createServer, type IncomingMessage, type Server, type ServerResponse } from "node:http";
import type { AddressInfo } from "node:net";
import type { Duplex } from "node:stream";
import { PORTAL_DEV_PORTS, type PortalName } from "../src/shell/portalNames";
import { type HouseApi, openApi } from "./api";
import { portalPage } from "./pages/portalPage";

/** The Desk's page: where a person or a test plays the House. */
export const DESK_PAGE_PORT = 5180;

/** Answers the requests on a page's port that don't go to the House. */
export type PageHandler = (request: IncomingMessage, response: ServerResponse) => void;

type HousePage = "client" | "gate" | "desk";

export interface HouseSettings {
  /** Where the House keeps its data: a file, or ":memory:". */
  dataFile: string;
  pages: Record<HousePage, PageHandler>;
  /** Take the pages' own websocket requests, as a development server's live reload does. */
  pageSockets?: Record<HousePage, Server>;
  /** Listen on any free ports: a browser that is told of them finds the House under its usual addresses all the same. */
  onFreePorts?: boolean;
  /** Opens what answers, which may give way to another while the House is open. */
  openApi?: typeof openApi;
}

export interface OpenHouse extends HouseApi {
  /** On which port the House listens for what is sent to its usual one. */
  listensOn: ReadonlyMap<number, number>;
}

interface Site {
  port: number;
  answer: PageHandler;
  upgrade?: (request: IncomingMessage, socket: Duplex, head: Buffer) => void;
}

const isApiCall = (request: IncomingMessage) => /^\/api(?=[/?]|$)/.test(request.url ?? "");

/** What a page can't say of itself: only the gate frames other portals, and no foreign window holds on to one. */
function pageHeaders(portal: HousePage): Headers {
  const gate = portal === "gate" ? "" : `http://localhost:${PORTAL_DEV_PORTS.gate}`;
  return new Headers({
    "Content-Security-Policy": `frame-ancestors 'self' ${gate}`,
    "Cross-Origin-Opener-Policy": "same-origin",
  });
}

/** A page with the House behind "/api" on the same port. */
function pageSite(portal: HousePage, api: HouseApi, { pages, pageSockets }: HouseSettings): Site {
  const headers = pageHeaders(portal);
  return {
    port: PORTAL_DEV_PORTS[portal],
    answer: (request, response) =>
      isApiCall(request) ? api.app.routing(request, response) : pages[portal](request, response.setHeaders(headers)),
    upgrade: (request, socket, head) => {
      const taker = isApiCall(request) ? api.app.server : pageSockets?.[portal];
      if (!taker?.emit("upgrade", request, socket, head)) socket.destroy();
    },
  };
}

function plainSite(portal: PortalName): Site {
  return {
    port: PORTAL_DEV_PORTS[portal],
    answer: (_request, response) => {
      response.setHeader("Content-Type", "text/html; charset=utf-8").end(portalPage(portal));
    },
  };
}

/**
 * Passkeys refuse an address in numbers, so those are sent to localhost. A name that merely points at this machine is
 * refused: it is how a foreign site would reach the House.
 */
function welcome(site: Site, request: IncomingMessage, response: ServerResponse): void {
  const { host = "" } = request.headers;
  if (host === `localhost:${site.port}`) {
    site.answer(request, response);
  } else if (/^(127\.0\.0\.1|\[::1\]):\d+$/.test(host)) {
    response.writeHead(307, { Location: `http://localhost:${site.port}${request.url}` }).end();
  } else {
    response.writeHead(421).end(`This House answers at http://localhost:${site.port} only.`);
  }
}

interface OpenSite {
  usualPort: number;
  port: number;
  /** At once and with everything that is still connected. */
  close(): Promise<void>;
}

function listen(site: Site, port: number): Promise<OpenSite> {
  // A large file on a slow line takes longer than the five minutes that a request usually has.
  const server = createServer({ requestTimeout: 0 }, (request, response) => welcome(site, request, response));
  server.on("upgrade", (request, socket, head) => {
    if (site.upgrade && request.headers.host === `localhost:${site.port}`) site.upgrade(request, socket, head);
    else socket.destroy();
  });
  const sockets = new Set<Duplex>();
  server.on("connection", (socket) => {
    sockets.add(socket);
    socket.on("close", () => sockets.delete(socket));
  });
  const close = () =>
    new Promise<void>((resolve) => {
      server.close(() => resolve());
      for (const socket of sockets) socket.destroy();
    });
  return new Promise((resolve, reject) => {
    server.once("error", (failure: NodeJS.ErrnoException) => {
      const told = `Port ${site.port} is taken. The House may be running already; if not, close what uses the port.`;
      reject(failure.code === "EADDRINUSE" ? new Error(told) : failure);
    });
    server.listen(port, "127.0.0.1", () =>
      resolve({ usualPort: site.port, port: (server.address() as AddressInfo).port, close }),
    );
  });
}

/** Opens the House with its pages on their fixed ports of this machine. */
export async function openHouse(settings: HouseSettings): Promise<OpenHouse> {
  const api = await (settings.openApi ?? openApi)(settings.dataFile);
  const sites: Site[] = [
    pageSite("client", api, settings),
    pageSite("gate", api, settings),
    pageSite("desk", api, settings),
    plainSite("broker"),
    plainSite("capital"),
    { port: DESK_PAGE_PORT, answer: (request, response) => api.desk.routing(request, response) },
  ];
  const opened = await Promise.allSettled(sites.map((site) => listen(site, settings.onFreePorts ? 0 : site.port)));
  const openSites = opened.flatMap((each) => (each.status === "fulfilled" ? [each.value] : []));
  const close = async () => {
    await Promise.all(openSites.map((site) => site.close()));
    await api.close();
  };
  const failed = opened.find((each) => each.status === "rejected");
  if (failed) {
    await close();
    throw failed.reason;
  }
  return { ...api, close, listensOn: new Map(openSites.map(({ usualPort, port }) => [usualPort, port])) };
}
