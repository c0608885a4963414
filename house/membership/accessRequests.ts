/*
 * Keeps requests for access as JSON records and describes how they are decided: an unconfirmed one
 * has no entry yet, and both moves start from "waiting". Approval runs in a fixed order, because
 * each step needs the one before: the organisation's id goes into the seat, and the seat into the
 * mailed link and the welcome notice. Declining changes the status and has no further effect.
 */
import { createOrganisation, giveSeat, type Nature, organisationNamed, seatRoles } from "../accounts";
import { jsonRecords } from "../jsonRecords";
import { movesOf } from "../moves";
import { tell } from "../notifications/notifications";
import type { Store } from "../store";
import { mailRevealLink } from "./membershipLinks";

export interface AccessRequest {
  name: string;
  email: string;
  nature: Nature;
  /** "unconfirmed" until the applicant has opened the mailed link. */
  status: "unconfirmed" | "waiting" | "approved" | "declined";
  /** What else the applicant wrote, by field. */
  details: Record<string, string>;
  interests: string[];
}

export const accessRequests = jsonRecords<AccessRequest>("request");

/** The organisation of an applicant: without an invitation to another, always one of their own. */
function organisationOf(store: Store, { joins, company_name }: AccessRequest["details"]): string | undefined {
  // With both fields given, the invitation wins and no organisation is created for company_name.
  // With neither, the seat is given without an organisation.
  if (joins) return organisationNamed(store, joins).id;
  return company_name ? createOrganisation(store, company_name).id : undefined;
}

export const accessRequestMoves = movesOf({
  path: "requests",
  title: "Access requests",
  records: accessRequests,
  // The joined interests stand last, so they replace an applicant's own field of that name.
  entry: ({ name, email, nature, status, details, interests }) =>
    status === "unconfirmed"
      ? undefined
      : {
          title: name,
          line: `${email} · ${nature}`,
          facts: { ...details, interests: interests.join(", ") },
        },
  moves: {
    approve: {
      from: ["waiting"],
      to: "approved",
      effect: (house, { name, email, nature, details }) => {
        const { store } = house;
        const orgId = organisationOf(store, details);
        const seat = giveSeat(store, { name, email, phone: details.phone }, seatRoles[nature], orgId);
        mailRevealLink(store, seat, "membership");
        tell(house, seat.account_id, {
          title: "Welcome to the House",
          body: "The Desk has approved your request for access.",
          event_type: "membership.approved",
          category: "compliance_admin",
          target_panel_id: "account",
        });
      },
    },
    decline: { from: ["waiting"], to: "declined" },
  },
});
