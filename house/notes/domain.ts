/*
 * Gathers the notes' routes, seed and capability for the house to take up.
 */
import type { Domain } from "../domain";
import { noteRoutes } from "./noteRoutes";
import { seedNotes } from "./seedNotes";

export const domain: Domain = {
  routes: [noteRoutes],
  seed: { notes: seedNotes },
  capabilities: [{ id: "notes.open", label: "Notes", panel_id: "notes" }],
};
