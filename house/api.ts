import websocket from "@fastify/websocket";
import type { FastifyInstance } from "fastify";
import { accountTables } from "./accounts";
import { clientRecordRoutes, noticeDeskRoutes } from "./clients/clientRecordRoutes";
import { clientRecordMoves } from "./clients/clientRecords";
import { kycPaperRoutes } from "./clients/kycPaperRoutes";
import { kycPaperMoves } from "./clients/kycPapers";
import { seedClientRecords } from "./clients/seedClientRecords";
import { chatRoutes } from "./conversations/chatRoutes";
import { conciergeStreamRoutes } from "./conversations/conciergeStreamRoutes";
import { counselRoutes } from "./conversations/counselRoutes";
import { dictationDeskRoutes, dictationRoutes } from "./conversations/dictation/dictationRoutes";
import { exportRoutes } from "./conversations/exportRoutes";
import { capabilityRoutes, operationDeskRoutes } from "./conversations/operations/capabilityRoutes";
import { operationMoves } from "./conversations/operations/operations";
import { seedHistory } from "./conversations/seedHistory";
import { corporateDeskRoutes, corporateRoutes, projectDraftRoutes } from "./corporate/corporateRoutes";
import { projectMoves } from "./corporate/projects";
import { seedCorporate } from "./corporate/seedCorporate";
import { offplanRoutes } from "./holdings/offplanRoutes";
import { seedManagedProperties } from "./holdings/seedManagedProperties";
import { homeMoves } from "./homes/homeMoves";
import { listingRoutes } from "./homes/listingRoutes";
import { seedListings } from "./homes/listings";
import { jsonRecordTables } from "./jsonRecords";
import { disposalRoutes } from "./mandates/disposalRoutes";
import { disposalMoves } from "./mandates/disposals";
import { requirementRoutes } from "./mandates/requirementRoutes";
import { seedDisposals } from "./mandates/seedDisposals";
import { marketRoutes } from "./market/marketRoutes";
import { accessRequestMoves } from "./membership/accessRequests";
import { termsRoutes } from "./membership/agreements/termsRoutes";
import { seedMembers } from "./membership/demoMembers";
import { identityRoutes } from "./membership/identity/identityRoutes";
import { sessionRoutes } from "./membership/identity/sessionRoutes";
import { membershipRoutes } from "./membership/membershipRoutes";
import type { Moves } from "./moves";
import { noteRoutes } from "./notes/noteRoutes";
import { seedNotes } from "./notes/seedNotes";
import { failAsOrdered } from "./orderedFailures";
import { outboxTables } from "./outbox";
import { deskRoutes } from "./pages/deskRoutes";
import { mapRoutes } from "./places/mapRoutes";
import { placeRoutes } from "./places/placeRoutes";
import { enquiryMoves } from "./requests/enquiries";
import { homeRequestRoutes } from "./requests/homeRequestRoutes";
import { offerMoves } from "./requests/offers";
import { seedHomeRequests } from "./requests/seedHomeRequests";
import { viewingMoves } from "./requests/viewingMoves";
import { viewingRoutes } from "./requests/viewingRoutes";
import { roomRoutes } from "./rooms/roomRoutes";
import { type Routes, sendersTo } from "./routes";
import { type House, sessionTables } from "./sessions";
import { openStore, type Store } from "./store";
import { tokenTables } from "./tokens";
import { seedShares } from "./vault/sharing/seedShares";
import { sharingRoutes } from "./vault/sharing/sharingRoutes";
import { vaultRoutes } from "./vault/vaultRoutes";
import { workspacePanelRoutes } from "./web/workspacePanels";
import { admitPortalOrigins, newApp, refuseOtherPages } from "./webApp";

/*
 * Everything the House can do is entered in the lists below. Where to find what its routes share:
 *
 * requests.ts    who may send a request: `members`, `newcomers`, `anyone`; sockets.ts  `acceptSockets`
 * jsonRecords.ts records of any kind; moves.ts  what others do to them; notifications.ts  `tell` their member
 * ownClient.ts   for a path with a client's id, which answers that client alone
 * refusal.ts     `throw new Refusal(status, "What failed and what to do.")`
 * accounts.ts    people, their seats at the desks, organisations and access codes
 * sessions.ts    who is signed in; tokens.ts  links and codes that work once; outbox.ts  what would have been mailed
 * store.ts       the database; records/  what several domains show; files/  what is done with members' files
 * dictation.ts   what the House understands of speech
 * concierge/     what the concierge answers; pages/  what stands on the ports beside the requests
 */

/** Answered below "/api" on the ports of both pages. */
const domains: Routes[] = [
  sessionRoutes,
  identityRoutes,
  membershipRoutes,
  termsRoutes,
  chatRoutes,
  conciergeStreamRoutes,
  dictationRoutes,
  marketRoutes,
  vaultRoutes,
  exportRoutes,
  listingRoutes,
  homeRequestRoutes,
  viewingRoutes,
  clientRecordRoutes,
  kycPaperRoutes,
  requirementRoutes,
  roomRoutes,
  disposalRoutes,
  placeRoutes,
  mapRoutes,
  counselRoutes,
  corporateRoutes,
  projectDraftRoutes,
  capabilityRoutes,
  noteRoutes,
  offplanRoutes,
  sharingRoutes,
  workspacePanelRoutes,
];

/** The Desk's page and its plain requests, on a port of their own. */
const deskDomains: Routes[] = [
  deskRoutes,
  operationDeskRoutes,
  dictationDeskRoutes,
  corporateDeskRoutes,
  noticeDeskRoutes,
];

/** What the Desk can do to records: buttons on its page, and plain requests there. */
const moves: readonly Moves[] = [
  accessRequestMoves,
  clientRecordMoves,
  enquiryMoves,
  viewingMoves,
  offerMoves,
  kycPaperMoves,
  disposalMoves,
  projectMoves,
  homeMoves,
  operationMoves,
];

/** What a new House begins with; a later entry finds what the earlier ones have written. */
const startingData: Record<string, (store: Store) => void> = {
  members: seedMembers,
  listings: seedListings,
  history: seedHistory,
  homeRequests: seedHomeRequests,
  notes: seedNotes,
  shares: seedShares,
  disposals: seedDisposals,
  corporate: seedCorporate,
  clientRecords: seedClientRecords,
  managedProperties: seedManagedProperties,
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
    nextDictations: [],
    beginAgain: () => {
      house.nextFailures.length = 0;
      house.nextReplies.length = 0;
      house.nextDictations.length = 0;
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
