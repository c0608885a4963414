/*
 * Mounts one small view over `useLoaded` and changes its question, its answers and the events
 * around it. A question is the `of` prop, which becomes both the name of what is asked and the
 * path of the request. Held answers stop a reading halfway, so that the tests can look at what
 * stands on screen between question and answer. What must never appear is looked for after a wait
 * of 50 ms.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { render } from "vitest-browser-react";
import { raise } from "../../shell/houseEvents";
import { askHouse } from "../requests/askHouse";
import { asList, asText } from "../requests/replyFields";
import { heldAnswer, refused, standInHouse } from "../standInHouse";
import { LoadedView } from "./LoadedView";
import { useLoaded } from "./useLoaded";

beforeEach(() => vi.unstubAllGlobals());
afterEach(() => vi.unstubAllGlobals());

interface NotesProps {
  of: string;
  keepsLast?: boolean;
  /** Holds up the press on "Again". */
  saved?: Promise<unknown>;
}

/**
 * `read` is a new function at each render, which asks nothing by itself: only another `of` does.
 * With `saved`, the press hands over the `reload` of that moment, to be called when the promise
 * resolves, perhaps under another question.
 */
function Notes({ of, keepsLast = false, saved }: NotesProps) {
  const read = async (signal: AbortSignal) => asList(await askHouse(`/notes/${of}`, { signal })).map(asText);
  const notes = useLoaded(of, read, { keepsLast });
  return (
    <>
      <button type="button" onClick={() => (saved ? saved.then(notes.reload) : notes.reload())}>
        Again
      </button>
      <LoadedView loaded={notes} empty="No notes yet." loadingText="Reading…">
        {(texts) => <p>{texts.join(", ")}</p>}
      </LoadedView>
    </>
  );
}

test("nothing stands under another's name, and a slow answer to an older question is dropped", async () => {
  const slow = heldAnswer();
  standInHouse({ "GET /notes/layla": ["deed"], "GET /notes/daniel": slow.answer, "GET /notes/omar": ["plan"] });
  const view = await render(<Notes of="layla" />);
  await expect.element(page.getByText("deed")).toBeVisible();

  // The state still holds Layla's answer in this render, but under her question, so the hook gives
  // an empty, loading one instead.
  await view.rerender(<Notes of="daniel" />);
  await expect.element(page.getByText("Reading…")).toBeVisible();
  expect(page.getByText("deed").query()).toBeNull();

  await view.rerender(<Notes of="omar" />);
  await expect.element(page.getByText("plan")).toBeVisible();
  // Daniel's reading was stopped when the question became Omar's, so its answer has nowhere to go.
  slow.give(["late"]);
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(page.getByText("late").query()).toBeNull();
});

test("reading again once something was saved reads what is asked by then", async () => {
  standInHouse({ "GET /notes/layla": ["deed"], "GET /notes/daniel": ["plan"] });
  // Stands in only until the promise is made: its executor runs at once and puts the real
  // `resolve` here.
  let save = (_: unknown) => {};
  const saved = new Promise((resolve) => {
    save = resolve;
  });
  const view = await render(<Notes of="layla" saved={saved} />);
  await page.getByRole("button", { name: "Again" }).click();
  await view.rerender(<Notes of="daniel" saved={saved} />);
  await expect.element(page.getByText("plan")).toBeVisible();
  // The press was made under Layla, but `reload` looks up the current reading only when it is
  // called, so it is Daniel's plan that is read again.
  save(undefined);
  await new Promise((resolve) => setTimeout(resolve, 50));
  await expect.element(page.getByText("plan")).toBeVisible();
});

test("the next page keeps the last one in sight until it is there", async () => {
  const next = heldAnswer();
  standInHouse({ "GET /notes/1": ["first"], "GET /notes/2": next.answer });
  const view = await render(<Notes of="1" keepsLast />);
  await expect.element(page.getByText("first")).toBeVisible();
  await view.rerender(<Notes of="2" keepsLast />);
  // With `keepsLast` the answer to question 1 stands under question 2 until "second" arrives;
  // without it "Reading…" would be here.
  await expect.element(page.getByText("first")).toBeVisible();
  next.give(["second"]);
  await expect.element(page.getByText("second")).toBeVisible();
});

test("a failure is told with a way to try again, keeps what was there, and is read again at the House's news; a renewed session reads all again", async () => {
  const answers: Record<string, object> = { "GET /notes/layla": ["deed"] };
  standInHouse(answers);
  await render(<Notes of="layla" />);
  await expect.element(page.getByText("deed")).toBeVisible();

  answers["GET /notes/layla"] = refused(503, "The archive is closed.");
  await page.getByRole("button", { name: "Again" }).click();
  await expect.element(page.getByRole("alert")).toHaveTextContent("The archive is closed.");
  await expect.element(page.getByText("deed")).toBeVisible();

  // The element itself, not a locator: a locator would also find a new button drawn in its place,
  // while the comparison below fails if this one was replaced.
  const retry = page.getByRole("button", { name: "Retry" }).element() as HTMLElement;
  retry.focus();
  const plan = heldAnswer();
  answers["GET /notes/layla"] = plan.answer;
  // `onReturn` is off, so the news has an effect only because the last reading failed.
  raise("zorv:house-news");
  // Nobody has asked for it: the way to try again stays under the member's hand until the answer is there.
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(document.activeElement).toBe(retry);
  plan.give(["plan"]);
  await expect.element(page.getByText("plan")).toBeVisible();
  expect(page.getByRole("alert").query()).toBeNull();

  answers["GET /notes/layla"] = [];
  // Nothing has failed by now, and a renewed session reads again all the same. The empty list
  // counts as an answer and replaces the plan.
  raise("zq:session-restored", { token: "t", me: null });
  await expect.element(page.getByText("No notes yet.")).toBeVisible();
  expect(page.getByRole("alert").query()).toBeNull();

  // A 403 is told in the view's own sentence; the House's "No." isn't what the member reads.
  answers["GET /notes/layla"] = refused(403, "No.");
  await page.getByRole("button", { name: "Again" }).click();
  await expect.element(page.getByText("This is not open to your account.")).toBeVisible();
});
