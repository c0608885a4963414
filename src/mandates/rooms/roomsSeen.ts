import { useSyncExternalStore } from "react";
import { useHouseRecords } from "../../session/loading/houseRecords";
import { asNumber, asText, firstId, parsedRecord } from "../../session/requests/replyFields";
import { lastingStorage } from "../../shell/browserStorage";
import { liveValue } from "../../shell/liveValue";
import { clientRooms } from "../records/clientLists";
import type { DealRoomListRow } from "./roomRecords";

const KEY = "zorv_rooms_seen";
/** Counts the marks, for the views that show them. */
const marks = liveValue(0);

/** Up to which movement the client has seen each room, in milliseconds. */
export const readRoomsSeen = () => parsedRecord(lastingStorage.read(KEY));

function seenUpTo(roomId: string): number {
  const seen = readRoomsSeen();
  return (Object.hasOwn(seen, roomId) && asNumber(seen[roomId])) || 0;
}

/** Marks a room as seen up to its last movement: what the desk wrote since then is news. */
export function markRoomSeen(roomId: string, updated: string | undefined): void {
  const time = Date.parse(updated ?? "");
  // Another view may have shown more of it already.
  if (!(time > seenUpTo(roomId))) return;
  lastingStorage.write(KEY, JSON.stringify({ ...readRoomsSeen(), [roomId]: time }));
  marks.set(marks.get() + 1);
}

export const hasUnseenRoomMovement = ({ id, updated }: Pick<DealRoomListRow, "id" | "updated">): boolean =>
  Date.parse(updated ?? "") > seenUpTo(id);

/** Draws a view again once a room has been seen. */
export const useRoomMarks = (): number => useSyncExternalStore(marks.subscribe, marks.get);

/** In how many rooms something has moved since the client looked. */
export function useUnseenRooms(clientId: string): number {
  const { answer = [] } = useHouseRecords(clientRooms, clientId);
  useRoomMarks();
  // `readRoomRow` comes with the deal rooms' own code; this counts for the menu, which is there from the start.
  return answer.filter((row) => hasUnseenRoomMovement({ id: firstId(row, "id"), updated: asText(row.updated) })).length;
}
