/*
 * Reduces the book to the few counts, names and lines that the drafts are written from. It only
 * reads, and the result is plain data that goes into the instructions as JSON.
 */
import type { BookRecord } from "../bookRecords";
import { awaitsQuote, dealState, nextGate } from "../deals/deskDeals";

/** What the copilot is told of the book, as it stands at that moment. */
export const deskDigest = ({ deals, clients, mail, tasks, inventory }: BookRecord) => ({
  live_deals: deals
    .filter(({ state }) => state !== "settled" && state !== "declined")
    .map((deal) => {
      const words = `${deal.id} ${deal.asset.title} — ${dealState(deal.state).label}`;
      // A deal without gates says nothing of them; one that has gates but no next one says "next
      // gate: none".
      return deal.gates ? `${words}, next gate: ${nextGate(deal)?.name ?? "none"}` : words;
    }),
  quote_queue: deals.filter(awaitsQuote).length,
  kyc_reviews: clients.filter(({ kyc }) => kyc === "REVIEW").map(({ name }) => name),
  unread_mail: mail.inbox.filter(({ read }) => !read).map(({ from, subject }) => `${from}: ${subject}`),
  open_tasks: tasks.filter(({ done }) => !done).map(({ text }) => text),
  pending_verifications: inventory.filter(({ status }) => status === "VERIFICATION PENDING").map(({ title }) => title),
});

/**
 * Follows the object above, so a field added there also reaches each instruction that includes the
 * digest.
 */
export type DeskDigest = ReturnType<typeof deskDigest>;
