import { formatOwnDateTime } from "../../ui/formats/houseTime";
import { StatusChip } from "../../ui/primitives/StatusChip";
import type { SecurityEvent } from "../identity/identityRecords";
import { SecurityRow } from "./SecurityRow";
import styles from "./security.module.css";

const riskTones: Readonly<Record<string, string>> = { critical: "red", high: "red", medium: "gold" };

export function SecurityLogTab({ events }: { events: readonly SecurityEvent[] | undefined }) {
  if (events?.length === 0) return <p>No security events recorded yet.</p>;
  return (
    <ul className={styles.rows}>
      {events?.map(({ id, event_kind, portal, auth_method, ip_addr, risk_level, created_at }) => (
        <SecurityRow
          key={id}
          title={event_kind}
          details={`${portal || "—"} · ${auth_method || "—"} · IP ${ip_addr || "—"}`}
        >
          {risk_level ? (
            <StatusChip tone={riskTones[risk_level] ?? "dim"}>{risk_level.toUpperCase()}</StatusChip>
          ) : null}
          <time className={styles.time}>{formatOwnDateTime(created_at)}</time>
        </SecurityRow>
      ))}
    </ul>
  );
}
