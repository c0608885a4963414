import { expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { render } from "vitest-browser-react";
import { PortalButton } from "../primitives/PortalButton";
import { WordButton } from "../primitives/WordButton";
import { useSingleAction } from "../timing/useSingleAction";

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
      refuse = resolve;
    });
  const screen = await render(<SignIn attempt={attempt} />);
  const button = screen.getByRole("button");
  const isWorking = () => expect.element(button).toBeDisabled();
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
  await expect.poll(() => document.activeElement).toBe(document.body);
  refuse();
  await expect.element(screen.getByLabelText("Password")).toHaveFocus();
});

test("whoever went on meanwhile stays there, and without a field the button has the focus again", async () => {
  const { screen, button, isWorking, refuse } = await openForm();
  await button.click();
  await isWorking();
  refuse();
  await expect.element(button).toHaveFocus();

  await screen.getByLabelText("Password").fill("a quiet house");
  await button.click();
  await isWorking();
  await screen.getByLabelText("E-mail").click();
  refuse();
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
  await userEvent.keyboard("{Tab}{Enter}{Tab}{Enter}");
  await screen.rerender(buttons(true));
  await expect.poll(() => document.activeElement).toBe(document.body);
  await screen.rerender(buttons(false));
  await expect.element(screen.getByRole("button", { name: "Submit" })).toHaveFocus();
});
