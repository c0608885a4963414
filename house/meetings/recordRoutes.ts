/*
 * Gathers a meeting's recording part by part, files it as a private document once enough parts are
 * in, and does the same for a PDF made from the transcript. The routes that name a meeting call
 * requireModerated before they change anything, so the seat is the room's host or one of the
 * House's people. Recording and record each keep a JSON record whose id goes into the document's
 * source. That source is what lets fileForMeeting replace an earlier document instead of adding a
 * second one.
 */
import { isHouseRole } from "../../src/session/houseRoles";
import { asNumber, asText } from "../../src/session/requests/replyFields";
import { houseDayAndTime } from "../../src/ui/formats/houseTime";
import type { Seat } from "../accounts";
import { transcriptFormats } from "../conversations/transcriptFiles";
import { readUploadForm } from "../files/uploadForm";
import { jsonRecords } from "../jsonRecords";
import { Refusal } from "../refusal";
import type { Routes } from "../routes";
import type { Store } from "../store";
import { createFolder, fileDocument, foldersOf } from "../vault/documents";
import { addBytes, heldBytes, newFile } from "../vault/fileBytes";
import { attendeesOf, tellRecording } from "./attendance";
import { meetingAi, readTranscript, recordOf } from "./meetingAi";
import { requireModerated } from "./rooms";

const LARGEST_PART = 16 * 1024 * 1024;
const FOLDER = "Meetings";

/** A recording on its way: so many of its parts have come. Its id is the client's own. */
interface Recording {
  room: string;
  file: string;
  /**
   * Also the index that must come next, as indexes start at 0: after parts 0, 1 and 2 it is 3.
   */
  parts: number;
}
const recordings = jsonRecords<Recording>("recording");

/** What stands in a record that was filed of a meeting. */
interface FiledRecord {
  room: string;
  said: readonly string[];
}
const filedRecords = jsonRecords<FiledRecord>("meeting record");

/** Whoever comes back, or has a second device there, sends only what was said since: that takes no fuller one's place. */
function recordFor(store: Store, seat: Seat, room: string, said: readonly string[]) {
  // True if all former lines occur in the new ones in the same order, with others allowed between.
  // Former [A, B] is within [A, X, B], as found goes 0, 1, 1, 2; it isn't within [B], where found
  // stays 0. Past its end former[found] is undefined and matches no line.
  const isWithin = (former: readonly string[]) => {
    let found = 0;
    for (const line of said) if (line === former[found]) found += 1;
    return found === former.length;
  };
  // A match keeps its id while its lines are replaced, so the source built from that id stays the
  // same too.
  const former = filedRecords.of(store, seat).find((each) => each.room === room && isWithin(each.said));
  return former
    ? filedRecords.change(store, former.id, { said })
    : filedRecords.create(store, { account_id: seat.account_id, room, said });
}

/**
 * The folder is looked up by its name at each filing and created when the seat has none so called.
 */
const folderFor = (store: Store, seat: Seat) =>
  (foldersOf(store, seat).find(({ name }) => name === FOLDER) ?? createFolder(store, seat, FOLDER)).id;

/** The House's own people file for the House. */
const scopeOf = ({ role }: Seat) => (isHouseRole(role) ? "house" : "own");

/** Files something of a meeting, in the place of what has the same source. Answers whether there was such. */
function fileForMeeting(store: Store, seat: Seat, file: { id: string; name: string; mime: string; source: string }) {
  // The former document must go before the new one is filed: both have the same source, so a later
  // delete would take the new one as well.
  const former = store.run("delete from documents where account_id = ? and source = ?", seat.account_id, file.source);
  fileDocument(store, seat, {
    file_id: file.id,
    folder_id: folderFor(store, seat),
    name: file.name,
    mime: file.mime,
    size: heldBytes(store, file.id),
    visibility: "private",
    doc_type: "meeting",
    uploaded_by: "Zorv Qent",
    source: file.source,
  });
  return former > 0;
}

/** Recordings and records of meetings, and what the House makes of them. */
export const recordRoutes: Routes = ({ members }, { store }) => {
  // The client chooses the id, so a known one must match both room and account. An unknown one
  // gives undefined, which starts a recording in the parts route and is refused on completion.
  const requireRecording = (id: string, room: string, seat: Seat) => {
    const recording = recordings.find(store, id);
    if (recording && (recording.room !== room || recording.account_id !== seat.account_id)) {
      throw new Refusal(403, "That recording is somebody else’s.");
    }
    return recording;
  };

  members.post("/meetings/:id/recording/parts", async ({ seat, id, request }) => {
    requireModerated(store, id, seat);
    const form = await readUploadForm(request, LARGEST_PART);
    const [part] = form.files;
    const uploadId = form.text("upload_id");
    const index = asNumber(form.text("index"));
    if (!part || !uploadId) throw new Refusal(400, "Send a part of the recording, with its id.");
    const recording =
      requireRecording(uploadId, id, seat) ??
      recordings.create(store, { id: uploadId, account_id: seat.account_id, room: id, file: newFile(), parts: 0 });
    // Its sender hasn't heard that it came.
    if (recording.parts > 0 && index === recording.parts - 1) return {};
    // With 3 parts in, index 2 is answered again without being added, 3 is taken, and 1 or 4 is
    // refused.
    if (index !== recording.parts) throw new Refusal(409, "The recording’s parts must come in their order.");
    // Bytes go in before the count rises, so if adding them throws, the same index is still
    // expected.
    addBytes(store, recording.file, part.bytes);
    recordings.change(store, uploadId, { parts: index + 1 });
    return {};
  });

  // Without a count of parts the comparison is with Infinity, so completion is refused. More parts
  // than the page counted are accepted.
  members.post("/meetings/:id/recording/complete", ({ seat, id, given }) => {
    const room = requireModerated(store, id, seat);
    const recording = requireRecording(asText(given.upload_id), id, seat);
    // A page that closed meanwhile doesn't know that its last one came.
    if (!recording || recording.parts < (asNumber(given.parts) ?? Infinity))
      throw new Refusal(409, "Parts of the recording are missing.");
    const title = asText(given.title) || room.title;
    const { day, time } = houseDayAndTime(new Date());
    const mime = asText(given.content_type) || "video/webm";
    // Completing the same recording twice replaces its document, since the source holds the
    // recording's id. Slashes, backslashes and colons in the title become hyphens: "A/B: C" gives
    // "A-B- C".
    fileForMeeting(store, seat, {
      id: recording.file,
      name: `${title.replace(/[\\/:]/g, "-")}, recorded ${day} ${time.replace(":", ".")}.${mime === "video/mp4" ? "mp4" : "webm"}`,
      mime,
      source: JSON.stringify({ recording: recording.id }),
    });
    return { scope: scopeOf(seat) };
  });

  members.post("/meetings/:id/recording/state", ({ seat, id, given }) => {
    const room = requireModerated(store, id, seat);
    const own = [...attendeesOf(store, id)].find(({ accountId }) => accountId === seat.account_id);
    const name = own?.name || room.host_name || "Host";
    // Anything but a literal true reports that recording has stopped. The last argument is
    // undefined when the account isn't among the attendees.
    tellRecording(store, id, { accountId: seat.account_id, name }, given.active === true, own);
    return {};
  });

  members.post("/meetings/:id/save-record", async ({ seat, id, given }) => {
    const room = requireModerated(store, id, seat);
    const said = readTranscript(given.transcript);
    if (said.length === 0) throw new Refusal(400, "Nothing has been said yet.");
    const title = `Meeting record, ${asText(given.title) || room.title}`;
    const { mime, write } = transcriptFormats.pdf;
    const bytes = await write({ title, messages: recordOf(said, room.title) });
    const file = newFile();
    // The PDF is awaited before this, as the callback itself runs without awaiting. Record, bytes
    // and document are then written together, so a failure doesn't leave the former document
    // deleted without its successor.
    return store.inTransaction(() => {
      // These are the lines that recordFor compares, speaker included: the same words under a
      // changed name count as a different line.
      const lines = said.map(({ speaker, text }) => `${speaker}: ${text}`);
      const source = JSON.stringify({ meeting: recordFor(store, seat, id, lines).id });
      addBytes(store, file, Buffer.from(bytes));
      const name = `${title.replace(/[\\/:]/g, "-")}.pdf`;
      const updated = fileForMeeting(store, seat, { id: file, name, mime, source });
      return { scope: scopeOf(seat), updated, ai: true };
    });
  });

  members.post("/meetings/ai/:action", ({ given }) => meetingAi(store, asText(given.action), given));
};
