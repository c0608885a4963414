/*
 * Turns a market question into register requests and their replies into one payload. A request
 * with more than one item is split up, and each question then takes the same path: its kind picks
 * the register, and the answer is also posted to the listing it names, if any. A refusal travels
 * as a status up to the point where it is known whether another register can still carry the
 * answer; only then does it become an error.
 */
import type { MarketItem, MarketRequest } from "../../chat/directives/marketDirectives";
import { askHouse, HouseRefusal } from "../../session/requests/askHouse";
import { asRecord, asText, type ReplyRecord } from "../../session/requests/replyFields";
import { amountIn, asPayload, filtersOf, isPublicSample, type MarketPayload, marketQuery } from "./marketRecords";
import { mergeSalesAndRents } from "./salesAndRents";

/**
 * Questions beyond the sixth are dropped without an "error" item: seven asked give six items.
 */
const MOST_QUESTIONS = 6;

/** Keeps an answer with the listing that it was asked for. */
export function postListingChatSync(ref: string, kind: string, market: MarketPayload): void {
  const path = `/zorv-listings/${encodeURIComponent(ref)}/intelligence/chat-sync`;
  // Not awaited, so the answer doesn't wait for it; the catch keeps a failure from becoming an
  // unhandled rejection.
  askHouse(path, { body: { kind, market }, mayBeEmpty: true }).catch(() => {
    // The member has the answer either way.
  });
}

/**
 * Declaring `status` as undefined beside a reply lets callers destructure both forms. A refusal's
 * status is at least 400, so testing it for truth is enough.
 */
type Answer = { reply: ReplyRecord; status?: undefined } | { reply: null; status: number };

/** A register's answer or the status of its refusal; a lost connection fails. */
async function ask(path: string, query: string): Promise<Answer> {
  try {
    return { reply: asRecord(await askHouse(`${path}?${query}`)) };
  } catch (failure) {
    if (failure instanceof HouseRefusal && failure.status && failure.status >= 400) {
      return { reply: null, status: failure.status };
    }
    // Whatever has no HTTP error status is no register's refusal and must not pass for one.
    throw failure;
  }
}

async function read(path: string, query: string): Promise<ReplyRecord> {
  const { reply, status } = await ask(path, query);
  if (!reply) throw new Error(`market ${status}`);
  return reply;
}

async function fetchSalesAndRents({ area, rooms, emirate, usage }: MarketItem): Promise<MarketPayload> {
  const query = marketQuery({ area, rooms, emirate, usage });
  // Refusals arrive as values, so one doesn't discard the other register's reply. A lost
  // connection rejects both.
  const [sold, leased] = await Promise.all([ask("/market/comps", query), ask("/market/rents", query)]);
  if (sold.status && leased.status) throw new Error(`market ${sold.status}`);
  const errors = {
    comps_error: sold.status ? `HTTP ${sold.status}` : null,
    rents_error: leased.status ? `HTTP ${leased.status}` : null,
  };
  const { reply: sales } = sold;
  const { reply: rents } = leased;
  const sample = [sales, rents].find(isPublicSample);
  if (sample) {
    // A set, so that a limitation which both replies state appears once.
    const limits = new Set([asText(sales?.limitation), asText(rents?.limitation)].filter(Boolean));
    return {
      ...asPayload("comps_and_rents", sample),
      limitation: [...limits].join(" ") || sample.limitation,
      rents_limitation: asText(rents?.limitation) || null,
      ...errors,
    };
  }

  // Zero, missing or refused contracts all count as no leases for this scope.
  const filtered = amountIn(asRecord(rents?.summary), "contracts") > 0;
  const rentedRooms = filtersOf(rents).rooms;
  // When rooms were asked for, a yield also needs the rents reply to name rooms in its filters.
  // Rooms "2" with 40 contracts but no `filters.rooms` gives `mayYield: false`, as those leases
  // may be of any size.
  const scope = {
    filtered,
    comparable: true,
    roomsAsked: Boolean(rooms || filtersOf(sales).rooms || rents?.room_filter_applied || rentedRooms),
    mayYield: filtered && Boolean(sales && rents) && (!rooms || Boolean(rentedRooms)),
  };
  return { ...mergeSalesAndRents({ sales, rents, scope, asked: { area, rooms, emirate, usage } }), ...errors };
}

async function answerTo(question: MarketItem): Promise<MarketPayload> {
  const { kind, usage, area, rooms, emirate } = question;
  if (kind === "comps_and_rents") return fetchSalesAndRents(question);
  const scope = { usage, area, rooms, emirate };
  if (kind === "trend") {
    const months = { from_month: question.from, to_month: question.to };
    return asPayload(kind, await read("/market/monthly", marketQuery({ ...months, ...scope })));
  }
  // Every kind not handled above, apart from "rents", is read from the sales register.
  return asPayload(kind, await read(kind === "rents" ? "/market/rents" : "/market/comps", marketQuery(scope)));
}

/** The answer to one question; the listing that it was asked for keeps it too. */
async function fetchOne(question: MarketRequest): Promise<MarketPayload> {
  const answer = await answerTo(question);
  const listing = (question.listing_ref || question.ref || "").trim();
  // A sample is not kept, and a failed question never gets here.
  if (listing && !isPublicSample(answer)) postListingChatSync(listing, question.kind, answer);
  return answer;
}

async function fetchSeveral(questions: readonly MarketItem[]): Promise<MarketPayload> {
  // Each question catches its own failure, so the others survive and the items stay in the order
  // asked.
  const items = await Promise.all(
    questions.slice(0, MOST_QUESTIONS).map((question) =>
      fetchOne(question).catch((): MarketPayload => {
        const { area, rooms, emirate } = question;
        const about = { area, rooms, emirate };
        return { kind: "error", ...about, filters: about, error: "unavailable" };
      }),
    ),
  );
  const answered = items.find(({ kind }) => kind !== "error");
  if (!answered) throw new Error("market multi");
  // The first answered item lends its fields to the top level, where `kind` is then replaced; the
  // spread must come first.
  return { ...answered, kind: "multi", items };
}

/** Asks the registers what a reply wants to know; fails when none of it can be answered. */
export const fetchMarketApi = (request: MarketRequest): Promise<MarketPayload> =>
  request.items && request.items.length > 1 ? fetchSeveral(request.items) : fetchOne(request);
