/*
 * Shows a signed-in member their desks, sessions and security log, and lets them end sessions or
 * recognise a device. The lists go by member, not by seat, so sessions opened at another of their
 * desks appear too. Routes that take a session id pass through ownSession before changing
 * anything, and each change is logged once it is made.
 */
import { type Member, seatsOf } from "../../accounts";
import { askedLimit } from "../../askedLimit";
import { Refusal } from "../../refusal";
import type { Routes } from "../../routes";
import { endSession, endSessionsOf, openSessionsOf } from "../../sessions";
import { logSecurity, readSecurityLog } from "./securityLog";
import { seatChoice } from "./signInSteps";

/** A member's desks, devices and security log. */
export const accountSecurityRoutes: Routes = ({ members }, house) => {
  const { store } = house;

  members.get("/auth/seats", ({ member, seat: current }) => {
    const seats = seatsOf(store, member.id);
    return {
      seats: seats.map((seat) => ({ ...seatChoice(seat), is_current: seat.account_id === current.account_id })),
    };
  });

  members.get("/auth/sessions", ({ member, session: current }) => {
    // Fields are picked one by one, so a column added to sessions does not reach the reply by
    // itself. The suspicious flag is stored as a number and goes out as a boolean.
    const sessions = openSessionsOf(store, member.id).map((session) => ({
      id: session.id,
      device_label: session.device_label,
      is_current: session.id === current.id,
      suspicious: session.suspicious === 1,
      portal: session.portal,
      auth_method: session.auth_method,
      ip_addr: session.ip_addr,
      last_seen_at: session.last_seen_at,
    }));
    return { sessions };
  });

  // Searching among the member's open sessions, not by id alone, gives an ended, an unknown and
  // another member's session the same 404.
  const ownSession = ({ member, id }: { member: Member; id: string }) => {
    const session = openSessionsOf(store, member.id).find((each) => each.id === id);
    if (!session) throw new Refusal(404, "That session has already ended.");
    return session;
  };

  members.post("/auth/sessions/:id/revoke", (asked) => {
    endSession(store, ownSession(asked).id);
    logSecurity(store, { ...asked, event_kind: "Device signed out" });
    return {};
  });

  members.post("/auth/sessions/revoke-others", (asked) => {
    // The last argument is the session to keep, so the member stays signed in where they asked.
    const revoked = endSessionsOf(store, asked.member.id, asked.session.id);
    logSecurity(store, { ...asked, event_kind: "Other devices signed out" });
    return { revoked_count: revoked };
  });

  members.post("/auth/sessions/:id/trust", (asked) => {
    store.run("update sessions set suspicious = 0 where id = ?", ownSession(asked).id);
    logSecurity(store, { ...asked, event_kind: "Device recognised" });
    return {};
  });

  members.get("/auth/security-events", ({ member, given }) => {
    return { events: readSecurityLog(store, member.id, askedLimit(given.limit, 25, 200)) };
  });
};
