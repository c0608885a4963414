import { expect, test } from "vitest";
import type { QuestionCardAsk } from "../questions/questionRequest";
import { normalizeChat, plainTranscript } from "./chatTranscript";
import { chatContent } from "./transcriptFiling";

const ask: QuestionCardAsk = {
  rid: "r1",
  request: {
    introduction: "Your viewing",
    questions: [{ id: "1", prompt: "When?", mode: "single", options: ["Now", "Later"], free_text_placeholder: "" }],
  },
};

test("a transcript keeps what members could read, and question cards in words", () => {
  const rows = normalizeChat([
    { who: "user", text: "Our FLAGSHIP_CORE services? \n" },
    { role: "assistant", content: 'Gladly. \n§BRIEF§ {"title":"x"}\nMore', text: "" },
    { role: "assistant", text: "", ask },
    { who: "desk", role: "user", text: "flagship_cores" },
    { who: "user", text: "" },
    { who: "user", text: 42 },
    null,
    undefined,
  ]);
  expect(rows).toEqual([
    { who: "YOU", user: true, text: "Our AI Engineering & Consultancy services?" },
    { who: "THE HOUSE", user: false, text: "Gladly." },
    { who: "THE HOUSE", user: false, text: "Question card: Your viewing\nWhen? (choose one: Now / Later)" },
    { who: "THE HOUSE", user: false, text: "flagship_cores" },
  ]);
});

test("the plain forms name the speakers as the surface does", () => {
  const messages = [
    { role: "user", text: "One?" },
    { role: "assistant", text: "**Two**.\n\nThree." },
  ];
  const rows = normalizeChat(messages, { userLabel: "LAYLA", botLabel: "THE DESK" });
  expect(plainTranscript(rows)).toBe("LAYLA:\nOne?\n\nTHE DESK:\n**Two**.\n\nThree.");
  expect(chatContent("txt", rows)).toBe(plainTranscript(rows));
  expect(chatContent("md", rows)).toBe("### LAYLA\n\nOne?\n\n### THE DESK\n\n**Two**.\n\nThree.");
});
