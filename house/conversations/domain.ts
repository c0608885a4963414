/*
 * Gathers what the conversations folder adds to the House into one Domain value: its routes,
 * moves, seeded history, Desk handlers and capabilities.
 */
import type { Domain } from "../domain";
import { chatRoutes } from "./chatRoutes";
import { conciergeDesk } from "./conciergeDesk";
import { conciergeStreamRoutes } from "./conciergeStreamRoutes";
import { toolRoutes } from "./console/toolRoutes";
import { toolRunMoves } from "./console/toolRuns";
import { counselRoutes } from "./counselRoutes";
import { dictationRoutes } from "./dictation/dictationRoutes";
import { exportRoutes } from "./exportRoutes";
import { capabilityRoutes } from "./operations/capabilityRoutes";
import { operationDesk } from "./operations/operationDesk";
import { operationMoves } from "./operations/operations";
import { seedHistory } from "./seedHistory";

/**
 * Routes that are written but not listed here are not part of this domain. Both capabilities name
 * a panel and no operation; capabilityRoutes reports such an entry with the mode "panel" instead
 * of "confirm".
 */
export const domain: Domain = {
  routes: [
    chatRoutes,
    conciergeStreamRoutes,
    counselRoutes,
    dictationRoutes,
    exportRoutes,
    capabilityRoutes,
    toolRoutes,
  ],
  moves: [operationMoves, toolRunMoves],
  seed: { history: seedHistory },
  desk: [operationDesk, conciergeDesk],
  capabilities: [
    { id: "legal.open", label: "Legal", panel_id: "legal" },
    { id: "chat.operations.open", label: "Actions", panel_id: "chat_operations" },
  ],
};
