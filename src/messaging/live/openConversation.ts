import { askHouse, HouseRefusal } from "../../session/requests/askHouse";
import { asList, asRecord, type ReplyRecord } from "../../session/requests/replyFields";
import { asId } from "../../session/requests/replyRecords";
import { type LiveValue, liveValue } from "../../shell/liveValue";
import { createToldMessages, type MessageStore } from "../../workspace/conversation/threadMessages";
import { readCachedMessages, writeCachedMessages } from "../cache/messageCache";
import { ownCacheKey } from "../cache/messageOutbox";
import { memberConversations, OWN } from "../conversations/conversationList";
import {
  type ConversationMessage,
  HOUSE_ASSISTANT_SENDER_ID,
  type Participant,
  readConversation,
  readMessage,
  readParticipant,
  toMessageTime,
} from "../conversations/conversationRecords";
import { conversationPath, markRead, readMessages } from "../conversations/messagingRequests";
import type { LiveLink } from "./liveLink";
import type { LiveDocument } from "./realtimeDatabase";

const TYPING_WINDOW = 6000;
const MESSAGE_POLL = 5000;

export interface OpenedConversation {
  cid: string;
  /** The oldest first. */
  messages: MessageStore<ConversationMessage>;
  /** The House has told the messages; until then they are those that this device knew. */
  isTold: LiveValue<boolean>;
  /** What the House says of one that the member isn't in, such as a group that they have left; "" of any other. */
  refusal: LiveValue<string>;
  /** Up to which moment each has read, by their accounts. */
  readMarks: LiveValue<ReadonlyMap<string, number>>;
  /** Who is writing at this moment. */
  typing: LiveValue<readonly string[]>;
  /** Reads the messages again, where no live link brings them. */
  reload: () => Promise<void>;
  /** Whether the member has the conversation before their eyes: only then it is read. */
  setShown: (shown: boolean) => void;
  close: () => void;
}

/** The message's record from its document: read once for as long as the document stays the same. */
const recordsOfDocuments = new WeakMap<ReplyRecord, ConversationMessage>();
function messageOf({ id, data }: LiveDocument): ConversationMessage {
  const known = recordsOfDocuments.get(data) ?? readMessage({ ...data, id });
  recordsOfDocuments.set(data, known);
  return known;
}

/** Whether a message of the member's own has been read by somebody. */
export const isReadBySomebody = (
  { created, sender_id }: ConversationMessage,
  marks: ReadonlyMap<string, number>,
): boolean =>
  created > 0 &&
  [...marks].some(([account, read]) => ![sender_id, HOUSE_ASSISTANT_SENDER_ID].includes(account) && read >= created);

/** Follows one conversation: its messages, who has read them and who is writing. It may name whom no list does. */
export function followConversation(
  { state, database }: LiveLink,
  cid: string,
  tellNames?: (people: readonly Participant[]) => void,
): OpenedConversation {
  const messages = createToldMessages<ConversationMessage>();
  const isTold = liveValue(false);
  const refusal = liveValue("");
  const readMarks = liveValue<ReadonlyMap<string, number>>(new Map());
  const typing = liveValue<readonly string[]>([]);
  let isClosed = false;
  let isShown = false;
  /** The newest message of somebody else's that was marked; undefined until the conversation itself was. */
  let markedUpTo: string | undefined;
  let ends: (() => void)[] = [];
  let followed = "";

  function raiseMark(account: string, time: number): void {
    const now = readMarks.get();
    if (!account || time <= (now.get(account) ?? 0)) return;
    readMarks.set(new Map(now).set(account, time));
  }

  function newestOfOthers(): string {
    const { ownId } = state.get();
    const isOthers = ({ sender_id: sender }: ConversationMessage) =>
      sender && sender !== ownId && sender !== HOUSE_ASSISTANT_SENDER_ID;
    return (ownId && messages.all().findLast(isOthers)?.id) || "";
  }

  /** Tells the House that the member has opened the conversation, and read what others wrote: once for each message. */
  function markShown(): void {
    if (!isShown || isClosed || document.visibilityState !== "visible") return;
    const newest = newestOfOthers();
    if (newest === markedUpTo) return;
    markedUpTo = newest;
    void markRead(cid).then(() => memberConversations.refresh(OWN));
  }

  function take(list: readonly ConversationMessage[], isLive: boolean): void {
    if (isClosed) return;
    messages.showAll(list);
    if (typing.get().length > 0) followTyping();
    if (isLive) {
      if (!isTold.get()) isTold.set(true);
      void writeCachedMessages(ownCacheKey(), cid, list);
    }
    markShown();
  }

  /** A House that can't be reached hasn't taken anybody out. */
  const noteRefusal = (failure: unknown) => {
    if (failure instanceof HouseRefusal && failure.status === 404) refusal.set(failure.message);
  };

  /** Which reading was asked for last, and which is shown: an older one may come after it. */
  let asked = 0;
  let shown = 0;
  async function reload(): Promise<void> {
    asked += 1;
    const own = asked;
    try {
      const list = await readMessages(cid);
      if (own < shown) return;
      shown = own;
      take(list, true);
    } catch (failure) {
      // The next one tries again.
      noteRefusal(failure);
    }
  }

  let typingMarks: readonly LiveDocument[] = [];
  function followTyping(documents = typingMarks): void {
    typingMarks = documents;
    const { ownId } = state.get();
    const newest = messages.get(messages.ids().at(-1) ?? "");
    const marks = documents
      .map(({ id, data }) => ({ id, at: toMessageTime(data.at) }))
      // Whose words are there has written them.
      .filter(({ id, at }) => id !== ownId && !(newest?.sender_id === id && newest.created >= at))
      .map(({ id, at }) => ({ id, left: at + TYPING_WINDOW - Date.now() }))
      .filter(({ left }) => left > 0);
    const ids = marks.map(({ id }) => id);
    if (ids.join() !== typing.get().join()) typing.set(ids);
    clearTimeout(typingEnds);
    if (marks.length === 0) return;
    typingEnds = setTimeout(followTyping, Math.min(...marks.map(({ left }) => left)));
  }
  let typingEnds: ReturnType<typeof setTimeout> | undefined;

  function follow(): void {
    const { mode, ownId } = state.get();
    const wanted = mode === "on" || mode === "poll" ? `${mode} ${ownId}` : "";
    if (wanted === followed) return;
    followed = wanted;
    for (const end of ends) end();
    ends = [];
    if (mode === "poll") {
      void reload();
      const timer = setInterval(() => void reload(), MESSAGE_POLL);
      ends.push(() => clearInterval(timer));
    }
    if (mode !== "on") return;
    const within = (name: string) => `conversations/${cid}/${name}`;
    ends.push(
      database.listen(
        { collection: within("messages"), orderBy: "created" },
        (documents) => take(documents.map(messageOf), true),
        // The member was taken out of it, and hears nothing before they follow it anew.
        () => {
          followed = "";
        },
      ),
      database.listen({ collection: within("reads") }, (documents) => {
        for (const { id, data } of documents) raiseMark(id, toMessageTime(data.last_read));
      }),
      database.listen({ collection: within("typing") }, followTyping),
    );
    askHouse(conversationPath(cid))
      .then((reply) => {
        const members = asList(asRecord(reply).members).map(readParticipant);
        tellNames?.(members);
        for (const { id, last_read } of members) raiseMark(id, last_read);
      })
      .catch(noteRefusal);
  }

  /** The list of conversations tells marks, too. */
  function readList(): void {
    const row = memberConversations.known(OWN).answer?.find(({ id }) => asId(id) === cid);
    if (row) follow();
    for (const { id, last_read } of row ? readConversation(row).participants : []) raiseMark(id, last_read);
  }

  void readCachedMessages(ownCacheKey(), cid).then((rows) => {
    if (messages.ids().length === 0) take(rows.map(readMessage), false);
  });
  const stopState = state.subscribe(() => {
    follow();
    markShown();
  });
  const stopList = memberConversations.follow(OWN, readList);
  document.addEventListener("visibilitychange", markShown);
  follow();
  readList();

  return {
    cid,
    messages,
    isTold,
    refusal,
    readMarks,
    typing,
    reload,
    setShown: (shown) => {
      isShown = shown;
      markShown();
    },
    close: () => {
      isClosed = true;
      stopState();
      stopList();
      clearTimeout(typingEnds);
      document.removeEventListener("visibilitychange", markShown);
      for (const end of ends) end();
    },
  };
}
