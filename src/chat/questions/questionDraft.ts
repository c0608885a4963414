import type { Question, QuestionAnswer } from "./questionRequest";

export const UNSURE_ANSWER_TEXT = "Not sure yet — please advise on the best approach";

/** What the member has put into one question of an open card. */
export interface QuestionDraft {
  selected: string[];
  freeText: string;
  /** They leave the choice to the House. */
  unsure: boolean;
}

export const EMPTY_DRAFT: QuestionDraft = { selected: [], freeText: "", unsure: false };

/** The member's own words; those that the "not sure" toggle filled in are not theirs. */
function ownWords(draft: QuestionDraft): string {
  return draft.freeText === UNSURE_ANSWER_TEXT ? "" : draft.freeText;
}

export function chooseOption(draft: QuestionDraft, mode: Question["mode"], option: string): QuestionDraft {
  if (mode === "multiple") {
    const selected = draft.selected.includes(option)
      ? draft.selected.filter((one) => one !== option)
      : [...draft.selected, option];
    return { ...draft, selected };
  }
  return { selected: [option], freeText: draft.unsure ? ownWords(draft) : draft.freeText, unsure: false };
}

export function toggleUnsure(draft: QuestionDraft, mode: Question["mode"]): QuestionDraft {
  if (draft.unsure) return { ...draft, freeText: ownWords(draft), unsure: false };
  return {
    selected: mode === "single" ? [] : draft.selected,
    freeText: draft.freeText.trim() ? draft.freeText : UNSURE_ANSWER_TEXT,
    unsure: true,
  };
}

export function writeFreeText(draft: QuestionDraft, freeText: string): QuestionDraft {
  return { ...draft, freeText, unsure: draft.unsure && freeText.trim() !== "" };
}

/** Whether a question already has an option that leaves the choice to the House. */
export function offersUnsure(question: Question): boolean {
  return question.options.some((option) => /not sure|unsure|advise me|recommend/i.test(option));
}

export function draftAnswer(question: Question, draft: QuestionDraft): QuestionAnswer {
  return {
    question_id: question.id,
    selected_options: question.options.filter((option) => draft.selected.includes(option)),
    free_text: draft.freeText,
  };
}
