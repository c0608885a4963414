import websocket from "@fastify/websocket";
import type { FastifyInstance } from "fastify";
import { accountTables } from "./accounts";
import { jsonRecordTables } from "./jsonRecords";
import { failAsOrdered } from "./orderedFailures";
import { outboxTables } from "./outbox";
import { deskRoutes } from "./pages/deskRoutes";
import { answerRepeats } from "./repeats";
import { sendersTo } from "./routes";
import { type House, sessionTables } from "./sessions";
import { openStore, type Store } from "./store";
import { tokenTables } from "./tokens";
import { admitPortalOrigins, newApp, refuseOtherPages } from "./webApp";

/** Everything the House can do. A new House's data is written in this order, and later data builds on earlier. */
const domains = (
  await Promise.all([
    import("./membership/domain"),
    import("./homes/domain"),
    import("./conversations/domain"),
    import("./requests/domain"),
    import("./notes/domain"),
    import("./vault/domain"),
    import("./mandates/domain"),
    import("./corporate/domain"),
    import("./clients/domain"),
    import("./holdings/domain"),
    import("./inventory/domain"),
    import("./rooms/domain"),
    import("./signatures/domain"),
    import("./invitations/domain"),
    import("./messaging/domain"),
    import("./mail/domain"),
    import("./notifications/domain"),
    import("./meetings/domain"),
    import("./calendar/domain"),
    import("./market/domain"),
    import("./places/domain"),
    import("./web/domain"),
  ])
).map(({ domain }) => domain);

/** Creates the tables that several domains share; each domain creates its own with its routes. */
function createSharedTables(store: Store): void {
  for (const tables of [accountTables, sessionTables, tokenTables, outboxTables, jsonRecordTables]) tables(store);
}

/** Writes the starting data that isn't there yet: all of it or, when the House is interrupted, none. */
function writeStartingData(store: Store): void {
  store.inTransaction(() => {
    for (const [name, write] of domains.flatMap(({ seed = {} }) => Object.entries(seed))) {
      if (store.readSetting(`seed ${name}`)) continue;
      write(store);
      store.writeSetting(`seed ${name}`, "done");
    }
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
    domains,
    orders: new Map(),
    beginAgain: () => {
      house.orders.clear();
      store.empty();
      createSharedTables(store);
      writeStartingData(store);
    },
  };

  const app = newApp();
  admitPortalOrigins(app);
  answerRepeats(app, house);
  failAsOrdered(app, house);
  app.register(websocket);
  app.register(
    async (api) => {
      const senders = sendersTo(api, house);
      for (const routes of domains.flatMap(({ routes = [] }) => routes)) routes(senders, house);
    },
    { prefix: "/api" },
  );
  const desk = newApp();
  refuseOtherPages(desk);
  deskRoutes(sendersTo(desk, house), house);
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
