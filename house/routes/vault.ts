/*
 * Sets up the Vault's tables in the House's store, then hands the same senders and house to the
 * routes for uploads, archives, documents, context search and web pages.
 */
import multipart from "@fastify/multipart";
import { documentTables } from "../records/documents";
import { fileTables } from "../records/fileBytes";
import type { Routes } from "../requests";
import { archiveRoutes } from "./vault/archives";
import { contextSearchRoutes } from "./vault/contextSearch";
import { documentRoutes } from "./vault/documents";
import { uploadRoutes } from "./vault/uploads";
import { webPageRoutes } from "./vault/webPages";

/** The member's Vault: what comes in, and what is found and read there. */
export const vaultRoutes: Routes = (senders, house) => {
  fileTables(house.store);
  documentTables(house.store);
  // Fastify doesn't parse multipart/form-data bodies by itself; this plugin adds that.
  senders.app.register(multipart);
  uploadRoutes(senders, house);
  archiveRoutes(senders, house);
  documentRoutes(senders, house);
  contextSearchRoutes(senders, house);
  webPageRoutes(senders, house);
};
