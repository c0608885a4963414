/*
 * Assembles the Vault: it sets up the tables, then registers form parsing and the groups of
 * routes, which all share one store.
 */
import multipart from "@fastify/multipart";
import type { Routes } from "../routes";
import { contextSearchRoutes } from "./contextSearchRoutes";
import { documentRoutes } from "./documentRoutes";
import { documentTables } from "./documents";
import { fileTables } from "./fileBytes";
import { archiveRoutes } from "./filing/archiveRoutes";
import { uploadRoutes } from "./filing/uploadRoutes";

/** The member's Vault: what comes in, and what is found and read there. */
export const vaultRoutes: Routes = (senders, house) => {
  fileTables(house.store);
  documentTables(house.store);
  // Fastify has no parser of its own for multipart forms.
  senders.app.register(multipart);
  uploadRoutes(senders, house);
  archiveRoutes(senders, house);
  documentRoutes(senders, house);
  contextSearchRoutes(senders, house);
};
