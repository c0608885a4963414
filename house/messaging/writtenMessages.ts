/*
 * Builds messages that carry a file, ready to be stored once a sender is added. `fileMessage` does
 * the common part, and the picture and voice builders hand it their file, type and name.
 */
import { drawingFile } from "../homes/listings";
import { newId } from "../store";
import { extensionOf } from "../vault/documents";
import type { Chat } from "./chats";
import type { NewMessage } from "./messages";
import { voiceNoteFile } from "./voiceNotes";

/** A file as a message carries it. */
export function fileMessage(
  { id: chatId }: Pick<Chat, "id">,
  { name, meta, ...file }: { name: string; meta?: object } & Pick<NewMessage, "kind" | "file_id" | "mime" | "words">,
): Omit<NewMessage, "sender_id"> {
  // The id is made here, ahead of storing, because the attachment's path contains it.
  const id = newId("message");
  const path = `/messaging/conversations/${chatId}/attachments/${id}`;
  // The caller's `meta` comes last and would win over path, name or ext.
  return { ...file, id, body: name, meta: { path, name, ext: extensionOf(name), ...meta } };
}

/** A photograph of one of the House's homes, which is drawn when somebody looks at it. */
export const pictureMessage = (chat: Pick<Chat, "id">, ref: string, drawing: "outside" | "inside") =>
  fileMessage(chat, {
    kind: "image",
    name: `${ref}-${drawing}.jpg`,
    file_id: drawingFile(ref, drawing),
    mime: "image/jpeg",
  });

/**
 * A duration of 12 gives "voice-12s.wav".
 */
export const voiceMessage = (chat: Pick<Chat, "id">, duration: number, transcript: string) =>
  fileMessage(chat, {
    kind: "voice",
    name: `voice-${duration}s.wav`,
    file_id: voiceNoteFile(duration),
    mime: "audio/wav",
    words: transcript,
    meta: { duration, transcript },
  });
