/*
 * Serves a member's correspondence with the House inside the terminal: whether their address is
 * confirmed, the threads, the letters of one thread, and an answer to it. Until the address is
 * confirmed the list is empty, and reading or answering a thread is refused. Threads are paged
 * forwards from the one that moved last, letters backwards from the newest. An answer is stored as
 * an open letter in the same records from which the Desk works.
 */
import { asText } from "../../src/session/requests/replyFields";
import type { Member, Seat } from "../accounts";
import { Refusal } from "../refusal";
import type { Routes } from "../routes";
import type { Store } from "../store";
import { correspondenceOf, HOUSE_ADDRESS, isConfirmed, letters } from "./letters";

const THREADS_A_PAGE = 20;
const LETTERS_A_PAGE = 30;

/** Where a page begins: what stands before it is known already. */
const startOf = (cursor: unknown) => Math.max(0, Math.floor(Number(cursor)) || 0);

const providers: readonly [RegExp, string][] = [
  [/@(gmail|googlemail)\./, "google"],
  [/@(outlook|hotmail|live)\./, "microsoft"],
];
/**
 * The first pattern that fits decides: an address at hotmail.com gives "microsoft", one at
 * family.example gives "other".
 */
const providerOf = (address: string) => providers.find(([domain]) => domain.test(address))?.[1] ?? "other";

/**
 * Confirmation is checked before the thread is looked up, so an unconfirmed member gets 403
 * whether or not the id exists. The search covers the seat's own correspondence, so another
 * account's id ends in 404.
 */
function requireThread(store: Store, seat: Seat, id: string) {
  if (!isConfirmed(store, seat)) throw new Refusal(403, "The House hasn't confirmed your email address yet.");
  const thread = correspondenceOf(store, seat).find((each) => each.id === id);
  if (!thread) throw new Refusal(404, "That correspondence is no longer there.");
  return thread;
}

/** Links that open the member's own web mail with an answer begun. */
function composeLinks(subject: string) {
  // Encoded because both go into a query string: "Re: Keys" becomes "Re%3A%20Keys", and an "&" in
  // a subject can't begin a new parameter.
  const [to, su] = [HOUSE_ADDRESS, `Re: ${subject}`].map(encodeURIComponent);
  return {
    gmail: `https://mail.google.com/mail/?view=cm&to=${to}&su=${su}`,
    outlook: `https://outlook.office.com/mail/deeplink/compose?to=${to}&subject=${su}`,
  };
}

/** An answer from the terminal; the same one asked for again is not sent again. */
function answer(
  store: Store,
  { seat, member }: { seat: Seat; member: Member },
  threadId: string,
  text: string,
  key: string,
) {
  const thread = requireThread(store, seat, threadId);
  // Keys are compared within this thread alone. An empty key matches nothing, so an answer without
  // one is stored each time.
  const isSent = key && thread.letters.some(({ request_key }) => request_key === key);
  if (!isSent) {
    letters.create(store, {
      account_id: seat.account_id,
      thread: thread.id,
      subject: thread.subject,
      direction: "you_via_house",
      from: { name: member.name, address: member.email },
      body: text,
      attachments: [],
      status: "open",
      request_key: key,
    });
  }
  // The same reply whether the letter was stored now or earlier, so a client that repeats a
  // request sees success.
  return { pending: false, sent: true, copyTo: member.email };
}

export const mailRoutes: Routes = ({ members }, { store }) => {
  members.get("/member-mail/house/status", ({ seat, member }) => ({
    confirmed: isConfirmed(store, seat),
    provider: providerOf(member.email),
    address: member.email,
    replyInApp: true,
  }));
  members.get("/member-mail/house/threads", ({ seat, given }) => {
    const start = startOf(given.cursor);
    const all = isConfirmed(store, seat) ? correspondenceOf(store, seat) : [];
    // With 45 threads the pages start at 0, 20 and 40; the last would go on at 60, beyond the end,
    // so its `next` is null.
    const next = start + THREADS_A_PAGE;
    return {
      threads: all.slice(start, next).map(({ id, subject, letters: written, lastTs }) => ({
        threadId: id,
        subject,
        count: written.length,
        lastTs,
      })),
      next: next < all.length ? String(next) : null,
    };
  });
  members.get("/member-mail/house/threads/:id/messages", ({ seat, id, given }) => {
    const thread = requireThread(store, seat, id);
    // `before` is a position counted from the oldest letter. Of 70 letters the first request gives
    // 40 to 69 and before "40", the next 10 to 39 and "10", the last 0 to 9 and null. Letters
    // added at the end don't move these positions.
    const end = given.before === undefined ? thread.letters.length : startOf(given.before);
    const start = Math.max(0, end - LETTERS_A_PAGE);
    return {
      threadId: thread.id,
      messages: thread.letters
        .slice(start, end)
        .map(({ id: letter, direction, from, created_at: ts, body, bodyHtml, attachments }) => ({
          id: letter,
          direction,
          from,
          ts,
          body,
          bodyHtml,
          attachments,
        })),
      before: start > 0 ? String(start) : null,
      compose: composeLinks(thread.subject),
    };
  });
  members.post("/member-mail/house/threads/:id/reply", ({ seat, member, id, given }) => {
    // Trimmed first, so an answer of spaces is refused rather than stored.
    const text = asText(given.body).trim();
    if (!text) throw new Refusal(400, "Write what the House should read.");
    return answer(store, { seat, member }, id, text, asText(given.requestKey));
  });
};
