import { HOUSE_ASSISTANT_NAME, HOUSE_ASSISTANT_SENDER_ID } from "../../src/messaging/conversations/conversationRecords";
import { isHouseRole } from "../../src/session/houseRoles";
import { findMember, findOthers, findSeat, type Seat, type SeatRole } from "../accounts";
import { jsonRecords, type Kept } from "../jsonRecords";
import { movesOf } from "../moves";
import { tell } from "../notifications/notifications";
import { Refusal } from "../refusal";
import type { House, SignedIn } from "../sessions";
import type { Store } from "../store";
import { membersAround } from "./chats";

/** An agent or a broker who looks after a client, the record's own seat. The House approves it first. */
interface Representation {
  partner: string;
  partner_name: string;
  status: "pending" | "approved" | "ended";
}

export const representations = jsonRecords<Representation>("representation");

const PARTNERS: readonly SeatRole[] = ["agent", "broker", "developer"];
const isPartner = ({ role }: Pick<Seat, "role">) => PARTNERS.includes(role);

/** The client's agent or broker; undefined without one. */
export const partnerOf = (store: Store, client: Seat, role: "agent" | "broker"): Seat | undefined =>
  representations
    .of(store, client)
    .flatMap(({ partner, status }) => (status === "approved" ? (findSeat(store, partner) ?? []) : []))
    .find((seat) => seat.role === role);

/** Tells the names of accounts, also of people who have left. */
export function namesOf(store: Store): (accountId: string) => string {
  const known = new Map([[HOUSE_ASSISTANT_SENDER_ID, HOUSE_ASSISTANT_NAME]]);
  return (accountId) => {
    const seat = known.has(accountId) ? undefined : findSeat(store, accountId);
    const name = known.get(accountId) ?? (seat && findMember(store, seat.member_id)?.name) ?? "";
    known.set(accountId, name);
    return name;
  };
}

/** Those whom an agent or a broker looks after. */
export const clientsOf = (store: Store, { account_id }: Seat) =>
  representations
    .all(store)
    .filter(({ partner, status }) => partner === account_id && status !== "ended")
    .flatMap((record: Kept<Representation>) => {
      const seat = findSeat(store, record.account_id);
      return seat
        ? [{ id: seat.ref, name: namesOf(store)(seat.account_id), status: record.status, account_id: seat.account_id }]
        : [];
    });

/** Agents and brokers write with the House, with each other and with clients of their own. */
function mayWriteWith(store: Store, one: Seat, other: Seat): boolean {
  if (isPartner(one) === isPartner(other) || isHouseRole(one.role) || isHouseRole(other.role)) return true;
  const [partner, client] = isPartner(one) ? [one, other] : [other, one];
  return clientsOf(store, partner).some(
    ({ account_id, status }) => account_id === client.account_id && status === "approved",
  );
}

type Speaker = Pick<SignedIn, "seat" | "member">;

const writable = (store: Store, { seat, member }: Speaker, query: string) =>
  findOthers(store, member, query).filter((other) => mayWriteWith(store, seat, other));

/**
 * Whom a member can begin a conversation with, by name or firm. Who asks for nobody by name hears of nobody new: of those
 * whom they write with, their own firm and the House.
 */
export function findPeople(store: Store, speaker: Speaker, query: string) {
  const found = writable(store, speaker, query);
  if (query.trim()) return found;
  const { seat } = speaker;
  const known = new Set(membersAround(store, seat).map(({ account_id }) => account_id));
  return found.filter(
    ({ account_id, org_id, role }) =>
      known.has(account_id) || (org_id !== "" && org_id === seat.org_id) || isHouseRole(role),
  );
}

/** The named accounts, each of somebody whom the member may write with. */
export function requirePeople(store: Store, speaker: Speaker, ids: readonly string[]) {
  const people = writable(store, speaker, "").filter(({ account_id }) => ids.includes(account_id));
  if (people.length < new Set(ids).size) throw new Refusal(403, "You can’t write with one of them through the House.");
  return people;
}

const told =
  (news: string) =>
  (house: House, { account_id, partner_name }: Kept<Representation>) =>
    tell(house, account_id, {
      title: `${partner_name} ${news}`,
      body: "The House has settled it.",
      event_type: "representation.changed",
      category: "compliance_admin",
      target_panel_id: "messages",
    });

export const representationMoves = movesOf({
  path: "representations",
  title: "Clients of agents and brokers",
  records: representations,
  entry: ({ partner_name }) => ({ title: `${partner_name} looks after a client`, line: "" }),
  moves: {
    approve: { from: ["pending"], to: "approved", effect: told("looks after you from now on") },
    end: { from: ["pending", "approved"], to: "ended", effect: told("no longer looks after you") },
  },
});
