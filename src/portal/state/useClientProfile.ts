import { useMemo } from "react";
import { type ClientProfile, clientProfile } from "../../session/clientProfile";
import type { TerminalRecord } from "./terminalStore";
import { useTerminal } from "./useTerminal";

type Known = Pick<TerminalRecord, "seat" | "member" | "standing">;

/** The client whose terminal this is. */
export const profileOf = ({ seat, member, standing }: Known): ClientProfile =>
  clientProfile(seat?.clientId ?? "", member, standing);

/** The same for a view: another record only when something about the client has changed. */
export function useClientProfile(): ClientProfile {
  const seat = useTerminal((record) => record.seat);
  const member = useTerminal((record) => record.member);
  const standing = useTerminal((record) => record.standing);
  return useMemo(() => profileOf({ seat, member, standing }), [seat, member, standing]);
}
