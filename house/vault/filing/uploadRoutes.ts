/*
 * Takes a file into the Vault in one form post, or in steps: init writes a row into uploads, PUT
 * requests append the parts, and complete files the document. The row's file_id ties the steps
 * together, since the bytes held under it say where the next part must start and whether complete
 * may go ahead. Both paths share these handlers and one address for the parts.
 */
import type { IncomingMessage } from "node:http";
import type { FastifyReply } from "fastify";
import { asNumber, asText } from "../../../src/session/requests/replyFields";
import type { Seat } from "../../accounts";
import { readUploadForm } from "../../files/uploadForm";
import { Refusal } from "../../refusal";
import { type Routes, sendersTo } from "../../routes";
import { isoNow, newId, type Store } from "../../store";
import { requireDocument, requireFolder, type Visibility } from "../documents";
import { addBytes, heldBytes, newFile } from "../fileBytes";
import { filedRecord, fileUpload, isWelcome, readVisibility } from "./filing";

const MIB = 1024 * 1024;
/** Larger files come in parts. */
const LARGEST_DIRECT = 20 * MIB;
/**
 * 2048 MiB are the 2 GiB that the refusal in init names, so the two change together.
 */
const LARGEST = 2048 * MIB;
/**
 * Told to the client by init. It is 32 times GRANULE, while takePart places a part by its
 * Content-Range alone.
 */
const CHUNK = 8 * MIB;
/** Of a part whose connection broke, whole multiples of this size are kept. */
const GRANULE = 256 * 1024;

interface Upload {
  id: string;
  account_id: string;
  file_id: string;
  name: string;
  mime: string;
  size: number;
  folder_id: string;
  visibility: Visibility;
  title: string;
  doc_type: string;
  /**
   * Set by complete. Once it is set, completing again answers with that document instead of filing
   * the bytes a second time.
   */
  document_id: string;
}

/** What arrives of a body, also when the connection drops in the middle. */
async function arriving(request: IncomingMessage): Promise<{ bytes: Buffer; whole: boolean }> {
  // Declared outside the try, so that the catch can still hand over what came before the break.
  const chunks: Buffer[] = [];
  try {
    for await (const chunk of request) chunks.push(chunk);
    return { bytes: Buffer.concat(chunks), whole: true };
  } catch {
    return { bytes: Buffer.concat(chunks), whole: false };
  }
}

function ownUpload(store: Store, { account_id }: Seat, id: string): Upload {
  const upload = store.first<Upload>("select * from uploads where id = ?", id);
  // An unknown id and another account's upload get the same answer, so nobody learns from it which
  // ids exist.
  if (upload?.account_id !== account_id) throw new Refusal(404, "That upload has ended. Start it again.");
  return upload;
}

/** Keeps a part of an upload and says what is held by then; a file without a byte has no range. */
async function takePart(store: Store, { file_id, size }: Upload, request: IncomingMessage, reply: FastifyReply) {
  const [, first, last, total] = /^bytes (?:(\d+)-(\d+)|\*)\/(\d+)$/.exec(request.headers["content-range"] ?? "") ?? [];
  if (Number(total) !== size) throw new Refusal(400, `This upload is of ${size} bytes.`);
  const answer = (status: 308 | 409) => {
    const held = heldBytes(store, file_id);
    // A full file answers 200 whichever status was passed in, so a client that missed the last
    // reply learns that it is done.
    if (held === size) return reply.status(200).send({});
    // The end of a range is included: 8,388,608 held bytes are 0-8388607.
    if (held > 0) reply.header("Range", `bytes=0-${held - 1}`);
    const detail = `The House holds ${held} of ${size} bytes.`;
    return reply.status(status).send(status === 409 ? { detail } : undefined);
  };
  if (first === undefined) return answer(308);

  const { bytes, whole } = await arriving(request);
  const expected = Number(last) - Number(first) + 1;
  // Only a whole body is measured against its range, as a broken one is expected to be short.
  if (whole && bytes.length !== expected) {
    throw new Refusal(400, `The part has ${bytes.length} bytes, not ${expected}.`);
  }
  // Another request may have brought these bytes meanwhile.
  if (Number(first) !== heldBytes(store, file_id)) return answer(409);
  if (Number(last) >= size) throw new Refusal(400, "The part reaches beyond the file's end.");
  // Of a broken part of 600,000 bytes, 524,288 are kept, which is two granules; below 262,144
  // nothing is. No await stands between the comparison with heldBytes and this call, so no other
  // request can add bytes in between.
  addBytes(store, file_id, whole ? bytes : bytes.subarray(0, bytes.length - (bytes.length % GRANULE)));
  return answer(308);
}

/** One file into the Vault: in one request, or in parts that go on after a lost connection. */
export const uploadRoutes: Routes = ({ members, app }, house) => {
  const { store } = house;
  store.createTables(`
    create table if not exists uploads (
      id text primary key, account_id text not null, file_id text not null, name text not null, mime text not null,
      size integer not null, folder_id text not null, visibility text not null, title text not null,
      doc_type text not null, document_id text not null default '', created_at text not null);
  `);

  // The same two ways lead into the Vault from the workspace and from the Desk's folders.
  for (const { path, folderField } of [
    { path: "/workspace/upload-doc", folderField: "folder_id" },
    { path: "/vault/upload", folderField: "parent_id" },
  ]) {
    members.post(path, async (asked) => {
      const form = await readUploadForm(asked.request, LARGEST_DIRECT);
      const [file] = form.files;
      if (!file) throw new Refusal(400, "There is no file in this request.");
      const document = await fileUpload(store, asked, {
        ...file,
        folderId: form.text(folderField),
        visibility: readVisibility(store, asked, form.text("visibility")),
        title: form.text("title"),
        docType: form.text("doc_type"),
      });
      return { ...filedRecord(document), [folderField]: document.folder_id };
    });

    members.post(`${path}/init`, (asked) => {
      const { seat, given } = asked;
      const name = asText(given.filename).trim();
      // A size that is no number becomes 0 and is refused below, as an empty file is.
      const size = asNumber(given.size) ?? 0;
      if (!name || !Number.isInteger(size) || size < 1)
        throw new Refusal(400, "Say the file's name and its size in bytes.");
      if (size > LARGEST) throw new Refusal(413, `${name} is larger than 2 GiB, the most that the Vault takes.`);
      if (!isWelcome(name)) throw new Refusal(415, `The Vault takes no programs, such as ${name}.`);
      const id = newId("upload");
      // If requireFolder or readVisibility throws while the row is put together, nothing is
      // inserted.
      store.insert("uploads", {
        id,
        account_id: seat.account_id,
        file_id: newFile(),
        name,
        mime: asText(given.content_type),
        size,
        folder_id: requireFolder(store, seat, asText(given[folderField])).id,
        visibility: readVisibility(store, asked, asText(given.visibility)),
        title: asText(given.title),
        doc_type: asText(given.doc_type),
        created_at: isoNow(),
      });
      return { upload_id: id, upload_url: `/workspace/upload-doc/parts/${id}`, chunk_bytes: CHUNK };
    });

    members.post(`${path}/complete`, async (asked) => {
      const upload = ownUpload(store, asked.seat, asText(asked.given.upload_id));
      const held = heldBytes(store, upload.file_id);
      if (held < upload.size)
        throw new Refusal(409, `Only ${held} of ${upload.size} bytes of ${upload.name} have arrived.`);
      const document = upload.document_id
        ? requireDocument(store, asked.seat, upload.document_id)
        : await fileUpload(store, asked, {
            name: upload.name,
            mime: upload.mime,
            fileId: upload.file_id,
            folderId: upload.folder_id,
            visibility: upload.visibility,
            title: upload.title,
            docType: upload.doc_type,
          });
      store.run("update uploads set document_id = ? where id = ?", document.id, upload.id);
      return { ...filedRecord(document), [folderField]: document.folder_id };
    });
  }

  // register opens a scope of its own in Fastify, so the parsers removed here stay in place for
  // the other routes.
  app.register(async (parts) => {
    // A part is bytes, whatever kind of file it belongs to.
    parts.removeAllContentTypeParsers();
    // Calls done without touching the body, which leaves request.raw unread for arriving to
    // collect.
    parts.addContentTypeParser("*", (_request, _body, done) => done(null));
    sendersTo(parts, house).members.put("/workspace/upload-doc/parts/:id", ({ seat, id, request, reply }) =>
      takePart(store, ownUpload(store, seat, id), request.raw, reply),
    );
  });
};
