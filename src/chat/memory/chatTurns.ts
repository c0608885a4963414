import { isUnsure, maybeSent } from "../../session/actions/sendOnce";
import { HouseRefusal } from "../../session/requests/askHouse";
import { asList, asNumber, asRecord, parsedRecord, type ReplyRecord } from "../../session/requests/replyFields";
import { asId } from "../../session/requests/replyRecords";
import { isSame } from "../../session/requests/sameFields";
import type { AiSurface } from "../stream/aiStreamTypes";
import { withCardDecisions } from "./cardDecisions";
import { type ChatHistoryMessage, emptyHistory, loadChatHistory } from "./chatHistory";
import { chatMemoryFetch } from "./chatMemoryFetch";
import { isArchivedHere, resolveCurrentThread, writeInto } from "./chatThreads";
import { threadSlot } from "./threadSlot";

/** What browsers let all requests of a closing page carry together, with some room for others. */
const KEEPALIVE_BUDGET_BYTES = 61_440;

/** What a reply keeps beside its text, so that history can show it again. Parts without content are left out. */
export interface StoredTurnContext {
  /** What was filed from the member's message. */
  filing?: object;
  web_run_ids?: string[];
  inline_cards?: object[];
  /** The member has dismissed a card that came with it. */
  card_dismissed?: boolean;
  /** The id of the Private Office's project that the conversation is about: "" for none, null before it has one. */
  project?: string | null;
}

/** The same as history hands it out: as a record, or as its JSON text. */
export function readTurnContext(context: unknown): ReplyRecord {
  return typeof context === "string" ? parsedRecord(context) : asRecord(context);
}

export interface ChatTurnReceipt {
  convId: string | null;
  /** The member's message as the House keeps it. */
  userId: string | null;
  /** The reply that this turn will fill; without it the exchange is logged afterwards. */
  replyId: string | null;
  /** The member's text was shortened. */
  clipped: boolean;
}

export interface ClosedTurn {
  ok: boolean;
  /** Trying again won't help: the reply is a colleague's, or gone. */
  isRefused?: boolean;
  clipped: boolean;
}

const decided = (context?: StoredTurnContext) => context && withCardDecisions(context);

/** Under which keys a reply proposes something. */
const cardKeys = ({ inline_cards }: Pick<StoredTurnContext, "inline_cards"> = {}) =>
  asList(inline_cards).map((card) => asRecord(card).dedup_key);

const turnPath = (messageId: string) => `/workspace/chat-turn/${encodeURIComponent(messageId)}`;

interface SaidExchange {
  userText: string;
  houseText: string;
  partial: boolean;
  context?: StoredTurnContext;
}

/** The newest exchange that says and proposes the same: the House may have one although its answer was lost. */
async function findExchange(
  apiBase: string,
  token: string,
  surface: AiSurface,
  convId: string | null,
  { userText, houseText, partial, context }: SaidExchange,
): Promise<ReplyRecord | undefined> {
  const { messages, failed, cancelled } = await loadChatHistory(apiBase, token, surface, convId, { select: false });
  if (failed || cancelled) throw maybeSent();
  for (let at = messages.length - 2; at >= 0; at -= 1) {
    const [asked, reply] = messages.slice(at);
    if (asked?.who !== "user" || asked.text !== userText || !reply || reply.who === "user") continue;
    if (reply.text !== houseText || reply.partial !== partial) continue;
    if (!isSame(cardKeys(withCardDecisions(readTurnContext(reply.context))), cardKeys(context))) continue;
    return { conv_id: convId, user_id: asked.id, reply_id: reply.id, clipped: asked.clipped };
  }
}

/** Records what the member sent, and reserves the place of the reply. */
export async function openChatTurn(
  apiBase: string,
  token: string,
  surface: AiSurface,
  convId: string | null,
  userText: string,
  clientId: string | null = null,
  note = "",
): Promise<ChatTurnReceipt> {
  const openIn = async (conv_id: string | null) => {
    const body = { surface, conv_id, user_text: userText, note, client_id: clientId };
    const open = () => chatMemoryFetch(apiBase, token, "/workspace/chat-turn", { method: "POST", body });
    return open().catch(async (failure) => {
      if (!isUnsure(failure)) throw failure;
      const said = { userText: userText || note, houseText: "", partial: false };
      return (await findExchange(apiBase, token, surface, conv_id, said)) ?? open();
    });
  };
  const reply = await (convId ? writeInto(apiBase, token, surface, convId, openIn) : openIn(null));
  return {
    convId: asId(reply.conv_id) || null,
    userId: asId(reply.user_id) || null,
    replyId: asId(reply.reply_id) || null,
    clipped: Boolean(reply.clipped),
  };
}

/** Stores the reply of a turn, whole or as far as it came. */
export async function closeChatTurn(
  apiBase: string,
  token: string,
  replyId: string | null,
  houseText: string,
  partial = false,
  context?: StoredTurnContext,
): Promise<ClosedTurn> {
  if (!replyId) return { ok: false, clipped: false };
  try {
    const reply = await chatMemoryFetch(apiBase, token, turnPath(replyId), {
      method: "PATCH",
      body: { assistant_text: houseText, partial, context: decided(context) },
    });
    return { ok: true, clipped: Boolean(reply.clipped) };
  } catch (failure) {
    const isRefused = failure instanceof HouseRefusal && (failure.status === 403 || failure.status === 404);
    return { ok: false, clipped: false, ...(isRefused && { isRefused }) };
  }
}

/**
 * Whether the House has a reply in these words, and only its answer was lost when it was stored. What another window has
 * changed beside them since would be undone by storing it once more.
 */
export async function isReplyStored(
  apiBase: string,
  token: string,
  surface: AiSurface,
  convId: string,
  reply: Pick<ChatHistoryMessage, "id" | "text" | "partial">,
): Promise<boolean> {
  const { messages } = await loadChatHistory(apiBase, token, surface, convId, { select: false }).catch(() =>
    emptyHistory(convId),
  );
  return messages.some(({ id, text, partial }) => id === reply.id && text === reply.text && partial === reply.partial);
}

/** Stores what the member has seen of a reply while the page goes away. */
export function closeChatTurnOnUnload(
  apiBase: string,
  token: string,
  replyId: string | null,
  houseText: string,
  partial = true,
  context?: StoredTurnContext,
): void {
  if (!replyId) return;
  chatMemoryFetch(apiBase, token, turnPath(replyId), {
    method: "PATCH",
    body: { assistant_text: houseText, partial, context: decided(context) },
    keepalive: true,
  }).catch(() => {});
}

/** Answers how many messages the House counts as replaced. */
export async function supersedeChatTurn(apiBase: string, token: string, messageId: string): Promise<number> {
  const reply = await chatMemoryFetch(apiBase, token, `${turnPath(messageId)}/supersede`, { method: "POST" });
  return asNumber(reply.superseded) ?? 0;
}

/** The conversation that an exchange belongs to when nobody says; null when that is no longer sure. */
async function conversationToLog(apiBase: string, token: string, surface: AiSurface): Promise<string | null> {
  const slot = threadSlot(apiBase, token, surface);
  const { version } = slot;
  await slot.ready;
  if (slot.blocked || slot.pending !== null) return null;
  const convId = slot.id ?? (await resolveCurrentThread(apiBase, token, surface));
  return slot.blocked || slot.version !== version ? null : convId;
}

let keepaliveBytesInFlight = 0;

async function postExchange(apiBase: string, token: string, exchange: object): Promise<void> {
  const size = new TextEncoder().encode(JSON.stringify(exchange)).length;
  const keepalive = keepaliveBytesInFlight + size <= KEEPALIVE_BUDGET_BYTES;
  if (keepalive) keepaliveBytesInFlight += size;
  try {
    await chatMemoryFetch(apiBase, token, "/workspace/chat-log", { method: "POST", body: exchange, keepalive });
  } finally {
    if (keepalive) keepaliveBytesInFlight -= size;
  }
}

/**
 * Records an exchange whose turn could not be opened, unless only the answer was lost when that was tried before. Answers
 * whether the House has it.
 */
export async function logChatExchange(
  apiBase: string,
  token: string,
  surface: AiSurface,
  userText: string,
  houseText: string,
  convId: string | null = null,
  partial = false,
  context?: StoredTurnContext,
  isAgain = false,
): Promise<boolean> {
  try {
    const target = convId || (await conversationToLog(apiBase, token, surface));
    if (!target) return false;
    if (isArchivedHere(target)) return true;
    const said = { userText, houseText, partial, context: decided(context) };
    await writeInto(apiBase, token, surface, target, async (conv_id) => {
      if (isAgain && (await findExchange(apiBase, token, surface, conv_id, said))) return;
      const exchange = {
        surface,
        conv_id,
        user_text: userText,
        assistant_text: houseText,
        context: said.context,
        partial,
      };
      await postExchange(apiBase, token, exchange);
    });
    return true;
  } catch {
    return false;
  }
}
