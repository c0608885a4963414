/*
 * Keeps what members ask about a home and gives the Desk two moves on it. Both tell the member
 * through tellOfHome, which links to the home only where ref isn't empty. An enquiry goes from
 * open to closed, perhaps by way of acknowledged, and no move leads out of closed.
 */
import { asText } from "../../src/session/requests/replyFields";
import { jsonRecords } from "../jsonRecords";
import { movesOf } from "../moves";
import { Refusal } from "../refusal";
import { tellOfHome } from "./homeNews";

/** What a member asked about a home, or that it interests them. */
export interface Enquiry {
  /** The home; "" for a matter of the Desk's. */
  ref: string;
  note: string;
  status: "open" | "acknowledged" | "closed";
  /**
   * Absent until the reply move sets it; the member's list of interests shows it unless their
   * latest offer has a reply of its own.
   */
  house_reply?: string;
}

export const enquiries = jsonRecords<Enquiry>("enquiry");

export const enquiryMoves = movesOf({
  path: "enquiries",
  title: "Enquiries",
  records: enquiries,
  entry: ({ ref, note, house_reply = "" }) => ({
    title: note || "Registered interest",
    line: ref || "To the Desk",
    facts: { reply: house_reply },
  }),
  moves: {
    acknowledge: {
      from: ["open"],
      to: "acknowledged",
      effect: (house, enquiry) =>
        tellOfHome(house, enquiry, {
          title: "The House looks into your question",
          body: enquiry.note || `It is about ${enquiry.ref}.`,
          event_type: "listing.enquiry_acknowledged",
          category: "leads_viewings",
        }),
    },
    reply: {
      from: ["open", "acknowledged"],
      to: "closed",
      asks: { reply: "Reply" },
      effect: (house, enquiry, given) => {
        const house_reply = asText(given.reply).trim();
        // Text of nothing but spaces is refused here, before the answer is stored and the member
        // is told.
        if (!house_reply) throw new Refusal(400, "Write what the member reads.");
        enquiries.change(house.store, enquiry.id, { house_reply });
        tellOfHome(house, enquiry, {
          title: "The House has answered you",
          body: house_reply,
          event_type: "listing.enquiry_answered",
          category: "leads_viewings",
        });
      },
    },
  },
});
