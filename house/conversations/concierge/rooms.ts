import type { Kept } from "../../jsonRecords";
import { isOpen, versionsOf } from "../../requests/offers";
import { hasConcluded, type Room, rooms, statusLabelOf } from "../../rooms/rooms";
import { homeOf } from "../../rooms/shownRoom";
import { isLapsed } from "../../rooms/terms";
import type { Store } from "../../store";
import { replyText } from "./markup";
import type { Question } from "./question";
import type { Reply } from "./replyStream";

const ABOUT_ROOMS =
  /\b(deal|transaction) rooms?\b|\bmy (purchases?|deposit|contract|offers?)\b|\b(where|how) (does|do|is|are) my (purchase|deal|offer)s?\b/i;

/** What a room waits for. Bank details stand in the room alone. */
function waitsFor(store: Store, room: Kept<Room>): string {
  const offer = versionsOf(store, room).findLast(isOpen);
  const terms = room.terms.at(-1);
  if (room.papers.some(({ state }) => state === "requested" || state === "rejected")) {
    return "the Desk needs documents from you";
  }
  if (offer) return offer.side === "house" ? "the Desk’s offer waits for your answer" : "your offer is with the Desk";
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

/** Where the member's purchases stand. */
export function aboutRooms({ words, store, speaker: { seat } }: Question): Reply | undefined {
  const own = rooms.of(store, seat);
  const named = own.filter(({ id }) => words.includes(id));
  if (named.length === 0 && !ABOUT_ROOMS.test(words)) return undefined;
  const told = named.length > 0 ? named : own.filter((room) => !hasConcluded(room));
  if (told.length === 0) {
    return { text: "No purchase of yours is under way. A home’s own page is where one begins." };
  }
  const lines = told.map((room) => {
    const { building, community } = homeOf(store, room);
    return `- ${room.id}, ${building} in ${community}: ${waitsFor(store, room)}.`;
  });
  return { text: replyText(lines.join("\n")) };
}
