import { asRecord } from "../../../src/session/replyFields";
import { seatsOf } from "../../accounts";
import { askedLimit } from "../../askedLimit";
import { Refusal } from "../../refusal";
import { endSession, endSessionsOf, openSessionsOf, type Routes, requireMember } from "../../sessions";
import { seatChoice } from "./deskEntry";
import { logSecurity, readSecurityLog } from "./securityLog";

/** A member's desks, devices and security log. */
export const accountSecurityRoutes: Routes = (app, house) => {
  const { store } = house;

  app.get("/auth/seats", (request) => {
    const { member, seat: current } = requireMember(house, request);
    const seats = seatsOf(store, member.id);
    return {
      seats: seats.map((seat) => ({ ...seatChoice(seat), is_current: seat.account_id === current.account_id })),
    };
  });

  app.get("/auth/sessions", (request) => {
    const { member, session: current } = requireMember(house, request);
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

  const ownSession = (memberId: string, id: string) => {
    const session = openSessionsOf(store, memberId).find((each) => each.id === id);
    if (!session) throw new Refusal(404, "That session has already ended.");
    return session;
  };

  app.post<{ Params: { id: string } }>("/auth/sessions/:id/revoke", (request) => {
    const signedIn = requireMember(house, request);
    endSession(store, ownSession(signedIn.member.id, request.params.id).id);
    logSecurity(store, request, { ...signedIn, event_kind: "Device signed out" });
    return {};
  });

  app.post("/auth/sessions/revoke-others", (request) => {
    const signedIn = requireMember(house, request);
    const revoked = endSessionsOf(store, signedIn.member.id, signedIn.session.id);
    logSecurity(store, request, { ...signedIn, event_kind: "Other devices signed out" });
    return { revoked_count: revoked };
  });

  app.post<{ Params: { id: string } }>("/auth/sessions/:id/trust", (request) => {
    const signedIn = requireMember(house, request);
    const { id } = ownSession(signedIn.member.id, request.params.id);
    store.run("update sessions set suspicious = 0 where id = ?", id);
    logSecurity(store, request, { ...signedIn, event_kind: "Device recognised" });
    return {};
  });

  app.get("/auth/security-events", (request) => {
    const { member } = requireMember(house, request);
    return { events: readSecurityLog(store, member.id, askedLimit(asRecord(request.query).limit, 25, 200)) };
  });
};
