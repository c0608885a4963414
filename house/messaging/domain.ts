/*
 * Gathers what messaging gives to the house into one Domain value: its routes, moves, desk, seeds
 * and a capability. Apart from the small adapter for the chat tables it holds no logic and only
 * lists what its neighbours export.
 */
import type { Domain } from "../domain";
import type { Routes } from "../routes";
import { attachmentRoutes } from "./attachmentRoutes";
import { sharePapersOfChats } from "./cards";
import { chatTables } from "./chats";
import { groupRoutes } from "./groupRoutes";
import { insightRoutes } from "./insight/insightRoutes";
import { liveRoutes } from "./live/liveRoutes";
import { messagingDesk } from "./messagingDesk";
import { messagingRoutes } from "./messagingRoutes";
import { representationMoves } from "./people";
import { peopleRoutes } from "./peopleRoutes";
import { profileRoutes } from "./profiles";
import { seedMessaging } from "./seedMessaging";
import { whatsAppMoves, whatsAppRoutes } from "./whatsAppLinks";

/**
 * Has the shape of a route module but registers no handler. It stands first in routes, so whoever
 * runs them in order gets to chatTables before the handlers are set up.
 */
const tables: Routes = (_, { store }) => chatTables(store);

export const domain: Domain = {
  routes: [
    tables,
    messagingRoutes,
    attachmentRoutes,
    groupRoutes,
    peopleRoutes,
    profileRoutes,
    insightRoutes,
    liveRoutes,
    whatsAppRoutes,
  ],
  moves: [representationMoves, whatsAppMoves],
  desk: [messagingDesk],
  seed: { messaging: seedMessaging, sharedInChats: sharePapersOfChats },
  capabilities: [{ id: "messages.open", label: "Messages & Email", panel_id: "messages" }],
};
