/*
 * Carries one turn from the member's message to a finished reply. streamReply gathers attachments
 * and filing notes, has prepareReply choose the office or the real estate prompt, and shows the
 * text as it streams. The raw reply is then read into text and question, and finishReply settles
 * the message, starts the storing and follows the directives. From the preparation on, a stop or a
 * failure ends in one catch, which closes the exchange with what was seen.
 */
import { parseDirectives } from "../../../chat/directives/parseDirectives";
import { stripDirectives } from "../../../chat/directives/stripDirectives";
import type { ChatMessage } from "../../../chat/memory/chatMessage";
import {
  isOnlyUnreadableCard,
  parseQuestionDirective,
  withQuestionBlock,
} from "../../../chat/questions/questionDirective";
import type { AiMessage, ChatTurnContext } from "../../../chat/stream/aiStreamTypes";
import { streamAiReply } from "../../../chat/stream/streamAiReply";
import { projectAtRest } from "../../../corporate/drafts/projectDesk";
import { buildUserContent } from "../../../vault/filing/modelContent";
import { tieResumableTask } from "../../../workspace/capabilities/resumableTask";
import { NOTHING_SAID } from "../../../workspace/conversation/threadMessages";
import { activeListingOf } from "../state/activeListing";
import { followStreamed } from "../turn/askCapabilities";
import { isReplyInSight, lookAtQuestion } from "../turn/cardOnScreen";
import type { Turn, TurnEnd } from "../turn/conciergeTurn";
import type { Exchange } from "../turn/exchange";
import { narrowListingsBy } from "../turn/listingsTurn";
import { answerWithCard } from "../turn/mandateCardOffer";
import { realEstatePrompt, type TurnTold } from "../turn/systemPrompt";
import { keepReferences, recentFilingNote, referencesOf } from "../turn/threadFilings";
import { followDirectives } from "./directiveHandlers";

declare module "../../../chat/memory/chatMessage" {
  interface ChatAnswerParts {
    /** Titles of the records that the member named with their words. */
    named?: string[];
    /** The reply is still arriving. */
    streaming?: boolean;
    /** What the House does while there is nothing to read yet. */
    activity?: string;
  }
}

const SUMMARISE =
  " Use the extracted text excerpts, Vault folder_id, and PROPERTY PACK metadata in the SYSTEM NOTE below to summarise the uploaded documents accurately, ask concise clarifying questions if required listing details are missing, and guide the Live Listing or House disposal workflow.";
const unseenNote = (count: number) =>
  ` They also attached ${count} document(s) the interface filed directly to their Vault (OCR queued) — you cannot see them: do not summarise or quote unseen clauses beyond the SYSTEM NOTE manifest.`;

/** What remains to be told when no advice came. The message is back in the composer by then. */
function failureSentence({ contents }: Turn, { filed }: Exchange): string {
  // Without attachments nothing is said of storing. Otherwise one stored file is enough for the
  // receipt wording; if none was stored, or no filing came about, the member is asked to attach
  // again.
  if (contents.attachments.length === 0) {
    return "The House's advisory response is temporarily unavailable. No acquisition mandate has been opened. Your message is back in the composer; please try again shortly.";
  }
  return filed?.receipt.filed.some((item) => item.ok)
    ? "The attachment receipt above shows which files were stored. The advisory response is temporarily unavailable; please try the review again shortly. No acquisition mandate has been opened."
    : "No attachment storage has been confirmed, and the advisory response is temporarily unavailable. Please retry the attachment. No acquisition mandate has been opened.";
}

/** What the House is told beside the words: how the message came about, and what it refers to. */
function contextOf({ store, input, contents, messages }: Turn): ChatTurnContext {
  const { references } = contents;
  // Kept first, so that referencesOf can also find what this very message refers to.
  if (references?.attachments.length) keepReferences(messages, references.attachments);
  const atHand = referencesOf(messages);
  const activeListing = activeListingOf(store.get().concierge.activeListing);
  return {
    ...(input.source && { turnSource: input.source }),
    ...(input.explicitPanel && { explicitPanel: true }),
    ...(activeListing && { activeListing }),
    ...references,
    ...(atHand.length > 0 && { attachments: atHand }),
  };
}

/**
 * Gives the same shape as takeOfficeReply, so finishReply needn't know which side answered. A
 * question that lacks its request or its rid is dropped, and the text stands alone.
 */
function readReply(reply: string): Pick<ChatMessage, "text" | "ask"> {
  const { visible, request, rid } = parseQuestionDirective(reply);
  return { text: visible, ask: request && rid ? { rid, request } : null };
}

/** What the model is told, and how its reply is read. */
async function prepareReply(turn: Turn, exchange: Exchange, told: TurnTold) {
  // Most members never speak with the Private Office: its code comes with the first message there.
  const office = turn.isOffice ? await import("./officeReply") : null;
  if (office) await projectAtRest(turn.blueprint);
  // This snapshot serves twice: the prompt is written from it, and takeOfficeReply gets it back
  // after the stream, beside the store as it is by then.
  const asked = turn.blueprint.store.get();
  const system = office ? office.officePrompt(turn, asked, told) : await realEstatePrompt(turn, exchange, told);
  return { office, asked, system };
}

/** Streams the House's reply into the thread, then does what it directs beside its words. */
export async function streamReply(turn: Turn, exchange: Exchange, history: readonly AiMessage[]): Promise<TurnEnd> {
  const { messages, surface, thread, input, contents, reply: signal } = turn;
  const requirement = turn.isOffice ? null : narrowListingsBy(input);
  const visible = contents.attachments.filter(({ kind }) => kind === "image" || kind === "pdf");
  const unseen = contents.attachments.filter(({ kind }) => kind === "file").length;
  const { filed } = exchange;
  // Filings that were read get the summary instruction; failing that, two unseen files give the
  // note with "2 document(s)". The filing's own note, or else the recent one, follows either way.
  const notes =
    (filed?.isRead ? SUMMARISE : unseen > 0 ? unseenNote(unseen) : "") + (filed?.note ?? recentFilingNote(messages));
  const content = buildUserContent(turn.written || "(no text — see attachments)", visible);

  try {
    const told = { attachedKinds: visible.map(({ kind }) => kind), notes, openPanel: turn.openPanel };
    // Never resolves, and rejects on a stop, so the race ends even while the preparation hangs.
    // The race also handles a rejection that comes later, during the stream.
    const stopped = new Promise<never>((_, stop) => signal.addEventListener("abort", () => stop(signal.reason)));
    // On a hanging line the code for it may never arrive.
    const { office, asked, system } = await Promise.race([prepareReply(turn, exchange, told), stopped]);
    const reply = await streamAiReply(
      [...history, { role: "user", content }],
      (text) => {
        // Text that still arrives after a stop must not change the message any more.
        if (signal.aborted) return;
        exchange.show(office ? office.officeWords(text) : stripDirectives(text));
      },
      {
        signal,
        surface,
        conversationId: thread.convId,
        context: contextOf(turn),
        system,
        onUiDirective: (directive) => {
          exchange.hasTask ||= directive.type === "progress";
          followStreamed(directive, turn);
        },
        onTool: exchange.takeWebResults,
      },
    );
    // Even if the stream ended quietly after a stop, its reply mustn't be finished as a whole one.
    if (signal.aborted) throw signal.reason;
    if (isOnlyUnreadableCard(reply)) throw new Error("The reply can't be read");
    const read = office ? office.takeOfficeReply(turn, reply, asked) : readReply(reply);
    // Awaited inside the try, so that a failure while finishing reaches the catch too.
    return await finishReply(turn, exchange, reply, requirement, read);
  } catch {
    const seen = exchange.seen();
    // A stop is no failure: words such as "Two ho" are kept as a partial reply, and a reply
    // without words is closed with NOTHING_SAID.
    if (signal.aborted) {
      exchange.patchReply({ streaming: false, partial: true });
      return seen ? exchange.close(seen, true) : exchange.closeUnanswered(NOTHING_SAID);
    }
    // Words already seen stay as a partial reply and the failure becomes a message of its own
    // below; without any, the waiting reply itself turns into the failure.
    const failure = { who: "agent", text: failureSentence(turn, exchange), failed: true } as const;
    // The same lost connection may hold up the storing: the member hears of it first.
    if (seen) {
      void exchange.close(seen, true);
      exchange.patchReply({ streaming: false, partial: true });
      messages.append(failure);
    } else {
      void exchange.closeUnanswered(failure.text);
      exchange.patchReply({ ...failure, streaming: false });
    }
    return { unsent: exchange.unsent };
  }
}

async function finishReply(
  turn: Turn,
  exchange: Exchange,
  reply: string,
  requirement: ReturnType<typeof narrowListingsBy>,
  { text, ask }: Pick<ChatMessage, "text" | "ask">,
): Promise<TurnEnd> {
  exchange.show(text);
  exchange.patchReply({ ask, streaming: false });
  if (ask && isReplyInSight()) lookAtQuestion();
  await answerWithCard(turn, exchange);
  // Read after the wait above, so a card added there counts. Only the first is tied, and only if
  // it has a dedup_key and a progress directive came during the stream.
  const [card] = exchange.cards;
  if (card?.dedup_key && exchange.hasTask) {
    const conversation = turn.flags.sells ? turn.thread.convId : undefined;
    tieResumableTask({ card: card.dedup_key, docs: card.docs, conversation });
  }

  // The storing begins here, with the question block put back into the text, but is waited for
  // only through the return, so the directives don't wait for it.
  const closing = exchange.close(withQuestionBlock(text, ask), false);
  // The raw reply is parsed, as text is only the part meant for reading.
  const directives = parseDirectives(reply);
  followDirectives({ turn, text, ask, directives, requirement, patchReply: exchange.patchReply });
  return closing;
}
