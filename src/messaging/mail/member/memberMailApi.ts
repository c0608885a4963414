import { askHouse, HouseRefusal } from "../../../session/requests/askHouse";
import { asNumber, asRecord, asText } from "../../../session/requests/replyFields";
import {
  asCount,
  asFileName,
  asId,
  asTrue,
  listOf,
  maybeText,
  oneOf,
  record,
} from "../../../session/requests/replyRecords";

declare module "../../../shell/houseEvents" {
  interface HouseEvents {
    /** A mailbox became a business inbox, or is one no longer. */
    "zq:business-inbox-changed": undefined;
  }
}

/** Where a mailbox is read from, or its letters are sent through. */
const readServer = record({ host: asText, port: (value): number | undefined => asNumber(value) });
const readServers = record({ imap: readServer, smtp: readServer });
export type MailServers = ReturnType<typeof readServers>;

const readBusiness = record({
  available: asTrue,
  allowed: asTrue,
  enabled: asTrue,
  /** Google has approved it. */
  gmail: asTrue,
  /** Microsoft's consent covers marking, moving and deleting. */
  organise: asTrue,
});

const readMailbox = record({
  /** "google", "microsoft", "imap", "workspace" or "zazadude": the last two are the House's own. */
  provider: asText,
  address: asText,
  /** "connected", "needs_reconnect", "revoked" or "paused". */
  status: asText,
  last_sync: asText,
  threads_total: asCount,
  threads_unfiled: asCount,
  last_error: maybeText,
  imap: (value) => (value ? readServers(value) : undefined),
  business: readBusiness,
});
export type LinkedMailboxRecord = ReturnType<typeof readMailbox>;

const readStatus = record({
  enabled: asTrue,
  configured: asTrue,
  providers: record({ google: asTrue, microsoft: asTrue, imap: asTrue }),
  hosted_available: asTrue,
  hosted_domain: maybeText,
  house_address: maybeText,
  account_email: asText,
  mailbox: (value) => (value ? readMailbox(value) : undefined),
});
export type MemberMailboxStatus = ReturnType<typeof readStatus>;

const readDiscovery = record({
  route: oneOf("imap", "google", "microsoft"),
  /** Why the provider is asked in another way. */
  reason: asText,
  complete: asTrue,
  imap: readServer,
  smtp: readServer,
  username: asText,
});
export type ImapDiscovery = ReturnType<typeof readDiscovery>;

interface ImapConnectRequest extends MailServers {
  address: string;
  username: string;
  password: string;
}

const readThreads = listOf(record({ threadId: asId, subject: asText, count: asCount, lastTs: asText }));
export type MatterThread = ReturnType<typeof readThreads>[number];

const readLetters = listOf(
  record({
    id: asId,
    /** "outbound" is the member's own. */
    direction: asText,
    from: asText,
    ts: asText,
    bodyHtml: maybeText,
    body: asText,
    attachments: listOf(record({ name: asFileName })),
    webLink: maybeText,
  }),
);
export type MatterLetter = ReturnType<typeof readLetters>[number];

export interface MatterMailSend {
  ref: string;
  threadId?: string;
  subject?: string;
  body: string;
}

const MAIL = "/member-mail";
const post = (path: string, body: object = {}) => askHouse(`${MAIL}/${path}`, { body, mayBeEmpty: true });

/** The mailbox that a member has linked to the House. */
export const memberMailApi = {
  /** A House that doesn't offer it has it switched off. */
  status: async (signal?: AbortSignal): Promise<MemberMailboxStatus> => {
    try {
      return readStatus(
        await askHouse(`${MAIL}/status`, { signal, otherwise: "The mailbox status could not be read." }),
      );
    } catch (failure) {
      if (failure instanceof HouseRefusal && failure.status === 404) return readStatus({});
      throw failure;
    }
  },
  /** Answers the page where the mail service asks for the member's consent. */
  connect: async (provider: string) => asText(asRecord(await post(`connect/${encodeURIComponent(provider)}`)).url),
  sync: () => post("sync"),
  disconnect: () => post("disconnect"),
  businessOptIn: (enabled: boolean) => post("business/opt-in", { enabled }),
  provisionHosted: () => post("hosted/provision"),
  discoverImap: async (address: string) =>
    readDiscovery(await askHouse(`${MAIL}/imap/discover`, { body: { address }, repeatable: true })),
  connectImap: (settings: ImapConnectRequest) => post("imap/connect", settings),
  threads: async (refs: readonly string[], signal?: AbortSignal) =>
    readThreads(await askHouse(`${MAIL}/threads?refs=${encodeURIComponent(refs.join(","))}`, { signal }), {}),
  messages: async (threadId: string, signal?: AbortSignal) =>
    readLetters(await askHouse(`${MAIL}/threads/${encodeURIComponent(threadId)}/messages`, { signal }), {}),
  send: (letter: MatterMailSend) => post("send", letter),
};
