/*
 * Turns a member's deal rooms into chat answers, reading the store and changing nothing here. One
 * path lists the documents still owed in open rooms. The other first decides whether a message is
 * about purchases at all, then picks the rooms it names, else the open ones, else the last one,
 * and gives each a line saying what it waits for. An undefined result means that the message is
 * not about rooms, unlike a reply saying that nothing is under way.
 */
import { askedToSee } from "../../../src/workspace/capabilities/matching/chatTextPatterns";
import type { Seat } from "../../accounts";
import type { Kept } from "../../jsonRecords";
import { isOpen, roomLabelOf, versionsOf } from "../../requests/offers";
import { hasConcluded, openRoomsOf, type Room, rooms } from "../../rooms/rooms";
import { homeIn, homeOf } from "../../rooms/shownRoom";
import { isLapsed, signStatusOf } from "../../rooms/terms";
import type { Store } from "../../store";
import { numberNamed } from "./homeSearch";
import { aed, list, type Question } from "./question";
import type { Reply } from "./replyStream";

/**
 * With the Desk or the House, the verb may not be the message's last word: "did the desk accept my
 * offer" matches, "did the desk accept?" does not.
 */
const ABOUT_ROOMS = new RegExp(
  [
    String.raw`\b(?:deal|transaction) rooms?\b|\bthe deposit\b|\bmy (?:purchase|deal|deposit|contract|offer)s?\b`,
    String.raw`\b(?:send|transfer|wire) the money\b|\b(?:get|have) (?:the|my) keys\b`,
    String.raw`\b(?:did|have|has) (?:they|the (?:seller|owner)s?|the (?:desk|house)(?!\s\w+\W*$)) (?:answer|repl|respon|accept|agree|sign)`,
    String.raw`\b(?:is|was) it signed\b|\bwhat(?:['’]s| is) missing\b`,
  ].join("|"),
  "i",
);

/** The documents that the Desk asks for in single rooms, or those that a message names; "" for none. */
export const papersAskedFor = (store: Store, seat: Pick<Seat, "account_id">, words?: string): string =>
  openRoomsOf(store, seat)
    .flatMap((room) => {
      // Without words the optional chain yields undefined, which is not false, so each requested
      // or rejected paper counts.
      const asked = room.papers.filter(
        ({ state, label }) =>
          (state === "requested" || state === "rejected") &&
          words?.toLowerCase().includes(label.toLowerCase()) !== false,
      );
      return asked.length > 0
        ? `For ${homeIn(store, room)} the Desk asks for: ${list(asked.map(({ label }) => label))}. Its room takes them: “Open my deal rooms” leads there.`
        : [];
    })
    .join(" ");

/** What a room waits for. Bank details stand in the room alone. */
function waitsFor(store: Store, room: Kept<Room>): string {
  const offer = versionsOf(store, room).findLast(isOpen);
  const terms = room.terms.at(-1);
  const owesPapers =
    !hasConcluded(room) && room.papers.some(({ state }) => state === "requested" || state === "rejected");
  // The order of these checks is the priority: an offer from the house comes first and carries
  // owed papers along, while the member's own open offer is told only once no papers are owed.
  if (offer?.side === "house") {
    return `the Desk’s offer waits for your answer${owesPapers ? ", and it needs documents from you" : ""}`;
  }
  if (owesPapers) return "the Desk needs documents from you";
  if (offer) {
    const waits = offer.status === "clarification_requested" ? "has a question about" : "has yet to answer";
    return `the Desk ${waits} your offer of ${aed(offer.price_aed)}`;
  }
  if (room.status === "terms_issued" && terms) {
    return isLapsed(terms) ? "the Desk issues its terms anew" : "its terms wait for you to acknowledge them";
  }
  if (room.status === "signing") {
    return terms && signStatusOf(store, terms)?.buyer_status === "signed"
      ? "you have signed its contract, and the other side signs it next"
      : "its contract waits to be signed";
  }
  if (room.status === "deposit_pending") {
    const isSubmitted = room.payments.some(({ status }) => status === "evidence_submitted");
    return isSubmitted ? "Finance checks your receipt" : "your deposit is due; the account stands in the room";
  }
  return `it stands at “${roomLabelOf(store, room)}”`;
}

/** Where the member's purchases stand. */
export function aboutRooms({ words, store, speaker: { seat } }: Question): Reply | undefined {
  const isAsked = ABOUT_ROOMS.test(words);
  const names = (id: string) => words.toUpperCase().includes(id.toUpperCase());
  const asksHow = isAsked || /\b(?:(?<!good )deal|status|update|happening|sign|where (?:are|do) we)\b/i.test(words);
  // Of two homes in one building, the one with the number.
  const isNamed = ({ ref }: { ref: string }) => {
    const { building, unit_no = "" } = homeOf(store, { ref });
    // If the message gives no number, the unit's own stands in and the building's name is enough.
    // For unit 1204, "1203" rules the room out.
    const { number = unit_no.toLowerCase() } = numberNamed(words, building);
    // The check for an empty building matters because every text includes the empty string.
    return asksHow && (names(ref) || (building !== "" && names(building) && number === unit_no.toLowerCase()));
  };
  const own = rooms.of(store, seat);
  const named = own.filter((room) => names(room.id) || isNamed(room));
  if (named.length === 0 && !isAsked) return undefined;
  const open = openRoomsOf(store, seat);
  // Who has nothing under way asks about what came last.
  const told = named.length > 0 ? named : open.length > 0 ? open : own.slice(-1);
  if (told.length === 0) {
    return { text: "No purchase of yours is under way. A home’s own page is where one begins." };
  }
  const lines = told.map((room) => `- ${room.id}, ${homeIn(store, room)}: ${waitsFor(store, room)}.`);
  // One panel opens at most, for the last room named; rooms chosen as a fallback open none.
  const events = (askedToSee(words) ? named.slice(-1) : []).map(({ id }) => ({
    ui_directive: { type: "open_panel", panel_id: "deals", title: "Deal Rooms", focus_id: id },
  }));
  // One named room with its panel open needs no hint (1 > 1 fails); two named rooms do, as only
  // one opens.
  const way = told.length > events.length ? "\n\n“Open my deal rooms” leads there." : "";
  return { events, text: lines.join("\n") + way };
}
