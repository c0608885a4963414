import { type ContextChip, contextBadge } from "../../chat/composer/contextChips";
import { clearReferences } from "../../chat/composer/useContextChips";
import { isUnsure, sendOnce } from "../../session/actions/sendOnce";
import { keptValues } from "../../session/keptText/keptList";
import { changeKeptText, LETTERS } from "../../session/keptText/useKeptText";
import { emptyFileText, HouseRefusal } from "../../session/requests/askHouse";
import { failureText } from "../../session/requests/replyFailure";
import { getSessionCacheKey } from "../../session/sessionStore";
import { triggerMobileHaptic } from "../../shell/haptics";
import { hear } from "../../shell/houseEvents";
import { holdPage } from "../../shell/leaveReasons";
import { liveValue } from "../../shell/liveValue";
import { returnToDraft } from "../../workspace/composer/messageDraft";
import { type Carried, hasArrived, knownMessages, noteSettled } from "../cache/arrivedMessages";
import {
  deleteOutboxMessage,
  flushOutbox,
  listOutboxMessages,
  type OutboxEntry,
  ownCacheKey,
  putOutboxMessage,
  type QueuedCard,
  sendOutboxEntry,
} from "../cache/messageOutbox";
import {
  conversationPath,
  isRefusal,
  messagingFetch,
  postMessage,
  shareCard,
} from "../conversations/messagingRequests";
import { jsonWithFile } from "./fileBody";
import { addFile, changeFile, dropFile, type WaitingFile, waitingFiles } from "./waitingFiles";

export const ATTACHMENT_MAX_BYTES = 25 * 1024 * 1024;
const NEXT_TRY = 30_000;
/** The first try again comes soon: perhaps only the answer was lost, and the House has the message. */
const SOON = 2000;

/** Keeps what the member writes into one conversation: nothing of it ever goes to another. */
export const conversationDraft = (cid: string): string => `${LETTERS.message}${cid}`;

/** What the House didn't take last, in a sentence, by conversation. */
export const sendFailures = keptValues("");
const tellFailure = (cid: string, sentence: string) => sendFailures.change(cid, () => sentence);

/** The House's own words, ready to go on after. */
export const withoutStop = (words: string) => words.trim().replace(/[.\s]+$/, "");
export const failureWords = (failure: unknown) => (failure instanceof HouseRefusal ? withoutStop(failure.words) : "");

function unsentSentence(words: string, isReadOnly = false): string {
  if (isReadOnly) {
    const readOnly = "This conversation is read-only for you — use “+ The House” to continue with the desk.";
    return words ? `${words}. ${readOnly}` : readOnly;
  }
  return `Your message was not sent${words && ` — ${words}`}. It is still in the box; try again.`;
}

/** Texts on their way at this moment, by their ids in the queue: they don't count as waiting yet. */
export const textsUnderWay = liveValue<ReadonlySet<string>>(new Set());

interface UnsentText {
  cid: string;
  body: string;
  cards: readonly QueuedCard[];
}

/** Puts a text before whatever the member has begun meanwhile, and what it named beside it. */
function giveBack({ cid, body, cards }: UnsentText, seat: string, sentence: string): void {
  const chips = cards.map(({ ctype, ref_id, title }) => {
    const kind = ctype === "property" ? ctype : "vault";
    return { kind, id: ref_id, title: title || ref_id, badge: contextBadge(kind) };
  });
  const references = chips.length > 0 ? { attachments: chips, mentions: [] } : null;
  returnToDraft(conversationDraft(cid), { text: body, attachments: [], references, seat });
  tellFailure(cid, sentence);
}

function giveBackRefused(text: UnsentText, seat: string, failure: unknown): void {
  // A home or a paper that can't be shared says nothing of the conversation.
  const isReadOnly = failure instanceof HouseRefusal && failure.status === 403 && text.cards.length === 0;
  const unsent = unsentSentence(failureWords(failure), isReadOnly);
  giveBack(text, seat, isUnsure(failure) ? failureText(failure, unsent) : unsent);
}

async function whileUnderWay(tempId: string, work: () => Promise<void>): Promise<void> {
  if (textsUnderWay.get().has(tempId)) return;
  textsUnderWay.set(new Set(textsUnderWay.get()).add(tempId));
  try {
    await work();
  } finally {
    const others = new Set(textsUnderWay.get());
    others.delete(tempId);
    textsUnderWay.set(others);
  }
}

/** A text as it stands in the queue, if it does. */
const findQueued = async ({ account_key, cid, clientTempId }: OutboxEntry) =>
  (await listOutboxMessages(account_key, cid)).find((each) => each.clientTempId === clientTempId);

/** Sends a queued text, behind those that have waited longer. Refused, it is the member's again; unheard, it waits on. */
async function deliver(entry: OutboxEntry): Promise<void> {
  const { account_key, cid, clientTempId, createdAt } = entry;
  const seat = getSessionCacheKey();
  try {
    for (const earlier of await listOutboxMessages(account_key, cid)) {
      if (earlier.createdAt >= createdAt) break;
      if (earlier.refusal !== undefined) continue;
      await sendOutboxEntry(earlier).catch((failure) => {
        if (!isRefusal(failure)) throw failure;
      });
    }
    await sendOutboxEntry(entry);
  } catch (failure) {
    if (!isRefusal(failure)) return tryLater(entry.known ? NEXT_TRY : SOON);
    const left = await findQueued(entry);
    await deleteOutboxMessage(account_key, clientTempId);
    giveBackRefused(left ?? entry, seat, failure);
  }
}

export const sendQueuedText = (entry: OutboxEntry): Promise<void> =>
  whileUnderWay(entry.clientTempId, () => deliver(entry));

/** A text that the House refused while it waited is the member's again. */
export const takeBack = (entry: OutboxEntry): Promise<void> =>
  whileUnderWay(entry.clientTempId, async () => {
    const seat = getSessionCacheKey();
    // Its row stands there for another moment, and perhaps in another window.
    const left = await findQueued(entry);
    if (left && (await deleteOutboxMessage(left.account_key, left.clientTempId))) {
      giveBack(left, seat, unsentSentence(withoutStop(left.refusal ?? "")));
    }
  });

/** What can't wait in the queue comes back whenever it isn't sent. */
async function sendAtOnce({ cid, body, cards }: UnsentText): Promise<void> {
  const seat = getSessionCacheKey();
  const pressed = Date.now();
  const known = await knownMessages(ownCacheKey(), cid);
  const sendPart = async (part: Carried, send: () => Promise<unknown>) =>
    noteSettled(
      await sendOnce(`message ${cid}`, part, {
        before: known,
        send,
        arrived: async (before) => (await hasArrived(cid, part, before, pressed)) || undefined,
      }),
    );
  let left = cards;
  try {
    for (const { ctype, ref_id } of cards) {
      await sendPart({ ctype, ref_id }, () => shareCard(cid, ctype, ref_id));
      left = left.slice(1);
    }
    if (body) await sendPart({ body }, () => postMessage(cid, body));
  } catch (failure) {
    giveBackRefused({ cid, body, cards: left }, seat, failure);
  }
}

/** Sends what the member has written and named, and empties its composer. Answers whether there was something to send. */
export function sendMessage(cid: string, written: string, chips: readonly ContextChip[]): boolean {
  const body = written.trim();
  const cards = chips
    .filter(({ status, id }) => status === "ready" && id)
    .map(({ kind, id, title }) => ({ ctype: kind === "property" ? kind : "document", ref_id: id, title }));
  if (!body && cards.length === 0) return false;
  const draft = conversationDraft(cid);
  changeKeptText(draft, "");
  clearReferences(draft);
  tellFailure(cid, "");
  triggerMobileHaptic("light");
  const text = { cid, body, cards };
  const createdAt = Date.now();
  const clientTempId = `out-${createdAt}`;
  // Before it is in the queue, whose followers would show it as waiting.
  void whileUnderWay(clientTempId, async () => {
    const queued = { ...text, kind: "text", createdAt, clientTempId };
    const entry = body ? await putOutboxMessage(ownCacheKey(), queued) : null;
    await (entry ? deliver(entry) : sendAtOnce(text));
  });
  return true;
}

export async function sendFile(file: WaitingFile): Promise<void> {
  const { key, cid, name, mime, bytes, duration, since, known } = file;
  changeFile(key, { state: "sending" });
  try {
    if (!known || !(await hasArrived(cid, { name, bytes }, known, since))) {
      const body = await jsonWithFile({ name, mime, duration }, bytes);
      changeFile(key, { known: await knownMessages(ownCacheKey(), cid) });
      noteSettled(await messagingFetch(conversationPath(cid, "attach"), { body, onceKey: key }));
    }
    dropFile(file);
  } catch (failure) {
    // What can't be read any more, such as a file that was moved, won't be later either.
    const isLost = failure instanceof HouseRefusal && !isRefusal(failure);
    changeFile(key, isLost ? { state: "waiting" } : { state: "refused", known: undefined });
    if (isLost) return tryLater(known ? NEXT_TRY : SOON);
    const words = failureWords(failure);
    tellFailure(cid, `“${name}” was not sent${words && ` — ${words}`}.`);
  }
}

/** Sends a file to a conversation, whatever the member opens meanwhile; or keeps it there for them to send. */
export function attachFile(cid: string, file: File, duration?: number, isSent = true): void {
  const isTooLarge = file.size > ATTACHMENT_MAX_BYTES;
  const refusal = isTooLarge ? "That file is larger than 25 MB and was not sent." : emptyFileText(file);
  tellFailure(cid, refusal);
  if (refusal) return;
  const waiting: WaitingFile = {
    key: crypto.randomUUID(),
    cid,
    name: file.name.normalize(),
    mime: file.type || "application/octet-stream",
    bytes: file,
    duration,
    state: isSent ? "sending" : "refused",
    since: Date.now(),
    letPageGo: holdPage("A file is on its way into a conversation"),
  };
  addFile(waiting);
  if (isSent) void sendFile(waiting);
}

let nextTry: ReturnType<typeof setTimeout> | undefined;

/** The House may be away without the network: nothing would tell of its return. */
function tryLater(delay = NEXT_TRY): void {
  clearTimeout(nextTry);
  nextTry = setTimeout(() => void sendWaiting(), delay);
}

async function sendWaiting(): Promise<void> {
  clearTimeout(nextTry);
  for (const file of waitingFiles.read()) if (file.state === "waiting") void sendFile(file);
  if (!(await flushOutbox())) tryLater();
}

window.addEventListener("online", () => void sendWaiting());
hear("zq:session-restored", () => void sendWaiting());
