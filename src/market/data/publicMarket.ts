/*
 * Asks the House for publicly reported market figures, for use where the registers fall short.
 * There are two ways in: one starts from a payload already at hand and asks only if that payload
 * shows a gap, the other starts from a bare request and asks at once. Both gather plain query
 * fields, and both end in the same reader, which turns a failed or unreadable answer into null, so
 * callers handle absence and not errors. A payload of several items is worked through item by
 * item, and what is found is also written onto those items.
 */
import { publicEmirate } from "../../chat/directives/emirates";
import { MONTH_KEY_RE, PUBLIC_MARKET_FOCI } from "../../chat/directives/marketDirectives";
import { askHouse } from "../../session/requests/askHouse";
import { asList, asRecord, asText, isRecord, type ReplyRecord } from "../../session/requests/replyFields";
import { houseDayAndTime } from "../../ui/formats/houseTime";
import {
  amountIn,
  asPayload,
  filtersOf,
  firstOf,
  isPublicSample,
  type MarketPayload,
  marketQuery,
} from "./marketRecords";

/**
 * Caps the months sent in one query; the first ones in the given order are kept.
 */
const MOST_MONTHS = 12;
/** Fewer registered sales say little. */
const ENOUGH_SALES = 5;

/**
 * Empty texts are dropped before the cut, so they don't use up any of the twelve places. No months
 * at all gives an empty string, which aboutMonths takes as a reason not to ask.
 */
const joined = (months: unknown) => asList(months).map(asText).filter(Boolean).slice(0, MOST_MONTHS).join(",");

/** What is publicly reported; null when nothing can be read. */
async function readPublic(fields: Record<string, unknown>): Promise<ReplyRecord | null> {
  // The await stays inside the try so that a rejected request is caught here too. The batch in
  // fetchMarketPublic relies on this: one failed item leaves a null and doesn't sink the others.
  try {
    const reply = await askHouse(`/market/public?${marketQuery(fields)}`);
    return isRecord(reply) ? reply : null;
  } catch {
    return null;
  }
}

/** The months before the House's current one, the oldest first. */
export function lastCompleteMonths(count = 3, now = new Date()): string[] {
  // The House's own calendar day decides which month is current, not the clock of the machine.
  const [year = 0, month = 1] = houseDayAndTime(now).day.split("-").map(Number);
  // Date.UTC rolls months below zero into the year before. In January 2026 with a count of 3, the
  // month indexes are -3, -2 and -1, giving 2025-10, 2025-11 and 2025-12. Working in UTC
  // throughout keeps toISOString from slipping into a neighbouring month.
  return Array.from({ length: count }, (_, at) =>
    new Date(Date.UTC(year, month - 1 - (count - at), 1)).toISOString().slice(0, 7),
  );
}

/**
 * Builds the query for a trend. It needs both a coverage that names missing months and a fallback
 * that lists months to ask for; without either there is nothing to ask.
 */
function aboutMonths(payload: ReplyRecord, asked: ReplyRecord): Record<string, unknown> | null {
  const fallback = asRecord(payload.fallback);
  const months = joined(fallback.months);
  if (asList(asRecord(payload.coverage).missing_months).length === 0 || !months) return null;
  const filters = filtersOf(payload);
  const scoped = (name: string) => firstOf(asked[name], payload[name], filters[name]);
  return {
    months,
    emirate: firstOf(payload.emirate, asked.emirate),
    area: scoped("area"),
    rooms: scoped("rooms"),
    usage: scoped("usage"),
  };
}

function aboutHomes(payload: MarketPayload, asked: ReplyRecord): Record<string, unknown> | null {
  const summary = asRecord(payload.summary);
  const fallback = asRecord(payload.public_fallback);
  const filters = filtersOf(payload);
  // Four registered sales count as few, five don't. A payload of rents alone, or one whose sales
  // half failed, isn't judged by its sales.
  const isFew =
    payload.kind !== "rents" && !payload.comps_error && amountIn(summary, "registered_sales") < ENOUGH_SALES;
  // The test is for the key, not its value: merged payloads carry filtered_contracts even when it
  // is null, and their plain contracts may count the whole area rather than the homes asked for.
  const leases = "filtered_contracts" in summary ? "filtered_contracts" : "contracts";
  const hasNoRents = payload.kind !== "comps" && !payload.rents_error && amountIn(summary, leases) === 0;
  if (!fallback.needed && !isFew && !hasNoRents) return null;
  // Yields need a sales half that worked; otherwise rents are asked for. With two sales and no
  // leases in a combined payload the focus is "yields", with two sales and seven leases it is
  // "comps", unless the fallback names its own.
  const missing = payload.kind === "comps_and_rents" && !payload.comps_error ? "yields" : "rents";
  return {
    emirate: firstOf(payload.emirate, asked.emirate, fallback.emirate, "Dubai"),
    focus: firstOf(fallback.focus, hasNoRents ? missing : "comps"),
    area: firstOf(asked.area, fallback.area, filters.requested_area, filters.area),
    rooms: firstOf(asked.rooms, fallback.rooms, payload.room_filter_applied, filters.rooms),
    usage: firstOf(asked.usage, fallback.usage, filters.usage),
    months: joined(fallback.months),
  };
}

/** What is publicly reported where the registers say too little; null where they say enough. */
export async function fetchMarketPublic(payload: MarketPayload, asked: object): Promise<ReplyRecord | null> {
  const request = asRecord(asked);
  if (payload.kind === "multi") {
    const items = asList(payload.items).filter(isRecord) as MarketPayload[];
    const questions = asList(request.items);
    // Each item is paired with the question at the same position, and stands in as its own
    // question where there is none. Promise.all keeps the order, so the results can be matched by
    // index below.
    const found = await Promise.all(items.map((item, at) => fetchMarketPublic(item, asRecord(questions[at] ?? item))));
    const first = found.find((record) => record !== null);
    if (!first) return null;
    // This changes the caller's payload in place: each item that got an answer carries it as its
    // public record.
    for (const [at, record] of found.entries()) {
      const item = items[at];
      if (record && item) item.public = record;
    }
    // The first answer found lends its fields to the whole, while items keeps the nulls so that
    // positions still match.
    return { ...first, items: found };
  }
  if (payload.kind === "trend") {
    const query = aboutMonths(payload, request);
    return query && readPublic(query);
  }
  // Any other kind ends here without a request, and so does a payload that is itself a public
  // sample.
  if (!["comps", "rents", "comps_and_rents"].includes(payload.kind) || isPublicSample(payload)) return null;
  const query = aboutHomes(payload, request);
  return query && readPublic(query);
}

/** What is publicly reported of any emirate, as a reply asks for it; null when it can't be had. */
export async function fetchDirectMarketPublic(asked: unknown): Promise<MarketPayload | null> {
  const request = asRecord(asked);
  const emirate = publicEmirate(request.emirate);
  if (!emirate) return null;
  // Malformed months are dropped one by one. Only when none is left do the last three complete
  // months take their place.
  const months = asList(request.months)
    .map((month) => asText(month).trim())
    .filter((month) => MONTH_KEY_RE.test(month));
  const given = (name: string) => asText(request[name]).trim();
  // The focus is matched without regard to case; one that isn't known goes into the query as
  // undefined.
  const focus = PUBLIC_MARKET_FOCI.find((known) => known === given("focus").toLowerCase());
  const reply = await readPublic({
    emirate,
    months: joined(months.length > 0 ? months : lastCompleteMonths()),
    area: given("area"),
    rooms: given("rooms"),
    usage: given("usage"),
    focus,
  });
  // These are defaults only: the reply is spread after them, so whatever it states itself wins.
  const about = { emirate, area: asText(request.area), focus: asText(request.focus) || "monthly" };
  return reply && asPayload("public", { ...about, ...reply });
}
