import { askHouse, fetchFromHouse, maybeTaken } from "../../../session/requests/askHouse";
import { asText, isRecord, parsedJson } from "../../../session/requests/replyFields";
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

const readSender = record({ name: asText, address: asText });
export type MailSender = ReturnType<typeof readSender>;

const readFolders = record({
  /** "google", "microsoft", "imap", "workspace", or "zazadude" for one that the House keeps. */
  provider: asText,
  address: asText,
  /** Links that open the mailbox in the member's web mail. */
  open: record({ outlook: maybeText, gmail: maybeText }),
  /** "inbox" is the role of the inbox. */
  folders: listOf(record({ id: asId, name: asText, role: asText, unread: asCount })),
});
export type BusinessFolders = ReturnType<typeof readFolders>;

const readRow = record({
  id: asId,
  from: readSender,
  subject: asText,
  snippet: asText,
  date: asText,
  unread: asTrue,
  hasAttachments: asTrue,
});
export type BusinessRow = ReturnType<typeof readRow>;

const readPage = record({ messages: listOf(readRow), next: maybeId });

const readMessage = record({
  id: asId,
  subject: asText,
  from: readSender,
  to: listOf(asText),
  cc: listOf(asText),
  date: asText,
  /** "delivered", "bounced", "complained" or another. */
  deliveryStatus: maybeText,
  unread: asTrue,
  bodyHtml: maybeText,
  body: asText,
  /** What isn't downloadable is only in the mailbox itself. */
  attachments: listOf(record({ id: asId, name: asFileName, size: asCount, downloadable: asTrue })),
  /** The whole exchange that it belongs to, as plain text. */
  thread: listOf(record({ id: asId, from: readSender, date: asText, body: asText })),
  webLink: maybeText,
});
export type BusinessMessage = ReturnType<typeof readMessage>;
export type MailAttachment = BusinessMessage["attachments"][number];

const readVaultFile = record({ id: asId, name: asText, size: asCount });
export type VaultFile = ReturnType<typeof readVaultFile>;
const readVaultFiles = record({ files: listOf(readVaultFile) });

export type ComposeKind = "new" | "reply" | "reply_all" | "forward";

export interface BusinessSendPayload {
  kind: ComposeKind;
  /** Names this very letter, so that it goes out once however often it is sent. */
  requestKey: string;
  /** The letter that is answered or forwarded. */
  messageId?: string;
  to: string[];
  cc: string[];
  bcc: string[];
  subject: string;
  body: string;
  vaultFiles: string[];
}

const INBOX = "/member-mail/business";
const messagePath = (id: string, ...parts: string[]) =>
  [`${INBOX}/messages`, ...[id, ...parts].map(encodeURIComponent)].join("/");

function query(given: Record<string, string | undefined>): string {
  const known = Object.entries(given).filter((entry): entry is [string, string] => Boolean(entry[1]));
  return known.length > 0 ? `?${new URLSearchParams(known)}` : "";
}

/** Asks for a change, about which the House need not say anything. */
const change = async (path: string, body: object) => void (await askHouse(path, { body, mayBeEmpty: true }));

function letterForm(payload: BusinessSendPayload, files: readonly File[]): FormData {
  const form = new FormData();
  form.append("payload", JSON.stringify(payload));
  for (const file of files) form.append("files", file, file.name);
  return form;
}

/** The member's business mail, as their own mailbox has it. */
export const businessInboxApi = {
  folders: async (signal?: AbortSignal) => readFolders(await askHouse(`${INBOX}/folders`, { signal })),
  messages: async (folder: string, cursor?: string) =>
    readPage(await askHouse(`${INBOX}/messages${query({ folder, cursor })}`)),
  search: async (q: string, folder: string, cursor?: string) =>
    readPage(await askHouse(`${INBOX}/search${query({ q, folder, cursor })}`)),
  message: async (id: string) => readMessage(await askHouse(messagePath(id))),
  send: async (payload: BusinessSendPayload, files: readonly File[]) => {
    const otherwise = () => "Your mailbox did not accept the message.";
    const body = files.length > 0 ? letterForm(payload, files) : payload;
    const reply = await fetchFromHouse(`${INBOX}/send`, { body, otherwise });
    const result = parsedJson(await reply.text().catch(() => ""));
    const isPending = reply.status === 202;
    // A page, such as that of a hotel's network, is no word of the House's.
    if (!isPending && !isRecord(result)) throw maybeTaken();
    return { isPending, refusedRecipients: isRecord(result) ? asCount(result.refusedRecipients) : 0 };
  },
  mark: (id: string, read: boolean) => change(messagePath(id, "read"), { read }),
  move: (id: string, folder: string) => change(messagePath(id, "move"), { folder }),
  /** Into the mailbox's own deleted items. */
  remove: (id: string) => change(messagePath(id, "delete"), {}),
  saveToVault: (id: string, attachment: string) =>
    change(messagePath(id, "attachments", attachment, "save-to-vault"), {}),
  vaultFiles: async () => readVaultFiles(await askHouse(`${INBOX}/vault-files`)).files,
  attachmentBlob: async (id: string, attachment: string) =>
    (await fetchFromHouse(messagePath(id, "attachments", attachment))).blob(),
};
