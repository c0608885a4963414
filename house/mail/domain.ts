import type { Domain } from "../domain";
import { mailDesk, mailMoves } from "./mailDesk";
import { mailRoutes } from "./mailRoutes";
import { memberMailRoutes } from "./memberMailRoutes";
import { seedMail } from "./seedMail";

export const domain: Domain = {
  routes: [mailRoutes, memberMailRoutes],
  moves: [mailMoves],
  desk: [mailDesk],
  seed: { mail: seedMail },
};
