/*
 * Serves what a client can do with a mandate to buy or a sale after it is on record: read it in
 * detail, change its terms, pause, resume or withdraw it. It also drafts a wish from free text and
 * reads a deed, neither of which stores anything. Routes on a record first fetch it through
 * require with the caller's seat, then hand it to a helper. Purchases change through moveMandate
 * or editMandate; sales all pass through changeSale, which keeps an unsigned mandate in step with
 * them.
 */
import { requirementNamedIn } from "../../src/chat/intents/chatRequirement";
import { extractClientMandateIntake } from "../../src/chat/intents/listingFilters";
import { withoutRefusals } from "../../src/chat/intents/refusals";
import { asNumber, asText, type ReplyRecord } from "../../src/session/requests/replyFields";
import type { Seat } from "../accounts";
import { isUnderContract } from "../holdings/saleOffers";
import { listingsFor } from "../homes/listings";
import type { Kept } from "../jsonRecords";
import { Refusal } from "../refusal";
import { givenFigure } from "../requests/offerTerms";
import { endPurchasesOf } from "../rooms/nextStep";
import type { Routes } from "../routes";
import type { Store } from "../store";
import { findDocument, requireDocument, requireDocuments } from "../vault/documents";
import { isTitleDeed, readPropertyFacts } from "../vault/filing/propertyFacts";
import { type Disposal, disposals, isOnSale, renewMandate } from "./disposals";
import {
  type Mandate,
  type MandateEvent,
  mandateEvent,
  mandates,
  readPurchaseTerms,
  shownRequirement,
  termsOf,
} from "./mandates";
import { briefOf, wishOf } from "./purchaseBrief";
import { disposalStages, shownDisposal } from "./shownDisposal";

/** The papers of a mandate by their names. */
const papersOf = (store: Store, ids: readonly string[]) =>
  ids.flatMap((id) => {
    // An id whose document isn't found drops out of the list instead of failing the whole page.
    const document = findDocument(store, id);
    return document ? { id, name: document.title } : [];
  });

/**
 * The order carries meaning: sourcingStages refers to these steps by position, so one put in
 * between shifts its numbers.
 */
const sourcing = [
  ["lodged", "Mandate lodged"],
  ["sourcing", "The House looks for it"],
  ["matching", "Homes are compared with your wish"],
  ["presented", "What fits is presented to you"],
] as const;

function sourcingStages({ status }: Mandate, matches: number) {
  // Counts the steps already done. An active mandate with two matches gets 3: three steps are
  // completed and "presented" is current. Fulfilled gets 4, so all are completed and none is
  // current. The ?? matters for a draft, whose 0 must stand and not fall through to the matches.
  const reached = { draft: 0, submitted: 1, fulfilled: sourcing.length }[status as string] ?? (matches > 0 ? 3 : 2);
  return sourcing.map(([key, label], at) => ({ key, label, completed: at < reached, current: at === reached }));
}

/**
 * Being a Record over the status type, this fails to compile when a new status has no sentence.
 */
const nextSteps: Record<Mandate["status"], string> = {
  draft: "Activate it, and the House begins to look.",
  submitted: "The Desk reads it next and then begins to look.",
  active: "The Desk presents what fits as a private invitation.",
  paused: "It rests until you resume it.",
  fulfilled: "",
  expired: "It has ended. Lodge it again if you are still looking.",
  withdrawn: "",
};

function purchaseDetail(store: Store, mandate: Kept<Mandate>) {
  const { status, brief, doc_node_ids = [], events = [] } = mandate;
  // Counted anew from the present terms at each reading, so the number follows both edits and new
  // listings.
  const matches = listingsFor(store, wishOf(termsOf(mandate))).length;
  return {
    ...shownRequirement(mandate),
    next_step: nextSteps[status],
    pausable: status === "active" || status === "submitted",
    withdrawable: status !== "withdrawn",
    sourcing_progress: { stages: sourcingStages(mandate, matches) },
    matches_count: matches,
    invitations: [],
    documents: papersOf(store, doc_node_ids),
    events,
    linked_mandate: { brief },
  };
}

/**
 * Keyed by the status to reach, with the statuses it may be reached from. No step starts from its
 * own target, so repeating one is refused.
 */
const steps = {
  paused: { from: ["active", "submitted"], action: "paused" },
  withdrawn: { from: ["draft", "active", "submitted", "paused", "fulfilled", "expired"], action: "withdrawn" },
  active: { from: ["draft", "paused"], action: "activated" },
} as const;

const withEvent = ({ events = [] }: { events?: MandateEvent[] }, action: string) => [...events, mandateEvent(action)];

function moveMandate(store: Store, mandate: Kept<Mandate>, to: string): void {
  // Object.hasOwn keeps inherited names such as "toString" from passing as a step. An unknown step
  // gives 400, a known one from the wrong status 409.
  const step = Object.hasOwn(steps, to) && steps[to as keyof typeof steps];
  if (!step) throw new Refusal(400, "A mandate can be paused or withdrawn.");
  if (!(step.from as readonly string[]).includes(mandate.status)) {
    throw new Refusal(409, `That mandate is already ${mandate.status}.`);
  }
  mandates.change(store, mandate.id, { status: to as Mandate["status"], events: withEvent(mandate, step.action) });
}

/** What a client has changed of the terms; what they left out stays. */
function editMandate(store: Store, seat: Seat, mandate: Kept<Mandate>, given: ReplyRecord): void {
  // A given list replaces the former one whole; without one the papers stay as they are.
  const doc_node_ids = given.doc_node_ids ? requireDocuments(store, seat, given.doc_node_ids) : mandate.doc_node_ids;
  // The reader is run on nothing just for its field names, so what can be edited follows
  // readPurchaseTerms. Other names are dropped.
  const known = Object.keys(readPurchaseTerms({}));
  const changed = Object.fromEntries(Object.entries(given).filter(([name]) => known.includes(name)));
  if (Object.keys(changed).length === 0) {
    mandates.change(store, mandate.id, { doc_node_ids, events: withEvent(mandate, "document_attached") });
    return;
  }
  // Called only for its refusal of what isn't a figure; the result is not used. It runs before
  // anything is written, and the message names "budget min" for budget_min.
  for (const name of ["budget_min", "budget_max", "beds_min", "size_min"])
    givenFigure(changed[name], name.replace("_", " "));
  const terms = readPurchaseTerms({ ...termsOf(mandate), ...changed });
  const wish = wishOf(terms);
  const isPlaced = wish.areas.length > 0 || wish.priceMax !== undefined;
  // A wish with an area or a top price gets a newly made brief. Otherwise the client's own
  // conditions serve, and failing those the former brief stays.
  const brief = isPlaced ? briefOf(wish) : terms.sourcing_conditions || mandate.brief;
  const { budget_max } = terms;
  const events = withEvent(mandate, "terms_updated");
  mandates.change(store, mandate.id, { terms, brief, budget_max, areas: wish.areas, doc_node_ids, events });
}

/**
 * The sale and its unsigned mandate change in one transaction, so that neither is stored without
 * the other. The check reads the sale as it was before, which is why a withdrawal passes once and
 * a second one gets 409.
 */
function changeSale(store: Store, sale: Kept<Disposal>, changed: Partial<Disposal>, action: string): void {
  if (!isOnSale(sale)) throw new Refusal(409, "This sale has ended.");
  store.inTransaction(() =>
    renewMandate(store, disposals.change(store, sale.id, { ...changed, events: withEvent(sale, action) })),
  );
}

/**
 * The texts a client may still change. Other descriptive fields, such as the community, are
 * ignored when sent.
 */
const editable = ["ownership_details", "disposal_timeline", "marketing_preferences", "notes"] as const;

function editDisposal(store: Store, seat: Seat, disposal: Kept<Disposal>, given: ReplyRecord): void {
  // Tested by presence, not by value: an empty text clears the field, while a missing one leaves
  // it alone.
  const texts = editable.filter((name) => name in given).map((name) => [name, asText(given[name]).trim()]);
  const figures = (["asking_price_aed", "expectation_aed"] as const)
    .filter((name) => name in given)
    .map((name) => [name, givenFigure(given[name], "the price")]);
  // A named deed must be one the seat may use. It then awaits verification again, and the Desk's
  // former note is cleared.
  const deed = asText(given.deed_node_id);
  const changed: Partial<Disposal> = {
    ...Object.fromEntries([...texts, ...figures]),
    ...(given.doc_node_ids ? { doc_node_ids: requireDocuments(store, seat, given.doc_node_ids) } : {}),
    ...(deed && {
      deed_node_id: requireDocument(store, seat, deed).id,
      deed_state: "pending_verification",
      deed_verification_note: "",
    }),
  };
  // One event is written for each edit, and the deed comes first: a new deed sent with a new price
  // is recorded as "deed_replaced".
  const action = deed ? "deed_replaced" : texts.length + figures.length > 0 ? "terms_updated" : "document_attached";
  changeSale(store, disposal, changed, action);
}

/** A mandate's life once it is on record: to buy, and to sell. */
export const mandateLifeRoutes: Routes = ({ members }, { store }) => {
  members.post("/client/requirements/draft", ({ given }) => {
    const text = asText(given.text).trim();
    if (!text) throw new Refusal(422, "Say what you are looking for.");
    // Refusals are taken out before the text is read for areas, budget and type, but draft_source
    // returns the client's words in full.
    const wanted = withoutRefusals(text);
    const { budget_max, areas } = extractClientMandateIntake(wanted);
    const { property_type = null, beds_min = null } = requirementNamedIn(wanted) ?? {};
    return { draft: { areas, budget_max: asNumber(budget_max) ?? null, property_type, beds_min, draft_source: text } };
  });

  members.get("/client/requirements/:id/detail", ({ seat, id }) =>
    purchaseDetail(store, mandates.require(store, id, seat)),
  );

  members.post("/client/requirements/:id/activate", ({ seat, id }) => {
    moveMandate(store, mandates.require(store, id, seat), "active");
    return {};
  });

  members.patch("/client/requirements/:id", ({ seat, id, given }) => {
    const { id: _id, status, ...edits } = given;
    const mandate = mandates.require(store, id, seat);
    // A status takes precedence: the mandate is moved, and other edits in the same request are not
    // applied.
    if (status) moveMandate(store, mandate, asText(status));
    else if (["withdrawn", "fulfilled"].includes(mandate.status)) throw new Refusal(409, "This mandate has ended.");
    else editMandate(store, seat, mandate, edits);
    return {};
  });

  members.post("/client/disposals/inspect-deed", ({ seat, given }) => {
    const { id, words } = requireDocument(store, seat, asText(given.node_id));
    const facts = readPropertyFacts(words);
    const recognized_as_deed = isTitleDeed(words, facts);
    // Price and emirate are taken out of what the client is shown.
    const { price: _price, emirate: _emirate, ...extracted_fields } = facts;
    return {
      node_id: id,
      recognized_as_deed,
      extracted_fields: recognized_as_deed ? extracted_fields : {},
      warnings: recognized_as_deed ? [] : ["This doesn’t look like a title deed. The Desk will read it all the same."],
    };
  });

  members.get("/client/disposals/:id/detail", ({ seat, id }) => {
    const disposal = disposals.require(store, id, seat);
    return {
      ...shownDisposal(store, disposal),
      disposal_progress: disposalStages(disposal),
      documents: papersOf(store, disposal.doc_node_ids),
      events: disposal.events ?? [],
    };
  });

  members.patch("/client/disposals/:id", ({ seat, id, given }) => {
    editDisposal(store, seat, disposals.require(store, id, seat), given);
    // Read again after the edit, because renewMandate may just have given the sale another
    // signature request.
    return shownDisposal(store, disposals.require(store, id));
  });

  // Both steps only set a flag and leave the status alone, so a resumed sale goes on from where it
  // stood.
  const onSale = (step: string, action: string, changed: Partial<Disposal>) =>
    members.post(`/client/disposals/:id/${step}`, ({ seat, id }) => {
      changeSale(store, disposals.require(store, id, seat), changed, action);
      return {};
    });
  onSale("pause", "paused", { client_paused: true });
  onSale("resume", "resumed", { client_paused: false });

  members.post("/client/disposals/:id/withdraw", ({ seat, id }) => {
    const sale = disposals.require(store, id, seat);
    // Checked before anything changes: a sale under contract stays wholly as it is.
    if (isUnderContract(store, sale)) {
      throw new Refusal(409, "Its purchase contract is signed. Speak with the Desk before you end this sale.");
    }
    // Withdrawing and ending the buyers' purchases belong together. changeSale opens a transaction
    // of its own inside this one, so inTransaction has to allow nesting.
    store.inTransaction(() => {
      changeSale(store, sale, { status: "withdrawn" }, "withdrawn");
      if (sale.listing_ref) endPurchasesOf(store, sale.listing_ref, "The seller keeps the home");
    });
    return {};
  });
};
