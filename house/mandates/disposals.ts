import { isDeepStrictEqual } from "node:util";
import { formatAedAmount } from "../../src/listings/listingFormats";
import { COMMERCIAL_SUBTYPES } from "../../src/listings/subtypes/commercialSubtypes";
import { asNumber, asText, type ReplyRecord } from "../../src/session/requests/replyFields";
import { record } from "../../src/session/requests/replyRecords";
import type { Seat } from "../accounts";
import { jsonRecords, type Kept } from "../jsonRecords";
import { movesOf } from "../moves";
import { type Notification, tell } from "../notifications/notifications";
import { Refusal } from "../refusal";
import { givenFigure } from "../requests/offerTerms";
import type { House } from "../sessions";
import {
  findSignature,
  READY_TO_SIGN,
  requestSignature,
  tellOfSignature,
  voidRequest,
} from "../signatures/signatureRequests";
import type { Store } from "../store";
import { mandatePaper, propertyName } from "./mandatePaper";
import { type MandateEvent, mandateEvent } from "./mandates";

const words = (value: unknown) => asText(value).trim();
const figureOf = (what: string) => (value: unknown) => givenFigure(value, what);

/** What describes a commercial property of its kind, by the names of the form that asked for it. */
function specsOf(given: ReplyRecord): Record<string, string> {
  const subtype = COMMERCIAL_SUBTYPES[words(given.commercial_subtype)];
  const named = (subtype?.fields ?? []).map(({ key }) => [key, words(given[key])] as const);
  return Object.fromEntries(named.filter(([, value]) => value));
}

/** What a client says of the property that the House is to sell. */
export const readDisposalTerms = record({
  asset_class: (value) => words(value) || "residential",
  community: words,
  building: words,
  unit_no: words,
  plot_no: words,
  beds: figureOf("the number of bedrooms"),
  baths: figureOf("the number of bathrooms"),
  size_sqft: figureOf("the size"),
  gfa_sqft: figureOf("the floor area"),
  far: figureOf("the floor area ratio"),
  zoning: words,
  height_allowance: words,
  tenancy: words,
  commercial_subtype: words,
  specs: (_value, given) => specsOf(given),
  ownership_details: words,
  title_deed_ref: words,
  asking_price_aed: (value, { ask_price }) => givenFigure(value ?? ask_price, "the price"),
  expectation_aed: figureOf("the price"),
  disposal_timeline: words,
  marketing_preferences: words,
  notes: words,
  deed_node_id: words,
});

/** A property that the House sells for a client. */
export interface Disposal extends ReturnType<typeof readDisposalTerms> {
  status:
    | "submitted"
    | "verified"
    | "figure_issued"
    | "mandate_sent"
    | "listed"
    | "delisted"
    | "declined"
    | "withdrawn";
  /** The card that it was given by, which makes no second one. */
  dedup_key: string;
  /** How its client's book knows it, where they asked for the sale there. */
  property_id?: string;
  doc_node_ids: string[];
  /** What the House holds it to be worth. */
  house_figure_aed?: number | null;
  figure_basis?: string;
  /** The mandate that its client signs. */
  mandate_sign_request_id?: string;
  mandate_signed_at?: string;
  /** How the House's listings know it, once it has been on the market. */
  listing_ref?: string;
  sold_at?: string;
  /** Its client has asked the House to rest. */
  client_paused?: boolean;
  /** How the deed stands that its client has filed since, or is asked for. */
  deed_state?: "pending_verification" | "verified" | "reupload_requested";
  /** What the Desk says of the deed that it asks for. */
  deed_verification_note?: string;
  events?: MandateEvent[];
}

export const disposals = jsonRecords<Disposal>("disposal", "DP-1001");

/** Its client has sent papers for its title. */
export const hasPapers = ({ deed_node_id, doc_node_ids }: Disposal): boolean =>
  Boolean(deed_node_id) || doc_node_ids.length > 0;

/** The deed that the House asks for, as a sentence names it. */
export const wantedDeed = (sale: Disposal): string => `your title deed${hasPapers(sale) ? " again" : ""}`;

/** Whether the House still sells it. */
export const isOnSale = ({ status, sold_at }: Disposal) => !sold_at && status !== "declined" && status !== "withdrawn";

/** Whether it rests until its client resumes it. */
export const isPaused = (sale: Disposal) => isOnSale(sale) && sale.client_paused === true;

/**
 * Its client has changed a sale. A mandate that they have yet to sign states the sale as it is now: with other terms
 * they are asked to sign another in its place, and none once the sale has ended.
 */
export function renewMandate(store: Store, sale: Kept<Disposal>): void {
  const former = findSignature(store, sale.mandate_sign_request_id);
  if (former?.status !== "pending") return;
  const mandate = mandatePaper(sale, Number(former.paper.version) + 1);
  if (isOnSale(sale) && isDeepStrictEqual(mandate.paper.body, former.paper.body)) return;
  voidRequest(store, former.id);
  if (!isOnSale(sale)) return;
  const { mlro_cleared } = former;
  const asked = requestSignature(store, sale.account_id, { ...mandate, mlro_cleared });
  disposals.change(store, sale.id, { mandate_sign_request_id: asked.id });
  if (mlro_cleared) tellOfSignature(store, asked, READY_TO_SIGN);
}

type NewDisposal = Omit<Disposal, "status"> & Partial<Pick<Kept<Disposal>, "status" | "created_at">>;

/** Records a disposal, or finds the one that was given under the same key. */
export function recordDisposal(
  store: Store,
  { account_id }: Pick<Seat, "account_id">,
  given: NewDisposal,
): Kept<Disposal> {
  const known =
    given.dedup_key && disposals.of(store, { account_id }).find((each) => each.dedup_key === given.dedup_key);
  return (
    known || disposals.create(store, { status: "submitted", events: [mandateEvent("lodged")], ...given, account_id })
  );
}

/** Who sells a home of the House's listings, where that is a member. */
export const sellerOf = (store: Store, listingRef: string): Kept<Disposal> | undefined =>
  disposals.all(store).find(({ listing_ref }) => listing_ref === listingRef);

/** Tells a client how their sale goes on. */
export const tellOwner = (
  house: Pick<House, "store">,
  { id, account_id, ...sale }: Kept<Disposal>,
  event: string,
  news: { title: string } & Partial<Notification>,
) =>
  tell(house, account_id, {
    body: propertyName(sale),
    event_type: `disposal.${event}`,
    category: "offers_transactions",
    target_panel_id: "disposals",
    target_panel_filters: { disposal_id: id },
    entity_type: "client_disposal",
    entity_id: id,
    ...news,
  });

/** A step of the House, and what the client reads of it. */
const step = (from: Disposal["status"][], to: Disposal["status"], title: string) => ({
  from,
  to,
  effect: (house: House, disposal: Kept<Disposal>) => {
    const events = [...(disposal.events ?? []), mandateEvent(to, "desk", title)];
    const isVerified = to === "verified" && { deed_state: to, deed_verification_note: "" };
    disposals.change(house.store, disposal.id, { events, ...isVerified });
    const toSign = to === "mandate_sent" ? disposal.mandate_sign_request_id : undefined;
    tellOwner(house, disposal, to, {
      title,
      target_panel_id: toSign ? "signatures" : "disposals",
      target_panel_filters: { disposal_id: disposal.id, sign_request_id: toSign },
    });
  },
});

/** How the House's listings will know it: behind all that they began with. */
export const listingRefOf = ({ id }: Kept<Disposal>) => `ZQ-${7000 + Number(id.slice(3))}`;

const sent = step(["figure_issued"], "mandate_sent", "Your mandate is ready to be signed");
const listed = step(["mandate_sent", "delisted"], "listed", "Your property is on the market");
const valued = step(["verified"], "figure_issued", "The House has valued your property");

export const disposalMoves = movesOf({
  path: "disposals",
  title: "Disposal mandates",
  records: disposals,
  entry: (disposal) => ({
    title: `${disposal.id} · ${propertyName(disposal)}`,
    line: disposal.asset_class,
    facts: {
      asking: disposal.asking_price_aed === null ? "" : formatAedAmount(disposal.asking_price_aed),
      deed: disposal.title_deed_ref,
      timeline: disposal.disposal_timeline,
      notes: disposal.notes,
    },
  }),
  moves: {
    verify: step(["submitted"], "verified", "Your title is verified"),
    request_deed: {
      from: ["submitted", "verified"],
      // Whatever comes has to be verified anew.
      to: "submitted",
      asks: { note: "What is wrong with the deed" },
      effect: (house, disposal, given) => {
        const title = `The House needs ${wantedDeed(disposal)}`;
        const note = words(given.note);
        disposals.change(house.store, disposal.id, {
          deed_state: "reupload_requested",
          deed_verification_note: note,
          events: [...(disposal.events ?? []), mandateEvent("deed_requested", "desk", title)],
        });
        const body = [propertyName(disposal), note].filter(Boolean).join(": ");
        tellOwner(house, disposal, "deed_request_reupload", { title, body, action_required: true });
      },
    },
    value: {
      ...valued,
      asks: { house_figure_aed: "The House's figure in AED (none: as the client expects)", figure_basis: "Its basis" },
      effect: (house, disposal, given: ReplyRecord) => {
        const house_figure_aed = asNumber(given.house_figure_aed) ?? disposal.expectation_aed;
        disposals.change(house.store, disposal.id, { house_figure_aed, figure_basis: words(given.figure_basis) });
        valued.effect(house, disposal);
      },
    },
    send_mandate: {
      ...sent,
      effect: (house, disposal) => {
        const mandate = requestSignature(house.store, disposal.account_id, mandatePaper(disposal));
        sent.effect(house, disposals.change(house.store, disposal.id, { mandate_sign_request_id: mandate.id }));
      },
    },
    list: {
      ...listed,
      effect: (house, disposal) => {
        if (!disposal.mandate_signed_at) throw new Refusal(409, "Its client has yet to sign the mandate.");
        if (disposal.client_paused) throw new Refusal(409, "Its client has paused the sale.");
        disposals.change(house.store, disposal.id, { listing_ref: listingRefOf(disposal) });
        listed.effect(house, disposal);
      },
    },
    delist: step(["listed"], "delisted", "Your property is off the market"),
    decline: step(["submitted", "verified"], "declined", "The House can't take on this sale"),
  },
});
