import { extractClientMandateIntake, extractPanelFilters } from "../../src/chat/intents/listingFilters";
import { searchWordsIn } from "../../src/chat/intents/searchWords";
import { placesWanted } from "../../src/chat/intents/wantedPlaces";
import { asList, asNumber, asText, firstText, type ReplyRecord } from "../../src/session/requests/replyFields";
import { listOf, oneOf, record } from "../../src/session/requests/replyRecords";
import type { Seat } from "../accounts";
import { jsonRecords, type Kept } from "../jsonRecords";
import { Refusal } from "../refusal";
import { isoNow, type Store } from "../store";

const texts = listOf(asText);
const figure = (value: unknown) => asNumber(value) ?? null;

/** What a client wants to buy, as the members of a form; one that told it in words left most of them empty. */
export const readPurchaseTerms = record({
  property_type: asText,
  tenure: oneOf("either", "ready", "offplan"),
  areas: texts,
  budget_min: figure,
  budget_max: figure,
  beds_min: figure,
  beds_max: figure,
  size_min: figure,
  size_max: figure,
  completion_by: asText,
  payment_plan_pref: asText,
  funding: asText,
  purpose: asText,
  objective: asText,
  urgency: asText,
  view_pref: asText,
  floor_pref: asText,
  developers: texts,
  projects: texts,
  hard_constraints: texts,
  preferences: texts,
  specifications_summary: asText,
  sourcing_conditions: asText,
  draft_source: asText,
});

/** What the House looks for on a client's behalf. */
export interface Mandate {
  /** In the client's own words. */
  brief: string;
  cls: "land" | "offplan" | "property";
  /** Whole AED; null when the client named none. */
  budget_max: number | null;
  areas: string[];
  /** The House begins once its client has let it. */
  status: "draft" | "submitted" | "active" | "paused" | "fulfilled" | "expired" | "withdrawn";
  /** The request or the card that it was made by; neither makes a second one. */
  key: string;
  /** The form it was filed with; none for one that came as an operation or a card. */
  terms?: ReturnType<typeof readPurchaseTerms>;
  /** The papers that its client has added. */
  doc_node_ids?: string[];
  /** What happened to it since it was lodged. */
  events?: MandateEvent[];
}

/** A line of a mandate's history, to buy or to sell. */
export interface MandateEvent {
  action: string;
  note?: string;
  actor: "client" | "desk";
  ts: string;
}

export const mandateEvent = (action: string, actor: MandateEvent["actor"] = "client", note?: string): MandateEvent => ({
  action,
  actor,
  ts: isoNow(),
  ...(note && { note }),
});

export const mandates = jsonRecords<Mandate>("mandate", "CM-1001");

/** What the House works on for a seat. */
export const mandatesOf = (store: Store, seat: Pick<Seat, "account_id">) =>
  mandates.of(store, seat).filter(({ status }) => status !== "draft");

export const isAtWork = ({ status }: Mandate) => status === "submitted" || status === "active";

/** A mandate as the form that it was filed with, or could be edited with: its client's words tell the rest. */
export function termsOf({ terms, ...mandate }: Mandate) {
  if (terms) return terms;
  const { brief } = mandate;
  const wanted = searchWordsIn(brief);
  const { property_type, bedrooms: beds_min, readiness = "" } = extractPanelFilters(wanted);
  const areas = mandate.areas.length > 0 ? mandate.areas : placesWanted(brief);
  const tenure = readiness.replace("_", "");
  return readPurchaseTerms({ ...mandate, property_type, beds_min, tenure, areas, draft_source: brief });
}

/** A purchase as its client reads it in a list. */
export function shownRequirement(mandate: Kept<Mandate>) {
  const { id, key, created_at, status, doc_node_ids = [] } = mandate;
  const lifecycle_state = status === "submitted" ? "active" : status;
  return {
    ...termsOf(mandate),
    id,
    dedup_key: key,
    created: created_at,
    status,
    lifecycle_state,
    resumable: status === "draft" || status === "paused",
    doc_node_ids,
  };
}

/** Everything that a client has asked the House to find, drafts too. */
export const requirementsOf = (store: Store, seat: Pick<Seat, "account_id">) =>
  mandates.of(store, seat).map(shownRequirement);

/** What kind of property is wanted, by whatever names it. */
export function mandateClass(...named: unknown[]): Mandate["cls"] {
  const words = named.map(asText).join(" ");
  if (/land|plot/i.test(words)) return "land";
  return /off[\s_-]?plan/i.test(words) ? "offplan" : "property";
}

/** Reads what a proposal or a card asks for; each has names of its own. One that says too little is refused. */
export function readMandateWish(given: ReplyRecord): Pick<Mandate, "brief" | "cls" | "budget_max" | "areas"> {
  const wish = firstText(given, "brief", "requirement").trim();
  if (!wish) throw new Refusal(422, "Say what the House should look for.");
  const timeline = asText(given.timeline).trim();
  const budget = given.budget_max ?? given.budget_max_aed ?? given.max_price_aed;
  const areas = asList(given.areas).map(asText);
  return {
    brief: timeline ? `${wish} Timeline: ${timeline}` : wish,
    cls: mandateClass(given.cls, given.property_type, given.readiness),
    // A member may have typed it into a card: "5 million".
    budget_max: asNumber(budget) ?? extractClientMandateIntake(asText(budget)).budget_max,
    areas: [...areas, firstText(given, "community", "location")].filter(Boolean),
  };
}

/** Records a mandate, or finds the one with the same key: a draft takes what is given now, and may begin with it. */
export function recordMandate(
  store: Store,
  { account_id }: Pick<Seat, "account_id">,
  mandate: Mandate & Partial<Pick<Kept<Mandate>, "created_at">>,
): Kept<Mandate> {
  const known = mandates.of(store, { account_id }).find(({ key }) => key === mandate.key);
  if (!known) return mandates.create(store, { events: [mandateEvent("lodged")], ...mandate, account_id });
  if (known.status !== "draft") return known;
  const events = mandate.status === "draft" ? known.events : [...(known.events ?? []), mandateEvent("activated")];
  return mandates.change(store, known.id, { ...mandate, events });
}

/** Records what a proposal or a card asks for. */
export const recordMandateWish = (store: Store, seat: Pick<Seat, "account_id">, key: string, given: ReplyRecord) =>
  recordMandate(store, seat, { ...readMandateWish(given), key, status: "submitted" });
