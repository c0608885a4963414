/*
 * Keeps the investments that the House shows to single members and leads each from a teaser to an
 * open data room. The member asks for access and indicates amounts through the routes, and the
 * desk opens the room through a move, which files the papers as documents for that member's
 * account. `my_access` decides what the member may read and whether an amount is taken, while
 * `status` decides whether anything new can begin.
 */
import { asText } from "../../src/session/requests/replyFields";
import { jsonRecords, type Kept } from "../jsonRecords";
import { movesOf } from "../moves";
import { Refusal } from "../refusal";
import type { Routes } from "../routes";
import { slug } from "../slug";
import type { Store } from "../store";
import { fileDealPaper } from "../vault/dealPapers";
import { tellOfOpportunity } from "./answers";

/** An investment that the House shows to one member. */
interface Opportunity {
  title: string;
  teaser: string;
  /**
   * "closed" stops new requests and new interests, but a room that was granted before can still be
   * read.
   */
  status: "published" | "closed";
  /**
   * Absent until something happens. It can go straight to "granted", since the desk needn't wait
   * for a request.
   */
  my_access?: "requested" | "granted";
  /** What its data room holds. */
  papers: { title: string; text: string }[];
  /** The same as documents, from the day on which the member may read them. */
  documents: { id: string; name: string }[];
  /** The amounts that the member has indicated; "" for none. */
  interests: string[];
}

export const opportunities = jsonRecords<Opportunity>("opportunity");

/** The member may read its documents, but neither keep them nor pass them on. */
export function openDataRoom(store: Store, { id, account_id, papers, title: about }: Kept<Opportunity>): void {
  const documents = papers.map(({ title, text }) => {
    // A paper here is only a title and a text, so it is filed as a deal paper without clauses or
    // signatures, and its text goes in as the note on the parties.
    const body = { preamble: about, parties_note: text, clauses: [] };
    const paper = { title, reference: `${about}: ${title}`, version: "1", body, signatures: [] };
    const name = `${slug(title)}.pdf`;
    return { id: fileDealPaper(store, account_id, paper, name, "released"), name: title };
  });
  // The grant is written last, together with the documents, so that a room marked as granted has
  // its ids to show.
  opportunities.change(store, id, { my_access: "granted", documents });
}

export const opportunityRoutes: Routes = ({ members }, { store }) => {
  members.get("/corporate/opportunities", ({ seat }) => {
    // The fields are picked by name, which keeps the texts of the papers and the indicated amounts
    // out of the list even when the room is open.
    const items = opportunities
      .of(store, seat)
      .map(({ id, title, teaser, status, my_access }) => ({ id, title, teaser, status, my_access }));
    return { opportunities: items, items };
  });

  members.get("/corporate/opportunities/:id/data-room", ({ seat, id }) => {
    const { my_access, documents } = opportunities.require(store, id, seat);
    // Not 403, which would say that the whole Private Office is closed to the member.
    if (my_access !== "granted") throw new Refusal(409, "The House hasn’t opened that data room to you yet.");
    return { documents, items: documents };
  });

  members.post("/corporate/opportunities/:id/access-request", ({ seat, id }) => {
    const { status, my_access } = opportunities.require(store, id, seat);
    // Tested before the status, so that a repeated request is still answered quietly after the
    // opportunity has closed, and a granted access doesn't fall back to "requested".
    if (my_access) return {};
    if (status !== "published") throw new Refusal(409, "That opportunity is closed.");
    opportunities.change(store, id, { my_access: "requested" });
    return {};
  });

  members.post("/corporate/opportunities/:id/eoi", ({ seat, id, given }) => {
    const { status, my_access, interests } = opportunities.require(store, id, seat);
    const amount = asText(given.amount_indication).trim();
    // An amount already noted changes nothing, even after closing. Trimmed texts are compared as
    // they stand, so " AED 2m" equals "AED 2m", but "AED 2M" is another interest.
    if (interests.includes(amount)) return {};
    if (status !== "published") throw new Refusal(409, "That opportunity is closed.");
    if (my_access !== "granted") throw new Refusal(409, "Ask for the dossier first.");
    opportunities.change(store, id, { interests: [...interests, amount] });
    return {};
  });
};

export const opportunityMoves = movesOf({
  path: "opportunities",
  title: "Investment opportunities",
  records: opportunities,
  // An empty amount is spelt out for the desk: "AED 2m" and "" become "AED 2m, no amount".
  entry: ({ title, my_access, interests }) => ({
    title,
    line: my_access ? `access ${my_access}` : "",
    facts: { interest: interests.map((amount) => amount || "no amount").join(", ") },
  }),
  moves: {
    open_data_room: {
      from: ["published"],
      effect: (house, opportunity) => {
        // Opening the room leaves the status at "published", so `from` alone would let the move
        // run again and file the papers a second time.
        if (opportunity.my_access === "granted") throw new Refusal(409, "That data room is already open.");
        openDataRoom(house.store, opportunity);
        // The member is told after the room is open, so that the notification leads to documents
        // that are already there.
        tellOfOpportunity(house, opportunity.account_id, opportunity.id, {
          title: "A data room is open to you",
          body: opportunity.title,
          event_type: "corporate_opportunity.granted",
        });
      },
    },
  },
});
