/*
 * Plays through where the focus goes when a pressed button is disabled while its work runs. One
 * form only waits for an attempt to end; the other empties its message field and may then tell an
 * outcome through `useAnswerInSight`. Both hang on promises that the test settles itself, so it
 * can first see the button disabled or move the focus, and only then let the work end. Keys go to
 * whatever has the focus, so the order of filling, pressing and settling matters.
 */
import { useState } from "react";
import { expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { render } from "vitest-browser-react";
import { pause } from "../../shell/pause";
import { PortalButton } from "../primitives/PortalButton";
import { WordButton } from "../primitives/WordButton";
import { useSingleAction } from "../timing/useSingleAction";
import { useAnswerInSight } from "./useAnswerInSight";

function SignIn({ attempt }: { attempt: () => Promise<void> }) {
  const [run, busy] = useSingleAction();
  return (
    <form onSubmit={(event) => event.preventDefault()}>
      <input aria-label="E-mail" />
      <input aria-label="Password" />
      <PortalButton disabled={busy} onClick={() => run(attempt)}>
        Sign in
      </PortalButton>
    </form>
  );
}

/** A form whose attempts are refused when the test says so. */
async function openForm() {
  let refuse = () => {};
  const attempt = () =>
    new Promise<void>((resolve) => {
      // A refusal resolves, too: for the form it is work that has ended and changed nothing. The
      // variable is set only once a press has started an attempt.
      refuse = resolve;
    });
  const screen = await render(<SignIn attempt={attempt} />);
  const button = screen.getByRole("button");
  const isWorking = () => expect.element(button).toBeDisabled();
  // `refuse` is wrapped so that it is looked up when called. Handed over directly, it would be the
  // empty function from before the press, and the attempt would never end.
  return { screen, button, isWorking, refuse: () => refuse() };
}

test.each([
  ["a press", (button: { click: () => Promise<void> }) => button.click()],
  ["the keyboard", () => userEvent.keyboard("{Tab}{Enter}")],
])("after a refusal the field that was typed in last has the focus again: by %s", async (_how, press) => {
  const { screen, button, isWorking, refuse } = await openForm();
  await screen.getByLabelText("Password").fill("a quiet house");
  await press(button);
  await isWorking();
  // The browser takes the focus from a disabled button only when it next draws the page. Refusing
  // before that would test a focus that was never lost.
  await expect.poll(() => document.activeElement).toBe(document.body);
  refuse();
  await expect.element(screen.getByLabelText("Password")).toHaveFocus();
});

test("whoever went on meanwhile stays there, and without a field the button has the focus again", async () => {
  const { screen, button, isWorking, refuse } = await openForm();
  // No field had the focus before this press, so there is none to go back to and the button itself
  // gets it.
  await button.click();
  await isWorking();
  refuse();
  await expect.element(button).toHaveFocus();

  await screen.getByLabelText("Password").fill("a quiet house");
  await button.click();
  await isWorking();
  await screen.getByLabelText("E-mail").click();
  refuse();
  // Waiting for the enabled button makes sure that the work has ended. Without it the next check
  // could pass before anything had tried to move the focus.
  await expect.element(button).toBeEnabled();
  await expect.element(screen.getByLabelText("E-mail")).toHaveFocus();
});

test("what a refused press had disabled, too, leaves the focus to the button that was pressed last", async () => {
  const buttons = (busy: boolean) => (
    <>
      <PortalButton disabled={busy}>Make an offer</PortalButton>
      <WordButton disabled={busy}>Submit</WordButton>
    </>
  );
  const screen = await render(buttons(false));
  // Both buttons are pressed in turn, and only the last is remembered for the whole page. When
  // both are enabled again, the first finds that it isn't the one and leaves the focus alone.
  await userEvent.keyboard("{Tab}{Enter}{Tab}{Enter}");
  await screen.rerender(buttons(true));
  await expect.poll(() => document.activeElement).toBe(document.body);
  await screen.rerender(buttons(false));
  await expect.element(screen.getByRole("button", { name: "Submit" })).toHaveFocus();
});

interface LineProps {
  /** The button is disabled without words. */
  closes: boolean;
  sent: Promise<void>;
  /** What comes of it is told. */
  tells?: boolean;
}

/**
 * With `closes` the button stays disabled after sending, because the emptied text keeps it so;
 * without it, it is never disabled. It is of type submit, since an enabled one of type button
 * counts as not having sent anything. "Name" keeps its words, so "Message" is the only field that
 * a press empties.
 */
function Line({ closes, sent, tells }: LineProps) {
  const [text, setText] = useState("");
  const [told, setTold] = useState<object>();
  const answer = useAnswerInSight<HTMLParagraphElement>(told);
  const [run, busy] = useSingleAction();
  const send = async () => {
    await sent;
    setText("");
    // The timeout tells the outcome in a later task than the emptying. Each answer is a new
    // object, for `useAnswerInSight` shows the same one only once.
    if (tells) setTimeout(() => setTold({}));
  };
  return (
    <form onSubmit={(event) => event.preventDefault()}>
      <p ref={answer} tabIndex={-1}>
        Sent at noon
      </p>
      <input aria-label="Name" defaultValue="Layla" />
      <input aria-label="Message" value={text} onChange={({ target }) => setText(target.value)} />
      <PortalButton type="submit" disabled={closes && (busy || !text)} onClick={() => run(send)}>
        Send
      </PortalButton>
    </form>
  );
}

/** A line with words in it, which leave it once the test says so. */
async function openLine(closes = true, tells = false) {
  let arrive = () => {};
  const sent = new Promise<void>((resolve) => {
    arrive = resolve;
  });
  const screen = await render(<Line closes={closes} sent={sent} tells={tells} />);
  const field = screen.getByLabelText("Message");
  // The field needs words before the press: only fields with a value at the click are remembered
  // as ones that it may empty.
  await field.fill("Any news?");
  const isSent = async () => {
    arrive();
    await expect.element(field).toHaveValue("");
    // The way back to the field starts in a microtask after the emptying, so one more frame passes
    // before a test looks.
    await new Promise(requestAnimationFrame);
  };
  return { screen, field, button: screen.getByRole("button"), isSent };
}

test.each([
  ["a press", true, (button: { click: () => Promise<void> }) => button.click()],
  ["the keyboard", true, () => userEvent.keyboard("{Tab}{Enter}")],
  ["a press on a button that stays open", false, (button: { click: () => Promise<void> }) => button.click()],
])("whoever sends by %s goes on in the emptied field", async (_how, closes, press) => {
  const { field, button, isSent } = await openLine(closes);
  await press(button);
  await isSent();
  await expect.element(field).toHaveFocus();
});

// The answer stands in the same form as the field, so writing there doesn't count as writing
// elsewhere. What differs is whether the focus was lost with the button or never left the field.
test.each([
  ["takes the focus from the emptied field while its button is closed", true, "{Tab}{Enter}", "Sent at noon"],
  ["leaves it to a field whose button may be pressed again", false, "{Tab}{Enter}", "Message"],
  ["leaves it to whoever has sent by Enter in the field", true, "{Enter}", "Message"],
])("what tells the outcome of a press %s", async (_what, closes, keys, place) => {
  const { screen, isSent } = await openLine(closes, true);
  await userEvent.keyboard(keys);
  await isSent();
  // The answer comes after a timeout and takes the focus a frame later. Without the pause, the
  // rows where the field keeps the focus would pass too early.
  await pause(100);
  await expect.element(screen.getByText(place).or(screen.getByLabelText(place))).toHaveFocus();
});

test("the emptied field calls nobody back who is elsewhere, marks words or would have a phone's keyboard", async () => {
  const elsewhere = await openLine();
  await elsewhere.button.click();
  await elsewhere.screen.getByLabelText("Name").click();
  await elsewhere.isSent();
  await expect.element(elsewhere.screen.getByLabelText("Name")).toHaveFocus();
  await elsewhere.screen.unmount();

  const marking = await openLine();
  await marking.button.click();
  // Marked words are a selection of the page, which giving the focus to the field would replace.
  document.getSelection()?.selectAllChildren(marking.screen.getByText("Sent at noon").element());
  await marking.isSent();
  expect(document.getSelection()?.toString()).toBe("Sent at noon");
  await marking.screen.unmount();

  const byFinger = await openLine();
  const button = byFinger.button.element() as HTMLElement;
  (byFinger.field.element() as HTMLElement).blur();
  // A click from a script brings no pointer event with it, so the touch is told by hand first.
  button.dispatchEvent(new PointerEvent("pointerdown", { pointerType: "touch", bubbles: true }));
  button.click();
  await byFinger.isSent();
  expect(document.activeElement).toBe(document.body);
});
