import { card, replyText, samples } from "./markup";
import type { Question } from "./question";
import type { Reply } from "./replyStream";

/** The Private Office: one round of questions, then a first brief. */
export function aboutCompany({ corporate, answersCard, words }: Question): Reply | undefined {
  if (!corporate) return undefined;
  if (answersCard) {
    return { text: replyText("Thank you. This is a first brief; say what should change.", samples.BRIEF?.()) };
  }
  if (!/\b(build|project|software|app|platform|company|licen[cs]e|structur|procure|market entry)/i.test(words)) {
    return {
      text: "The Private Office builds software, forms companies and sources for its members. What have you in mind?",
    };
  }
  return {
    text: replyText(
      "That is work the Private Office takes on. Two answers will shape the brief.",
      card({
        introduction: "Before the brief is written:",
        questions: [
          {
            id: "timeline",
            prompt: "When should it be in use?",
            options: ["Within three months", "Within half a year", "Next year"],
            mode: "single",
            free_text_placeholder: "Another date",
          },
          {
            id: "users",
            prompt: "Who will use it?",
            options: ["Our own people", "Our clients", "The public"],
            mode: "multiple",
            free_text_placeholder: "Someone else",
          },
        ],
      }),
    ),
  };
}
