import multipart from "@fastify/multipart";
import { documentTables } from "../records/documents";
import { fileTables } from "../records/fileBytes";
import type { Routes } from "../sessions";
import { archiveRoutes } from "./vault/archives";
import { contextSearchRoutes } from "./vault/contextSearch";
import { documentRoutes } from "./vault/documents";
import { uploadRoutes } from "./vault/uploads";
import { webPageRoutes } from "./vault/webPages";

/** The member's Vault: what comes in, and what is found and read there. */
export const vaultRoutes: Routes = (app, house) => {
  fileTables(house.store);
  documentTables(house.store);
  app.register(multipart);
  uploadRoutes(app, house);
  archiveRoutes(app, house);
  documentRoutes(app, house);
  contextSearchRoutes(app, house);
  webPageRoutes(app, house);
};
