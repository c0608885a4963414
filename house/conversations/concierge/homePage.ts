import { extractListingDetailCommand, type ListingDetailCommand } from "../../../src/chat/intents/dossierCommands";
import { withoutRefusals } from "../../../src/chat/intents/refusals";
import { isForConcierge, readTurnFlags, takesPanel } from "../../../src/portal/concierge/turn/turnFlags";
import type { TurnInput } from "../../../src/portal/concierge/turn/turnInput";
import { asRecord, asText, type ReplyRecord } from "../../../src/session/requests/replyFields";

/** What opens at the words of a message, as the terminal reads them. */
export interface PageOrder {
  /** The home that is on screen does this by itself. */
  order: ListingDetailCommand | null;
  /** The home whose page was on screen as they were sent; "" for none. */
  shown: string;
  /** The terminal opens the home or the deal room that a reply names. */
  opens: boolean;
  /** The same for a document. */
  opensPapers: boolean;
}

/** `said` are the member's own words. Below a view and in messages no page follows them. */
export function pageOrderIn(said: string, request: ReplyRecord, where: string): PageOrder {
  const { turnSource, explicitPanel } = asRecord(request.context);
  const source: TurnInput["source"] = turnSource === "followup" || turnSource === "suggestion" ? turnSource : "";
  const flags = readTurnFlags({ text: said, source, explicitPanel: explicitPanel === true }, false);
  const isHeard = where === "concierge" && !isForConcierge(said, flags);
  const order = isHeard ? extractListingDetailCommand(withoutRefusals(said)) : null;
  const [, shown = ""] = /\bActive Property: .*?\((ZQ-\d+)\)/.exec(asText(request.system)) ?? [];
  return {
    order: order === "back" && !shown ? null : order,
    shown,
    opens: where === "console" || (where === "concierge" && takesPanel(said, flags)),
    opensPapers: where === "concierge" && flags.asksForPanel,
  };
}

/** What a member does on a home's page. */
export type HomePart = ListingDetailCommand | "buy_property";

/** What is said of each once the page has done it, and where it is done by hand. */
export const onPage: Readonly<Record<HomePart, readonly [done: string, way: string]>> = {
  book_viewing: ["The form for a viewing is open.", "“Book a Viewing” on its page asks the Desk for a time."],
  make_offer: ["The form for your offer is open.", "“Make an Offer” on its page takes your price to the seller."],
  buy_property: ["", "“Buy Property” on its page sends the House your request. It binds nobody yet."],
  enquire: ["The form for your question is open.", "“Enquire” on its page puts the question to the Desk."],
  message_qent: ["It stands in your next message now.", "“Message The Qent” on its page brings it along."],
  save_property: [
    "It is on your shortlist: “Saved” in the listings shows it.",
    "“Save Property” on its page keeps it.",
  ],
  compare: ["It is among the homes that you compare.", "“Compare Properties” on its page sets it beside others."],
  add_notes: ["Your notes on it are open.", "“Add Notes” on its page keeps them."],
  request_documents: ["The form for its documents is open.", "“Request Documents” on its page asks for them."],
  floor_plans: ["Its floor plans are in view.", "“Floor Plans” on its page shows them."],
  gallery: ["Its photographs are in view.", "“Property Gallery” on its page shows them."],
  intel: ["What its price rests on is in view.", "“Qent Intelligence” on its page shows what its price rests on."],
  back: ["The listings are in view again.", ""],
};
