/*
 * Puts the member's message into the thread and returns it with the words shown and the note that
 * replaces them. An answer to a question card loses its marker first; the label is used only where
 * no words are left.
 */
import { isAnswerTurn, parseAnswerMarker } from "../../../chat/questions/questionAnswers";
import type { DraftContents } from "../../../workspace/composer/messageDraft";
import type { Turn } from "./conciergeTurn";

const namedIn = ({ references }: DraftContents): string[] =>
  [...(references?.attachments ?? []), ...(references?.mentions ?? [])].map(({ title, id }) => title || id);

/** Stands for a message without words. */
function attachmentLabel(contents: DraftContents): string {
  // Folders come before files, and files before references: a folder "Villa" beside two PDFs gives
  // "[Uploaded Villa]".
  const { attachments } = contents;
  const folders = attachments.filter(({ kind }) => kind === "folder");
  if (folders.length > 0) return `[Uploaded ${folders.map(({ name }) => name || "folder").join(", ")}]`;
  if (attachments.length > 0) return "(attached for your review)";
  const named = namedIn(contents);
  return named.length > 0 ? `[Attached: ${named.join(", ")}]` : "";
}

/** Posts the member's message; answers it in the thread and in the House's memory as it was written. */
export function postMessage({ written: text, contents, messages }: Turn) {
  const { text: shown, answer } = isAnswerTurn(text) ? parseAnswerMarker(text) : { text, answer: null };
  const label = attachmentLabel(contents);
  const items = contents.attachments.map(({ kind, name, file, dataUrl }) => ({
    kind,
    name,
    file,
    dataUrl: (kind === "image" && dataUrl) || null,
  }));
  // Without words the label may already list the references, so `named` stays empty and they
  // aren't told twice. The note is filled in just that case.
  const message = messages.append({
    who: "client",
    text: shown || label,
    named: shown ? namedIn(contents) : [],
    references: contents.references,
    answer,
    card: items.length > 0 ? { type: "attachments", items } : null,
  });
  return { message, shown, note: shown ? "" : label };
}
