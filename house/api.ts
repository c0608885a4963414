import websocket from "@fastify/websocket";
import Fastify, { type FastifyInstance, type FastifyReply } from "fastify";
import { PORTAL_DEV_PORTS } from "../src/shell/portalNames";
import { accountTables } from "./accounts";
import { jsonRecordTables } from "./jsonRecords";
import type { Moves } from "./moves";
import { failAsOrdered } from "./orderedFailures";
import { outboxTables } from "./outbox";
import { accessRequestMoves } from "./records/accessRequests";
import { seedListings } from "./records/listings";
import { operationMoves } from "./records/operations";
import { Refusal } from "./refusal";
import { type Routes, sendersTo } from "./requests";
import { capabilityRoutes, operationDeskRoutes } from "./routes/capabilities";
import { chatRoutes } from "./routes/chat";
import { conciergeStreamRoutes } from "./routes/conciergeStream";
import { corporateRoutes } from "./routes/corporate";
import { counselRoutes } from "./routes/counsel";
import { deskRoutes } from "./routes/desk";
import { exportRoutes } from "./routes/exports";
import { identityRoutes } from "./routes/identity";
import { mapRoutes } from "./routes/map";
import { marketRoutes } from "./routes/market";
import { membershipRoutes } from "./routes/membership";
import { placeRoutes } from "./routes/places";
import { sessionRoutes } from "./routes/session";
import { termsRoutes } from "./routes/terms";
import { vaultRoutes } from "./routes/vault";
import { seedHistory } from "./seed/history";
import { seedMembers } from "./seed/members";
import { type House, sessionTables } from "./sessions";
import { openStore, type Store } from "./store";
import { tokenTables } from "./tokens";

/** Answered below "/api" on the ports of both pages. */
const domains: Routes[] = [
  sessionRoutes,
  identityRoutes,
  membershipRoutes,
  termsRoutes,
  chatRoutes,
  conciergeStreamRoutes,
  marketRoutes,
  vaultRoutes,
  exportRoutes,
  placeRoutes,
  mapRoutes,
  counselRoutes,
  corporateRoutes,
  capabilityRoutes,
];

/** The Desk's page and its plain requests, on a port of their own. */
const deskDomains: Routes[] = [deskRoutes, operationDeskRoutes];

/** What the Desk can do to records: buttons on its page, and plain requests there. */
const moves: readonly Moves[] = [accessRequestMoves, operationMoves];

/** What a new House begins with; a later entry finds what the earlier ones have written. */
const startingData: Record<string, (store: Store) => void> = {
  members: seedMembers,
  listings: seedListings,
  history: seedHistory,
};

/** Creates the tables that several domains share; each domain creates its own with its routes. */
function createSharedTables(store: Store): void {
  for (const tables of [accountTables, sessionTables, tokenTables, outboxTables, jsonRecordTables]) tables(store);
}

/** Writes the starting data that isn't there yet: all of it or, when the House is interrupted, none. */
function writeStartingData(store: Store): void {
  store.inTransaction(() => {
    for (const [name, write] of Object.entries(startingData)) {
      if (store.readSetting(`seed ${name}`)) continue;
      write(store);
      store.writeSetting(`seed ${name}`, "done");
    }
  });
}

const portalOrigins = new Set(Object.values(PORTAL_DEV_PORTS).map((port) => `http://localhost:${port}`));

function answerFailure(failure: Error & { statusCode?: number }, _request: unknown, reply: FastifyReply) {
  if (failure instanceof Refusal) return reply.status(failure.status).send({ detail: failure.detail });
  const status = failure.statusCode ?? 500;
  if (status < 500) return reply.status(status).send({ detail: failure.message });
  console.error(failure);
  return reply.status(500).send({ detail: "The House could not complete that request. Please try again." });
}

/** An application whose failures all carry a `detail` sentence. */
function newApp(): FastifyInstance {
  // An address that can't be read fails before it reaches any route. Attachments travel inside a message's request.
  const app = Fastify({ frameworkErrors: answerFailure, bodyLimit: 512 * 1024 * 1024 });
  const readJson = app.getDefaultJsonParser("error", "error");
  // A request that says it sends JSON may send nothing.
  app.removeContentTypeParser("application/json");
  app.addContentTypeParser("application/json", { parseAs: "string" }, (request, body, done) =>
    body.length === 0 ? done(null) : readJson(request, String(body), done),
  );
  app.setErrorHandler(answerFailure);
  app.setNotFoundHandler((request, reply) =>
    reply.status(404).send({ detail: `The House has nothing at ${request.method} ${request.url.split("?")[0]}.` }),
  );
  return app;
}

/** A page of one portal may call the House on another portal's port, with credentials; other sites may not. */
function admitPortalOrigins(app: FastifyInstance): void {
  app.addHook("onRequest", async (request, reply) => {
    const { origin } = request.headers;
    reply.header("Vary", "Origin");
    if (!origin || !portalOrigins.has(origin)) return;
    reply.header("Access-Control-Allow-Origin", origin).header("Access-Control-Allow-Credentials", "true");
    if (request.method !== "OPTIONS") return;
    return reply
      .header("Access-Control-Allow-Methods", "GET, POST, PUT, PATCH, DELETE")
      .header("Access-Control-Allow-Headers", request.headers["access-control-request-headers"] ?? "")
      .status(204)
      .send();
  });
}

/** Only the Desk's own page and requests from outside a browser may play the House. */
function refuseOtherPages(app: FastifyInstance): void {
  app.addHook("onRequest", async ({ headers: { origin, host } }, reply) => {
    // A foreign page could frame this one out of sight and have its buttons pressed.
    reply.header("Content-Security-Policy", "frame-ancestors 'none'");
    if (origin && origin !== `http://${host}`) throw new Refusal(403, "The Desk's page answers its own requests only.");
  });
}

export interface HouseApi {
  house: House;
  /** Answers "/api/…". */
  app: FastifyInstance;
  /** Adds the paths of the Desk's page, which is a site of its own. */
  desk: FastifyInstance;
  close(): Promise<void>;
}

/** The House without its ports; tests send requests with `app.inject`. */
export async function openApi(dataFile = ":memory:"): Promise<HouseApi> {
  const store = openStore(dataFile);
  createSharedTables(store);
  const house: House = {
    store,
    termsRequired: () => false,
    moves,
    nextFailures: [],
    nextReplies: [],
    beginAgain: () => {
      house.nextFailures.length = 0;
      house.nextReplies.length = 0;
      store.empty();
      createSharedTables(store);
      writeStartingData(store);
    },
  };

  const app = newApp();
  admitPortalOrigins(app);
  failAsOrdered(app, house);
  app.register(websocket);
  app.register(
    async (api) => {
      for (const routes of domains) routes(sendersTo(api, house), house);
    },
    { prefix: "/api" },
  );
  const desk = newApp();
  refuseOtherPages(desk);
  for (const routes of deskDomains) routes(sendersTo(desk, house), house);
  await Promise.all([app.ready(), desk.ready()]);

  writeStartingData(store);
  return {
    house,
    app,
    desk,
    close: async () => {
      await Promise.all([app.close(), desk.close()]);
      store.close();
    },
  };
}
