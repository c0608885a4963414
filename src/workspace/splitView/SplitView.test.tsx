/*
 * Runs the workspace panel in a real browser page beside a small conversation, and checks what the
 * member would notice: words kept, focus, width and what covers what. `Desk` stands for a host
 * that can close and reopen the panel, `Conversation` for one whose text field is shared with it.
 * The tests move the panel by rerendering with another command or by pressing its buttons. Focus
 * depends on how recent the last press was, so the order of presses, typing and rerenders matters.
 */
import { useState } from "react";
import { afterEach, expect, test } from "vitest";
import { page, userEvent } from "vitest/browser";
import { render } from "vitest-browser-react";
import { readOut } from "../../chat/thread/readOut";
import { useHoldsWords } from "../../ui/dialogs/heldWords";
import { PanelHead } from "../../ui/panels/PanelHead";
import type { PanelChatBridge } from "./chatLine/PanelChatLine";
import type { CustomPanelInputs, PanelCommand } from "./panelCommand";
import { SplitView } from "./SplitView";

// Several tests shrink the window to a phone's width, and the page is shared, so the next test
// would otherwise start with a covering panel.
afterEach(() => page.viewport(1280, 800));

/**
 * Its text lives only in this component's state. A value that is still there later proves that the
 * component stayed mounted, since a new mount would start empty.
 */
function Writing() {
  const [text, setText] = useState("");
  useHoldsWords(text !== "");
  return <input aria-label="Note" value={text} onChange={({ target }) => setText(target.value)} />;
}

/**
 * Stands outside the hosts, so each render hands over the same functions and a rerender changes
 * only the command.
 */
const customViews = {
  notes: () => <Writing />,
  legal: ({ seq }: CustomPanelInputs) => <p>Asked {seq} times</p>,
  deal: () => <PanelHead title="Marina Gate" back={{ label: "Deals" }} />,
};
/**
 * The panel passes `seq` to its frame as the sign of a new request, so a test raises it with each
 * further command.
 */
const showing = (key: string, seq: number): PanelCommand => ({ type: "custom", key, seq });

/**
 * The panel is open only while the test asks for it and nobody has closed it. With `open` false,
 * pressing the Panel button shows nothing yet, which lets a test press first and open by a
 * rerender afterwards.
 */
function Desk({ command, open = true }: { command: PanelCommand | null; open?: boolean }) {
  const [closed, setClosed] = useState(false);
  return (
    <div style={{ display: "flex", height: 600 }}>
      <main style={{ flex: 1 }}>
        <input aria-label="Message" />
        <button type="button" onClick={() => setClosed(false)}>
          Panel
        </button>
      </main>
      <SplitView
        docked
        open={open && !closed}
        command={command}
        customViews={customViews}
        onClose={() => setClosed(true)}
      />
    </div>
  );
}

test("typed words wait behind another panel, and outlast closing, full screen and a phone's window", async () => {
  const view = await render(<Desk command={showing("notes", 1)} />);
  const field = page.getByRole("textbox", { name: "Note" });
  await field.fill("Ask about the lift");
  await view.rerender(<Desk command={showing("legal", 2)} />);
  await expect.element(page.getByText("Asked 2 times")).toBeVisible();
  // A search by role passes over hidden elements, so this holds although the field is still
  // mounted behind the other panel.
  await expect.element(field).not.toBeInTheDocument();

  await view.rerender(<Desk command={showing("notes", 3)} />);
  await expect.element(field).toHaveValue("Ask about the lift");
  // Full screen first, then the phone's width: the panel changes its layout twice, and its
  // contents must not be mounted anew either time.
  await page.getByRole("button", { name: "Expand full screen" }).click();
  await page.viewport(390, 800);
  await expect.element(field).toHaveValue("Ask about the lift");
  await page.getByRole("button", { name: "BACK TO CHAT" }).click();
  await expect.element(field).not.toBeInTheDocument();
  await page.getByRole("button", { name: "Panel" }).click();
  await expect.element(field).toHaveValue("Ask about the lift");
});

// Goes through one opening on a phone: the press, the focus moving in, the page behind made inert,
// and the focus returning on closing.
test("what a covering panel hides can't be reached, news is heard all the same, and closing gives the focus back", async () => {
  await page.viewport(390, 800);
  const view = await render(<Desk open={false} command={showing("legal", 1)} />);
  const opener = page.getByRole("button", { name: "Panel" });
  // Something is read out before the panel covers the page, so that the live region is already
  // there when the page behind is made inert.
  await readOut(opener.element() as HTMLElement);
  await opener.click();
  await view.rerender(<Desk command={showing("legal", 1)} />);
  const panel = page.getByRole("complementary", { name: "Panel" });
  // The focus moves in an effect after the render, hence the polling.
  await expect.poll(() => panel.element().contains(document.activeElement)).toBe(true);
  expect(opener.element().closest("[inert]")).not.toBeNull();
  expect(document.querySelector("body > [aria-live]:not([inert])")).not.toBeNull();
  await panel.getByRole("button", { name: "BACK TO CHAT" }).click();
  await expect.element(opener).toHaveFocus();
});

test("a panel that a press has opened takes the focus; one that a typed sentence has opened leaves it there", async () => {
  const view = await render(<Desk open={false} command={null} />);
  const message = page.getByRole("textbox", { name: "Message" });
  const opener = page.getByRole("button", { name: "Panel" });
  // This press comes before the typing, so it must no longer count as what opened the panel when
  // the command arrives.
  await opener.click();
  await message.fill("My notes");
  await view.rerender(<Desk command={showing("notes", 1)} />);
  await expect.element(page.getByRole("textbox", { name: "Note" })).toBeVisible();
  await expect.element(message).toHaveFocus();
  // Pressed from within the page, for on a busy machine a press from outside is soon too long ago.
  const pressed = opener.element() as HTMLElement;
  // A click made by script doesn't move the focus as a real press may, so the button is focused
  // first; otherwise the check that the focus has left it would prove nothing.
  pressed.focus();
  pressed.click();
  await view.rerender(<Desk command={showing("notes", 2)} />);
  await expect.element(opener).not.toHaveFocus();
  // The panel's body takes the focus but is no tab stop itself. One Tab from there reaches the
  // note, past the edge and the bar, which stand before the body.
  await userEvent.tab();
  await expect.element(page.getByRole("textbox", { name: "Note" })).toHaveFocus();
});

/** The conversation, whose field the panel has, too. */
function Conversation({ open }: { open: boolean }) {
  // One text feeds both fields, so the panel's line has the same value as the covered one. The
  // frame looks for exactly that match when it moves the caret.
  const [text, setText] = useState("");
  const field = (name: string) => (
    <textarea aria-label={name} value={text} onChange={({ target }) => setText(target.value)} />
  );
  const chatBridge: PanelChatBridge = { busy: false, thread: null, count: 2, field: () => field("Line") };
  return (
    <div>
      <main>{field("Message")}</main>
      <SplitView
        open={open}
        command={showing("legal", 1)}
        customViews={customViews}
        chatBridge={chatBridge}
        onChatCommand={() => true}
      />
    </div>
  );
}

test("words that a panel covers while they are written go on in its own line", async () => {
  await page.viewport(390, 800);
  const view = await render(<Conversation open={false} />);
  await page.getByRole("textbox", { name: "Message" }).fill("And the");
  await view.rerender(<Conversation open />);
  // The keys go to whatever has the focus, and the test doesn't point at the line first; the caret
  // has to have moved there by itself.
  await userEvent.keyboard(" lift?");
  await expect.element(page.getByRole("textbox", { name: "Line" })).toHaveValue("And the lift?");
});

test("the edge is moved by keyboard within its bounds", async () => {
  await render(<Desk command={showing("legal", 1)} />);
  const edge = page.getByRole("separator", { name: "Resize split view panel" });
  await expect.element(edge).toHaveAttribute("aria-valuenow", "55");
  (edge.element() as HTMLElement).focus();
  // Each press adds 3: from 55 the sixth would give 73 and is held at 72, where the other three
  // leave it.
  await userEvent.keyboard("{ArrowLeft>9/}");
  await expect.element(edge).toHaveAttribute("aria-valuenow", "72");
  // Downwards, 15 presses lead from 72 to 27 and the next is held at 26. These bounds are narrower
  // than the 24 and 76 that dragging allows.
  await userEvent.keyboard("{ArrowRight>20/}");
  await expect.element(edge).toHaveAttribute("aria-valuenow", "26");
});

test("the edge leaves the conversation's scroll bar free, and is caught beside a head that stays in sight", async () => {
  await render(<Desk command={showing("deal", 1)} />);
  const edge = page.getByRole("separator", { name: "Resize split view panel" }).element();
  const { top } = page.getByRole("heading", { name: "Marina Gate" }).element().getBoundingClientRect();
  const { left } = page.getByRole("complementary", { name: "Panel" }).element().getBoundingClientRect();
  // Four points at the height of the heading, measured from the panel's left side: the one 2
  // pixels outside belongs to the conversation, those 1, 4 and 7 pixels inside to the edge.
  const caught = [-2, 1, 4, 7].map((right) => document.elementFromPoint(left + right, top) === edge);
  expect(caught).toEqual([false, true, true, true]);
});

test("the focus goes back to what opened the panel, and the conversation stays where it has got to", async () => {
  const view = await render(<Desk command={showing("legal", 1)} />);
  const opener = page.getByRole("button", { name: "Panel", exact: true });
  const close = page.getByRole("button", { name: "CLOSE" });
  await close.click();
  // Opened again by a press, so that there is a button for the focus to go back to.
  await opener.click();
  const conversation = page.getByRole("main").element();
  conversation.setAttribute("style", "flex: 1; overflow: auto");
  conversation.append(Object.assign(document.createElement("p"), { style: "height: 2000px" }));
  // A paragraph of 2000 pixels in a desk of 600 leaves room to scroll to 900, which puts the
  // button out of sight. Focusing it in the usual way would scroll back up to it.
  conversation.scrollTop = 900;
  await close.click();
  await expect.element(opener).toHaveFocus();
  expect(conversation.scrollTop).toBe(900);
  await view.unmount();
});

test("on a phone there is one field at a time, and a line that the panel answers leaves its list in sight", async () => {
  await page.viewport(390, 800);
  const table = { title: "Leads", columns: [{ key: "brief", label: "BRIEF" }], rows: [{ id: 1, brief: "Layla" }] };
  const chatBridge: PanelChatBridge = {
    busy: false,
    thread: <p>The conversation</p>,
    count: 2,
    // Draws the `lead` that the panel hands in and says a fixed line through `onSay`, so the test
    // can filter without typing.
    field: ({ lead, onSay }) => (
      <>
        {lead}
        <button type="button" onClick={() => onSay("filter by Palm", () => true, true)}>
          Filter
        </button>
        <input aria-label="Message" />
      </>
    ),
  };
  // Only the command and `busy` differ between renders; the thread and the field stay the same.
  const panel = (command: PanelCommand, busy = false) => (
    <SplitView
      open
      command={command}
      customViews={customViews}
      chatBridge={{ ...chatBridge, busy }}
      onChatCommand={() => true}
    />
  );
  const view = await render(panel({ type: "table", table, seq: 1 }));
  await page.getByRole("button", { name: "Filter" }).click();
  await expect.element(page.getByText('Filtered Leads by "Palm".')).toBeVisible();
  await expect.element(page.getByText("The conversation")).not.toBeInTheDocument();

  await view.rerender(panel(showing("notes", 2)));
  const message = page.getByRole("textbox", { name: "Message" });
  await expect.element(message).toBeVisible();
  // Going into the note's field is what folds the panel's own line away, so only one field is
  // left.
  await page.getByRole("textbox", { name: "Note" }).click();
  await expect.poll(() => message.query()).toBeNull();
  await page.getByRole("button", { name: "Expand concierge drawer" }).click();
  await expect.element(message).toBeVisible();
  await expect.element(page.getByText("The conversation")).toBeVisible();

  // Said without the line, as hands-free does.
  await page.getByRole("button", { name: "MINIMIZE" }).click();
  // Nothing is typed or pressed here after minimizing: `busy` alone has to bring the conversation
  // back into sight.
  await view.rerender(panel(showing("notes", 2), true));
  await expect.element(page.getByText("The conversation")).toBeVisible();
});
