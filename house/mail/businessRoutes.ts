/*
 * Serves the business mailbox: folders, paged lists, search, single letters, attachments and
 * sending. The routes first make sure that the seat has a business address, then work on the
 * letters of that seat alone. Sending reads the recipients, gathers files from the upload and the
 * vault, and keeps the letter in the sent folder; nothing is handed to a mail server here, and the
 * outcome is derived from the addresses. Attachments and vault files share one byte store, which
 * lets either side take files from the other.
 */
import { asList, asRecord, asText, parsedRecord, type ReplyRecord } from "../../src/session/requests/replyFields";
import type { Member, Seat } from "../accounts";
import { readUploadForm, type UploadedFile } from "../files/uploadForm";
import type { Kept } from "../jsonRecords";
import { Refusal } from "../refusal";
import type { Routes } from "../routes";
import { newId, type Store } from "../store";
import { mayDownload, requireDocument, searchDocuments } from "../vault/documents";
import { addBytes, newFile, readBytes } from "../vault/fileBytes";
import { fileUpload, readVisibility } from "../vault/filing/filing";
import { originalContent } from "../vault/pictures";
import { saveAs, sendFile } from "../vault/sendFile";
import {
  BUSINESS_FOLDERS,
  type BusinessLetter,
  businessLetters,
  newestFirst,
  requireBusinessAddress,
  requireBusinessFolder,
} from "./businessLetters";

const ROWS_A_PAGE = 25;
const MOST_FILES = 10;
/**
 * In bytes, 26,214,400. It limits the upload form and also the sum of uploaded and vault files.
 */
const LARGEST = 25 * 1024 * 1024;

/**
 * A row for lists, without the full body. Runs of spaces and line breaks become one space before
 * the cut at 120 characters.
 */
const rowOf = ({ id, from, subject, body, created_at, unread, files }: Kept<BusinessLetter>) => ({
  id,
  from,
  subject,
  snippet: body.replace(/\s+/g, " ").slice(0, 120),
  date: created_at,
  unread,
  hasAttachments: files.length > 0,
});

/**
 * What a search looks through: the sender, the direct recipients, the subject and the body, but
 * not copies or file names.
 */
const wordsOf = ({ from, to, subject, body }: BusinessLetter) =>
  [from.name, from.address, ...to, subject, body].join(" ").toLowerCase();

function pageOf(letters: readonly Kept<BusinessLetter>[], cursor: unknown) {
  // A missing, unreadable or negative cursor starts at 0, and "30.7" at 30.
  const start = Math.max(0, Math.floor(Number(cursor)) || 0);
  const next = start + ROWS_A_PAGE;
  // `next` is the position where the following page starts. With 60 letters the cursors are "25"
  // and "50", then null; exactly 25 letters give null at once.
  return {
    messages: newestFirst(letters).slice(start, next).map(rowOf),
    next: next < letters.length ? String(next) : null,
  };
}

const ADDRESS = /^[^\s@<>]+@[^\s@<>]+\.[^\s@<>]+$/;

/**
 * Empty entries are dropped, and one malformed address refuses the whole letter. Blind copies
 * count in `all` but aren't returned by themselves, so the kept letter doesn't show them.
 */
function readRecipients(given: ReplyRecord) {
  const read = (name: string) => asList(given[name]).map(asText).filter(Boolean);
  const [to, cc, bcc] = [read("to"), read("cc"), read("bcc")];
  const all = [...to, ...cc, ...bcc];
  const wrong = all.find((address) => !ADDRESS.test(address));
  if (wrong) throw new Refusal(400, `${wrong} is not an email address.`);
  if (all.length === 0) throw new Refusal(400, "Name somebody to send it to.");
  return { to, cc, all };
}

/** The files that a letter takes along: those that came with it, and those of the vault. */
async function filesOf(store: Store, seat: Seat, uploaded: readonly UploadedFile[], vaultFiles: unknown) {
  // One refused document rejects the whole send, before anything is written.
  const filed = await Promise.all(
    asList(vaultFiles).map(async (id) => {
      const document = requireDocument(store, seat, asText(id));
      // Being able to see a document isn't enough: passing it on asks for the right to download
      // it.
      if (!mayDownload(store, seat, document)) throw new Refusal(403, "That document can't be passed on.");
      return { name: document.name, ...(await originalContent(store, document)) };
    }),
  );
  const files = [...uploaded, ...filed];
  const size = files.reduce((sum, { bytes }) => sum + bytes.length, 0);
  // Ten files pass and eleven don't.
  if (files.length > MOST_FILES || size > LARGEST) throw new Refusal(413, "A letter takes 10 files and 25 MB.");
  return files;
}

/** A forwarded letter takes along what was written before, as every mailbox does it. */
const forwarded = ({ from, body }: BusinessLetter) => `\n\nForwarded from ${from.name} (${from.address}):\n${body}`;

/** Sends a letter, once for its key. Who is at "slow.example" gets it later; nobody is at "nowhere.example". */
async function send(
  store: Store,
  { seat, member }: { seat: Seat; member: Member },
  given: ReplyRecord,
  uploaded: readonly UploadedFile[],
): Promise<{ isConfirmed: boolean; refusedRecipients: number }> {
  const { to, cc, all } = readRecipients(given);
  const refusedRecipients = all.filter((address) => address.endsWith("@nowhere.example")).length;
  // Rests on the addresses alone, so a repeated request gets the same answer as the first without
  // the letter being looked up.
  const result = { isConfirmed: !all.some((address) => address.endsWith("@slow.example")), refusedRecipients };
  const key = asText(given.requestKey);
  // Looks in all folders of the seat, so a letter that has since been moved or deleted still
  // counts as sent. An empty key matches nothing, and such a letter goes out each time.
  const isSent = () => key && businessLetters.of(store, seat).some(({ request_key }) => request_key === key);
  if (isSent()) return result;
  // The letter that is answered or forwarded must belong to the same seat, or this ends in a 404.
  const answered = given.messageId ? businessLetters.require(store, asText(given.messageId), seat) : undefined;
  const attached = await filesOf(store, seat, uploaded, given.vaultFiles);
  // Files of a forwarded letter keep their `file_id`, so both letters point to the same bytes.
  const brought = given.kind === "forward" ? (answered?.files ?? []) : [];
  // The same letter may have come twice while its files were read.
  if (isSent()) return result;
  // Nothing is awaited between the second check and the writing, so no other request can slip in
  // with the same key. The transaction keeps file bytes and letter together if one of them fails.
  store.inTransaction(() => {
    const files = attached.map(({ name, mime, bytes }) => {
      const file_id = newFile();
      addBytes(store, file_id, bytes);
      return { id: newId("part"), name, mime, size: bytes.length, file_id };
    });
    // A reply joins the thread it answers, while a new or forwarded letter starts its own.
    // "bounced" needs every address refused: with one of two refused the letter is "delivered", or
    // "queued" if the other is slow.
    businessLetters.create(store, {
      account_id: seat.account_id,
      folder: "sent",
      thread: answered && given.kind !== "forward" ? answered.thread : newId("thread"),
      from: { name: member.name, address: member.email },
      to,
      cc,
      subject: asText(given.subject),
      body: asText(given.body) + (given.kind === "forward" && answered ? forwarded(answered) : ""),
      delivery_status: refusedRecipients === all.length ? "bounced" : result.isConfirmed ? "delivered" : "queued",
      unread: false,
      files: [...brought, ...files],
      request_key: key,
    });
  });
  return result;
}

function requireFile(letter: BusinessLetter, id: unknown) {
  const file = letter.files.find((each) => each.id === id);
  // An unknown id and a file without stored bytes get the same 404.
  if (!file?.file_id) throw new Refusal(404, "That attachment is only in your own mailbox.");
  return file;
}

const INBOX = "/member-mail/business";

/** The business mailbox of the House's own people. */
export const businessRoutes: Routes = ({ members }, { store }) => {
  // The address check comes first, so a seat without a mailbox is turned away before the id is
  // looked at.
  const requireLetter = (seat: Seat, id: string) => {
    requireBusinessAddress(store, seat);
    return businessLetters.require(store, id, seat);
  };
  const lettersIn = (seat: Seat, folder: unknown) => {
    requireBusinessAddress(store, seat);
    // No folder means the inbox; an unknown one is a 404.
    const asked = requireBusinessFolder(folder || "inbox");
    return businessLetters.of(store, seat).filter((letter) => letter.folder === asked);
  };

  members.get(`${INBOX}/folders`, ({ seat }) => {
    const address = requireBusinessAddress(store, seat);
    const own = businessLetters.of(store, seat);
    return {
      provider: "google",
      address,
      open: { gmail: "https://mail.google.com/mail/u/0/" },
      folders: BUSINESS_FOLDERS.map((folder) => ({
        ...folder,
        unread: own.filter((letter) => letter.folder === folder.id && letter.unread).length,
      })),
    };
  });
  members.get(`${INBOX}/messages`, ({ seat, given }) => pageOf(lettersIn(seat, given.folder), given.cursor));
  members.get(`${INBOX}/search`, ({ seat, given }) => {
    const words = asText(given.q).toLowerCase().split(/\s+/).filter(Boolean);
    // Each word must occur somewhere, in any order and also inside longer words. An empty search
    // has no word to fail on and gives the whole folder.
    const found = lettersIn(seat, given.folder).filter((letter) =>
      words.every((word) => wordsOf(letter).includes(word)),
    );
    return pageOf(found, given.cursor);
  });
  members.get(`${INBOX}/messages/:id`, ({ seat, id }) => {
    const letter = requireLetter(seat, id);
    // Taken from all folders, so own replies in sent stand beside the letters they answer. The
    // opened letter is among them.
    const thread = businessLetters.of(store, seat).filter((each) => each.thread === letter.thread);
    // The thread is turned round to read from oldest to newest. Opening a letter doesn't mark it
    // read; that takes the route below.
    return {
      id,
      subject: letter.subject,
      from: letter.from,
      to: letter.to,
      cc: letter.cc,
      date: letter.created_at,
      unread: letter.unread,
      body: letter.body,
      bodyHtml: letter.bodyHtml,
      deliveryStatus: letter.delivery_status,
      attachments: letter.files.map(({ id: file, name, size, file_id }) => ({
        id: file,
        name,
        size,
        downloadable: file_id !== "",
      })),
      thread: newestFirst(thread)
        .toReversed()
        .map(({ id: each, from, created_at: date, body }) => ({ id: each, from, date, body })),
      webLink: `https://mail.google.com/mail/u/0/#all/${id}`,
    };
  });
  members.post(`${INBOX}/messages/:id/read`, ({ seat, id, given }) => {
    // Only `read: true` marks it read. Anything else, a missing value included, marks it unread.
    businessLetters.change(store, requireLetter(seat, id).id, { unread: given.read !== true });
    return {};
  });
  members.post(`${INBOX}/messages/:id/move`, ({ seat, id, given }) => {
    businessLetters.change(store, requireLetter(seat, id).id, { folder: requireBusinessFolder(given.folder) });
    return {};
  });
  members.post(`${INBOX}/messages/:id/delete`, ({ seat, id }) => {
    // The letter is moved and not erased, so the move route can bring it back.
    businessLetters.change(store, requireLetter(seat, id).id, { folder: "deleted" });
    return {};
  });
  members.get(`${INBOX}/messages/:id/attachments/:file`, ({ seat, id, given, reply }) => {
    const { name, mime, file_id } = requireFile(requireLetter(seat, id), given.file);
    return sendFile(saveAs(reply, name), { bytes: readBytes(store, file_id), mime });
  });
  members.post(`${INBOX}/messages/:id/attachments/:file/save-to-vault`, async (asked) => {
    const { name, mime, file_id } = requireFile(requireLetter(asked.seat, asked.id), asked.given.file);
    // The bytes are filed anew as a vault document, private unless the request says otherwise.
    await fileUpload(store, asked, {
      name,
      mime,
      bytes: readBytes(store, file_id),
      folderId: asText(asked.given.folder),
      visibility: readVisibility(store, asked, "private"),
      source: { surface: "mail" },
    });
    return {};
  });
  members.get(`${INBOX}/vault-files`, ({ seat }) => {
    requireBusinessAddress(store, seat);
    // The limit applies before the filter, so fewer than 100 may come back. It is the same check
    // as in `filesOf`, which keeps the choice in line with what a letter accepts.
    const own = searchDocuments(store, seat, "", { limit: 100 }).filter((each) => mayDownload(store, seat, each));
    return { files: own.map(({ id, name, size }) => ({ id, name, size })) };
  });
  members.post(`${INBOX}/send`, async ({ seat, member, request, reply }) => {
    requireBusinessAddress(store, seat);
    // With files the letter comes as JSON in the form's "payload" field, without them as the body
    // itself.
    const form = request.isMultipart() ? await readUploadForm(request, LARGEST) : undefined;
    const given = form ? parsedRecord(form.text("payload")) : asRecord(request.body);
    const { isConfirmed, refusedRecipients } = await send(store, { seat, member }, given, form?.files ?? []);
    // 202 says that the letter was taken but isn't confirmed yet. Refused recipients don't change
    // the status code; they are only counted in the reply.
    if (!isConfirmed) reply.status(202);
    return { refusedRecipients };
  });
};
