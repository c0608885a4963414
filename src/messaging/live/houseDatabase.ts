import { hearReturn } from "../../session/loading/houseReading";
import { asList, asRecord, asText, parsedRecord, type ReplyRecord } from "../../session/requests/replyFields";
import { asId } from "../../session/requests/replyRecords";
import { API_BASE_URL } from "../../shell/apiAddresses";
import { askLiveToken } from "../conversations/messagingRequests";
import type { LiveDocument, LiveQuery, RealtimeDatabase } from "./realtimeDatabase";

/** How long to wait before the next attempt; the last of them counts from then on. */
const WAITS = [500, 1500, 4000, 10_000];
/** After a sleep, or on another network, a dead link looks open: the House is asked for a sign of life after such a silence. */
const SILENCE_MS = 25_000;
const ANSWER_MS = 5000;

interface Listener {
  query: LiveQuery;
  documents: Map<string, LiveDocument>;
  changed: (documents: readonly LiveDocument[]) => void;
  refused?: () => void;
}

function addressOf(path: string): string {
  const address = new URL(API_BASE_URL + path, window.location.href);
  address.protocol = address.protocol.replace("http", "ws");
  return address.href;
}

/** In the order that was asked for; documents that are alike in it stand as they came. */
function ordered({ query: { orderBy }, documents }: Listener): LiveDocument[] {
  const list = [...documents.values()];
  if (!orderBy) return list;
  const placeOf = ({ data }: LiveDocument) => String(data[orderBy] ?? "");
  return list.sort((one, other) => (placeOf(one) < placeOf(other) ? -1 : placeOf(one) > placeOf(other) ? 1 : 0));
}

/** The House's own realtime database: one socket, which sends changes alone and comes back by itself. */
export function createHouseDatabase(): RealtimeDatabase {
  const listeners = new Map<number, Listener>();
  let socket: WebSocket | undefined;
  let isOpen = false;
  let attempts = 0;
  /** The House was asked for a sign of life, and has said nothing since. */
  let isAsked = false;
  let next: ReturnType<typeof setTimeout> | undefined;
  let last = 0;

  const send = (frame: object) => {
    if (isOpen) socket?.send(JSON.stringify(frame));
  };
  const ask = (id: number, { query: { collection, containing, orderBy } }: Listener) =>
    send({ type: "listen", id, collection, containing, order_by: orderBy });

  function take(frame: ReplyRecord): void {
    const listener = listeners.get(Number(frame.id));
    if (frame.type === "refused") listener?.refused?.();
    if (frame.type !== "documents" || !listener) return;
    // After a break everything comes anew; what is the same stays the same record.
    const before = listener.documents;
    if (frame.whole === true) listener.documents = new Map();
    for (const each of asList(frame.documents).map(asRecord)) {
      const id = asId(each.id);
      const data = asRecord(each.data);
      const known = before.get(id);
      const isSame = known && JSON.stringify(known.data) === JSON.stringify(data);
      listener.documents.set(id, isSame ? known : { id, data });
    }
    for (const id of asList(frame.gone)) listener.documents.delete(asText(id));
    listener.changed(ordered(listener));
  }

  /** Of what it is told to do, only the last counts. */
  function after(wait: number | undefined, act: () => void): void {
    clearTimeout(next);
    next = setTimeout(act, wait);
  }

  function askForSign(): void {
    if (!isOpen || isAsked) return;
    isAsked = true;
    // Without a collection it can only be refused, which is a sign.
    send({ type: "listen", id: 0 });
    after(ANSWER_MS, comeBack);
  }

  /** Settles once the House has let the member in, or hasn't. */
  function connect(token: string): Promise<void> {
    const former = socket;
    isOpen = false;
    return new Promise((resolve, reject) => {
      const own = new WebSocket(addressOf("/messaging/live"));
      socket = own;
      former?.close();
      own.onopen = () => own.send(JSON.stringify({ type: "sign-in", token }));
      own.onmessage = ({ data }) => {
        // An old attempt may still speak.
        if (socket !== own) return;
        isAsked = false;
        attempts = 0;
        after(SILENCE_MS, askForSign);
        const frame = parsedRecord(asText(data));
        if (frame.type === "signed-in") {
          isOpen = true;
          for (const [id, listener] of listeners) ask(id, listener);
          resolve();
        } else take(frame);
      };
      own.onclose = () => {
        reject(new Error("The live link has ended."));
        if (socket !== own) return;
        const wasOpen = isOpen;
        isOpen = false;
        if (wasOpen || attempts > 0) tryLater();
      };
    });
  }

  const tryLater = () => after(WAITS[Math.min(attempts, WAITS.length - 1)], comeBack);

  async function comeBack(): Promise<void> {
    attempts += 1;
    const own = next;
    // The session may have been renewed since.
    const { token } = await askLiveToken().catch(() => ({ token: "" }));
    // A late sign counts, too: the page was busy, or the line is slow.
    if (next !== own) return;
    if (!token) return tryLater();
    connect(token).catch(() => {});
    after(SILENCE_MS, comeBack);
  }

  hearReturn(askForSign);
  return {
    signIn: async (token) => {
      clearTimeout(next);
      next = undefined;
      attempts = 0;
      await connect(token);
    },
    // A link that gives no sign isn't one: after a new sign-in the page connects at once.
    isSignedIn: () => isOpen && attempts === 0,
    listen: (query, changed, refused) => {
      last += 1;
      const id = last;
      const listener = { query, changed, refused, documents: new Map() };
      listeners.set(id, listener);
      ask(id, listener);
      return () => {
        if (listeners.delete(id)) send({ type: "stop", id });
      };
    },
    merge: (path, members) => {
      send({ type: "merge", path, members });
      // Whoever writes must see what they send.
      askForSign();
    },
  };
}
