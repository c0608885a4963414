import { asText, firstId, type ReplyRecord } from "../../src/session/requests/replyFields";
import type { Seat } from "../accounts";
import type { Capability, OperationWork } from "../domain";
import { jsonRecords, type Kept } from "../jsonRecords";
import { Refusal } from "../refusal";
import { isoNow, type Store } from "../store";
import { blankLease, readLease } from "./holdingTerms";
import { type Lease, type ManagedProperty, managedProperties, nameOf, today } from "./managedProperties";

type Holding = Kept<ManagedProperty>;
type Owner = Pick<Seat, "account_id">;

/** The lease that runs until another begins; none where that one has begun. */
function runningUntil(start: string, { lease_info, running_lease }: Holding): Lease | undefined {
  const running = lease_info && lease_info.lease_start <= today() ? lease_info : running_lease;
  if (!running || start <= today()) return undefined;
  const { lease_expiry } = running;
  return { ...running, lease_expiry: lease_expiry && lease_expiry < start ? lease_expiry : start };
}

/** Lets a home; a lease that it has gives way once the new one begins. */
export function recordLease(store: Store, seat: Owner, id: string, given: ReplyRecord): Holding {
  const property = managedProperties.require(store, id, seat);
  const lease = readLease(given);
  if (property.archived || property.category !== "completed") {
    throw new Refusal(409, `Only finished homes that you still own are let: ${nameOf(property)} is none.`);
  }
  return managedProperties.change(store, id, {
    occupancy_status: "tenanted",
    lease_info: { ...blankLease(0), ...lease },
    running_lease: runningUntil(lease.lease_start, property),
  });
}

/** Notes that an instalment is paid; one that was before keeps its day. */
export function payMilestone(store: Store, seat: Owner, id: string, paidAt: unknown): Holding {
  const property = managedProperties
    .of(store, seat)
    .find(({ milestones }) => milestones.some((each) => each.id === id));
  if (!property) throw new Refusal(404, "That instalment is no longer there.");
  const paid_at = asText(paidAt) || isoNow();
  return managedProperties.change(store, property.id, {
    milestones: property.milestones.map((each) =>
      each.id === id && each.status !== "paid" ? { ...each, status: "paid", paid_at } : each,
    ),
  });
}

/** What was changed from the conversation, by the key of its proposal. */
const bookChanges = jsonRecords<{ key: string; property_id: string }>("book change");

/** An operation that changes a client's book, once for its key: a repeat gets the first outcome. */
function changing(
  words: Pick<OperationWork, "summary" | "noun">,
  check: OperationWork["check"],
  change: (store: Store, seat: Owner, given: ReplyRecord) => Holding,
): Pick<Capability, "panel_id" | "house_modes" | "isFor" | "operation"> {
  const find = (store: Store, seat: Owner, key: string) => {
    const known = bookChanges.of(store, seat).find((each) => each.key === key);
    return known && { id: known.property_id, status: "recorded" };
  };
  return {
    panel_id: "portfolio",
    house_modes: ["real_estate"],
    isFor: ({ role }) => role === "client",
    operation: {
      ...words,
      entity_type: "managed_property",
      check,
      find,
      carryOut: (store, seat, key, given) =>
        store.inTransaction(() => {
          const known = find(store, seat, key);
          if (known) return known;
          const { id } = change(store, seat, given);
          bookChanges.create(store, { account_id: seat.account_id, key, property_id: id });
          return { id, status: "recorded" };
        }),
    },
  };
}

/** Lets the concierge propose a tenancy, or that an instalment is paid. */
export const bookOperations = {
  lease: {
    id: "client.re.lease.record",
    label: "Record a Tenancy",
    ...changing({ summary: "Record a tenancy", noun: "tenancy" }, readLease, (store, seat, given) =>
      recordLease(store, seat, firstId(given, "property_id"), given),
    ),
  },
  payment: {
    id: "client.re.milestone.paid",
    label: "Mark an Instalment as Paid",
    ...changing(
      { summary: "Mark an instalment as paid", noun: "payment" },
      (given) => {
        if (!firstId(given, "milestone_id")) throw new Refusal(400, "Say which instalment is paid.");
      },
      (store, seat, given) => payMilestone(store, seat, firstId(given, "milestone_id"), given.paid_at),
    ),
  },
} satisfies Record<string, Capability>;
