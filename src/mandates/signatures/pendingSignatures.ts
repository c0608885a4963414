import { useHouseRecords } from "../../session/loading/houseRecords";
import { clientSignatures } from "../records/clientLists";

export const isPending = ({ status }: { status?: unknown }) => status === "pending";

/** How many documents wait for the client's signature. */
export function usePendingSignatures(clientId: string): number {
  const { answer = [] } = useHouseRecords(clientSignatures, clientId);
  return answer.filter(isPending).length;
}
