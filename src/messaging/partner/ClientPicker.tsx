import { useState } from "react";
import { houseRecords, useHouseRecords } from "../../session/loading/houseRecords";
import { askHouse, unlessTaken } from "../../session/requests/askHouse";
import { asText } from "../../session/requests/replyFields";
import { asId, record } from "../../session/requests/replyRecords";
import { ErrorStrip } from "../../ui/primitives/ErrorStrip";
import { WordButton } from "../../ui/primitives/WordButton";
import { useSingleAction } from "../../ui/timing/useSingleAction";
import { openOwnConversation } from "../conversations/messagingRequests";
import styles from "./partner.module.css";

export type ClientSeat = "agent" | "broker";

const readClient = record({
  id: asId,
  name: asText,
  /** Only an "approved" client can be written to. */
  status: asText,
});

const LISTS = { agent: "/agent/clients", broker: "/partner/clients" };
const NO_CLIENTS = {
  agent: "No approved clients yet — add one in Clients; the House approves it, then you can message them here.",
  broker: "No approved clients yet — invite one in Client Book; the House approves it, then you can message them here.",
};

/** Those whom a seat looks after; the last list stays while the next one is on its way. */
const seatClients = houseRecords(async (seat, signal) => {
  const reply = await askHouse(LISTS[seat as ClientSeat], { signal });
  if (!Array.isArray(reply)) throw new Error();
  return reply.filter(Boolean).map(readClient);
});

interface ClientPickerProps {
  seat: ClientSeat;
  onOpened: (cid: string) => Promise<void>;
}

/** The clients whom an agent or a broker can write to. */
export function ClientPicker({ seat, onOpened }: ClientPickerProps) {
  const { answer, error, reload } = useHouseRecords(seatClients, seat);
  const [refusal, setRefusal] = useState("");
  const [runOnce] = useSingleAction();
  const load = () => {
    setRefusal("");
    void reload();
  };
  const pick = async (id: string) => {
    setRefusal("");
    try {
      await onOpened(await openOwnConversation(`/messaging/${seat}-client/${encodeURIComponent(id)}`));
    } catch (failure) {
      setRefusal(unlessTaken(failure, "The House did not open a conversation with this client."));
    }
  };

  const failure = refusal || (error && "Your clients could not be loaded — try again.");
  const clients = (!error && answer) || [];
  const approved = clients.filter(({ status }) => status === "approved");
  const waiting = clients.length - approved.length;
  return (
    <div className={styles.picker} data-testid={`${seat}-client-picker`}>
      {!answer && !error ? <p>Loading your clients…</p> : null}
      {answer && approved.length === 0 && !failure ? (
        <>
          <p>
            {waiting > 0
              ? `${waiting} ${waiting > 1 ? "clients" : "client"} pending House approval. Once approved by the House, you can message them directly here.`
              : NO_CLIENTS[seat]}
          </p>
          <WordButton sign="again" onClick={load}>
            Refresh
          </WordButton>
        </>
      ) : null}
      {approved.map(({ id, name }) => (
        <WordButton key={id} data-testid={`${seat}-client-pick`} onClick={() => void runOnce(() => pick(id))}>
          {name || "Client"}
        </WordButton>
      ))}
      {approved.length > 0 && waiting > 0 ? <p>{`+${waiting} pending House approval`}</p> : null}
      <ErrorStrip onRetry={load}>{failure}</ErrorStrip>
    </div>
  );
}
