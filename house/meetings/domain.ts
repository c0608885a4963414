import type { Domain } from "../domain";
import { liveVoiceDesk } from "./liveVoiceDesk";
import { liveVoiceRoutes } from "./liveVoiceRoutes";
import { meetingDesk } from "./meetingDesk";
import { roomRoutes } from "./roomRoutes";
import { signalRoutes } from "./signalRoutes";

export const domain: Domain = {
  routes: [roomRoutes, signalRoutes, liveVoiceRoutes],
  desk: [meetingDesk, liveVoiceDesk],
};
