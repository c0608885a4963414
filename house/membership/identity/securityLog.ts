import type { FastifyRequest } from "fastify";
import { portalOf } from "../../accounts";
import type { SignedIn } from "../../sessions";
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
  store.createTables(`
    create table if not exists security_events (
      id text primary key, member_id text not null references members(id), event_kind text not null,
      portal text not null, auth_method text not null, ip_addr text not null, risk_level text not null,
      created_at text not null);
    create index if not exists security_events_of_member on security_events(member_id);
  `);
}

/** Who did it, signed in or still trying to, and what. */
interface LoggedEvent extends Pick<SignedIn, "member">, Partial<Pick<SignedIn, "seat" | "session">> {
  request: FastifyRequest;
  /** Shown to the member as it stands. */
  event_kind: string;
  risk_level?: SecurityEvent["risk_level"];
  /** The way of trying to sign in; a session has its own. */
  auth_method?: string;
}

/** Writes what the member will read in their security log. */
export function logSecurity(store: Store, event: LoggedEvent): void {
  const { request, member, seat, session } = event;
  store.insert("security_events", {
    id: newId("event"),
    member_id: member.id,
    event_kind: event.event_kind,
    portal: seat ? portalOf(seat) : "",
    auth_method: event.auth_method ?? session?.auth_method ?? "",
    // What was asked for is done, also where the line has broken by now.
    ip_addr: request.ip ?? "",
    risk_level: event.risk_level ?? "low",
    created_at: isoNow(),
  });
}

export function readSecurityLog(store: Store, memberId: string, limit: number): SecurityEvent[] {
  return store.all(
    `select id, event_kind, portal, auth_method, ip_addr, risk_level, created_at from security_events
      where member_id = ? order by rowid desc limit ?`,
    memberId,
    limit,
  );
}
