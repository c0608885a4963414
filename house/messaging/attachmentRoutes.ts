/*
 * Stores files sent into a conversation and hands them out again, as a view, a download or a vault
 * document. Attaching decodes a data URL, finds the file's words and writes bytes and message
 * together. Both ways out go through `contentOf`, which ties access to belonging to the
 * conversation.
 */
import { asNumber, asText, parsedRecord } from "../../src/session/requests/replyFields";
import type { Seat } from "../accounts";
import { nextDictations } from "../conversations/dictation/dictation";
import { readWords } from "../files/readWords";
import { Refusal } from "../refusal";
import type { Routes } from "../routes";
import { extensionOf } from "../vault/documents";
import { addBytes, newFile } from "../vault/fileBytes";
import { fileUpload, ownVisibility } from "../vault/filing/filing";
import { type Content, originalContent } from "../vault/pictures";
import { saveAs, sendFile } from "../vault/sendFile";
import { requireChat } from "./chats";
import { readDataUrl } from "./dataUrl";
import { requireMessage } from "./messages";
import { postMessage, requireVoice } from "./posting";
import { recordedNote } from "./voiceNotes";
import { fileMessage } from "./writtenMessages";

/**
 * 25 MiB, or 26,214,400 bytes, handed to readDataUrl as its limit.
 */
const LARGEST = 25 * 1024 * 1024;

/** Pictures, voice notes and other files of conversations. */
export const attachmentRoutes: Routes = ({ members }, house) => {
  const { store } = house;

  // The message is looked up under a conversation that requireChat has granted to this seat. A
  // recorded note is preferred to stored content, and the message body serves as name when `meta`
  // has none.
  async function contentOf(seat: Seat, chatId: string, id: string): Promise<Content & { name: string }> {
    const { file_id, mime, meta, body } = requireMessage(store, requireChat(store, seat, chatId).id, id);
    if (!file_id) throw new Refusal(404, "That message carries no file.");
    const content = recordedNote(file_id) ?? (await originalContent(store, { file_id, mime }));
    return { ...content, name: asText(parsedRecord(meta).name) || body };
  }

  members.post("/messaging/conversations/:id/attach", async ({ seat, id, given }) => {
    const chat = requireChat(store, seat, id);
    requireVoice(store, chat, seat);
    const { bytes, mime: written } = readDataUrl(given.data, LARGEST);
    // Everything up to the last slash or backslash goes: "C:\pics\a.png" becomes "a.png", while
    // "docs/" leaves nothing and becomes "file".
    const name =
      asText(given.name)
        .replace(/^.*[\\/]/, "")
        .trim() || "file";
    const mime = asText(given.mime) || written;
    const duration = asNumber(given.duration);
    // Audio without a duration is an ordinary file; a duration of 0 still makes a voice note.
    const isVoice = mime.startsWith("audio/") && duration !== undefined;
    // Each voice note takes the first dictation off the queue, so their order matters. Reading
    // words is awaited here because the transaction below runs a synchronous callback.
    const words = isVoice ? asText(nextDictations(house).shift()?.text) : await readWords(extensionOf(name), bytes);
    const file_id = newFile();
    const meta = isVoice ? { duration, transcript: words } : { has_text: words !== "" };
    const kind = isVoice ? "voice" : mime.startsWith("image/") ? "image" : "file";
    store.inTransaction(() => {
      addBytes(store, file_id, bytes);
      postMessage(house, chat, seat, fileMessage(chat, { kind, name, mime, file_id, words, meta }));
    });
    return {};
  });

  members.get("/messaging/conversations/:id/attachments/:message", async ({ seat, id, given, reply }) => {
    const content = await contentOf(seat, id, asText(given.message));
    // Only the exact text "1" asks for a download.
    return sendFile(given.download === "1" ? saveAs(reply, content.name) : reply, content);
  });

  members.post("/messaging/conversations/:id/attachments/:message/save-to-vault", async (asked) => {
    const { bytes, mime, name } = await contentOf(asked.seat, asked.id, asText(asked.given.message));
    const visibility = ownVisibility(store, asked.seat);
    // The returned id is that of the upload, whereas `asked.id` is the conversation's.
    const { id } = await fileUpload(store, asked, { name, mime, bytes, visibility, source: { surface: "messages" } });
    return { id };
  });
};
