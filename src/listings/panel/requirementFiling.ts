import { type HomeWish, kindsIn } from "../../chat/intents/homeWish";
import { isToRent } from "../../chat/intents/listingMatches";
import { sendOnce } from "../../session/actions/sendOnce";
import { askHouse } from "../../session/requests/askHouse";
import { asRecord, firstId } from "../../session/requests/replyFields";
import { registerSessionCacheCleaner } from "../../session/sessionCaches";
import { isSeeker } from "../listingSeats";

/** The same requirement asked for again within this time is the same one. */
const REPEAT_MS = 4000;
/** The newest requirement that the House has, or is getting. */
let last: { key: string; until: number; taken: Promise<string> } | null = null;
/** Wishes that were sent, with the House's reference where it took them: none files itself twice. */
const filed = new Map<string, string>();

registerSessionCacheCleaner(() => {
  last = null;
  filed.clear();
});

const isCapitalRole = (role: string) => role === "investor" || role === "capital";

/** What the House would be given for a wish; null for one that it can't look for: a requirement is always to buy. */
export function requirementOf(wish: HomeWish | null, role: string) {
  if (!wish || !isSeeker(role) || isToRent(wish) || (wish.areas.length === 0 && !wish.priceMost)) return null;
  const { areas, beds = null, bedsMost, priceLeast = null, priceMost = null, source } = wish;
  const purpose = isCapitalRole(role) ? "investment" : wish.aim;
  const [kind = null, another] = kindsIn(wish.type);
  return {
    areas,
    beds_min: beds,
    ...(bedsMost !== undefined && { beds_max: bedsMost }),
    budget_min: priceLeast,
    budget_max: priceMost,
    // A requirement has room for one; the member's words name them all.
    property_type: another ? null : kind,
    tenure: wish.tenure || "either",
    ...(purpose && { purpose }),
    ...(source && { draft_source: source }),
    auto_activate: true,
  };
}

type Requirement = NonNullable<ReturnType<typeof requirementOf>>;

/** Files a requirement. One whose answer was lost goes out again under its own key, by which the House knows it. */
async function fileOnce(path: string, requirement: Requirement): Promise<string> {
  // What the wish doesn't say tells it from no other one.
  const unsaid = { beds_max: requirement.beds_min, draft_source: "chat" };
  const send = (dedup_key: string) =>
    askHouse(path, { body: { ...unsaid, ...requirement, dedup_key }, confirms: (reply) => firstId(reply, "id") });
  const key = `client.mandate.create::listings::${crypto.randomUUID()}`;
  const reply = await sendOnce(`${path} ${JSON.stringify(requirement)}`, requirement, {
    before: key,
    send: () => send(key),
    arrived: send,
  });
  return firstId(asRecord(reply), "id");
}

/** The House's reference of a wish that it has already, else "". */
export const filedAs = (wish: HomeWish | null): string => filed.get(JSON.stringify(wish)) ?? "";

/** Whether a wish is to be filed without a press, and nobody has done so yet. */
export const isToBeFiled = (wish: HomeWish | null): boolean =>
  Boolean(wish?.filesItself) && !filed.has(JSON.stringify(wish));

/** Finds the House's reference of a requirement that the member has given it before, else "". */
export type FindFiled = (requirement: object, onlyStanding?: boolean) => Promise<string>;

interface Filing {
  /** What was filed before was withdrawn since. */
  anew?: boolean;
  /** What it finds doesn't go out again. */
  find?: FindFiled;
}

/** Tells the House what the member looks for, once. Answers whether it has it now. */
export async function fileListingRequirement(
  wish: HomeWish,
  role: string,
  { anew, find }: Filing = {},
): Promise<boolean> {
  const name = JSON.stringify(wish);
  filed.set(name, "");
  const path = isCapitalRole(role) ? "/capital/requirements" : "/client/requirements";
  const body = requirementOf(wish, role);
  if (!body) return false;
  const key = `${path}:${JSON.stringify(body)}`;
  if (anew || last?.key !== key || Date.now() > last.until) {
    const take = async () => (await find?.(body)) || fileOnce(path, body);
    last = { key, until: Number.POSITIVE_INFINITY, taken: take().catch(() => "") };
  }
  const sent = last;
  const reference = await sent.taken;
  sent.until = reference ? Math.min(sent.until, Date.now() + REPEAT_MS) : 0;
  filed.set(name, reference);
  return reference !== "";
}
