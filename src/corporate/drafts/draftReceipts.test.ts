/*
 * Checks that a submission or a discard counts only when the House's answer confirms it. Each case
 * passes in a mocked request, then looks at the result and at which requests went out. A
 * submission saves first and submits second, so the scripted answers have to stand in that order.
 */
import { expect, it, vi } from "vitest";
import { createEmptyCorporateBrief } from "../brief/sanitizeCorporateBrief";
import { type DraftRequest, discardCorporateDraft, submitCorporateDraft } from "./draftReceipts";

const blueprint = createEmptyCorporateBrief({ title: "Fleet ERP" });
const NOT_SAVED = "The House did not return a confirmed draft. Review Corporate before retrying.";
const NOT_SUBMITTED = "Submission was not confirmed. Check Corporate before retrying.";

/** A House that gives these answers, one after the other. */
const answering = (...replies: unknown[]) => vi.fn<DraftRequest>(async () => replies.shift());

it("submits what it has saved, and gives the House's whole receipt", async () => {
  const request = answering({ id: "a/1", status: "draft" }, { id: "a/1", status: "submitted", officer: "Noor" });
  const messages = [{ who: "member", text: "A fleet" }];
  const discoveryState = { workflow_stage: "discovery", completeness: 6 };
  const receipt = await submitCorporateDraft({ request, blueprint, draftId: "a/1", messages, discoveryState });
  expect(receipt).toEqual({ id: "a/1", status: "submitted", officer: "Noor" });
  // The slash in the id is escaped in the submit path, where it would otherwise split the segment,
  // but stays as it is in the body.
  const body = { blueprint, draft_id: "a/1", messages, discovery_state: discoveryState };
  expect(request.mock.calls).toEqual([
    ["/corporate/project-draft", { method: "POST", body }],
    ["/corporate/project-draft/a%2F1/submit", { method: "POST", body: {} }],
  ]);
});

// The number is how many requests went out: 1 means that the save wasn't confirmed and nothing was
// submitted. The first row fails although its status is "submitted", because that passes for an
// earlier submission only when the caller gave the same `draftId`. In the fourth row the second
// receipt is for another draft.
it.each([
  [NOT_SAVED, 1, [{ id: "a", status: "submitted" }]],
  [NOT_SAVED, 1, [{ status: "draft" }]],
  [NOT_SAVED, 1, [null]],
  [
    NOT_SUBMITTED,
    2,
    [
      { id: "a", status: "draft" },
      { id: "b", status: "submitted" },
    ],
  ],
  [
    NOT_SUBMITTED,
    2,
    [
      { id: "a", status: "draft" },
      { id: "a", status: "draft" },
    ],
  ],
])("counts nothing without its receipt: %s", async (message, requests, replies) => {
  const request = answering(...replies);
  await expect(submitCorporateDraft({ request, blueprint })).rejects.toThrow(message);
  expect(request).toHaveBeenCalledTimes(requests);
});

it("submits a draft whose id is a number", async () => {
  // The receipt's id is turned into text before it is compared, so 7 matches "7" and comes back as
  // "7".
  const request = answering({ id: 7, status: "draft" }, { id: 7, status: "submitted" });
  expect(await submitCorporateDraft({ request, blueprint, draftId: "7" })).toEqual({ id: "7", status: "submitted" });
});

it.each(["submitted", "draft"])("a submission whose answer is lost stands as the House has it: %s", async (status) => {
  const lost = new Error("The House did not answer.");
  // Three requests pass here: the save, the submit that throws, and the query with `?draft_id=a`
  // that asks how the draft stands. Only that last one answers with the status under test.
  const request = vi.fn<DraftRequest>(async (path) => {
    if (path.endsWith("/submit")) throw lost;
    return { id: "a", status: path.includes("?draft_id=a") ? status : "draft" };
  });
  const submission = submitCorporateDraft({ request, blueprint });
  // The caller gets the very error of the submit, not one about the query.
  if (status === "draft") await expect(submission).rejects.toBe(lost);
  else expect(await submission).toEqual({ id: "a", status });
});

it("ends with the view that began it", async () => {
  // The view is checked before the save, after it and after the submit, so n passed checks mean n
  // requests. With 2 the submission has already gone out when the caller gets the AbortError.
  for (const checksPassed of [0, 1, 2]) {
    let checks = 0;
    const request = answering({ id: "a", status: "draft" }, { id: "a", status: "submitted" });
    const submission = submitCorporateDraft({ request, blueprint, isCurrent: () => checks++ < checksPassed });
    await expect(submission).rejects.toMatchObject({
      name: "AbortError",
      message: "This project view is no longer active.",
    });
    expect(request).toHaveBeenCalledTimes(checksPassed);
  }
});

it("discards a saved draft, and asks nobody about one that wasn't", async () => {
  const next_draft = { id: "b", blueprint };
  // The second answer has "true" as a string, which doesn't confirm a discard; only the boolean
  // does.
  const request = answering({ ok: true, discarded_id: "a b", next_draft }, { ok: "true" });
  expect(await discardCorporateDraft({ request, draftId: " a b " })).toMatchObject({ next_draft });
  expect(request).toHaveBeenCalledExactlyOnceWith("/corporate/project-draft/a%20b", { method: "DELETE" });
  await expect(discardCorporateDraft({ request, draftId: "b" })).rejects.toThrow(
    "Draft discard was not confirmed by the House.",
  );
  const unsaved = { ok: true, discarded_id: null, next_draft: null };
  expect(await discardCorporateDraft({ request, draftId: " " })).toEqual(unsaved);
  // A blank id is trimmed to nothing and answered on the spot, so the count stays at the two
  // requests made above.
  expect(request).toHaveBeenCalledTimes(2);
});
