import { useHouseRecords } from "../../session/loading/houseRecords";
import { clientInvitations } from "../records/clientLists";

/** How many invitations the client hasn't opened yet. */
export const useNewInvitations = (clientId: string): number =>
  useHouseRecords(clientInvitations, clientId).answer?.filter(({ status }) => status === "sent").length ?? 0;
