/*
 * Fills a store with people, desks and contracts to try the House with. seedMembers publishes the
 * terms, creates the members with their seats and codes, and then adds an invitation and a waiting
 * access request. seedContracts finds its two signatories by the access codes of demoMembers, so
 * it has to run after seedMembers. It also picks them by position, which makes the order of that
 * list part of the contract between the two.
 */
import { hashSync } from "@node-rs/argon2";
import {
  createMember,
  createSeat,
  findOrganisation,
  findSeatByCode,
  forbidPrivate,
  issueAccessCode,
  organisationNamed,
  type SeatRole,
} from "../accounts";
import type { Store } from "../store";
import { accessRequests } from "./accessRequests";
import { acceptTerms, fileContract, publishTerms, signatoryOf } from "./agreements/agreementRecords";
import { openingTerms } from "./agreements/openingTerms";
import { signedContracts } from "./agreements/signedContracts";
import { addAuthenticator } from "./identity/authenticator";
import { sendInvitation } from "./membershipLinks";

export interface DemoSeat {
  role: SeatRole;
  ref: string;
  /**
   * Empty for a seat that belongs to no organisation.
   */
  organisation: string;
  /** Printed at start. A member who recovers a lost code gets another in its place. */
  accessCode: string;
}

export interface DemoMember {
  name: string;
  email: string;
  /** What can be tried with them, for whoever reads the terminal window. */
  about: string;
  /**
   * Left out for a member who starts without a password and signs in with an access code or by
   * mail.
   */
  password?: string;
  /** The key of their authenticator app. */
  authenticatorKey?: string;
  /** The platform terms wait for them. */
  termsOpen?: boolean;
  /**
   * seedContracts looks up its signatories by their first seat, so that seat's place matters for
   * those two people.
   */
  seats: DemoSeat[];
}

/** The people of a new House. Their codes and passwords are no secret: it answers on this machine only. */
export const demoMembers = [
  {
    name: "Layla Haddad",
    email: "layla@haddad.example",
    about: "two desks to choose from",
    password: "a quiet house by the sea",
    seats: [
      { role: "client", ref: "CL-1001", organisation: "Haddad Family Office", accessCode: "ZQ-LAYLA-FAMILY" },
      { role: "client", ref: "CL-1002", organisation: "Meridian Coast Holdings", accessCode: "ZQ-LAYLA-COAST" },
    ],
  },
  {
    name: "Daniel Okafor",
    email: "daniel@okafor.example",
    about: "two-factor sign-in",
    password: "seven lanterns at noon",
    authenticatorKey: "KZXW6YTBOJ2GK3TUNFZW4ZLXEBQXA4DT",
    seats: [{ role: "client", ref: "CL-1003", organisation: "", accessCode: "ZQ-DANIEL-CREEK" }],
  },
  {
    name: "Mei Tanaka",
    email: "mei@tanaka.example",
    about: "has yet to accept the terms",
    termsOpen: true,
    seats: [{ role: "client", ref: "CL-1004", organisation: "Tanaka Trading", accessCode: "ZQ-MEI-MARINA" }],
  },
  {
    name: "Omar Rahimi",
    email: "omar@saffrongate.example",
    about: "a broker: another portal",
    seats: [{ role: "broker", ref: "BR-2001", organisation: "Saffron Gate Realty", accessCode: "ZQ-OMAR-BROKER" }],
  },
  {
    name: "Ingrid Solberg",
    email: "ingrid@solberg.example",
    about: "an investor: another portal",
    seats: [{ role: "investor", ref: "IN-3001", organisation: "Solberg Partners", accessCode: "ZQ-INGRID-CAPITAL" }],
  },
  {
    name: "Nadia Farouk",
    email: "nadia@zorvqent.example",
    about: "House staff: another portal",
    seats: [{ role: "staff", ref: "ST-4001", organisation: "", accessCode: "ZQ-NADIA-DESK" }],
  },
  {
    name: "Yusuf Haddad",
    email: "yusuf@haddad.example",
    about: "sees what Layla shares with her firm",
    seats: [{ role: "client", ref: "CL-1005", organisation: "Haddad Family Office", accessCode: "ZQ-YUSUF-FAMILY" }],
  },
] as const satisfies DemoMember[];

/**
 * The password is split off from the rest of the person, so that createMember receives its hash
 * and not the text itself.
 */
function seedMember(store: Store, { password, ...person }: DemoMember): void {
  const member = createMember(store, { ...person, password_hash: password && hashSync(password) });
  if (person.authenticatorKey) {
    // Confirmed from the start, since nobody is there to type a first code. Two-factor therefore
    // applies at once, but no backup codes are made, as those come from confirmAuthenticator.
    addAuthenticator(store, member.id, { secret: person.authenticatorKey, confirmed: true });
  }
  for (const { role, ref, organisation, accessCode } of person.seats) {
    // An empty name means no firm, and the seat is created without an orgId. CL-1001 and CL-1005
    // give the same name, by which they are meant to meet in one firm.
    const firm = organisation ? organisationNamed(store, organisation) : undefined;
    const seat = createSeat(store, { memberId: member.id, role, ref, orgId: firm?.id });
    issueAccessCode(store, seat.account_id, accessCode);
    // Accepting needs published terms, which is why seedMembers publishes them first. For a member
    // with termsOpen this is skipped, on each of their seats.
    if (!person.termsOpen) acceptTerms(store, seat, member.name);
  }
}

/** Contracts that the first client has signed with the House. */
export function seedContracts(store: Store): void {
  // Positions 0 and 5 are the client with seat CL-1001 and the staff member with ST-4001. Putting
  // a person in front of either changes who signs.
  const [client, staff] = [demoMembers[0], demoMembers[5]].map(({ seats }) =>
    findSeatByCode(store, seats[0].accessCode),
  );
  // A code that no longer finds its seat, for example after a recovery replaced it, means that no
  // contracts are filed at all.
  if (!client || !staff) return;
  for (const contract of signedContracts) {
    // The countersignature has to stay last: the history of a seat takes the time of the last
    // signature as the moment of execution.
    const signatures = [
      signatoryOf(store, client, contract.signedAt),
      signatoryOf(store, staff, contract.countersignedAt),
    ];
    fileContract(store, client.account_id, { ...contract, signatures });
  }
}

export function seedMembers(store: Store): void {
  // Comes before the members, because seedMember accepts these terms on their behalf.
  for (const terms of openingTerms) publishTerms(store, terms);
  for (const person of demoMembers) seedMember(store, person);
  // Comes after the members, because the firm is first named when its seat is created.
  const openFirm = findOrganisation(store, "Meridian Coast Holdings");
  if (openFirm) forbidPrivate(store, openFirm.id);
  sendInvitation(store, {
    name: "Tomás Rivera",
    email: "tomas@rivera.example",
    nature: "corporate_client",
    org: "Rivera Shipping",
    referral: false,
    invited_by: "",
    invited_by_org: "",
  });
  accessRequests.create(store, {
    name: "Amara Osei",
    email: "amara@osei.example",
    nature: "corporate_client",
    status: "waiting",
    details: { company_name: "Osei Textiles", country: "United Arab Emirates", emirate: "Dubai" },
    interests: ["commercial", "corporate-services"],
  });
}
