/*
 * Lists the sessions signed in to the member's account and lets the member revoke one, revoke all
 * others, or trust a suspicious one. The actions go through the desk's perform, which shows the
 * returned sentence and has the lists read again, so no row is changed by hand here.
 */
import { portalLabel } from "../../shell/portalNames";
import { formatOwnDateTime } from "../../ui/formats/houseTime";
import { SteadyRows } from "../../ui/lists/SteadyRows";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { StatusChip } from "../../ui/primitives/StatusChip";
import { revokeOtherSessionsApi, revokeSessionApi, trustSessionDeviceApi } from "../identity/accountSecurityCalls";
import type { DeviceSession } from "../identity/identityRecords";
import { SecurityRow } from "./SecurityRow";
import styles from "./security.module.css";
import type { SecurityDesk } from "./useSecurityLists";

/**
 * Missing parts become a dash, so the parts keep their places: a session without an address reads
 * "Passkey · IP — · Last seen —".
 */
function detailsOf({ portal, auth_method, ip_addr, last_seen_at }: DeviceSession): string {
  return [
    portalLabel(portal) || "—",
    auth_method || "—",
    `IP ${ip_addr || "—"}`,
    `Last seen ${formatOwnDateTime(last_seen_at)}`,
  ].join(" · ");
}

export function DevicesTab({ desk }: { desk: SecurityDesk }) {
  const { apiBase, token, lists, busy, perform } = desk;
  // Undefined until the list has been read, which differs from an empty list. Only a list that was
  // read and has length 0 brings up the sentence about the bearer credential.
  const { sessions } = lists;

  // Offered on every row but the current one, so members can't end the session they are using from
  // its own row.
  const revoke = ({ id }: DeviceSession) =>
    perform("Could not revoke session.", async () => {
      await revokeSessionApi(apiBase, token, id);
      return "Device session revoked immediately.";
    });
  // Offered only for a suspicious session. The row loses its alarm when the lists read afterwards
  // no longer mark it so.
  const trust = ({ id }: DeviceSession) =>
    perform("Could not mark device trusted.", async () => {
      await trustSessionDeviceApi(apiBase, token, id);
      return "Device recognised as trusted for 30 days.";
    });
  const signOutOthers = () =>
    perform("Could not revoke other sessions.", async () => {
      // The number comes from the House's answer and not from the rows shown, which may be out of
      // date by then.
      const { revoked_count } = await revokeOtherSessionsApi(apiBase, token);
      return `Signed out ${revoked_count} other active session(s).`;
    });

  return (
    <>
      <div className={styles.intro}>
        <p>Active authenticated terminals and browsers across Zorv Qent desks.</p>
        {sessions && sessions.length > 1 ? (
          <PortalButton small danger disabled={busy} onClick={signOutOthers}>
            Sign Out Other Devices
          </PortalButton>
        ) : null}
      </div>
      {sessions?.length === 0 ? <p>Current session active via bearer credential.</p> : null}
      <SteadyRows className={styles.rows}>
        {sessions?.map((session) => (
          <SecurityRow
            key={session.id}
            title={session.device_label || "Browser"}
            badges={
              <>
                {session.is_current ? <StatusChip>CURRENT</StatusChip> : null}
                {session.suspicious ? <StatusChip tone="red">UNRECOGNISED SIGN-IN</StatusChip> : null}
              </>
            }
            details={detailsOf(session)}
            tone={session.suspicious ? "alarm" : session.is_current && "current"}
          >
            {session.suspicious ? (
              <PortalButton small disabled={busy} onClick={() => trust(session)}>
                Trust Device
              </PortalButton>
            ) : null}
            {session.is_current ? null : (
              <PortalButton small danger disabled={busy} onClick={() => revoke(session)}>
                Revoke
              </PortalButton>
            )}
          </SecurityRow>
        ))}
      </SteadyRows>
    </>
  );
}
