import { exitAsksDuring } from "../../shell/leaveReasons";
import { changeKeptText, readKeptText, sendingOf } from "../keptText/useKeptText";
import { HouseRefusal, maybeTaken, unlessRefused } from "../requests/askHouse";
import { asRecord, firstId, parsedRecord } from "../requests/replyFields";
import { getSessionCacheKey } from "../sessionStore";

interface Sending<Reply, Before> {
  /** How things stand as it is sent first, for `arrived`; it is kept as JSON. Where that can't be read, nothing goes out. */
  before?: Before | (() => Promise<Before>);
  send: () => Promise<Reply>;
  /**
   * Reads whether the House has it: a record that says all of it, still stands, and wasn't there `before`. Undefined when
   * not; `maybeSent()` is thrown where that can't be told, as when there is no such function.
   */
  arrived?: (before: Before) => Promise<Reply | undefined>;
}

const MAYBE_SENT = "This may have gone out already. Look, or press again to send it anew.";
/** Asks the member, whose next press sends it. */
export const maybeSent = () => new Error(MAYBE_SENT);

/** Nobody knows whether the House has what was sent: that isn't told as a failure. */
export const isUnsure = (failure: unknown): boolean =>
  failure instanceof HouseRefusal ? failure.isUnanswered : asRecord(failure).message === MAYBE_SENT;

/** For words that are kept by another key than their form's: emptied and written anew, they are another sending. */
export const forgetSending = (form: string) => changeKeptText(sendingOf(form), "");

/** By seat, form and content: its view may have gone and come back meanwhile, and know nothing of it. */
const underWay = new Map<string, Promise<unknown>>();

/**
 * Sends what must not be there twice, and EXIT asks first meanwhile. The same, sent again while it is on its way, is that
 * one. If the last thing that was sent from this form got no answer, and the form says the same again, it goes out only
 * once the House doesn't have it. `form` is the key under which its words are kept, or else the request's path: whatever is
 * sent from there next takes its place, and it is forgotten with the words.
 */
export const sendOnce = <Reply, Before = undefined>(
  form: string,
  content: unknown,
  sending: Sending<Reply, Before>,
): Promise<Reply> => {
  const key = JSON.stringify([getSessionCacheKey(), form, content]);
  const sent =
    underWay.get(key) ??
    exitAsksDuring(() => sendUnlessThere(form, content, sending)).finally(() => underWay.delete(key));
  underWay.set(key, sent);
  return sent as Promise<Reply>;
};

async function sendUnlessThere<Reply, Before>(
  form: string,
  content: unknown,
  { before, send, arrived }: Sending<Reply, Before>,
): Promise<Reply> {
  const place = sendingOf(form);
  const said = JSON.stringify(content);
  const last = parsedRecord(readKeptText(place));
  const isAgain = last.content === said;
  // What was sent before may also arrive late, after it was looked for.
  const known = isAgain ? last.before : await (before instanceof Function ? before() : before);
  const own = JSON.stringify({ content: said, before: known });
  // Another one may have gone out from there since.
  const forget = () => {
    if (readKeptText(place) === own) forgetSending(form);
  };
  if (isAgain) {
    try {
      if (!arrived) throw maybeSent();
      const reply = await arrived(known as Before);
      if (reply !== undefined) {
        forget();
        return reply;
      }
    } catch (failure) {
      if (failure instanceof HouseRefusal) {
        // Only the look was refused. What was sent may be there: no form may say that it failed.
        throw failure.words ? new HouseRefusal(failure.words) : maybeTaken();
      }
      forget();
      throw failure;
    }
  }
  // The page may go before the answer comes.
  changeKeptText(place, own);
  try {
    const reply = await send();
    forget();
    return reply;
  } catch (failure) {
    if (!(failure instanceof HouseRefusal && failure.isUnanswered)) forget();
    throw failure;
  }
}

interface ListedSending<Reply, Entry> {
  send: () => Promise<Reply>;
  /** The list in which the House shows what it was sent. */
  read: () => Promise<readonly Entry[]>;
  /** Whether an entry says all that was sent. */
  isIt: (entry: Entry) => boolean | Promise<boolean>;
}

/** What the House has given to one sending is no other's, however alike they are: phones give one name to all photos. */
const given = new Set<string>();

/** The same for what the House has in a list: there it is a new entry. What a view shows may be older than another tab's. */
export const sendIntoList = <Reply, Entry extends { id: string }>(
  form: string,
  content: unknown,
  { send, read, isIt }: ListedSending<Reply, Entry>,
) =>
  sendOnce<Reply | Entry, string[] | undefined>(form, content, {
    before: async () => (await unlessRefused(read()))?.map(({ id }) => id),
    send: async () => {
      const reply = await send();
      const id = firstId(asRecord(reply), "id");
      if (id) given.add(id);
      return reply;
    },
    arrived: async (before) => {
      if (!before) throw maybeSent();
      for (const entry of await read()) {
        // Another sending may take it while this one looks.
        if (before.includes(entry.id) || !(await isIt(entry)) || given.has(entry.id)) continue;
        given.add(entry.id);
        return entry;
      }
      return undefined;
    },
  });
