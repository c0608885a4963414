import { type CSSProperties, useState } from "react";
import { expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { render } from "vitest-browser-react";
import { ConfirmBox } from "./ConfirmBox";
import { Dialog } from "./Dialog";
import { DialogLine } from "./DialogLine";

function QuestionOnDemand() {
  const [open, setOpen] = useState(false);
  return (
    <>
      <button type="button" onClick={() => setOpen(true)}>
        Open
      </button>
      {open ? (
        <Dialog label="Question" onClose={() => setOpen(false)}>
          <input aria-label="Answer" />
        </Dialog>
      ) : null}
    </>
  );
}

test("Escape closes it and gives the focus back", async () => {
  const screen = await render(<QuestionOnDemand />);
  const opener = screen.getByRole("button", { name: "Open" });
  await opener.click();
  await expect.element(screen.getByRole("textbox")).toHaveFocus();
  await userEvent.keyboard("{Escape}");
  await expect.element(screen.getByRole("dialog")).not.toBeInTheDocument();
  await expect.element(opener).toHaveFocus();
});

test("a button that was disabled as its dialog opened has the focus again", async () => {
  const call = (step: "" | "starting" | "open") => (
    <>
      <button type="button" disabled={step === "starting"}>
        Call
      </button>
      {step === "open" ? <Dialog label="Call">Ringing</Dialog> : null}
    </>
  );
  const screen = await render(call(""));
  await userEvent.keyboard("{Tab}");
  await screen.rerender(call("starting"));
  await expect.poll(() => document.activeElement).toBe(document.body);
  await screen.rerender(call("open"));
  await expect.element(screen.getByRole("dialog")).toBeVisible();
  await screen.rerender(call(""));
  await expect.element(screen.getByRole("button", { name: "Call" })).toHaveFocus();
});

test("whoever was writing when it came goes on where they were", async () => {
  const letter = (notice: boolean) => (
    <>
      <textarea aria-label="Letter" defaultValue="Dear House" />
      {notice ? (
        <Dialog label="Notice">
          <input aria-label="Answer" />
        </Dialog>
      ) : null}
    </>
  );
  const screen = await render(letter(false));
  const field = screen.getByLabelText("Letter").element() as HTMLTextAreaElement;
  field.focus();
  field.setSelectionRange(5, 5);
  await screen.rerender(letter(true));
  await expect.element(screen.getByLabelText("Answer")).toHaveFocus();
  await screen.rerender(letter(false));
  expect(document.activeElement).toBe(field);
  document.execCommand("insertText", false, "old ");
  expect(field.value).toBe("Dear old House");
});

test("one that needs an answer outlasts every Escape", async () => {
  const screen = await render(<Dialog label="Sign in again">Your session has ended.</Dialog>);
  const closed = vi.fn();
  screen.getByRole("dialog").element().addEventListener("close", closed);
  await userEvent.keyboard("{Escape}{Escape}{Escape}");
  await expect.element(screen.getByRole("dialog")).toBeVisible();
  expect(closed).not.toHaveBeenCalled();
});

test("a long text begins at its top, though its button lies at the end", async () => {
  const screen = await render(
    <Dialog label="Terms">
      <div style={{ height: 3000 }}>Terms</div>
      <button type="button">Agree</button>
    </Dialog>,
  );
  expect(screen.getByRole("dialog").element().scrollTop).toBe(0);
  await userEvent.keyboard("{Tab}");
  await expect.element(screen.getByRole("button", { name: "Agree" })).toHaveFocus();
});

test("it lies above an open keyboard", async () => {
  await page.viewport(390, 740);
  const { style } = document.documentElement;
  style.setProperty("--zq-app-height", "400px");
  style.setProperty("--zq-vv-offset-top", "120px");
  const screen = await render(
    <Dialog label="Reply">
      <div style={{ height: 3000 }}>Reply</div>
    </Dialog>,
  );
  const { top, bottom } = screen.getByRole("dialog").element().getBoundingClientRect();
  expect(top).toBeGreaterThanOrEqual(120);
  expect(bottom).toBeLessThanOrEqual(520);
  style.removeProperty("--zq-app-height");
  style.removeProperty("--zq-vv-offset-top");
});

test("a dialog that mounts under a notice waits, and leaves the member typing; one of the notice's own opens", async () => {
  const view = (shown: { notice?: boolean; question?: boolean; news?: boolean }) => (
    <>
      {shown.notice ? (
        <Dialog above label="Session expired">
          <input aria-label="Code" />
          {shown.question ? <Dialog label="Lost your code?">Ask the Desk.</Dialog> : null}
        </Dialog>
      ) : null}
      {shown.news ? (
        <Dialog label="News">
          <button type="button">Read</button>
        </Dialog>
      ) : null}
    </>
  );
  const screen = await render(view({ notice: true }));
  const code = screen.getByLabelText("Code");
  const left = vi.fn();
  code.element().addEventListener("blur", left);
  await code.fill("ZQ-");
  await screen.rerender(view({ notice: true, news: true }));
  await userEvent.keyboard("LAYLA");
  await expect.element(code).toHaveValue("ZQ-LAYLA");
  expect(left).not.toHaveBeenCalled();

  await screen.rerender(view({ notice: true, news: true, question: true }));
  await expect.element(screen.getByText("Ask the Desk.")).toBeVisible();
  await screen.rerender(view({ news: true }));
  await expect.element(screen.getByRole("button", { name: "Read" })).toHaveFocus();
});

test("the way out in its head doesn't take the focus from the first field", async () => {
  const screen = await render(<QuestionOnDemand />);
  await screen.getByRole("button", { name: "Open" }).click();
  await expect.element(screen.getByRole("textbox")).toHaveFocus();
  await screen.getByRole("button", { name: "Close" }).click();
  await expect.element(screen.getByRole("dialog")).not.toBeInTheDocument();
});

const pressBeside = () => page.elementLocator(document.documentElement).click({ position: { x: 4, y: 4 } });

test("typed words are lost only when the member says so", async () => {
  const onClose = vi.fn();
  const screen = await render(
    <Dialog label="Offer" unsaved onClose={onClose}>
      <textarea aria-label="Conditions" />
    </Dialog>,
  );
  const field = screen.getByRole("textbox");
  const question = screen.getByRole("alertdialog");
  await field.fill("Vacant on transfer");
  for (const leave of [() => userEvent.keyboard("{Escape}"), pressBeside]) {
    await leave();
    await expect.element(question).toBeVisible();
    await userEvent.keyboard("{Escape}");
    await expect.element(question).not.toBeInTheDocument();
    await expect.element(field).toHaveFocus();
  }
  await expect.element(field).toHaveValue("Vacant on transfer");
  await screen.getByRole("button", { name: "Close" }).click();
  expect(onClose).not.toHaveBeenCalled();
  await question.getByRole("button", { name: "Discard" }).click();
  expect(onClose).toHaveBeenCalledOnce();
});

test("one that holds leaves no header in sight that can't be used, stays open after a press beside it, but not after Escape", async () => {
  const onClose = vi.fn();
  const screen = await render(
    <div style={{ "--zq-header-total-height": "82px" } as CSSProperties}>
      <Dialog holds label="Viewing" placement="right" onClose={onClose}>
        Thursday
      </Dialog>
    </div>,
  );
  expect(screen.getByRole("dialog").element().getBoundingClientRect()).toMatchObject({ top: 0, bottom: innerHeight });
  await pressBeside();
  expect(onClose).not.toHaveBeenCalled();
  await userEvent.keyboard("{Escape}");
  expect(onClose).toHaveBeenCalledOnce();
});

test("a line about what goes on behind stands in the topmost dialog, and goes with the last", async () => {
  const hangUp = vi.fn();
  const view = (...dialogs: string[]) => (
    <>
      <DialogLine>
        <button type="button" onClick={hangUp}>
          Hang up
        </button>
      </DialogLine>
      {dialogs.map((label) => (
        <Dialog key={label} label={label}>
          <input aria-label={`${label} field`} />
        </Dialog>
      ))}
    </>
  );
  const screen = await render(view());
  const line = screen.getByRole("button", { name: "Hang up" });
  await expect.element(line).not.toBeInTheDocument();
  await screen.rerender(view("Notes", "Share"));
  await expect.element(screen.getByRole("dialog", { name: "Share" }).getByText("Hang up")).toBeVisible();
  await expect.element(screen.getByLabelText("Share field")).toHaveFocus();
  await screen.rerender(view("Notes"));
  await line.click();
  expect(hangUp).toHaveBeenCalledOnce();
  await screen.rerender(view());
  await expect.element(line).not.toBeInTheDocument();
});

function Offer() {
  const [asks, setAsks] = useState(false);
  return (
    <div>
      {asks ? (
        <ConfirmBox
          confirmLabel="Confirm decline"
          cancelLabel="Go back"
          onConfirm={() => {}}
          onCancel={() => setAsks(false)}
        >
          Decline this offer?
        </ConfirmBox>
      ) : (
        <>
          <button type="button">Accept</button>
          <button type="button" onClick={() => setAsks(true)}>
            Decline
          </button>
        </>
      )}
    </div>
  );
}

test("a question that stood in place of its button gives the focus back to the same one", async () => {
  const screen = await render(<Offer />);
  for (const key of ["{Escape}", "{Enter}"]) {
    await screen.getByRole("button", { name: "Decline" }).click();
    await expect.element(screen.getByRole("button", { name: "Go back" })).toHaveFocus();
    await userEvent.keyboard(key);
    await expect.element(screen.getByRole("button", { name: "Decline" })).toHaveFocus();
  }
});

test("where its opener is gone, the focus goes to what lies beneath", async () => {
  const view = (opener: boolean, ...dialogs: string[]) => (
    <section tabIndex={-1} aria-label="Signatures">
      {opener ? <button type="button">Open</button> : null}
      {dialogs.map((label) => (
        <Dialog key={label} label={label}>
          <input aria-label={`${label} field`} />
        </Dialog>
      ))}
    </section>
  );
  const screen = await render(view(true));
  (screen.getByRole("button").element() as HTMLElement).focus();
  await screen.rerender(view(true, "Contract"));
  await screen.rerender(view(false, "Contract"));
  await screen.rerender(view(false));
  await expect.element(screen.getByRole("region", { name: "Signatures" })).toHaveFocus();
});
