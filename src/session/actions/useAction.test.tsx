import { Activity, useState } from "react";
import { afterEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { render } from "vitest-browser-react";
import { raise } from "../../shell/houseEvents";
import { isPageHeld } from "../../shell/leaveReasons";
import { useLoaded } from "../loading/useLoaded";
import { askHouse } from "../requests/askHouse";
import { failureText } from "../requests/replyFailure";
import { asRecord, asText } from "../requests/replyFields";
import { heldAnswer, refused, standInHouse } from "../standInHouse";
import { Outcome } from "./Outcome";
import { useAction } from "./useAction";

afterEach(() => vi.unstubAllGlobals());

function Withdrawal({
  otherwise = "The offer could not be withdrawn.",
}: {
  /**
   * Taken from run's own signature, so it follows the hook. Below it is given both as a sentence
   * and as a function that makes one from the failure.
   */
  otherwise?: Parameters<ReturnType<typeof useAction>["run"]>[1];
}) {
  const [word, setWord] = useState("");
  const { run, busy, told } = useAction();
  const withdraw = () =>
    run(async () => {
      // This stops the action before any request. The message is told as it stands, not replaced
      // by `otherwise`.
      if (!word) throw new Error("Say why.");
      await askHouse("/offers/1/withdraw", { body: { word } });
      // Reached only once the House has accepted; a refusal throws above, which is why the typed
      // word survives it.
      setWord("");
      return "Offer withdrawn.";
    }, otherwise);
  return (
    <>
      <input aria-label="Word" value={word} onChange={({ target }) => setWord(target.value)} />
      {/* It stays open on purpose: two presses may come before it is drawn closed. */}
      <button type="button" onClick={withdraw}>
        {busy ? "Withdrawing…" : "Withdraw"}
      </button>
      <Outcome told={told} />
    </>
  );
}

test("one press counts, and its end is told in the place of the last one's", async () => {
  const answer = heldAnswer();
  const sent = standInHouse({ "POST /offers/1/withdraw": answer.answer });
  await render(<Withdrawal />);
  const button = page.getByRole("button");
  await button.click();
  await expect.element(page.getByRole("alert")).toHaveTextContent("Say why.");

  await page.getByRole("textbox").fill("Sold");
  await button.click();
  await expect.element(button).toHaveTextContent("Withdrawing…");
  // The last failure goes as soon as the new action begins, not when it ends.
  expect(page.getByRole("alert").query()).toBeNull();
  // The button isn't disabled, so it is up to run to drop this second press while the first is
  // under way.
  await button.click();
  // EXIT asks first, or the request may go with the page.
  expect(isPageHeld()).toBe(true);
  answer.give({});
  await expect.element(page.getByRole("status")).toHaveTextContent("Offer withdrawn.");
  expect(isPageHeld()).toBe(false);
  await expect.element(page.getByRole("textbox")).toHaveValue("");
  // Of three presses one reached the House: the first had no word, and the third came while the
  // second was busy.
  expect(sent).toHaveLength(1);
});

// The 409 brings words of its own, which come before the action's sentence. The 500 has an empty
// body, so that sentence is all there is to tell.
test.each([
  ["the House's own words", refused(409, "It is accepted already."), "It is accepted already."],
  ["the action's sentence", new Response("", { status: 500 }), "The offer could not be withdrawn."],
])("a refusal is told in %s, and what was typed stays", async (_, reply, text) => {
  standInHouse({ "POST /offers/1/withdraw": reply });
  await render(<Withdrawal />);
  await page.getByRole("textbox").fill("Sold");
  await page.getByRole("button").click();
  await expect.element(page.getByRole("alert")).toHaveTextContent(text);
  await expect.element(page.getByRole("textbox")).toHaveValue("Sold");
});

// Both replies carry the same words. A 504 counts as no answer, so `otherwise` is passed over: the
// pattern is tied to the start of the text, where "Error: " would stand. The 409 goes through the
// function and gets that prefix.
test.each([
  [504, /^The House did not answer\./],
  [409, "Error: It is accepted already."],
])("nobody says of a %i that it failed unless it did", async (status, text) => {
  standInHouse({ "POST /offers/1/withdraw": refused(status, "It is accepted already.") });
  await render(<Withdrawal otherwise={(failure) => `Error: ${failureText(failure, "")}`} />);
  await page.getByRole("textbox").fill("Sold");
  await page.getByRole("button").click();
  await expect.element(page.getByRole("alert")).toHaveTextContent(text);
});

function Withdrawn() {
  // Nothing links this reading to Withdrawal: neither gets the other's state or a callback, yet it
  // has to be read again when the other's answer is lost.
  const { answer } = useLoaded("offers", () => askHouse("/offers"), { onReturn: true });
  return <output>{asText(asRecord(answer).status)}</output>;
}

test("who is told to look after a lost answer sees how things stand by now", async () => {
  let status = "proposed";
  const withdraw = () => {
    // The House takes the withdrawal and only its answer is lost. Both routes share `status`, so a
    // second reading gives "withdrawn" while the first one's "proposed" would be out of date.
    status = "withdrawn";
    return refused(504, "");
  };
  standInHouse({ "GET /offers": () => Response.json({ status }), "POST /offers/1/withdraw": withdraw });
  await render(
    <>
      <Withdrawn />
      <Withdrawal />
    </>,
  );
  await expect.element(page.getByText("proposed")).toBeVisible();
  await page.getByRole("textbox").fill("Sold");
  await page.getByRole("button").click();
  await expect.element(page.getByText("withdrawn")).toBeVisible();
});

test("that the session has ended is no longer said once the member has signed in again, whatever else failed is", async () => {
  // Taken in turn, one for each press: first the ended session, then a refusal that signing in
  // doesn't settle.
  const answers = [refused(401, "Your session has ended."), refused(409, "It is accepted already.")];
  standInHouse({ "POST /offers/1/withdraw": () => answers.shift() ?? {} });
  await render(<Withdrawal />);
  await page.getByRole("textbox").fill("Sold");
  await page.getByRole("button").click();
  await expect.element(page.getByRole("alert")).toHaveTextContent("Your session has ended.");
  raise("zq:session-restored", { token: "new", me: null });
  await expect.element(page.getByRole("alert")).not.toBeInTheDocument();

  // The field still holds "Sold" after the first refusal, so this press gets past the check for an
  // empty word.
  await page.getByRole("button").click();
  await expect.element(page.getByRole("alert")).toHaveTextContent("It is accepted already.");
  // The same event that took away the 401's message must leave this one alone.
  raise("zq:session-restored", { token: "newer", me: null });
  await expect.element(page.getByRole("alert")).toHaveTextContent("It is accepted already.");
});

function Offering({ status }: { status: string }) {
  // The status ties a success to the state of the record in which it was told: when it changes,
  // those words go.
  const { run, told } = useAction(status);
  const offer = () =>
    run(async () => {
      await askHouse("/offers", { body: {} });
      return "Your offer is with the House.";
    }, "");
  return (
    <>
      <button type="button" onClick={offer}>
        {status}
      </button>
      <Outcome told={told} />
    </>
  );
}

test("what was done is told until its record has moved on, also where that comes back; a refusal until the next press", async () => {
  const answers = [{}, refused(409, "Not now.")];
  standInHouse({ "POST /offers": () => answers.shift() ?? {} });
  const { rerender } = await render(<Offering status="proposed" />);
  const button = page.getByRole("button");
  await button.click();
  const told = page.getByText("Your offer is with the House.");
  await expect.element(told).toBeVisible();
  // Told under "proposed", the words go at "countered" and must stay away when "proposed" returns.
  // Comparing the current status with the one they were told under would bring them back.
  for (const status of ["countered", "proposed"]) {
    await rerender(<Offering status={status} />);
    // Waits until the new status is drawn, so that the absence below is checked on the new page
    // and not on the old one.
    await expect.element(button).toHaveTextContent(status);
    await expect.element(told).not.toBeInTheDocument();
  }
  await button.click();
  // The same change of status that ended the success leaves a refusal standing.
  await rerender(<Offering status="countered" />);
  await expect.element(page.getByRole("alert")).toHaveTextContent("Not now.");
});

/** Its button goes with the offer; below it the page goes on. */
function Offer({ answered, shown }: { answered: () => Promise<string>; shown: boolean }) {
  const [isOpen, setOpen] = useState(true);
  const { run, busy, told } = useAction();
  const withdraw = () =>
    run(async () => {
      const said = await answered();
      // Closed before the words are returned, so the button that was pressed can't keep the focus
      // for the answer.
      setOpen(false);
      return said;
    }, "The offer could not be withdrawn.");
  return (
    <>
      <textarea aria-label="Letter" />
      <Activity mode={shown ? "visible" : "hidden"}>
        <section>
          {isOpen ? (
            <button type="button" disabled={busy} onClick={withdraw}>
              Withdraw
            </button>
          ) : null}
          <div style={{ height: 3000 }} />
          <Outcome told={told} />
        </section>
      </Activity>
      <div style={{ height: 3000 }} />
    </>
  );
}

test("an answer comes into sight with the focus, once, but not while the member writes elsewhere", async () => {
  const answer = heldAnswer();
  const answered = () => answer.answer().then(() => "Offer withdrawn.");
  const screen = await render(<Offer shown answered={answered} />);
  await screen.getByRole("button").click();
  answer.give({});
  const told = screen.getByRole("status");
  await expect.element(told).toHaveFocus();
  await expect.element(told).toBeInViewport();
  // Moves the focus on from the answer; with the scroll to the top, any second call for attention
  // would show.
  await userEvent.keyboard("{Tab}");
  scrollTo(0, 0);
  // Hiding an Activity cleans up its effects and showing it runs them again, while state stays.
  // The same `told` therefore meets a fresh effect, which must not bring it into sight twice.
  await screen.rerender(<Offer shown={false} answered={answered} />);
  await screen.rerender(<Offer shown answered={answered} />);
  // That nothing scrolls can't be waited for, so two frames give a late scroll the time to happen.
  await new Promise(requestAnimationFrame);
  await new Promise(requestAnimationFrame);
  expect(scrollY).toBe(0);
  // The first Offer is taken down, so that the second has the page, its roles and its height to
  // itself.
  await screen.unmount();

  const later = heldAnswer();
  const next = await render(<Offer shown answered={() => later.answer().then(() => "Offer withdrawn.")} />);
  await next.getByRole("button").click();
  // The member goes to the letter while the answer is still held, so it arrives with the focus in
  // a text field.
  await next.getByLabelText("Letter").click();
  later.give({});
  await expect.element(next.getByRole("status")).toHaveTextContent("Offer withdrawn.");
  await new Promise(requestAnimationFrame);
  await new Promise(requestAnimationFrame);
  // The answer lies below 3000 pixels of filler, so bringing it into sight would have moved the
  // page from 0.
  expect(scrollY).toBe(0);
  await expect.element(next.getByLabelText("Letter")).toHaveFocus();
});
