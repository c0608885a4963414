import { asText } from "../../session/requests/replyFields";
import { copyText } from "../../ui/files/copyText";
import { BRIEF_MARK } from "../directives/directiveMarkers";
import { transcriptQuestionText } from "../questions/questionHistory";
import type { QuestionCardAsk } from "../questions/questionRequest";

/** One row of a transcript. */
export interface ChatExportRow {
  /** The speaker's label as printed. */
  who: string;
  /** The member's own. */
  user: boolean;
  /** Markdown allowed. */
  text: string;
}

/** A message of any surface. The member's own say "user"; a surface with other speakers maps them first. */
interface ExportableMessage {
  who?: string | null;
  role?: string | null;
  text?: unknown;
  content?: unknown;
  ask?: QuestionCardAsk | null;
}

/** A message as a transcript shows it: without what only the client reads, its question card in words. */
export function transcriptTextWithoutBrief(text: string, ask?: QuestionCardAsk | null): string {
  const [words = ""] = text.split(BRIEF_MARK, 1);
  const named = words.replace(/\bflagship_core\b/gi, "AI Engineering & Consultancy");
  return transcriptQuestionText(named.trimEnd(), ask);
}

/** The rows that every form of a transcript is made of. */
export function normalizeChat(
  messages: readonly (ExportableMessage | null | undefined)[],
  { userLabel = "YOU", botLabel = "THE HOUSE" } = {},
): ChatExportRow[] {
  return messages.flatMap((message) => {
    const text = asText(message?.text) || asText(message?.content);
    if (!text && !message?.ask?.request) return [];
    const user = (message?.who || message?.role) === "user";
    return [{ who: user ? userLabel : botLabel, user, text: transcriptTextWithoutBrief(text, message?.ask) }];
  });
}

/** The transcript as plain text. */
export const plainTranscript = (rows: readonly ChatExportRow[]) =>
  rows.map(({ who, text }) => `${who}:\n${text}`).join("\n\n");

/** Copies the transcript; fails when the browser refuses. */
export const copyChat = (rows: readonly ChatExportRow[]) => copyText(plainTranscript(rows));
