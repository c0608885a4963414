/*
 * Gives members the routes that save generated content as a document, search and list documents,
 * and send back their details, previews and bytes. A save passes through `fileUpload`, which
 * checks the folder, reads the words and stores the file. Every route with an `:id` first calls
 * `requireDocument`, which ends the request with 404 or 403 before anything of the document is
 * used, while searches apply the same reading rules inside their query. JSON answers about a
 * document build on `listed`, and bytes leave through `sendFile`.
 */
import { asNumber, asRecord, asText } from "../../src/session/requests/replyFields";
import { allowsPrivate, type Seat } from "../accounts";
import { askedLimit } from "../askedLimit";
import { readSheets } from "../files/readSheets";
import { Refusal } from "../refusal";
import type { Routes } from "../routes";
import type { Store } from "../store";
import {
  defaultFolder,
  foldersOf,
  mayDownload,
  placeAndKind,
  requireDocument,
  requireFolder,
  searchDocuments,
  shareBehind,
  type VaultDocument,
} from "./documents";
import { filedRecord, fileUpload, readVisibility } from "./filing/filing";
import { isAboutProperty, isPropertyPicture, readPropertyFacts } from "./filing/propertyFacts";
import { propertyPackOf } from "./filing/propertyPack";
import { originalContent, smallerPicture } from "./pictures";
import { saveAs, sendFile } from "./sendFile";

const EXCERPT = 4000;
const MOST_NODES = 200;

/**
 * Compared exactly as sent, so "PNG" is refused. The value also becomes the file's extension, from
 * which `fileUpload` takes the MIME type.
 */
const formats = new Set(["html", "md", "txt", "csv", "png"]);

/** A document as lists show it; `share` tells that somebody else lets the seat read it. */
function listed(store: Store, seat: Seat, document: VaultDocument) {
  // Undefined for a document that the seat may read without a share, and then the `share` entry
  // below stays undefined, too.
  const share = shareBehind(store, seat, document);
  // The category joins folder and kind: `title_deed` in F-property reads "Property · title deed",
  // and a PDF without a type in F-documents reads "Documents · PDF". A folder that isn't among the
  // reader's own is left out.
  return {
    share: share && { share_id: share.id, note: share.note, created: share.created_at },
    id: document.id,
    node_id: document.id,
    title: document.title,
    name: document.name,
    category: placeAndKind(store, seat, document, document.ext.toUpperCase()),
    doc_type: document.doc_type,
    ext: document.ext,
    mime_type: document.mime,
    size: document.size,
    folder_id: document.folder_id,
  };
}

/**
 * The caller fetches the bytes before this runs, so only a failure to read the sheets turns into
 * "none"; a failure to fetch the file still surfaces.
 */
function previewSheets(workbook: Buffer): object {
  try {
    return { kind: "sheet", sheets: readSheets(workbook) };
  } catch {
    // A workbook that is damaged or locked has nothing to show.
    return { kind: "none" };
  }
}

/** Saves generated text or a chart's picture, and reads, finds and hands out documents. */
export const documentRoutes: Routes = ({ members }, house) => {
  const { store } = house;

  // `firm` is undefined for a seat without a firm, whose documents `readVisibility` files as
  // private whatever was asked.
  members.get("/workspace/save-targets", ({ seat }) => ({
    folders: foldersOf(store, seat),
    default: defaultFolder,
    firm: seat.org_id ? { allow_private: allowsPrivate(store, seat.org_id) } : undefined,
  }));

  members.post("/workspace/save", async (asked) => {
    const { given } = asked;
    const format = asText(given.format);
    // A name that a member writes has no folders in it: "Rents 10/2026".
    const name = asText(given.name).trim().replace(/[\\/]/g, "-");
    const content = asText(given.content);
    if (!name) throw new Refusal(400, "Give the document a name.");
    if (!formats.has(format)) throw new Refusal(400, "The House saves HTML, Markdown, plain text, CSV and PNG.");
    // Holds the base64 part of a PNG data URL, or undefined for content of any other shape, which
    // the next check refuses when the format is "png".
    const picture = /^data:image\/png;base64,([A-Za-z0-9+/=]+)$/.exec(content)?.[1];
    if (format === "png" && !picture) throw new Refusal(400, "That picture could not be read.");
    // "Rents 10/2026" saved as csv is filed as "Rents 10-2026.csv" under the title "Rents
    // 10-2026"; "Rents.CSV" keeps its name. Had the slash stayed, `fileUpload` would cut away
    // everything before it and keep "2026.csv". The empty MIME type makes `fileUpload` choose one
    // by extension. `readVisibility` may throw, and does so before anything is stored.
    const document = await fileUpload(store, asked, {
      name: name.toLowerCase().endsWith(`.${format}`) ? name : `${name}.${format}`,
      mime: "",
      bytes: picture ? Buffer.from(picture, "base64") : Buffer.from(content),
      folderId: asText(given.folder_id),
      visibility: readVisibility(store, asked, asText(given.visibility)),
      title: asText(given.title).trim() || name,
      source: asRecord(given.source),
    });
    return filedRecord(document);
  });

  members.get("/documents/search", ({ seat, given }) => {
    const folderId = asText(given.folder_id);
    // An unknown folder answers 404 instead of an empty result. Without an id the search covers
    // all folders.
    if (folderId) requireFolder(store, seat, folderId);
    const limit = askedLimit(given.limit, 50, 200);
    // The limit counts matches, not rows looked at, because `searchDocuments` cuts its list only
    // after comparing the words.
    return searchDocuments(store, seat, asText(given.q), { folderId, limit }).map((document) =>
      listed(store, seat, document),
    );
  });

  // The same for whoever chooses papers to go with a record. Listings' photographs are never among them.
  members.get("/workspace/nodes", ({ seat }) => ({
    nodes: searchDocuments(store, seat, "", { limit: MOST_NODES }).map((document) => ({
      ...listed(store, seat, document),
      kind: "file",
      category: document.doc_type,
    })),
  }));

  members.get("/documents/:id", ({ seat, id }) => {
    const document = requireDocument(store, seat, id);
    // Of the stored source only `surface` is passed on, so a file from an archive, whose source
    // holds just a path, shows none. The test for "" must stay, since `JSON.parse` throws on an
    // empty string.
    return {
      ...listed(store, seat, document),
      doc_status: document.doc_status || undefined,
      uploaded_by: document.uploaded_by,
      source: document.source ? asText(JSON.parse(document.source).surface) || undefined : undefined,
      updated_at: document.created_at,
      visibility: document.visibility,
      permitted: { download: mayDownload(store, seat, document) },
      relationships: [],
    };
  });

  // What the panel beside the conversation tells the model of it.
  members.get("/workspace/panel-context/:id", ({ seat, id }) => {
    const { title, name, doc_type, words } = requireDocument(store, seat, id);
    // The words were stored when the file was filed, so nothing is read again here; a document
    // without readable words gives an empty excerpt.
    return { title, name, doc_type, excerpt: words.slice(0, EXCERPT) };
  });

  members.get("/documents/:id/content", async ({ seat, id, given, reply }) => {
    const document = requireDocument(store, seat, id);
    const { w, preview } = given;
    const width = asNumber(w);
    if (preview === "1" && /^hei[cf]$/.test(document.ext)) {
      const shown = await smallerPicture(store, document, width ?? 1600);
      // This branch never falls back to the original bytes, unlike the one below: the preview was
      // asked for in place of a HEIC or HEIF file.
      if (!shown) throw new Refusal(415, "This House cannot show pictures of that kind. Download the file instead.");
      return sendFile(reply, shown);
    }
    // A width of 820.6 asks for 821 and one of 9000 for 4000. Without a positive width no smaller
    // picture is made, and the original goes out, as it does when `smallerPicture` returns
    // nothing.
    const smaller =
      width && width > 0 ? await smallerPicture(store, document, Math.min(Math.round(width), 4000)) : undefined;
    return sendFile(reply, smaller ?? (await originalContent(store, document)));
  });

  // Browsers show neither workbooks nor letters and slides.
  members.get("/documents/:id/preview", async ({ seat, id }) => {
    const document = requireDocument(store, seat, id);
    const { ext, words } = document;
    if (ext === "xlsx") return previewSheets((await originalContent(store, document)).bytes);
    // Letters and slides are shown from their stored words, one paragraph for each line that isn't
    // empty: "Terms\n\nRent" gives two blocks. Other kinds, and files without words, end as
    // "none".
    const lines = ext === "docx" || ext === "pptx" ? words.split("\n").filter(Boolean) : [];
    return lines.length > 0 ? { kind: "doc", blocks: lines.map((text) => ({ t: "p", text })) } : { kind: "none" };
  });

  members.get("/documents/:id/download", async ({ seat, id, reply }) => {
    const document = requireDocument(store, seat, id);
    // Reading and keeping are separate rights: `requireDocument` has settled the first, and this
    // settles the second. It is false for released documents and for shares that don't allow a
    // download; a document that needs no share passes.
    if (!mayDownload(store, seat, document)) {
      throw new Refusal(403, "Its owner lets you read this document, not download it.");
    }
    return sendFile(saveAs(reply, document.name), await originalContent(store, document));
  });

  members.get("/documents/:id/listing-facts", ({ seat, id }) => {
    const document = requireDocument(store, seat, id);
    const facts = readPropertyFacts(document.words);
    // A picture such as "kitchen.png" counts by its name even when it states no facts, and then
    // has empty `detected_facts`. Facts found in an unrelated document are withheld: "3 bed" alone
    // is one fact, too few without a property word beside it.
    const related = isAboutProperty(document.words, facts) || isPropertyPicture(document);
    return {
      is_property_related: related,
      detected_facts: related ? facts : {},
      property_pack: related ? propertyPackOf([document]) : undefined,
    };
  });
};
