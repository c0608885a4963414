import { useCallback, useEffect, useEffectEvent, useState } from "react";
import { exitAsksDuring } from "../../shell/leaveReasons";
import { useLatestReply } from "../../ui/timing/useLatestReply";
import {
  fetchActiveSessions,
  fetchIdentitySeats,
  fetchMfaStatus,
  fetchPasskeys,
  fetchSecurityEvents,
} from "../identity/accountSecurityCalls";
import type { DeviceSession, MfaStatus, PasskeyRecord, SeatChoice, SecurityEvent } from "../identity/identityRecords";
import { hearReturn } from "../loading/houseReading";
import { GIVEN_UP, maybeTaken } from "../requests/askHouse";
import { failureText } from "../requests/replyFailure";
import { asNumber, asRecord } from "../requests/replyFields";

const EVENTS_SHOWN = 25;
const LISTS = 5;

export interface SecurityLists {
  sessions: DeviceSession[];
  /** Without the revoked ones. */
  passkeys: PasskeyRecord[];
  seats: SeatChoice[];
  events: SecurityEvent[];
  mfa: MfaStatus;
}

/** Reads the five lists at once, and leaves out those that fail. */
async function readLists(apiBase: string, token: string): Promise<Partial<SecurityLists>> {
  const replies = await Promise.allSettled([
    fetchActiveSessions(apiBase, token),
    fetchPasskeys(apiBase, token).then(({ passkeys }) => ({ passkeys: passkeys.filter((each) => !each.revoked_at) })),
    fetchIdentitySeats(apiBase, token),
    fetchSecurityEvents(apiBase, token, EVENTS_SHOWN),
    fetchMfaStatus(apiBase, token).then((mfa) => ({ mfa })),
  ]);
  return Object.assign({}, ...replies.map((reply) => (reply.status === "fulfilled" ? reply.value : {})));
}

/** An action of the dialog. It answers the notice to show, or nothing when the standing one stays. */
type SecurityAction = () => Promise<string | undefined>;

export interface ActionOptions {
  clearNotice?: boolean;
  /** False when the action changes none of the lists. */
  reload?: boolean;
}

export type SecurityDesk = ReturnType<typeof useSecurityLists>;

/** The member's security lists, and the way in which every action of the dialog runs. */
export function useSecurityLists(apiBase: string, token: string) {
  const [lists, setLists] = useState<Partial<SecurityLists>>({});
  const [loaded, setLoaded] = useState(false);
  const [underWay, setUnderWay] = useState(0);
  const [error, setError] = useState("");
  const [notice, setNotice] = useState("");
  const startReply = useLatestReply();

  const load = useCallback(async () => {
    const counts = startReply();
    const read = await readLists(apiBase, token);
    if (!counts()) return;
    setLists(read);
    setLoaded(true);
  }, [apiBase, token, startReply]);

  useEffect(() => {
    setError("");
    void load();
  }, [load]);
  const onReturn = useEffectEvent(() => {
    if (loaded && Object.keys(lists).length < LISTS) void load();
  });
  useEffect(() => hearReturn(() => onReturn()), []);

  /** Runs an action, tells how it ended and reads the lists again. `otherwise` is for a failure without words. */
  const perform = async (
    otherwise: string,
    action: SecurityAction,
    { clearNotice = false, reload = true }: ActionOptions = {},
  ) => {
    // Passkey actions may overlap others, so they are counted.
    setUnderWay((count) => count + 1);
    setError("");
    if (clearNotice) setNotice("");
    try {
      const told = await exitAsksDuring(action);
      if (told) setNotice(told);
      if (reload) await load();
    } catch (failure) {
      const isLost = failure instanceof TypeError || GIVEN_UP.includes(asNumber(asRecord(failure).status) ?? 0);
      setError(isLost ? maybeTaken().message : failureText(failure, otherwise));
      // The lists tell whether it is done.
      if (isLost) void load();
    } finally {
      setUnderWay((count) => count - 1);
    }
  };

  const clearLines = () => {
    setError("");
    setNotice("");
  };

  return { apiBase, token, lists, loaded, load, busy: underWay > 0, error, notice, perform, clearLines };
}
