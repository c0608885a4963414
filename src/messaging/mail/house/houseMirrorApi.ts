import { askHouse, HouseRefusal } from "../../../session/requests/askHouse";
import { asText } from "../../../session/requests/replyFields";
import {
  asCount,
  asFileName,
  asId,
  asTrue,
  listOf,
  maybeId,
  maybeText,
  record,
} from "../../../session/requests/replyRecords";

const readStatus = record({
  /** The House has confirmed the member's address; their letters are shown from then on. */
  confirmed: asTrue,
  /** "google", "microsoft" or another. */
  provider: asText,
  address: asText,
  /** The member may answer from the terminal. */
  replyInApp: asTrue,
});
export type HouseMirrorStatus = ReturnType<typeof readStatus>;

const readRow = record({ threadId: asId, subject: asText, count: asCount, lastTs: asText });
export type HouseThreadRow = ReturnType<typeof readRow>;

const readPage = record({ threads: listOf(readRow), next: maybeId });

const readLetter = record({
  id: asId,
  /** "you", "you_via_house", "house" or "unverified_house". */
  direction: asText,
  from: record({ name: asText, address: asText }),
  ts: asText,
  bodyHtml: maybeText,
  body: asText,
  /** Their content stays in the member's own mailbox. */
  attachments: listOf(record({ name: asFileName })),
});
export type HouseLetter = ReturnType<typeof readLetter>;

const readThread = record({
  threadId: asId,
  /** The oldest first. */
  messages: listOf(readLetter),
  /** Where earlier ones begin. */
  before: maybeId,
  /** Links that begin an answer in the member's web mail. */
  compose: record({ gmail: maybeText, outlook: maybeText }),
});
export type HouseThread = ReturnType<typeof readThread>;

const readResult = record({
  pending: asTrue,
  detail: asText,
  /** Only false says that it wasn't. */
  sent: (value) => value,
  copyTo: asText,
});

const MIRROR = "/member-mail/house";
const threadPath = (id: string, part: string) => `${MIRROR}/threads/${encodeURIComponent(id)}/${part}`;
const query = (name: string, value?: string | null) => (value ? `?${new URLSearchParams({ [name]: value })}` : "");

/** The member's mail with the House, as the House's own mailbox has it. */
export const houseMirrorApi = {
  /** "off" where the House doesn't offer it. */
  status: async (signal?: AbortSignal): Promise<HouseMirrorStatus | "off"> => {
    try {
      return readStatus(
        await askHouse(`${MIRROR}/status`, { signal, otherwise: "House correspondence could not be read." }),
      );
    } catch (failure) {
      if (failure instanceof HouseRefusal && failure.status === 404) return "off";
      throw failure;
    }
  },
  threads: async (cursor?: string | null) => readPage(await askHouse(`${MIRROR}/threads${query("cursor", cursor)}`)),
  messages: async (threadId: string, before?: string) =>
    readThread(await askHouse(threadPath(threadId, "messages") + query("before", before))),
  /** The key names this very text, so that it goes out once however often it is sent. */
  reply: async (threadId: string, body: string, requestKey: string) =>
    readResult(await askHouse(threadPath(threadId, "reply"), { body: { body, requestKey } })),
};
