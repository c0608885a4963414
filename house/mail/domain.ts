import type { Domain } from "../domain";
import { mailDesk, mailMoves } from "./mailDesk";
import { mailRoutes } from "./mailRoutes";
import { seedMail } from "./seedMail";

export const domain: Domain = {
  routes: [mailRoutes],
  moves: [mailMoves],
  desk: [mailDesk],
  seed: { mail: seedMail },
};
