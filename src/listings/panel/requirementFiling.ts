import type { HomeWish } from "../../chat/intents/homeWish";
import { sendOnce } from "../../session/actions/sendOnce";
import { askHouse } from "../../session/requests/askHouse";
import { firstId } from "../../session/requests/replyFields";
import { registerSessionCacheCleaner } from "../../session/sessionCaches";
import { isSeeker } from "../listingSeats";

/** The same requirement asked for again within this time is the same one. */
const REPEAT_MS = 4000;
/** The newest requirement that the House has, or is getting. */
let last: { key: string; until: number; taken: Promise<boolean> } | null = null;
/** Wishes that were sent, and whether the House took them: none files itself twice. */
const filed = new Map<string, boolean>();

registerSessionCacheCleaner(() => {
  last = null;
  filed.clear();
});

const isCapitalRole = (role: string) => role === "investor" || role === "capital";

function requirementBody(wish: HomeWish, role: string) {
  const { areas, beds = null, bedsMost = beds, priceLeast = null, priceMost = null } = wish;
  const purpose = isCapitalRole(role) ? "investment" : wish.aim;
  return {
    areas,
    beds_min: beds,
    beds_max: bedsMost,
    budget_min: priceLeast,
    budget_max: priceMost,
    property_type: wish.type || null,
    tenure: wish.tenure || "either",
    ...(purpose && { purpose }),
    draft_source: wish.source || "chat",
    auto_activate: true,
  };
}

/** Files a requirement. One whose answer was lost goes out again under its own key, by which the House knows it. */
async function fileOnce(path: string, requirement: object): Promise<void> {
  const send = (dedup_key: string) =>
    askHouse(path, { body: { ...requirement, dedup_key }, confirms: (reply) => firstId(reply, "id") });
  const key = `client.mandate.create::listings::${crypto.randomUUID()}`;
  await sendOnce(`${path} ${JSON.stringify(requirement)}`, requirement, {
    before: key,
    send: () => send(key),
    arrived: send,
  });
}

/** Whether the House has this wish already. */
export const isFiled = (wish: HomeWish | null): boolean => filed.get(JSON.stringify(wish)) === true;

/** Whether a wish is to be filed without a press, and nobody has done so yet. */
export const isToBeFiled = (wish: HomeWish | null, role: string): boolean =>
  Boolean(wish?.filesItself) && isSeeker(role) && !filed.has(JSON.stringify(wish));

/** Tells the House what the member looks for, once. Answers whether it has it now. */
export async function fileListingRequirement(wish: HomeWish, role: string): Promise<boolean> {
  const name = JSON.stringify(wish);
  filed.set(name, false);
  const path = isCapitalRole(role) ? "/capital/requirements" : "/client/requirements";
  const body = requirementBody(wish, role);
  if (body.areas.length === 0 && !body.budget_max) return false;
  const key = `${path}:${JSON.stringify(body)}`;
  if (last?.key !== key || Date.now() > last.until) {
    const taken = fileOnce(path, body).then(
      () => true,
      () => false,
    );
    last = { key, until: Number.POSITIVE_INFINITY, taken };
  }
  const sent = last;
  const isTaken = await sent.taken;
  sent.until = isTaken ? Math.min(sent.until, Date.now() + REPEAT_MS) : 0;
  filed.set(name, isTaken);
  return isTaken;
}
