import type { Domain } from "../domain";
import type { Routes } from "../routes";
import { attachmentRoutes } from "./attachmentRoutes";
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
import { sharedPaperTables } from "./sharedPapers";
import { whatsAppMoves, whatsAppRoutes } from "./whatsAppLinks";

const tables: Routes = (_, { store }) => {
  chatTables(store);
  sharedPaperTables(store);
};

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
  seed: { messaging: seedMessaging },
  capabilities: [{ id: "messages.open", label: "Messages & Email", panel_id: "messages" }],
};
