import type { Seat } from "../../accounts";
import type { Kept } from "../../jsonRecords";
import { isOpen, offers, versionsOf } from "../../requests/offers";
import { openRoomsOf, type Room, rooms, statusLabelOf } from "../../rooms/rooms";
import { homeIn } from "../../rooms/shownRoom";
import { isLapsed } from "../../rooms/terms";
import type { Store } from "../../store";
import { replyText } from "./markup";
import { aed, list, type Question } from "./question";
import type { Reply } from "./replyStream";

const ABOUT_ROOMS = new RegExp(
  [
    String.raw`\b(?:deal|transaction) rooms?\b|\bthe deposit\b|\bmy (?:purchases?|deposit|contract|offers?)\b`,
    String.raw`\b(?:where|how) (?:does|do|is|are) my (?:purchase|deal|offer)s?\b`,
    String.raw`\b(?:send|transfer|wire) the money\b|\b(?:get|have) (?:the|my) keys\b`,
    String.raw`\b(?:did|have|has) (?:they|the (?:seller|owner|desk|house)s?) (?:answer|repl|respon|accept|agree|sign)`,
    String.raw`\b(?:is|was) it signed\b`,
  ].join("|"),
  "i",
);

/** The documents that the Desk asks for in single rooms; "" for none. */
export const papersAskedFor = (store: Store, seat: Pick<Seat, "account_id">): string =>
  openRoomsOf(store, seat)
    .flatMap((room) => {
      const asked = room.papers.filter(({ state }) => state === "requested" || state === "rejected");
      return asked.length > 0
        ? `For ${homeIn(store, room)} the Desk asks for: ${list(asked.map(({ label }) => label))}. Its room takes them: “Open my deal rooms” leads there.`
        : [];
    })
    .join(" ");

/** What a room waits for. Bank details stand in the room alone. */
function waitsFor(store: Store, room: Kept<Room>): string {
  const offer = versionsOf(store, room).findLast(isOpen);
  const terms = room.terms.at(-1);
  const owesPapers = room.papers.some(({ state }) => state === "requested" || state === "rejected");
  if (offer?.side === "house") {
    return `the Desk’s offer waits for your answer${owesPapers ? ", and it needs documents from you" : ""}`;
  }
  if (owesPapers) return "the Desk needs documents from you";
  if (offer) return "your offer is with the Desk";
  if (room.status === "terms_issued" && terms) {
    return isLapsed(terms) ? "the Desk issues its terms anew" : "its terms wait for you to acknowledge them";
  }
  if (room.status === "signing") return "its contract waits to be signed";
  if (room.status === "deposit_pending") {
    const isSubmitted = room.payments.some(({ status }) => status === "evidence_submitted");
    return isSubmitted ? "Finance checks your receipt" : "your deposit is due; the account stands in the room";
  }
  return `it stands at “${statusLabelOf(room)}”`;
}

/** Offers whose room opens with the House's answer. */
const waitingOffers = (store: Store, seat: Pick<Seat, "account_id">) =>
  offers
    .of(store, seat)
    .filter((offer) => !offer.room_id && isOpen(offer))
    .map(({ ref, price_aed, status }) => {
      const waits =
        status === "clarification_requested" ? "the Desk has a question about" : "the Desk has yet to answer";
      return `- ${ref}, ${homeIn(store, { ref })}: ${waits} your offer of ${aed(price_aed)}.`;
    });

/** Where the member's purchases stand, and what they have offered. */
export function aboutRooms({ words, store, speaker: { seat } }: Question): Reply | undefined {
  const own = rooms.of(store, seat);
  const named = own.filter(({ id }) => words.includes(id));
  if (named.length === 0 && !ABOUT_ROOMS.test(words)) return undefined;
  const told = named.length > 0 ? named : openRoomsOf(store, seat);
  const offered = named.length > 0 ? [] : waitingOffers(store, seat);
  if (told.length + offered.length === 0) {
    return { text: "No purchase of yours is under way. A home’s own page is where one begins." };
  }
  const lines = told.map((room) => `- ${room.id}, ${homeIn(store, room)}: ${waitsFor(store, room)}.`);
  const way = told.length > 0 ? "\n\n“Open my deal rooms” leads there." : "";
  return { text: replyText([...offered, ...lines].join("\n") + way) };
}
