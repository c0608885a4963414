import { isoNow, newId, type Store } from "../../store";

export interface SecurityEvent {
  id: string;
  event_kind: string;
  portal: string;
  auth_method: string;
  ip_addr: string;
  risk_level: "high" | "medium" | "low";
  created_at: string;
}

export function securityLogTables(store: Store): void {
  store.tables(`
    create table if not exists security_events (
      id text primary key, member_id text not null references members(id), event_kind text not null,
      portal text not null, auth_method text not null, ip_addr text not null, risk_level text not null,
      created_at text not null);
    create index if not exists security_events_of_member on security_events(member_id);
  `);
}

/** Writes what the member will read in their security log; `event_kind` is shown as it stands. */
export function logSecurity(
  store: Store,
  memberId: string,
  event: Pick<SecurityEvent, "event_kind" | "ip_addr"> & Partial<SecurityEvent>,
): void {
  store.run(
    `insert into security_events (id, member_id, event_kind, portal, auth_method, ip_addr, risk_level, created_at)
      values (?, ?, ?, ?, ?, ?, ?, ?)`,
    newId("event"),
    memberId,
    event.event_kind,
    event.portal ?? "",
    event.auth_method ?? "",
    event.ip_addr,
    event.risk_level ?? "low",
    isoNow(),
  );
}

export function readSecurityLog(store: Store, memberId: string, limit: number): SecurityEvent[] {
  return store.all(
    `select id, event_kind, portal, auth_method, ip_addr, risk_level, created_at from security_events
      where member_id = ? order by rowid desc limit ?`,
    memberId,
    limit,
  );
}
