import { expect, test, vi } from "vitest";
import { render } from "vitest-browser-react";
import { QuestionCard } from "./QuestionCard";
import type { QuestionRequest } from "./questionRequest";

const request: QuestionRequest = {
  introduction: "Two things would narrow it well.",
  questions: [
    {
      id: "when",
      prompt: "When do you want to move in?",
      options: ["Within a year", "No hurry"],
      mode: "single",
      free_text_placeholder: "A date",
    },
    {
      id: "constructor",
      prompt: "Which communities?",
      options: ["Palm Jumeirah", "Emirates Hills", "Not sure"],
      mode: "multiple",
      free_text_placeholder: "Another community",
    },
  ],
};

test("the member is told what is missing, keeps their choices when sending fails, and sends once", async () => {
  const onAnswer = vi.fn().mockRejectedValueOnce(new Error("Wait for the current reply to finish, then continue."));
  const card = await render(<QuestionCard request={request} onAnswer={onAnswer} />);
  const send = card.getByRole("button", { name: "Continue" });

  await card.getByRole("radio", { name: "No hurry" }).click();
  await send.click();
  await expect
    .element(card.getByRole("alert"))
    .toHaveTextContent("Choose an option or write an answer for each question.");
  expect(onAnswer).not.toHaveBeenCalled();

  await card.getByRole("checkbox", { name: "Emirates Hills" }).click();
  await card.getByRole("checkbox", { name: "Palm Jumeirah" }).click();
  await card.getByPlaceholder("A date").fill(" after May ");
  await send.click();
  await expect
    .element(card.getByRole("alert"))
    .toHaveTextContent("Wait for the current reply to finish, then continue.");

  let arrive = () => {};
  onAnswer.mockImplementation(() => new Promise<void>((resolve) => (arrive = resolve)));
  const form = card.getByRole("form", { name: "Clarification question" }).element() as HTMLFormElement;
  form.requestSubmit();
  form.requestSubmit();
  await expect.element(card.getByRole("button", { name: "Sending…" })).toBeDisabled();
  arrive();
  const summary = card.getByRole("group", { name: "Answered clarification" });
  await expect.element(summary).toHaveTextContent("No hurry; after May");
  await expect.element(summary).toHaveTextContent("Palm Jumeirah; Emirates Hills");
  expect(onAnswer.mock.calls.slice(1)).toEqual([
    [
      [
        { question_id: "when", selected_options: ["No hurry"], free_text: "after May" },
        { question_id: "constructor", selected_options: ["Palm Jumeirah", "Emirates Hills"], free_text: "" },
      ],
    ],
  ]);
});

test("leaving a choice to the House is offered where no option does so, and taken back by choosing", async () => {
  const card = await render(<QuestionCard request={request} allowUnsure onAnswer={() => {}} />);
  const unsure = card.getByRole("button", { name: "Not sure yet — advise me" });
  expect(unsure.elements()).toHaveLength(1);
  await unsure.click();
  await expect.element(unsure).toHaveAttribute("aria-pressed", "true");
  await expect
    .element(card.getByPlaceholder("A date"))
    .toHaveValue("Not sure yet — please advise on the best approach");
  await card.getByRole("radio", { name: "No hurry" }).click();
  await expect.element(unsure).toHaveAttribute("aria-pressed", "false");
  await expect.element(card.getByPlaceholder("A date")).toHaveValue("");
});

test("a card waits while a reply comes in, and shows how an earlier one was answered", async () => {
  const card = await render(<QuestionCard request={request} disabled onAnswer={() => {}} />);
  await expect.element(card.getByRole("radio", { name: "No hurry" })).toBeDisabled();
  await expect.element(card.getByText("Available when the current reply finishes.")).toBeVisible();

  const answers = [{ question_id: "gone", selected_options: ["Yes"], free_text: "soon" }];
  await card.rerender(<QuestionCard request={request} status="answered" answers={answers} onAnswer={() => {}} />);
  await expect.element(card.getByRole("group")).toHaveTextContent("goneYes; soon");
  await card.rerender(<QuestionCard request={request} status="conversation" onAnswer={() => {}} />);
  await expect.element(card.getByRole("group")).toHaveTextContent("Answered in the conversation.");
});
