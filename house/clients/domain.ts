/*
 * Gathers the routes, Desk moves and seed for client records and identity papers into one domain,
 * together with the two panels a client can open: the account and the notices.
 */
import type { Domain } from "../domain";
import { clientRecordRoutes } from "./clientRecordRoutes";
import { clientRecordMoves } from "./clientRecords";
import { kycPaperRoutes } from "./kycPaperRoutes";
import { kycPaperMoves } from "./kycPapers";
import { seedClientRecords } from "./seedClientRecords";

export const domain: Domain = {
  routes: [clientRecordRoutes, kycPaperRoutes],
  moves: [clientRecordMoves, kycPaperMoves],
  seed: { clientRecords: seedClientRecords },
  capabilities: [
    { id: "client.account.open", label: "Account", panel_id: "account" },
    { id: "client.notices.open", label: "Notices", panel_id: "notices" },
  ],
};
