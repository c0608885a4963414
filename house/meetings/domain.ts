/*
 * Joins four sets of routes, two Desk parts and one capability, for meetings and for live voice
 * alike, into a single value of the type Domain.
 */
import type { Domain } from "../domain";
import { liveVoiceDesk } from "./liveVoiceDesk";
import { liveVoiceRoutes } from "./liveVoiceRoutes";
import { meetingDesk } from "./meetingDesk";
import { recordRoutes } from "./recordRoutes";
import { roomRoutes } from "./roomRoutes";
import { signalRoutes } from "./signalRoutes";

export const domain: Domain = {
  routes: [roomRoutes, signalRoutes, recordRoutes, liveVoiceRoutes],
  desk: [meetingDesk, liveVoiceDesk],
  capabilities: [{ id: "shared.meetings.open", label: "Meetings", panel_id: "shared_meetings" }],
};
