import { hearReturn } from "../../session/loading/houseReading";
import { askHouse } from "../../session/requests/askHouse";
import { asRecord } from "../../session/requests/replyFields";
import { asId } from "../../session/requests/replyRecords";
import { seatIdentity } from "../../session/seatIdentity";
import { getStoredToken } from "../../session/sessionStore";
import { hear } from "../../shell/houseEvents";
import { type LiveValue, liveValue } from "../../shell/liveValue";
import { memberConversations, OWN } from "../conversations/conversationList";
import { toMessageTime } from "../conversations/conversationRecords";
import { askLiveToken, readProfile } from "../conversations/messagingRequests";
import type { RealtimeDatabase } from "./realtimeDatabase";

/** "on" with the live database, "poll" without it, "off" when nobody answers. */
export type MessagingMode = "pending" | "on" | "poll" | "off";

interface PresenceEntry {
  online: boolean;
  /** Milliseconds. */
  at: number;
}

export interface LiveState {
  mode: MessagingMode;
  /** The member's account in messaging, "" until it is known. */
  ownId: string;
  presence: ReadonlyMap<string, PresenceEntry>;
  /** They let others see when they are there, as far as is known. */
  isSeen: boolean;
}

const PRESENCE_BEAT = 25_000;
const ONLINE_WINDOW = 70_000;
const PRESENCE_TICK = 20_000;
const LIST_POLL = 15_000;
const NEXT_TRY = 30_000;

/** The account that the live database knows this seat by, for as long as the page is theirs. */
let signedIn = { seat: "", account: "" };

/** Signs in to the live database; "" where the House offers none. */
export async function signInLive(database: RealtimeDatabase): Promise<string> {
  const seat = seatIdentity(getStoredToken());
  if (signedIn.seat === seat && signedIn.account && database.isSignedIn()) return signedIn.account;
  const { token, account } = await askLiveToken();
  if (!token) return "";
  await database.signIn(token);
  signedIn = { seat, account };
  return account;
}

/** Whether somebody was there a moment ago. */
export function isOnline(presence: LiveState["presence"], account: string, now = Date.now()): boolean {
  const entry = presence.get(account);
  return entry?.online === true && now - entry.at < ONLINE_WINDOW;
}

export interface LiveLink {
  state: LiveValue<LiveState>;
  database: RealtimeDatabase;
  stop: () => void;
}

/** Keeps the list of conversations and everybody's presence up to date, by whichever way works. */
export function startLiveLink(database: RealtimeDatabase): LiveLink {
  const state = liveValue<LiveState>({ mode: "pending", ownId: "", presence: new Map(), isSeen: false });
  const change = (changed: Partial<LiveState>) => state.set({ ...state.get(), ...changed });
  const loadList = () => void memberConversations.refresh(OWN);
  /** Ends what the run before has begun. */
  let endRun = () => {};

  function begin(): { isOver: () => boolean; ends: (() => void)[] } {
    endRun();
    let over = false;
    const ends: (() => void)[] = [];
    endRun = () => {
      over = true;
      for (const end of ends) end();
    };
    return { isOver: () => over, ends };
  }
  const every = (ends: (() => void)[], wait: number, work: () => void) => {
    const timer = setInterval(work, wait);
    ends.push(() => clearInterval(timer));
  };

  async function goLive(ownId: string, { isOver, ends }: ReturnType<typeof begin>): Promise<void> {
    change({ mode: "on", ownId });
    const containing = { field: "members", value: ownId };
    ends.push(database.listen({ collection: "conversations", containing }, loadList));
    ends.push(
      database.listen({ collection: "presence" }, (documents) => {
        const entries = documents.map(
          ({ id, data }) => [id, { online: data.online !== false, at: toMessageTime(data.at) }] as const,
        );
        change({ presence: new Map(entries) });
      }),
    );
    // Who was there a moment ago no longer is, without anybody saying so.
    every(ends, PRESENCE_TICK, () => change({ presence: new Map(state.get().presence) }));
    const profile = await readProfile().catch(() => undefined);
    if (!profile || isOver()) return;
    const isSeen = asRecord(profile.privacy).online !== false;
    change({ isSeen });
    const tell = () => database.merge(`presence/${ownId}`, { online: isSeen });
    tell();
    if (isSeen) every(ends, PRESENCE_BEAT, tell);
  }

  async function start(): Promise<void> {
    const run = begin();
    const ownId = await signInLive(database).catch(() => "");
    if (run.isOver()) return;
    if (ownId) return goLive(ownId, run);
    const profile = await askHouse("/messaging/profile").catch(() => undefined);
    if (run.isOver()) return;
    const account = asId(asRecord(profile).account_id);
    change({ mode: account ? "poll" : "off", ownId: account });
    if (!account) return every(run.ends, NEXT_TRY, () => void start());
    loadList();
    every(run.ends, LIST_POLL, loadList);
  }

  const tryAgain = () => {
    if (state.get().mode === "off") void start();
  };
  const stops = [hearReturn(tryAgain), hear("zq:session-restored", () => void start())];
  void start();
  return {
    state,
    database,
    stop: () => {
      endRun();
      for (const stop of stops) stop();
    },
  };
}
