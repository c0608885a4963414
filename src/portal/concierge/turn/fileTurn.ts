import type { FilingCardRecord } from "../../../chat/answerCards/FilingCard";
import { isAnswerTurn } from "../../../chat/questions/questionAnswers";
import { holdPage } from "../../../shell/leaveReasons";
import { filingIntent, findLinks } from "../../../vault/filing/filingIntent";
import { type FiledPage, type FilingResult, fileTurnToVault } from "../../../vault/filing/turnFiling";
import type { Turn } from "./runTurn";

/** The receipt that the thread shows and the House keeps with the reply. */
export function receiptOf(result: FilingResult): { type: "filing" } & FilingCardRecord {
  return { type: "filing", ...result };
}

/**
 * Puts what the message carries into the vault; null when it carries nothing to keep, or the member stopped it. What is
 * filed is noted in the attachments and in `pages`.
 */
export async function fileTurn(
  { apiBase, input: { text }, contents: { attachments }, messages }: Turn,
  pages: Map<string, FiledPage>,
  signal: AbortSignal,
): Promise<FilingResult | null> {
  // The answer to a question card is no request to keep something, whatever it mentions.
  if (isAnswerTurn(text)) return null;
  const links = findLinks(text);
  const intent = filingIntent(text, { attachments, links });
  if (!intent.files && !intent.links) return null;
  // The receipt's place tells meanwhile that something happens; large files take their time.
  const { localId } = messages.append({ who: "agent", text: "", streaming: true, activity: "FILING" });
  const filing = { apiBase, attachments, links: intent.links ? links : [], pages, signal };
  const release = holdPage("Files are on their way into the vault");
  const result = await fileTurnToVault(filing);
  release();
  if (signal.aborted || result.filed.length === 0) {
    messages.remove(localId);
    return null;
  }
  messages.patch(localId, { streaming: false, card: receiptOf(result) });
  return result;
}
