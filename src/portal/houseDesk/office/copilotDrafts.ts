/*
 * Writes the desk's drafts: mail replies, notes and the morning briefing. Each builds an
 * instruction from the book's digest and a fallback text, and gives both to `ask`, which streams
 * the reply to `onText`. The reply is cleaned by a `read` function on each piece and once more at
 * the end.
 */
import { streamAiReply } from "../../../chat/stream/streamAiReply";
import type { BookRecord } from "../bookRecords";
import { draftWords } from "../draftWords";
import { DESK_OFFICER_NAME } from "../seedStore";
import { type DeskDigest, deskDigest } from "./deskDigest";

type Mail = BookRecord["mail"]["inbox"][number];

interface Draft {
  /** Gets what is revealed so far. */
  onText: (text: string) => void;
  /**
   * Once aborted, `ask` no longer writes its closing text, so whoever stopped the draft keeps what
   * is in the field.
   */
  signal?: AbortSignal;
}

const SIGNED = `— ${DESK_OFFICER_NAME}, The Desk`;

/** Without an answer, or with an empty one, the desk has its own words. */
async function ask(
  instruction: string,
  otherwise: string,
  { onText, signal }: Draft,
  read: (reply: string) => string = draftWords,
): Promise<void> {
  const messages = [{ role: "user" as const, content: instruction }];
  // Each piece is read from the start of the reply, since a heading or fence may only be complete
  // after several pieces. A failure midway counts as an empty reply, so the fallback replaces the
  // partial text.
  const reply = await streamAiReply(messages, (text) => onText(read(text)), { signal }).catch(() => "");
  if (!signal?.aborted) onText(read(reply) || otherwise);
}

/** The subject has a field of its own. */
export const letterIn = (reply: string): string => draftWords(reply).replace(/^subject\s*:.*\s*(?:-{3,}\s*)?/i, "");

/**
 * Passes `letterIn`, which drops a leading "Subject: Re: Frond House" and a rule of dashes after
 * it. "Subject to contract: we accept." stays, as no colon follows its first word. Subject and
 * body are quoted as JSON, which keeps a body of many lines on one line of the instruction.
 */
export const draftMailReply = (book: BookRecord, { from, subject, body }: Mail, draft: Draft): Promise<void> =>
  ask(
    `You are ${DESK_OFFICER_NAME} of the Desk at ZORV QENT, an institutional UAE real estate investment house. Draft a reply to this email — concise, institutional, decisive, courteous; no pleasantries padding; sign "${SIGNED}". Write the letter alone, without a subject line. Never mention AI.

FROM: ${from}
SUBJECT: ${JSON.stringify(subject)}
BODY: ${JSON.stringify(body)}

Context of the House's current position (use only what's relevant): ${JSON.stringify(deskDigest(book))}`,
    `Noted with thanks — the Desk will revert with confirmed next steps shortly.\n\n${SIGNED}`,
    draft,
    letterIn,
  );

/**
 * The fallback is the rough thought itself, so the desk still has a body to file when no answer
 * comes.
 */
export const draftDeskNote = (book: BookRecord, rough: string, draft: Draft): Promise<void> =>
  ask(
    `You are the Desk copilot at ZORV QENT. Turn this into a crisp institutional desk note (2-4 sentences, factual, actionable, no fluff): "${rough}". Context: ${JSON.stringify(deskDigest(book))}. Never mention AI.`,
    rough,
    draft,
  );

/** What the briefing says where the House doesn't answer. */
export function plainBriefing(digest: DeskDigest): string {
  // The two lists of names are left out when empty, while counts are given even at 0. Two quotes
  // awaited, one unread mail, three tasks and nothing else give "2 request(s) await quotes. 1
  // unread item(s) in the inbox. Open tasks: 3."
  const { quote_queue, unread_mail, kyc_reviews, pending_verifications, open_tasks } = digest;
  return [
    `${quote_queue} request(s) await quotes.`,
    `${unread_mail.length} unread item(s) in the inbox.`,
    ...(kyc_reviews.length > 0 ? [`KYC review pending: ${kyc_reviews.join(", ")}.`] : []),
    ...(pending_verifications.length > 0 ? [`Verification pending: ${pending_verifications.join(", ")}.`] : []),
    `Open tasks: ${open_tasks.length}.`,
  ].join(" ");
}

export function writeMorningBriefing(book: BookRecord, draft: Draft): Promise<void> {
  // Taken once, so the instruction and the fallback describe the same moment.
  const digest = deskDigest(book);
  return ask(
    `You are the Desk copilot at ZORV QENT, an institutional UAE real estate investment house. Write the morning desk briefing from this live state — 4-6 tight sentences: what needs action first, what's blocked, what settles soon, anything unusual. Institutional voice, no headings, no bullet points. Never mention AI.

STATE: ${JSON.stringify(digest)}`,
    plainBriefing(digest),
    draft,
  );
}
