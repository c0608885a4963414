import { asRecord, asText, isGiven, type ReplyRecord } from "../../session/requests/replyFields";
import type { InlineCard } from "../../workspace/cards/inlineCard";
import { fieldsOfCard, withFields } from "../../workspace/cards/normalizeInlineCard";
import { type MandateDocument, mandateDocuments } from "../records/mandateDocuments";
import { recordedIn } from "../records/recordedMandates";
import { papersAlong, toldByPapers } from "../sales/homeNames";
import { goingOn, papersOf, saleOf } from "../sales/salesOnRecord";

/** Proposes to sell the home whose papers were filed with a message. */
export interface ListingIntakeCard extends InlineCard {
  type: "client_listing_intake";
  dedup_key: string;
  /** What the member has called the home. */
  called?: string;
  /** What is known of the home, from the member's words and its papers. */
  prefill: ReplyRecord;
  /** The papers, under their givers' names. */
  docs: readonly unknown[];
  deed_node_id?: string | null;
  media_vault_ids?: readonly string[];
}

const TYPE = "client_listing_intake";

export const isListingIntake = (card: ReplyRecord): card is ListingIntakeCard => card.type === TYPE;

/** The home that a card offers for sale, by its papers or as a mandate. */
export const homeOnCard = (card: ReplyRecord): ReplyRecord => ({
  ...fieldsOfCard(card),
  ...asRecord(card.prefill),
  called: card.called,
});

/** The form that every card begins with. */
const EMPTY = {
  community: "",
  building: "",
  asset_class: "residential",
  expectation_aed: "",
  title_deed_ref: "",
  beds: "",
  unit_no: "",
  size_sqft: "",
};
export type ListingEntry = typeof EMPTY;

const given = (values: unknown) =>
  Object.fromEntries(Object.entries(asRecord(values)).filter(([, value]) => isGiven(value)));

export function listingEntry(prefill: unknown): ListingEntry {
  const known = Object.entries(given(prefill)).filter(([name]) => name in EMPTY);
  return { ...EMPTY, ...Object.fromEntries(known.map(([name, value]) => [name, String(value)])) };
}

export const listingPapers = ({ docs, deed_node_id }: Pick<ListingIntakeCard, "docs" | "deed_node_id">): string[] => [
  ...mandateDocuments(docs).map(({ id }) => id),
  ...(deed_node_id ? [deed_node_id] : []),
];

/** The sale that came of a card. It goes out without a key, and often without its deed's number: then all papers tell. */
export function saleOfListing(
  sales: readonly ReplyRecord[] = [],
  card: Filing & Partial<Pick<ListingIntakeCard, "deed_node_id" | "dedup_key">>,
) {
  // The home may have been withdrawn and given again.
  const rows = [...goingOn(sales), ...sales];
  const papers = listingPapers(card);
  const hasAll = (own: readonly string[]) => papers.length > 0 && papers.every((id) => own.includes(id));
  return (
    saleOf(rows, { papers, deedRef: asText(asRecord(card.prefill).title_deed_ref) }) ??
    // A passport may be all that a card has: the sale that a mandate's card gave with it is another home's.
    recordedIn(rows).find(({ dedup_key, record }) => !(card.dedup_key && dedup_key) && hasAll(papersOf(record)))
  );
}

/** Under which key the form's words are kept. */
export const listingKey = ({ dedup_key }: Pick<ListingIntakeCard, "dedup_key">) => `listing card ${dedup_key}`;

interface Filing {
  docs: readonly unknown[];
  prefill?: unknown;
  media_vault_ids?: readonly string[];
}

export function buildListingIntake({ docs, prefill, media_vault_ids = [] }: Filing): ListingIntakeCard {
  const [first] = mandateDocuments(docs);
  return {
    type: TYPE,
    card_type: TYPE,
    capability_id: "",
    operation_id: "",
    tool_name: "",
    seq: Date.now() + Math.random(),
    dedup_key: `${TYPE}::${first?.id ?? Date.now()}`,
    status: "pending_confirmation",
    missing_fields: [],
    ...withFields({}),
    prefill: given(prefill),
    docs,
    deed_node_id: null,
    media_vault_ids,
  };
}

/** A card with the papers of its own home, and what they tell of it. While nobody has named one, those of several stay. */
export function listingOfHome(card: ListingIntakeCard): ListingIntakeCard {
  const papers = mandateDocuments(card.docs);
  const home = { ...card.prefill, called: card.called };
  return { ...card, prefill: { ...toldByPapers(papers, home), ...card.prefill }, docs: papersAlong(papers, home) };
}

/** A card with what came since: papers join, what they tell fills gaps, and what the member has said now counts first. */
export function listingWith(
  card: ListingIntakeCard,
  { docs, prefill, said }: Filing & { said?: unknown },
): ListingIntakeCard {
  const merged = (known: unknown) => ({ ...given(prefill), ...given(known), ...given(said) });
  const papers = [...mandateDocuments(card.docs), ...mandateDocuments(docs)];
  const isFirst = ({ id }: MandateDocument, at: number) => papers.findIndex((each) => each.id === id) === at;
  return { ...card, prefill: merged(card.prefill), docs: papers.filter(isFirst) };
}
