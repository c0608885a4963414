import { useHouseRecords } from "../../session/houseRecords";
import { clientSignatures } from "../records/clientLists";
import { readSignatureRequest, type SignatureRequest } from "./signatureRequests";

export const isPending = ({ status }: Pick<SignatureRequest, "status">) => status === "pending";

/** How many documents wait for the client's signature. */
export function usePendingSignatures(clientId: string): number {
  const { answer = [] } = useHouseRecords(clientSignatures, clientId);
  return answer.map(readSignatureRequest).filter(isPending).length;
}
