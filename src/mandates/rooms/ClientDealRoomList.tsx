/*
 * Shows the client's transaction rooms as a grid of cards and, above it, the room that is open, if
 * one is. The list is read once for both: a card and the open room get the same rows, the room by
 * its id. `useOpenedRecord` holds which room is open; a card's press sets it, and the room's way
 * back clears it and has the list read anew. The open room is keyed by its id, so that another one
 * starts with a state of its own.
 */
import { useMemo } from "react";
import type { ClientProfile } from "../../session/clientProfile";
import { useHouseRecords } from "../../session/loading/houseRecords";
import { LoadedView } from "../../session/loading/LoadedView";
import { useGrowing } from "../../ui/lists/useGrowing";
import { useOpenedRecord } from "../../ui/lists/useOpenedRecord";
import { PanelHead } from "../../ui/panels/PanelHead";
import { clientRooms } from "../records/clientLists";
import styles from "./ClientDealRoomList.module.css";
import { DealRoom } from "./DealRoom";
import { DealRoomCard } from "./DealRoomCard";
import { type DealRoomListRow, readRoomRow } from "./roomRecords";
import { hasUnseenRoomMovement, useRoomMarks } from "./roomsSeen";

interface ClientDealRoomListProps {
  client: Pick<ClientProfile, "id">;
  /** The room to open, asked for anew with each `seq`. */
  initialId?: string;
  seq?: number;
  onGoHome?: () => void;
}

/** The client's transaction rooms, or the one that is open. */
export function ClientDealRoomList({ client, initialId, seq, onGoHome }: ClientDealRoomListProps) {
  const loaded = useHouseRecords(clientRooms, client.id, { anew: true });
  // Whatever the failure itself says, the member reads this sentence. Without a failure the falsy
  // value goes on as it is, so `LoadedView` is told of none.
  const rooms = { ...loaded, error: loaded.error && "Deal rooms could not be retrieved. Try again." };
  const { opened, open, close, list, record } = useOpenedRecord({ asked: initialId ? { id: initialId } : null, seq });
  const { answer } = rooms;
  // The rows stay the same array until the answer changes. Before the first answer there is an
  // empty one, in which the open room simply finds no row.
  const rows = useMemo(() => (answer ?? []).map(readRoomRow), [answer]);

  return (
    <section aria-label="Deal rooms" className={styles.rooms}>
      <div ref={record}>
        {opened ? (
          <DealRoom
            key={opened.id}
            id={opened.id}
            client={client}
            row={rows.find(({ id }) => id === opened.id)}
            onBack={() => {
              close();
              // The room may have moved on while it was open, and its card would show the older
              // state. Nothing waits for this: the room closes at once.
              void rooms.reload();
            }}
            onGoHome={onGoHome}
          />
        ) : null}
      </div>
      <div ref={list}>
        <PanelHead title="Deal rooms" note="every step, on the record" />
        <div className={styles.body}>
          <LoadedView
            loaded={rooms}
            loadingText="Consulting the record…"
            empty="No rooms are open. When you record interest in a private invitation, the desk opens a room here and walks the file to signature with you."
          >
            {() => <RoomCards rooms={rows} onOpen={open} />}
          </LoadedView>
        </div>
      </div>
    </section>
  );
}

const FIRST = 12;

function RoomCards({ rooms, onOpen }: { rooms: DealRoomListRow[]; onOpen: (room: { id: string }) => void }) {
  useRoomMarks();
  const shown = useGrowing(rooms, FIRST);
  return (
    <ul className={styles.grid}>
      {shown.map((room) => (
        <li key={room.id}>
          <DealRoomCard room={room} hasMoved={hasUnseenRoomMovement(room)} onOpen={onOpen} />
        </li>
      ))}
    </ul>
  );
}
