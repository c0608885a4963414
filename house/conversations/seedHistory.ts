/*
 * Gives a new store its past: the papers in the Vault, then three conversations dated 19, 6 and 2
 * days back. Each exchange is answered by `composeReply` itself, so the stored replies follow the
 * concierge's present behaviour. The last conversation depends on its first reply, whose question
 * is read back and answered.
 */
import { stripDirectives } from "../../src/chat/directives/stripDirectives";
import { answerToText } from "../../src/chat/questions/questionAnswers";
import { parseQuestionDirective, withQuestionBlock } from "../../src/chat/questions/questionDirective";
import { asRecord, asText } from "../../src/session/requests/replyFields";
import { findMember, findSeatByCode, type Member, type Seat } from "../accounts";
import { isoIn, type Store } from "../store";
import { fileDocument } from "../vault/documents";
import { papers } from "../vault/papers";
import { paperFile, paperWords } from "../vault/printedPapers";
import { composeReply } from "./concierge/composeReply";
import { addMessage, type Conversation, changeConversation, openConversation } from "./conversations";

/**
 * `isoIn` is given minutes, and the minus sign turns them into the past: 2 days become -2880.
 */
const daysAgo = (days: number) => isoIn(-days * 24 * 60);

/** One exchange as it would have gone: the concierge itself answers. Returns its whole reply. */
function exchange(
  store: Store,
  who: { seat: Seat; member: Member },
  conversation: Conversation,
  said: string,
  at: string,
): string {
  // Only this one message is passed, so the concierge composes without the earlier turns of the
  // conversation.
  const reply = composeReply(store, who, { messages: [{ role: "user", content: said }] });
  // The question is read from the raw text before the directives are stripped, then set back into
  // the clean text.
  const { request, rid } = parseQuestionDirective(reply.text);
  const text = withQuestionBlock(stripDirectives(reply.text), request && rid ? { request, rid } : null);
  const runs = (reply.events ?? []).map(({ tool }) => asText(asRecord(tool).run_id)).filter(Boolean);
  addMessage(store, who.seat, conversation, { who: "user", text: said, byName: who.member.name, at });
  addMessage(store, who.seat, conversation, {
    who: "house",
    text,
    context: runs.length ? { web_run_ids: runs } : undefined,
    at,
  });
  // The question block is still in this text, which lets the caller parse it again.
  return text;
}

/** Whoever has an access code, at its seat. */
function speakerWith(store: Store, accessCode: string): { seat: Seat; member: Member } | undefined {
  const seat = findSeatByCode(store, accessCode);
  const member = seat && findMember(store, seat.member_id);
  return member && { seat, member };
}

/** What the first client has in her Vault and has spoken about with the House. */
export function seedHistory(store: Store): void {
  const [layla, yusuf] = [speakerWith(store, "ZQ-LAYLA-FAMILY"), speakerWith(store, "ZQ-YUSUF-FAMILY")];
  // Without both speakers nothing is seeded, not even the papers.
  if (!layla || !yusuf) return;

  for (const paper of papers) {
    const owner = speakerWith(store, paper.owner ?? "ZQ-LAYLA-FAMILY");
    // A paper with an owner of its own is private; one without goes to the first client and is
    // open to the firm.
    fileDocument(store, owner?.seat, {
      file_id: paperFile(paper),
      folder_id: paper.folder,
      name: paper.name,
      title: paper.title,
      mime: "application/pdf",
      size: 0,
      visibility: paper.owner ? "private" : "firm",
      doc_type: paper.docType,
      doc_status: paper.status,
      uploaded_by: owner?.member.name,
      words: paperWords(paper),
      created_at: daysAgo(paper.daysAgo),
    });
  }

  const surface = "client-concierge";
  const web = openConversation(store, layla.seat, surface, { at: daysAgo(19) });
  exchange(store, layla, web, "What does the web say about Palm Jumeirah?", daysAgo(19));
  changeConversation(store, web.id, { pinned: true });

  const schools = openConversation(store, yusuf.seat, surface, { at: daysAgo(6) });
  exchange(store, yusuf, schools, "Which schools are close to Dubai Hills Estate?", daysAgo(6));
  changeConversation(store, schools.id, { visibility: "firm" });

  const homes = openConversation(store, layla.seat, surface, { at: daysAgo(2) });
  const asked = parseQuestionDirective(
    exchange(store, layla, homes, "I am looking for a home by the park", daysAgo(2)),
  );
  // If the reply asks nothing there is nothing to answer, and the conversation ends after one
  // exchange.
  if (!asked.request) return;
  const chosen = ["Dubai Hills Estate", "Four-bedroom villa", "AED 15 million"];
  // Choices match questions by position, so a change in their order needs the same change in
  // `chosen`.
  const answers = asked.request.questions.map(({ id }, index) => ({
    question_id: id,
    selected_options: [chosen[index] ?? ""],
    free_text: "",
  }));
  exchange(store, layla, homes, answerToText(asked.request, answers, asked.rid), daysAgo(2));
}
