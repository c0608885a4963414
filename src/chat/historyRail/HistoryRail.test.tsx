import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { render } from "vitest-browser-react";
import { HistoryRail } from "./HistoryRail";

const stored = {
  id: "c1",
  title: "Villa on the Palm",
  pinned: false,
  visibility: "private",
  last_ts: "2026-11-02T14:05:33Z",
  by_me: true,
  created_by_name: "Layla Haddad",
};
const shared = { ...stored, id: "c2", title: "Downtown suite", visibility: "firm", pinned: true };
const colleagues = { ...shared, id: "c3", title: "Rents", by_me: false, created_by_name: "Omar Aziz", pinned: false };

/** The changes sent to the House, and what it refuses. */
let changes: unknown[] = [];
let refusal: Response | null = null;
let threads = [stored];

beforeEach(() => {
  changes = [];
  refusal = null;
  threads = [stored];
  vi.stubGlobal("fetch", async (address: string, request: RequestInit) => {
    if (request.method === "GET") return Response.json({ threads });
    changes.push([request.method, address.split("/").at(-1), request.body ? JSON.parse(String(request.body)) : null]);
    return refusal ?? new Response(null, { status: 204 });
  });
});
afterEach(() => {
  vi.unstubAllGlobals();
});

const host = {
  surface: "client-concierge",
  onPickThread: vi.fn(),
  activeId: "c1",
} as const;

test("each conversation tells when and whose it is, and offers what this member may do", async () => {
  threads = [stored, shared, colleagues];
  const rail = await render(<HistoryRail {...host} isOpen activeId="c2" allowPrivate />);
  await expect.element(rail.getByText("Consulting the record…")).toBeVisible();
  await expect.element(rail.getByRole("listitem").first()).toBeVisible();
  const entries = () =>
    rail
      .getByRole("listitem")
      .elements()
      .map((entry) => [...entry.querySelectorAll("button")].map((button) => button.textContent));
  const when = "2026-11-02 · 18:05";
  expect(entries()).toEqual([
    [`Villa on the Palm${when}`, "RENAME", "PIN", "SHARE WITH FIRM", "ARCHIVE"],
    [`Downtown suite${when}`, "RENAME", "UNPIN", "ONLY ME", "ARCHIVE"],
    [`Rents${when} · by Omar Aziz`, "RENAME", "PIN", "ARCHIVE"],
  ]);
  await expect.element(rail.getByRole("button", { name: /^Downtown suite/ })).toHaveAttribute("aria-current", "true");
  await rail.rerender(<HistoryRail {...host} isOpen />);
  expect(entries()[1]).not.toContain("ONLY ME");
});

test("nothing that changes a conversation lies where a press opens it, wherever the pointer rests", async () => {
  threads = [stored, shared];
  const rail = await render(<HistoryRail {...host} isOpen activeId="c2" />);
  await rail.getByText("Villa on the Palm").hover();
  for (const entry of rail.getByRole("listitem").elements()) {
    const [opening, changing] = [entry.querySelector("button"), entry.querySelector("fieldset")];
    expect(changing?.getBoundingClientRect().top).toBeGreaterThanOrEqual(
      opening?.getBoundingClientRect().bottom ?? Number.NaN,
    );
  }
});

test("Escape takes back a new name and leaves the rail open; the next one closes it", async () => {
  const onClose = vi.fn();
  const rail = await render(<HistoryRail {...host} isOpen onClose={onClose} />);
  await rail.getByRole("button", { name: "RENAME" }).click();
  const field = rail.getByRole("textbox");
  await expect.element(field).toHaveFocus();
  await userEvent.keyboard("Garden villa{Escape}");
  await expect.element(rail.getByText("Villa on the Palm")).toBeVisible();
  expect(onClose).not.toHaveBeenCalled();
  await userEvent.keyboard("{Escape}");
  await expect.element(rail.getByRole("dialog")).not.toBeInTheDocument();
  expect(onClose).toHaveBeenCalledOnce();
  expect(changes).toEqual([]);
});

test("Enter or leaving the field keeps a new name, once, and only a new one", async () => {
  const onRenamed = vi.fn();
  const rail = await render(<HistoryRail {...host} isOpen onRenamed={onRenamed} />);
  const rename = async (keys: string) => {
    await rail.getByRole("button", { name: "RENAME" }).click();
    await userEvent.keyboard(keys);
  };
  await rename("  ");
  const field = rail.getByRole("textbox");
  // This Enter only ends a word of the input method.
  field.element().dispatchEvent(new KeyboardEvent("keydown", { key: "Enter", isComposing: true, bubbles: true }));
  await expect.element(field).toHaveFocus();
  await userEvent.keyboard("{Enter}");
  await rename("Villa on the Palm {Enter}");
  expect(changes).toEqual([]);
  threads = [{ ...stored, title: "Garden villa" }];
  await rename(" Garden villa {Enter}");
  await expect.element(rail.getByText("Garden villa")).toBeVisible();
  await rename("Beach villa");
  refusal = new Response("", { status: 500 });
  await rail.getByText("HISTORY", { exact: true }).click();
  await expect.element(rail.getByRole("alert")).toHaveTextContent("That name was not saved.");
  await expect.element(rail.getByText("Garden villa")).toBeVisible();
  expect(changes).toEqual([
    ["PATCH", "c1", { title: "Garden villa" }],
    ["PATCH", "c1", { title: "Beach villa" }],
  ]);
  expect(onRenamed.mock.calls).toEqual([[{ ...stored, title: "Garden villa" }]]);
});

test("a press on another conversation ends the renaming and opens that one", async () => {
  threads = [stored, shared];
  const rail = await render(<HistoryRail {...host} isOpen asDrawer={false} />);
  await rail.getByRole("button", { name: "RENAME" }).first().click();
  await userEvent.keyboard("Garden villa");
  await rail.getByText("Downtown suite").click();
  expect(host.onPickThread).toHaveBeenCalledWith(shared);
  expect(changes).toEqual([["PATCH", "c1", { title: "Garden villa" }]]);
});

test("archiving the conversation on screen starts a new one, archiving another doesn't", async () => {
  threads = [stored, shared];
  const [onNewChat, onArchived] = [vi.fn(), vi.fn()];
  const rail = await render(
    <HistoryRail {...host} isOpen activeId="c2" onNewChat={onNewChat} onArchived={onArchived} />,
  );
  threads = [shared];
  await rail.getByRole("button", { name: "ARCHIVE" }).first().click();
  await expect.element(rail.getByText("Villa on the Palm")).not.toBeInTheDocument();
  // The keyboard stays in the rail, though its button is gone.
  await vi.waitUntil(() => rail.container.contains(document.activeElement));
  expect(onNewChat).not.toHaveBeenCalled();
  threads = [];
  // By a key: a click so soon after the rows have moved counts for none.
  (rail.getByRole("button", { name: "ARCHIVE" }).element() as HTMLElement).focus();
  await userEvent.keyboard("{Enter}");
  await expect.element(rail.getByText("Nothing yet — every conversation is kept for you here.")).toBeVisible();
  await vi.waitUntil(() => onNewChat.mock.calls.length === 1);
  expect(onArchived.mock.calls).toEqual([[stored], [shared]]);
});

test("a conversation that another window has archived goes as one that this window archives", async () => {
  threads = [stored, shared];
  refusal = Response.json({ detail: "That conversation is no longer there." }, { status: 404 });
  const rail = await render(<HistoryRail {...host} isOpen activeId="c2" />);
  await rail.getByRole("button", { name: "ARCHIVE" }).first().click();
  await expect.element(rail.getByText("Villa on the Palm")).not.toBeInTheDocument();
  await expect.element(rail.getByRole("alert")).not.toBeInTheDocument();
});

test("the conversations of ten years come in little by little, and the oldest is there to be opened", async () => {
  threads = Array.from({ length: 300 }, (_, at) => ({ ...stored, id: `c${at}`, title: `Villa ${at}` }));
  const counts: number[] = [];
  const watch = new MutationObserver(() => void counts.push(document.querySelectorAll("li").length));
  watch.observe(document.body, { childList: true, subtree: true });
  const rail = await render(<HistoryRail {...host} isOpen />);
  await rail.getByText("Villa 299").click();
  expect(host.onPickThread).toHaveBeenLastCalledWith(threads[299]);
  watch.disconnect();
  expect(counts.find((count) => count > 0)).toBeLessThan(50);
});

test("a refusal is told in the House's words, until the member presses it", async () => {
  const onClearError = vi.fn();
  const rail = await render(
    <HistoryRail {...host} isOpen errorMessage="That chat could not be opened." onClearError={onClearError} />,
  );
  refusal = Response.json({ detail: "Your firm keeps this chat private." }, { status: 403 });
  await rail.getByRole("button", { name: "SHARE WITH FIRM" }).click();
  const words = rail.getByRole("button", { name: "Your firm keeps this chat private." });
  await words.click();
  await expect.element(words).not.toBeInTheDocument();
  await rail.getByRole("button", { name: "That chat could not be opened." }).click();
  expect(onClearError).toHaveBeenCalledOnce();
});

test("a list that can't be read says so, and is read on request", async () => {
  vi.stubGlobal("fetch", async () => Response.json({}, { status: 503 }));
  const rail = await render(<HistoryRail {...host} isOpen />);
  await expect.element(rail.getByRole("alert")).toHaveTextContent("Your conversations could not be read.");
  vi.stubGlobal("fetch", async () => Response.json({ threads }));
  await rail.getByRole("button", { name: "Retry" }).click();
  await expect.element(rail.getByText("Villa on the Palm")).toBeVisible();
});

test("a column leaves the focus alone at first, then takes it when opened and gives it back", async () => {
  const onClose = vi.fn();
  const column = { ...host, asDrawer: false, onClose };
  const rail = await render(<HistoryRail {...column} isOpen />);
  const close = rail.getByRole("button", { name: "Close history" });
  await expect.element(close).not.toHaveFocus();
  await close.click();
  const tab = rail.getByRole("button", { name: "» HISTORY" });
  await expect.element(tab).toHaveFocus();
  await userEvent.keyboard("{Enter}");
  await expect.element(close).toHaveFocus();
  await rail.rerender(<HistoryRail {...column} isOpen forceCollapsed />);
  await expect.element(tab).toHaveFocus();
  expect(onClose).toHaveBeenCalledTimes(2);
});

test("a drawer keeps Tab inside and closes on a pick", async () => {
  const onClose = vi.fn();
  const rail = await render(<HistoryRail {...host} isOpen onClose={onClose} />);
  await expect.element(rail.getByRole("button", { name: "Close history" })).toHaveFocus();
  await expect.element(rail.getByText("Villa on the Palm")).toBeVisible();
  await userEvent.keyboard("{Shift>}{Tab}{/Shift}");
  await expect.element(rail.getByRole("button", { name: "ARCHIVE" })).toHaveFocus();
  await userEvent.keyboard("{Tab}");
  await expect.element(rail.getByRole("button", { name: "Close history" })).toHaveFocus();
  await rail.getByText("Villa on the Palm").click();
  expect(host.onPickThread).toHaveBeenCalledWith(stored);
  expect(onClose).toHaveBeenCalledOnce();
  await expect.element(rail.getByRole("dialog")).not.toBeInTheDocument();
});
