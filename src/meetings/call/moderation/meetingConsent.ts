import { askHouse } from "../../../session/requests/askHouse";
import type { CallSession } from "../session/callState";

/** Tells the House what the member agrees to. Its answer changes nothing here. */
export function postMeetingConsent({ wish, clientKey }: CallSession, recording: boolean, ai: boolean): void {
  if (!wish.roomId) return;
  const body = {
    t: wish.token,
    client_key: clientKey,
    user_name: wish.userName || "Guest",
    recording_consent: recording,
    ai_consent: ai,
    accepted: recording || ai,
  };
  const path = `/meetings/join/${encodeURIComponent(wish.roomId)}/consent`;
  void askHouse(path, { body, mayBeEmpty: true }).catch(() => {});
}
