import type { ContextChip } from "../../chat/composer/contextChips";
import type { ReplyRecord } from "../../session/requests/replyFields";
import { tokenPerson } from "../../session/seatIdentity";
import { getStoredToken } from "../../session/sessionStore";
import { type LiveValue, liveValue } from "../../shell/liveValue";
import { UNNOTICED, whenDrawn } from "../../ui/lists/SteadyRows";
import { readCachedConversations, writeCachedConversations } from "../cache/messageCache";
import { ownCacheKey } from "../cache/messageOutbox";
import { isTitledByNames } from "../conversations/conversationLabels";
import { memberConversations, OWN, unreadIn } from "../conversations/conversationList";
import { type Conversation, type Participant, readConversation } from "../conversations/conversationRecords";
import { isPathId } from "../conversations/messagingRequests";
import { type LiveState, startLiveLink } from "../live/liveLink";
import { followConversation, type OpenedConversation } from "../live/openConversation";
import { pageDatabase } from "../live/pageDatabase";
import { syncAppBadge } from "../push/appBadge";
import { sendPushHeartbeat } from "../push/pushRegistration";
import { sendMessage, textsUnderWay } from "../sending/sendMessage";

/** What a screen for conversations needs, whoever's it is: made for each showing, and stopped with it. */
export interface MessagingCore {
  state: LiveValue<LiveState>;
  /** In the House's order, unless the member aims at one; undefined until some are known. */
  conversations: LiveValue<readonly Conversation[] | undefined>;
  /** The member's mouse is among the conversations: whatever is news, they keep their places for a moment. */
  keepPlaces: (move: PointAt) => void;
  /** Whom a press on a conversation means: who stood there until just now, if others have taken their places. */
  aimedAt: (cid: string, press: PointAt & { pointerType?: string }) => string;
  /** A conversation as it was listed last: the member may be out of it by now, and still have it open. */
  recordOf: (cid: string) => Conversation | undefined;
  /** At most one is open. */
  opened: LiveValue<OpenedConversation | undefined>;
  /** Opens a conversation; "" closes the one that is open. */
  open: (cid: string) => void;
  /** Opens a conversation that has begun just now, once the list has it. */
  openBegun: (cid: string) => Promise<void>;
  /** Everybody whose name was told since the showing began, by their accounts: also who has left since. */
  names: LiveValue<ReadonlyMap<string, string>>;
  /** The member writes into the open conversation. */
  tellTyping: () => void;
  /** Sends into the open conversation. Answers whether there was something to send. */
  send: (text: string, chips: readonly ContextChip[]) => boolean;
  stop: () => void;
}

type PointAt = Pick<MouseEvent, "clientX" | "clientY" | "timeStamp">;

/** Whoever points at a conversation presses within that time, in milliseconds. */
const AIMING_MS = 1000;
/** So long the list waits to hear who the member is, in milliseconds. */
const LONGEST_WAIT_MS = 1000;
/** A hand moves that much as it presses, in pixels. */
const TREMBLING = 15;

export function startMessaging(first = "", database = pageDatabase()): MessagingCore {
  const link = startLiveLink(database);
  const conversations = liveValue<readonly Conversation[] | undefined>(undefined);
  const opened = liveValue<OpenedConversation | undefined>(undefined);
  const names = liveValue<ReadonlyMap<string, string>>(new Map());
  const records = new Map<string, Conversation>();
  /** In the House's order. */
  let newest = conversations.get();
  /** Where the mouse was last among the conversations. */
  let mouse = { clientX: -100, clientY: -100 };
  /** Who stood where until the order was drawn that is there now, and where the mouse was then. */
  let replaced = { rows: newest, at: Number.NEGATIVE_INFINITY, mouse };
  let aiming: ReturnType<typeof setTimeout> | undefined;

  const show = (list = newest) => {
    const rows = conversations.get();
    if (rows?.some(({ id }, at) => id !== list?.[at]?.id)) {
      const isNoticed = performance.now() - replaced.at > UNNOTICED;
      const own = { rows: isNoticed ? rows : replaced.rows, at: Number.POSITIVE_INFINITY, mouse };
      replaced = own;
      whenDrawn((at) => {
        own.at = at;
      });
    }
    conversations.set(list);
  };
  /** What was listed last, by the House or on this device. */
  let listed: readonly ReplyRecord[] | undefined;
  let ownId = "";
  let mayWait = true;
  const waiting = setTimeout(() => {
    mayWait = false;
    if (listed && !ownId) showList(listed);
  }, LONGEST_WAIT_MS);
  const noteNames = (people: readonly Participant[]) => {
    const told = people.filter(({ id, name }) => id && name);
    const isNew = told.some(({ id, name }) => names.get().get(id) !== name);
    if (isNew) names.set(new Map([...names.get(), ...told.map(({ id, name }) => [id, name] as const)]));
  };
  const showList = (rows: readonly ReplyRecord[]) => {
    listed = rows;
    // The House may list the member among those whom they talk with.
    const own = ownId || tokenPerson(getStoredToken());
    const list = rows.map(readConversation).map((each) => ({
      ...each,
      participants: each.participants.filter(({ id }) => !id || id !== own),
    }));
    // Until it is known who that is, a title of several names may hold their own.
    if (!ownId && mayWait && list.some(isTitledByNames)) return;
    noteNames(list.flatMap(({ participants }) => participants));
    for (const conversation of list) records.set(conversation.id, conversation);
    newest = list;
    if (!aiming) return show();
    // Each stays where it is with what is new of it, also one that has gone; those that have come are below.
    const inPlace = [...(conversations.get() ?? []), ...list].map((each) => [each.id, each] as const);
    show([...new Map(inPlace).values()]);
  };
  const keepPlaces = ({ clientX, clientY, timeStamp }: PointAt) => {
    mouse = { clientX, clientY };
    if (timeStamp < replaced.at) replaced.mouse = mouse;
    clearTimeout(aiming);
    aiming = setTimeout(() => {
      aiming = undefined;
      show();
    }, AIMING_MS);
  };
  const aimedAt: MessagingCore["aimedAt"] = (cid, { pointerType, clientX, clientY, timeStamp }) => {
    const place = conversations.get()?.findIndex(({ id }) => id === cid) ?? -1;
    const since = timeStamp - replaced.at;
    const moved = Math.hypot(clientX - replaced.mouse.clientX, clientY - replaced.mouse.clientY);
    // Who has moved the mouse on since sees who stands there now.
    const isAimed = since < 0 || (since < UNNOTICED && (pointerType !== "mouse" || moved < TREMBLING));
    return (isAimed && replaced.rows?.[place]?.id) || cid;
  };

  const account = ownCacheKey();
  let told: unknown;
  const takeList = () => {
    const { answer } = memberConversations.known(OWN);
    if (!answer || answer === told) return;
    told = answer;
    showList(answer);
    syncAppBadge(unreadIn(answer));
    void writeCachedConversations(account, answer);
  };
  const stopList = memberConversations.follow(OWN, takeList);
  takeList();
  void readCachedConversations(account).then((rows) => {
    if (!listed && rows.length > 0) showList(rows);
  });
  const stopOwn = link.state.subscribe(() => {
    if (link.state.get().ownId === ownId) return;
    ownId = link.state.get().ownId;
    if (listed) showList(listed);
  });

  const open = (cid: string) => {
    if (cid === (opened.get()?.cid ?? "") || (cid && !isPathId(cid))) return;
    opened.get()?.close();
    opened.set(cid ? followConversation(link, cid, noteNames) : undefined);
  };
  open(first);

  const tellOnScreen = () =>
    void sendPushHeartbeat(document.visibilityState === "visible" ? opened.get()?.cid : undefined);
  const stopOpened = opened.subscribe(tellOnScreen);
  document.addEventListener("visibilitychange", tellOnScreen);
  tellOnScreen();

  // Without a live link, what was sent is seen at once all the same.
  const stopSent = textsUnderWay.subscribe(() => {
    if (textsUnderWay.get().size === 0 && link.state.get().mode === "poll") void opened.get()?.reload();
  });

  /** Writes into the live database as the member, where it knows them. */
  const tell = (path: (ownId: string) => string, members = {}) => {
    const { mode, ownId } = link.state.get();
    if (mode === "on" && ownId) database.merge(path(ownId), members);
  };

  return {
    state: link.state,
    conversations,
    keepPlaces,
    aimedAt,
    recordOf: (cid) => records.get(cid),
    opened,
    open,
    openBegun: async (cid) => {
      await memberConversations.refresh(OWN);
      if (cid) open(cid);
    },
    names,
    tellTyping: () => {
      const cid = opened.get()?.cid;
      if (cid) tell((ownId) => `conversations/${cid}/typing/${ownId}`);
    },
    send: (text, chips) => {
      const cid = opened.get()?.cid;
      if (!cid || !sendMessage(cid, text, chips)) return false;
      if (link.state.get().isSeen) tell((ownId) => `presence/${ownId}`, { online: true });
      return true;
    },
    stop: () => {
      clearTimeout(aiming);
      clearTimeout(waiting);
      stopOpened();
      document.removeEventListener("visibilitychange", tellOnScreen);
      void sendPushHeartbeat();
      opened.get()?.close();
      stopList();
      stopOwn();
      stopSent();
      link.stop();
    },
  };
}
