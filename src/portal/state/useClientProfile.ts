import { useMemo } from "react";
import { type ClientProfile, clientProfile } from "../../session/clientProfile";
import type { TerminalRecord } from "./terminalStore";
import { useTerminal } from "./useTerminal";

type Known = Pick<TerminalRecord, "clients" | "seat" | "member" | "standing">;

/** The client whose terminal this is. */
export function profileOf({ clients, seat, member, standing }: Known): ClientProfile {
  const clientId = seat?.clientId ?? "";
  return clientProfile(
    clientId,
    clients.find(({ id }) => id === clientId),
    member,
    standing,
  );
}

/** The same for a view: another record only when something about the client has changed. */
export function useClientProfile(): ClientProfile {
  const clients = useTerminal((record) => record.clients);
  const seat = useTerminal((record) => record.seat);
  const member = useTerminal((record) => record.member);
  const standing = useTerminal((record) => record.standing);
  return useMemo(() => profileOf({ clients, seat, member, standing }), [clients, seat, member, standing]);
}
