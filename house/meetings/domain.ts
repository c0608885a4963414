import type { Domain } from "../domain";
import { meetingDesk } from "./meetingDesk";
import { roomRoutes } from "./roomRoutes";
import { signalRoutes } from "./signalRoutes";

export const domain: Domain = {
  routes: [roomRoutes, signalRoutes],
  desk: [meetingDesk],
};
