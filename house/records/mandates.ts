import { extractClientMandateIntake } from "../../src/chat/intents/listingFilters";
import { asList, asNumber, asText, firstText, type ReplyRecord } from "../../src/session/replyFields";
import type { Seat } from "../accounts";
import { jsonRecords, type Kept } from "../jsonRecords";
import { Refusal } from "../refusal";
import type { Store } from "../store";

/** What the House looks for on a client's behalf. */
export interface Mandate {
  /** In the client's own words. */
  brief: string;
  cls: "land" | "offplan" | "property";
  /** Whole AED; null when the client named none. */
  budget_max: number | null;
  areas: string[];
  /** The House begins once its client has let it. */
  status: "draft" | "submitted" | "active" | "fulfilled";
  /** The request or the card that it was made by; neither makes a second one. */
  key: string;
}

const mandates = jsonRecords<Mandate>("mandate");

/** What the House works on for a seat. */
export const mandatesOf = (store: Store, seat: Pick<Seat, "account_id">) =>
  mandates.of(store, seat).filter(({ status }) => status !== "draft");

function classOf(given: ReplyRecord): Mandate["cls"] {
  const words = `${asText(given.cls)} ${asText(given.property_type)} ${asText(given.readiness)}`;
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
    cls: classOf(given),
    // A member may have typed it into a card: "5 million".
    budget_max: asNumber(budget) ?? extractClientMandateIntake(asText(budget)).budget_max,
    areas: [...areas, firstText(given, "community", "location")].filter(Boolean),
  };
}

/** Records a mandate, or finds the one that was recorded under the same key, which may begin now. */
export function recordMandate(
  store: Store,
  { account_id }: Pick<Seat, "account_id">,
  key: string,
  given: ReplyRecord,
  status: Mandate["status"] = "submitted",
): Kept<Mandate> {
  const known = mandates.of(store, { account_id }).find((mandate) => mandate.key === key);
  if (known) return known.status === "draft" ? mandates.change(store, known.id, { status }) : known;
  const id = `CM-${1001 + mandates.all(store).length}`;
  return mandates.create(store, { ...readMandateWish(given), id, account_id, key, status });
}
