import { deployment } from "../../src/shell/deploymentSettings";
import { deskName, findMember, type Nature, type Seat } from "../accounts";
import { queueMail } from "../outbox";
import type { Store } from "../store";
import { makeToken, withdrawTokens } from "../tokens";

const DAY = 24 * 60;

/** A link into the gate, where members open what the House mails them. */
export const gateLink = (parameter: "reveal" | "confirm_request" | "invite" | "magic" | "reset", token: string) =>
  `${deployment.portalUrls.gate}/?${parameter}=${encodeURIComponent(token)}`;

/**
 * Mails the link that reveals a seat's access code once: its first one ("membership"), or one that replaces a lost
 * code ("recover"). An earlier link of that seat stops working.
 */
export function mailRevealLink(store: Store, seat: Seat, kind: "membership" | "recover"): void {
  const member = findMember(store, seat.member_id);
  if (!member) return;
  withdrawTokens(store, "reveal", seat.account_id);
  const days = kind === "recover" ? 1 : 7;
  const token = makeToken(store, "reveal", { subject: seat.account_id, data: { kind }, minutes: days * DAY });
  const mail =
    kind === "recover"
      ? {
          subject: "Recover your access code",
          text: `${member.name}, you asked for a new access code for your seat (${deskName(seat)}). The link below reveals it once and works for 24 hours. Your present code stays valid until then. If you did not ask for this, ignore this message.`,
        }
      : {
          subject: "Your position with the House is ready",
          text: `${member.name}, the Desk has extended a position to you (${deskName(seat)}). The link below reveals your access code once and works for seven days.`,
        };
  queueMail(store, { to: member.email, ...mail, link: gateLink("reveal", token) });
}

export interface Invitation {
  name: string;
  email: string;
  nature: Nature;
  /** The organisation they are to join, "" for none. */
  org: string;
  /** A member's introduction: it ends as a request to the Desk, not as a seat. */
  referral: boolean;
  invited_by: string;
  invited_by_org: string;
}

/** Mails an invitation and returns its link. */
export function sendInvitation(store: Store, invitation: Invitation): string {
  const { name, email, referral, invited_by } = invitation;
  const link = gateLink("invite", makeToken(store, "invite", { data: { ...invitation }, minutes: 14 * DAY }));
  queueMail(store, {
    to: email,
    subject: "An invitation to the House",
    text: `${name ? `${name}, ` : ""}${referral ? `${invited_by || "a member"} has invited you to apply to the House` : "the Desk has extended a position to you"}. The link below works once, for two weeks.`,
    link,
  });
  return link;
}
