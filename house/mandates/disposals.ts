import { formatAedAmount } from "../../src/listings/listingFormats";
import { asNumber, asText, type ReplyRecord } from "../../src/session/replyFields";
import { record } from "../../src/session/replyRecords";
import type { Seat } from "../accounts";
import { jsonRecords, type Kept } from "../jsonRecords";
import { movesOf } from "../moves";
import { tell } from "../notifications";
import type { House } from "../sessions";
import type { Store } from "../store";

const words = (value: unknown) => asText(value).trim();
const figure = (value: unknown) => asNumber(value) ?? null;

/** What a client says of the property that the House is to sell. */
export const readDisposalTerms = record({
  asset_class: (value) => words(value) || "residential",
  community: words,
  building: words,
  unit_no: words,
  plot_no: words,
  beds: figure,
  baths: figure,
  size_sqft: figure,
  ownership_details: words,
  title_deed_ref: words,
  asking_price_aed: figure,
  expectation_aed: figure,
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
  doc_node_ids: string[];
  /** What the House holds it to be worth. */
  house_figure_aed?: number | null;
  figure_basis?: string;
}

export const disposals = jsonRecords<Disposal>("disposal", "DP-1001");

type NewDisposal = Omit<Disposal, "status"> & Partial<Pick<Kept<Disposal>, "status" | "created_at">>;

/** Records a disposal, or finds the one that was given under the same key. */
export function recordDisposal(
  store: Store,
  { account_id }: Pick<Seat, "account_id">,
  given: NewDisposal,
): Kept<Disposal> {
  const known =
    given.dedup_key && disposals.of(store, { account_id }).find((each) => each.dedup_key === given.dedup_key);
  return known || disposals.create(store, { status: "submitted", ...given, account_id });
}

const propertyName = ({ building, unit_no, plot_no, community }: Disposal) =>
  [[building, unit_no || plot_no].filter(Boolean).join(" "), community].filter(Boolean).join(", ");

/** A step of the House, and what the client reads of it. */
const step = (from: Disposal["status"][], to: Disposal["status"], title: string) => ({
  from,
  to,
  effect: (house: House, disposal: Kept<Disposal>) =>
    tell(house, disposal.account_id, {
      title,
      body: propertyName(disposal),
      event_type: `disposal.${to}`,
      category: "offers_transactions",
      entity_type: "client_disposal",
      entity_id: disposal.id,
    }),
});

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
    value: {
      ...valued,
      asks: { house_figure_aed: "The House's figure in AED (none: as the client expects)", figure_basis: "Its basis" },
      effect: (house, disposal, given: ReplyRecord) => {
        const house_figure_aed = asNumber(given.house_figure_aed) ?? disposal.expectation_aed;
        disposals.change(house.store, disposal.id, { house_figure_aed, figure_basis: words(given.figure_basis) });
        valued.effect(house, disposal);
      },
    },
    send_mandate: step(["figure_issued"], "mandate_sent", "Your mandate is ready to be signed"),
    list: step(["mandate_sent", "delisted"], "listed", "Your property is on the market"),
    delist: step(["listed"], "delisted", "Your property is off the market"),
    decline: step(["submitted", "verified"], "declined", "The House can't take on this sale"),
  },
});
