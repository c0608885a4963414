import { houseReading } from "../../session/loading/houseReading";
import { askHouse, type HouseRequest } from "../../session/requests/askHouse";
import { failureText } from "../../session/requests/replyFailure";
import { asList, asRecord, asText, firstId, isRecord, type ReplyRecord } from "../../session/requests/replyFields";
import { actionFailure } from "../../workspace/cards/cardActions";
import { askAccepted } from "../../workspace/cards/cardExecution";
import { ALL_CHANNELS, isOn, type NotificationChannel, type NotificationChannels } from "./notificationRecords";
import { subscribeNotificationStream } from "./notificationStream";

/** What the bell knows. Records stay as they came, for panels and cards read members of their own. */
export interface Bell {
  /** Undefined until they could be read. */
  items?: readonly ReplyRecord[];
  /** The last reading came to nothing. */
  failed: boolean;
  /** The House may count more than the list holds. */
  unread: number;
  channels: NotificationChannels;
  /** Why an answer wasn't taken, by its record. */
  errors: Readonly<Record<string, string>>;
}

type List = Required<Pick<Bell, "items" | "unread">>;

export interface NewsListeners {
  /** A record that wasn't there before, has changed and is still to be read, or was answered; every conversation's. */
  onNews?: (record: ReplyRecord) => void;
  /** One that came on the stream as new. */
  onArrival?: (record: ReplyRecord) => void;
}

const LONGEST_WAIT_MS = 20_000;
const PREFERENCES = "/notifications/preferences";

const idOf = (record: ReplyRecord) => firstId(record, "id");
const countUnread = (items: List["items"]) => items.filter(({ unread }) => unread === true).length;
/** What is on screen may have been read before the first list was. */
const isSincePageBegan = ({ created_at }: ReplyRecord) => Date.parse(asText(created_at)) > performance.timeOrigin;
const isRead = () => ({ unread: false, read_at: new Date().toISOString() });

function readList(reply: unknown): List {
  const { notifications, items, unread_count } = asRecord(reply);
  const list = asList(Array.isArray(notifications) ? notifications : items).map(asRecord);
  return { items: list, unread: typeof unread_count === "number" ? unread_count : countUnread(list) };
}

/** Puts a record in the place of the one with its id, else before all others. */
function put(items: List["items"], record: ReplyRecord): List["items"] {
  const id = idOf(record);
  const isKnown = items.some((item) => idOf(item) === id);
  return isKnown ? items.map((item) => (idOf(item) === id ? record : item)) : [record, ...items];
}

/** All that the bell does but its looks: one list from the House's answers, its stream and what the member does. */
export function notificationFeed(changed: (bell: Bell) => void, { onNews, onArrival }: NewsListeners = {}) {
  const seen = new Set<string>();
  /** What the member did, until the House has answered: a list that is asked for sooner wouldn't know of it. */
  const underway = new Set<Promise<unknown>>();
  let channels = ALL_CHANNELS;
  /** What the member has switched, until the House has it. */
  let switched: NotificationChannels = {};
  let saving = Promise.resolve();
  let errors: Bell["errors"] = {};
  let stream: AbortController | null = null;
  let hasList = false;

  const tell = () => {
    const { answer, failed } = reading.get();
    changed({
      items: answer?.items,
      unread: answer?.unread ?? 0,
      failed,
      channels: { ...channels, ...switched },
      errors,
    });
  };
  const reading = houseReading<List>(async (signal) => {
    await Promise.allSettled(underway);
    const inTime = AbortSignal.any([signal, AbortSignal.timeout(LONGEST_WAIT_MS)]);
    return readList(await askHouse("/notifications/unified?limit=50", { signal: inTime }));
  }, tell);

  const change = (update: (items: List["items"]) => List["items"]) =>
    reading.change(({ items }) => {
      const now = update(items);
      return { items: now, unread: countUnread(now) };
    });
  const changeOne = (id: string, members: ReplyRecord) =>
    change((items) => items.map((item) => (idOf(item) === id ? { ...item, ...members } : item)));

  /** Sends what the member did. The bell shows it already, and keeps it also when the House says no. */
  async function send(path: string, request: Parameters<typeof askHouse>[1]): Promise<void> {
    // The list waits for it, so it mustn't take for ever.
    const signal = AbortSignal.timeout(LONGEST_WAIT_MS);
    const sent = askHouse(path, { ...request, signal, mayBeEmpty: true }).catch(() => {});
    underway.add(sent);
    await sent;
    underway.delete(sent);
  }

  function hear(record: ReplyRecord, isNews: boolean): void {
    const id = idOf(record);
    if (!id) return;
    const isNew = !seen.has(id);
    seen.add(id);
    change((items) => put(items, record));
    // A conversation that was read on another device counts less here, too.
    if (isNews || record.unread === true || record.entity_type === "conversation") onNews?.(record);
    if (isNews && isNew) onArrival?.(record);
  }

  function listen(): void {
    if (stream) return;
    const own = new AbortController();
    stream = own;
    subscribeNotificationStream(hear, own.signal)
      .catch(() => {})
      .finally(() => {
        if (stream === own) stream = null;
      });
  }

  /** Reads the list. Where the House answers again, its stream can be heard again, too. */
  async function loadUnifiedNotifications(read = reading.again): Promise<void> {
    try {
      const { items } = await read();
      const news = items.filter((item) => !seen.has(idOf(item)));
      for (const item of news) seen.add(idOf(item));
      for (const item of news) if (hasList || isSincePageBegan(item)) onNews?.(item);
      hasList = true;
      listen();
      if (Object.keys(switched).length > 0) followPreferences();
    } catch {
      // The next time may go well; what is known stays.
    }
  }

  /** Reads the channels, which other devices change, too, and saves what was switched here on top of them. */
  async function loadNotificationPreferences(): Promise<void> {
    const ask = (request?: HouseRequest) =>
      askHouse(PREFERENCES, { ...request, signal: AbortSignal.timeout(LONGEST_WAIT_MS), mayBeEmpty: true });
    try {
      const reply = asRecord(await ask());
      if (isRecord(reply.channels)) channels = reply.channels;
      const own = switched;
      if (Object.keys(own).length > 0) {
        const now = { ...channels, ...own };
        await ask({ method: "PATCH", body: { channels: now } });
        channels = now;
        if (switched === own) switched = {};
      }
      tell();
    } catch {
      // They stay as they are shown, and go out with the next reading of the list.
    }
  }
  /** One after the other: the last choice is the one that stays. */
  const followPreferences = () => {
    saving = saving.then(loadNotificationPreferences);
  };

  return {
    /** Begins, also anew with another session. */
    start(): void {
      stream?.abort();
      stream = null;
      listen();
      void loadUnifiedNotifications(reading.restart);
      followPreferences();
    },
    stop(): void {
      stream?.abort();
      reading.stop();
    },
    loadUnifiedNotifications: () => loadUnifiedNotifications(),
    /** News from elsewhere in the page: what it doesn't say stays as it was. */
    merge(record: ReplyRecord): void {
      const id = idOf(record);
      if (id) change((items) => put(items, { ...items.find((item) => idOf(item) === id), ...record }));
    },
    markNotificationRead(record: ReplyRecord): void {
      const id = idOf(record);
      if (!id || record.unread !== true) return;
      changeOne(id, isRead());
      void send(`/notifications/${encodeURIComponent(id)}/read`, { method: "POST" });
    },
    markAllNotificationsRead(): void {
      const now = isRead();
      change((items) => items.map((item) => ({ ...item, ...now })));
      void send("/notifications/mark-all-read", { method: "POST" });
    },
    async runNotificationAction(record: ReplyRecord, action: string): Promise<void> {
      const id = idOf(record);
      const { [id]: _last, ...others } = errors;
      errors = others;
      tell();
      try {
        const { data } = asRecord(record.action_card);
        const path = `/notifications/${encodeURIComponent(id)}/action`;
        const answer = askAccepted(path, { action, payload: asRecord(data) }, { otherwise: actionFailure() });
        const { notification } = await answer;
        if (isRecord(notification)) change((items) => put(items, notification));
        else changeOne(id, { action_taken: action, ...isRead() });
        onNews?.(record);
      } catch (failure) {
        errors = { ...errors, [id]: failureText(failure, "Action could not be completed.") };
        tell();
      }
    },
    toggleNotificationChannel(channel: NotificationChannel): void {
      switched = { ...switched, [channel]: !isOn({ ...channels, ...switched }, channel) };
      tell();
      followPreferences();
    },
  };
}
