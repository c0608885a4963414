import type { MarketItem, MarketRequest } from "../../chat/directives/marketDirectives";
import { askHouse, HouseRefusal } from "../../session/askHouse";
import { asRecord, asText, type ReplyRecord } from "../../session/replyFields";
import { amountIn, asPayload, filtersOf, isPublicSample, type MarketPayload, marketQuery } from "./marketRecords";
import { mergeSalesAndRents } from "./salesAndRents";

const MOST_QUESTIONS = 6;

const read = async (path: string, query: string): Promise<ReplyRecord> =>
  asRecord(await askHouse(`${path}?${query}`, { otherwise: (status) => `market ${status}` }));

/** Keeps an answer with the listing that it was asked for. */
export function postListingChatSync(ref: string, kind: string, market: MarketPayload): void {
  const path = `/zorv-listings/${encodeURIComponent(ref)}/intelligence/chat-sync`;
  askHouse(path, { body: { kind, market }, mayBeEmpty: true }).catch(() => {
    // The member has the answer either way.
  });
}

type Half = { reply: ReplyRecord; status?: undefined } | { reply: null; status: number };

/** A refused half leaves the other one standing; a lost connection ends both. */
async function readHalf(path: string, query: string): Promise<Half> {
  try {
    return { reply: await read(path, query) };
  } catch (failure) {
    if (failure instanceof HouseRefusal && failure.status && failure.status >= 400) {
      return { reply: null, status: failure.status };
    }
    throw failure;
  }
}

async function fetchSalesAndRents({ area, rooms, emirate, usage }: MarketItem): Promise<MarketPayload> {
  const query = marketQuery({ area, rooms, emirate, usage });
  const [sold, leased] = await Promise.all([readHalf("/market/comps", query), readHalf("/market/rents", query)]);
  if (sold.status && leased.status) throw new Error(`market ${sold.status}`);
  const errors = {
    comps_error: sold.status ? `HTTP ${sold.status}` : null,
    rents_error: leased.status ? `HTTP ${leased.status}` : null,
  };
  const { reply: sales } = sold;
  const { reply: rents } = leased;
  const sample = [sales, rents].find(isPublicSample);
  if (sample) {
    const limits = new Set([asText(sales?.limitation), asText(rents?.limitation)].filter(Boolean));
    return {
      ...asPayload("comps_and_rents", sample),
      limitation: [...limits].join(" ") || sample.limitation,
      rents_limitation: asText(rents?.limitation) || null,
      ...errors,
    };
  }

  const filtered = amountIn(asRecord(rents?.summary), "contracts") > 0;
  const rentedRooms = filtersOf(rents).rooms;
  const scope = {
    filtered,
    comparable: true,
    roomsAsked: Boolean(rooms || filtersOf(sales).rooms || rents?.room_filter_applied || rentedRooms),
    mayYield: filtered && Boolean(sales && rents) && (!rooms || Boolean(rentedRooms)),
  };
  return { ...mergeSalesAndRents({ sales, rents, scope, asked: { area, rooms, emirate, usage } }), ...errors };
}

async function fetchOne(question: MarketItem): Promise<MarketPayload> {
  const { kind, usage, area, rooms, emirate } = question;
  if (kind === "comps_and_rents") return fetchSalesAndRents(question);
  const scope = { usage, area, rooms, emirate };
  if (kind === "trend") {
    const months = { from_month: question.from, to_month: question.to };
    return asPayload(kind, await read("/market/monthly", marketQuery({ ...months, ...scope })));
  }
  return asPayload(kind, await read(kind === "rents" ? "/market/rents" : "/market/comps", marketQuery(scope)));
}

async function fetchSeveral(questions: readonly MarketItem[]): Promise<MarketPayload> {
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
  return { ...answered, kind: "multi", items };
}

/** Asks the registers what a reply wants to know; fails when none of it can be answered. */
export async function fetchMarketApi(request: MarketRequest): Promise<MarketPayload> {
  const { items = [], listing_ref, ref } = request;
  if (items.length > 1) return fetchSeveral(items);
  const answer = await fetchOne(request);
  const listing = (listing_ref || ref || "").trim();
  const isSampleOfBoth = request.kind === "comps_and_rents" && isPublicSample(answer);
  if (listing && !isSampleOfBoth) postListingChatSync(listing, request.kind, answer);
  return answer;
}
