/*
 * Gets a room's join token from its record or, if the House refuses that, from the member's own
 * rights in the room. Failures are thrown in words fit for the member.
 */
import { askHouse, HouseRefusal } from "../../session/requests/askHouse";
import { asRecord, asText } from "../../session/requests/replyFields";

const UNAVAILABLE = "Meeting credentials unavailable for this room.";

/** Asks the House for the token of a room that the member may join. */
export async function readRoomJoinToken(roomName: string): Promise<string> {
  const room = encodeURIComponent(roomName);
  const ask = async (path: string) => {
    try {
      return asRecord(await askHouse(path));
    } catch (failure) {
      // Only a refusal with a status lets the second route be tried; after a lost connection it
      // would fail likewise.
      if (failure instanceof HouseRefusal && failure.status) return undefined;
      throw new Error("Could not reach the meeting service.");
    }
  };
  const record = await ask(`/meetings/room/${room}`);
  if (record) {
    const token = asText(record.join_token) || asText(asRecord(record.room).join_token);
    if (!token) throw new Error("Join token missing from room record.");
    return token;
  }
  const token = asText((await ask(`/meetings/${room}/me`))?.join_token);
  if (!token) throw new Error(UNAVAILABLE);
  return token;
}
