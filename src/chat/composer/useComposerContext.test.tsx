import { useRef, useState } from "react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { render } from "vitest-browser-react";
import { clearAllClientSessionCaches } from "../../session/sessionCaches";
import { AtContextPicker } from "./AtContextPicker";
import { ContextChipStrip } from "./ContextChipStrip";
import { atInputAttributes } from "./useAtMenu";
import { type ComposerContext, useComposerContext } from "./useComposerContext";
import { clearReferences } from "./useContextChips";

const records = [
  { kind: "property", id: "L1", title: "Frond K 14" },
  { kind: "vault", id: "D1", title: "Title deed" },
  { kind: "note", id: "N1", title: "Call with the developer" },
];

let searches: URLSearchParams[] = [];
/** Answers the upload under way. */
let answerUpload: (reply: Response) => void = () => {};
let uploads: string[] = [];
/** Who sees the file that was sent last. */
let visibility: unknown;

beforeEach(() => {
  searches = [];
  uploads = [];
  vi.stubGlobal("fetch", async (address: string, request: RequestInit) => {
    const { pathname, searchParams } = new URL(address);
    if (pathname === "/workspace/context-search") {
      searches.push(searchParams);
      const query = searchParams.get("q") ?? "";
      return Response.json({ items: records.filter(({ title }) => title.toLowerCase().includes(query)) });
    }
    const file = request.body instanceof FormData ? request.body.get("file") : null;
    visibility = request.body instanceof FormData && request.body.get("visibility");
    uploads.push(file instanceof File ? file.name : "");
    return new Promise<Response>((resolve) => {
      answerUpload = resolve;
    });
  });
});
afterEach(() => {
  vi.unstubAllGlobals();
  clearAllClientSessionCaches();
});

let composer: ComposerContext;
const onSend = vi.fn();
const seenBy = async () => "private" as const;

function Composer() {
  const [text, setText] = useState("");
  const input = useRef<HTMLTextAreaElement>(null);
  const context = useComposerContext({ draft: "letter", apiBase: "https://house.example", token: "t", seenBy });
  composer = context;
  return (
    <div
      style={{ position: "relative", marginTop: 400 }}
      onKeyDownCapture={(event) => {
        if (event.target !== input.current) return;
        if (context.handleKeyDownForAt(event, text, setText, input.current)) event.stopPropagation();
      }}
    >
      <AtContextPicker
        menu={context.atMenu}
        onSelect={(item) => context.selectAtItem(item, text, setText, input.current)}
        onClose={context.closeAtMenu}
      />
      <ContextChipStrip
        items={context.contextItems}
        onRemove={context.removeContextItem}
        onRetry={context.retryContextItem}
      />
      <textarea
        {...atInputAttributes(context.atMenu)}
        ref={input}
        aria-label="Message"
        value={text}
        onChange={({ target }) => {
          setText(target.value);
          context.handleTextChangeForAt(target.value, target.selectionStart);
        }}
        onKeyDown={(event) => {
          if (event.key === "Enter") onSend();
        }}
      />
    </div>
  );
}

const titles = () => composer.contextItems.map(({ title, status, source }) => [title, status, source]);

test("a record is named with @ by the keyboard alone", async () => {
  const screen = await render(<Composer />);
  const field = screen.getByLabelText("Message");
  const highlighted = screen.getByRole("option", { selected: true });
  await field.click();
  await userEvent.keyboard("Is @");
  await expect.element(highlighted).toHaveTextContent("Frond K 14");
  await userEvent.keyboard("{ArrowUp}");
  await expect.element(highlighted).toHaveTextContent("Call with the developer");
  await expect.element(field).toHaveAttribute("aria-activedescendant", highlighted.element().id);
  await userEvent.keyboard("{ArrowDown}{ArrowDown}");

  // This Enter ends a word of an input method; it belongs to neither the list nor the message.
  const composing = new KeyboardEvent("keydown", { key: "Enter", isComposing: true, bubbles: true, cancelable: true });
  expect(field.element().dispatchEvent(composing)).toBe(true);
  expect(composer.contextItems).toEqual([]);
  onSend.mockClear();

  await userEvent.keyboard("{Enter}");
  await expect.element(field).toHaveValue("Is ");
  expect(onSend).not.toHaveBeenCalled();
  expect(titles()).toEqual([["Title deed", "ready", "mention"]]);
  await expect.element(screen.getByRole("listbox")).not.toBeInTheDocument();

  // The vault's list attaches the same document: one chip, from there.
  composer.attachContextItem({ id: "D1", title: "Title deed" });
  expect(composer.buildStreamContextPatch()).toEqual({
    attachments: [{ kind: "vault", id: "D1", title: "Title deed", badge: "VAULT" }],
    mentions: [],
  });
});

test("keys that an empty list can't use are the message's, and Escape closes only the list", async () => {
  const screen = await render(<Composer />);
  await screen.getByLabelText("Message").click();
  await userEvent.keyboard("@zz");
  await expect.element(screen.getByText(/^No matching Vault documents, blueprints/)).toBeVisible();
  onSend.mockClear();
  await userEvent.keyboard("{Enter}");
  expect(onSend).toHaveBeenCalledOnce();
  await userEvent.keyboard(" @");
  await expect.element(screen.getByRole("option").first()).toBeVisible();
  await userEvent.keyboard("{Escape}");
  await expect.element(screen.getByRole("listbox")).not.toBeInTheDocument();
  await expect.element(screen.getByLabelText("Message")).toHaveValue("@zz\n @");
});

test("a search that fails doesn't say that nothing fits", async () => {
  vi.stubGlobal("fetch", async () => Response.json({ detail: "Database is locked" }, { status: 500 }));
  const screen = await render(<Composer />);
  await screen.getByLabelText("Message").click();
  await userEvent.keyboard("@");
  await expect.element(screen.getByRole("status")).toHaveTextContent("Search is unavailable right now.");
});

test("a press on a filter searches at once, keeps the caret in the field, and holds for the next searches", async () => {
  const screen = await render(<Composer />);
  const field = screen.getByLabelText("Message");
  await field.click();
  await userEvent.keyboard("@");
  await expect.element(screen.getByRole("option").first()).toBeVisible();
  await screen.getByRole("button", { name: "ZIP Archives" }).click();
  expect(document.activeElement).toBe(field.element());
  expect(searches.at(-1)?.get("vault_filter")).toBe("zip");
  await userEvent.keyboard("deed");
  await expect.poll(() => searches.at(-1)?.get("q")).toBe("deed");
  expect(searches.at(-1)?.get("vault_filter")).toBe("zip");
  await expect.element(screen.getByRole("button", { name: "ZIP Archives" })).toHaveAttribute("aria-pressed", "true");
});

test("the filters are reached from the field with Shift and Tab, and lead back to it", async () => {
  const screen = await render(<Composer />);
  const field = screen.getByLabelText("Message");
  await field.click();
  await userEvent.keyboard("@");
  await expect.element(screen.getByRole("option").first()).toBeVisible();
  await userEvent.keyboard("{Shift>}{Tab}{/Shift}");
  await expect.element(screen.getByRole("button", { name: "ZIP Archives" })).toHaveFocus();
  await userEvent.keyboard("{Enter}");
  await expect.element(field).toHaveFocus();
  expect(searches.at(-1)?.get("vault_filter")).toBe("zip");
  await userEvent.keyboard("{Shift>}{Tab}{/Shift}{Escape}");
  await expect.element(screen.getByRole("listbox")).not.toBeInTheDocument();
  await expect.element(field).toHaveFocus();
});

test("a slow answer to what was typed before changes nothing", async () => {
  let answerFirst: (reply: Response) => void = () => {};
  const first = new Promise<Response>((resolve) => {
    answerFirst = resolve;
  });
  const answerNow = fetch;
  vi.stubGlobal("fetch", vi.fn(answerNow).mockReturnValueOnce(first));
  const screen = await render(<Composer />);
  await screen.getByLabelText("Message").click();
  await userEvent.keyboard("@");
  await expect.poll(() => vi.mocked(fetch).mock.calls.length).toBe(1);
  await userEvent.keyboard("deed");
  await expect.element(screen.getByRole("option")).toHaveTextContent("Title deed");
  answerFirst(Response.json({ items: records }));
  await first;
  await userEvent.keyboard("{Enter}");
  expect(titles()).toEqual([["Title deed", "ready", "mention"]]);
  await expect.element(screen.getByLabelText("Message")).toHaveValue("");
});

test("picked files upload one after the other; a failed one says why and can be tried again", async () => {
  const screen = await render(<Composer />);
  const picked = ["deed.pdf", "plan.pdf"].map((name) => new File(["x".repeat(2048)], name));
  const uploading = composer.uploadFilesFromComputer(picked);
  await expect.element(screen.getByText("UPLOADING…").nth(1)).toBeVisible();
  expect(uploads).toEqual(["deed.pdf"]);
  // Written in a conversation that only the member sees.
  expect(visibility).toBe("private");
  expect(composer.buildStreamContextPatch()).toBeNull();

  answerUpload(Response.json({ name: "deed.pdf" }));
  await expect.poll(() => uploads).toEqual(["deed.pdf", "plan.pdf"]);
  answerUpload(Response.json({ id: "D2", name: "plan.pdf" }));
  expect((await uploading).map(({ id }) => id)).toEqual(["D2"]);
  const failed = screen.getByRole("listitem", { name: "VAULT deed.pdf" });
  await expect.element(failed).toHaveTextContent("UPLOAD FAILED");
  await expect.element(screen.getByTitle("Vault did not return a document identifier")).toBeVisible();

  await screen.getByRole("button", { name: "Retry upload deed.pdf" }).click();
  await expect.poll(() => uploads.at(-1)).toBe("deed.pdf");
  // The vault knows the file already: one chip for it, where this upload stands.
  answerUpload(Response.json({ id: "D2", name: "plan.pdf" }));
  await expect.poll(titles).toEqual([["plan.pdf", "ready", "upload"]]);
});

test("a message takes along what was in the vault when it was sent, and the rest waits for the next one", async () => {
  await render(<Composer />);
  composer.attachContextItem({ id: "D1", title: "Title deed" });
  const uploading = composer.uploadFilesFromComputer([new File(["x"], "plan.pdf")]);
  const sent = composer.buildStreamContextPatch();
  await expect.poll(() => uploads).toEqual(["plan.pdf"]);
  answerUpload(Response.json({ id: "D2", name: "plan.pdf" }));
  await uploading;
  composer.clearContextItems(sent);
  await expect.poll(titles).toEqual([["plan.pdf", "ready", "upload"]]);

  void composer.uploadFilesFromComputer([new File(["x"], "map.pdf")]);
  clearReferences("letter");
  await expect.poll(titles).toEqual([["map.pdf", "uploading", "upload"]]);
});

test("an upload that was removed meanwhile adds nothing", async () => {
  const screen = await render(<Composer />);
  const uploading = composer.uploadFilesFromComputer([new File(["x"], "deed.pdf")]);
  await screen.getByRole("button", { name: "Remove deed.pdf" }).click();
  answerUpload(Response.json({ id: "D1", name: "deed.pdf" }));
  expect(await uploading).toEqual([]);
  expect(composer.contextItems).toEqual([]);
});
