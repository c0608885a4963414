/*
 * Gathers the mail routes, the Desk's moves and sections, two named seeds and one capability into
 * a single record; the work itself is done in the modules that it imports.
 */
import type { Domain } from "../domain";
import { businessRoutes } from "./businessRoutes";
import { seedBusinessMail } from "./businessSeed";
import { mailDesk, mailMoves } from "./mailDesk";
import { mailRoutes } from "./mailRoutes";
import { memberMailRoutes } from "./memberMailRoutes";
import { seedMail } from "./seedMail";

export const domain: Domain = {
  routes: [mailRoutes, memberMailRoutes, businessRoutes],
  moves: [mailMoves],
  desk: [mailDesk],
  seed: { mail: seedMail, business_mail: seedBusinessMail },
  capabilities: [{ id: "shared.mailbox.open", label: "Mailbox Settings", panel_id: "shared_mailbox" }],
};
