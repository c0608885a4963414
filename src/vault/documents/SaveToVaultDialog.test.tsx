/*
 * Tests the save dialog in a browser page with window.fetch replaced: a call for the folder list
 * is answered by targets, and other calls by save, which gets the parsed body. Before each test
 * both go back to answers that succeed, and open() renders the dialog with props that a test may
 * override. A test then changes the answer it is about, works the form and checks what was sent
 * and what is shown.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { render } from "vitest-browser-react";
import { forgetSending } from "../../session/actions/sendOnce";
import { SaveToVaultDialog, type SaveToVaultDialogProps } from "./SaveToVaultDialog";

const targets = vi.fn<() => Response | Promise<Response>>();
const save = vi.fn<(document: Record<string, unknown>) => Response | Promise<Response>>();
/**
 * Taken when the module loads, before any test replaces it, so that afterEach can put it back.
 */
const realFetch = window.fetch;

beforeEach(() => {
  // What was sent is remembered outside the dialog, so it outlives a test; left in place, a lost
  // answer in one test could hold back the save of another.
  forgetSending("/workspace/save html");
  // The default is the second folder, so a preselected "2" can't come from simply taking the
  // first.
  targets.mockReset().mockImplementation(() =>
    Response.json({
      folders: [
        { id: 1, name: "Deeds" },
        { id: 2, name: "Chats" },
      ],
      default: 2,
    }),
  );
  // The name and folder are echoed, because the dialog refuses a receipt for a folder other than
  // the chosen one.
  save.mockReset().mockImplementation(({ name, folder_id }) => Response.json({ ok: true, id: "d1", name, folder_id }));
  window.fetch = async (address, options) => {
    // Only the end of the address is compared, so the base address doesn't matter. Any other
    // request needs a JSON body, or the parsing rejects.
    if (String(address).endsWith("/workspace/save-targets")) return targets();
    return save(JSON.parse(String(options?.body)));
  };
});

afterEach(() => {
  window.fetch = realFetch;
});

const onClose = vi.fn();
const onSaved = vi.fn();

async function open(more: Partial<SaveToVaultDialogProps> = {}) {
  // These two are shared by the tests and not reset in beforeEach, so calls from an earlier test
  // would be counted here.
  onClose.mockReset();
  onSaved.mockReset();
  const props: SaveToVaultDialogProps = {
    open: true,
    onClose,
    onSaved,
    defaultName: "Transcript",
    // The text names the format it was built for, which lets a test see that the chosen one
    // reached it.
    buildContent: (format) => `as ${format}`,
    source: { surface: "client-concierge" },
    ...more,
  };
  const screen = await render(<SaveToVaultDialog {...props} />);
  return { ...screen, props, saveButton: screen.getByRole("button", { name: "SAVE" }) };
}

test("a text is saved under the chosen name, folder and type, and the dialog closes with the receipt", async () => {
  const screen = await open();
  // Also waits for the folder list, since the value is "2" only once that has arrived.
  await expect.element(screen.getByLabelText("DESTINATION")).toHaveValue("2");
  await expect.element(screen.getByLabelText("FILE NAME")).toHaveFocus();
  await screen.getByLabelText("FILE NAME").fill("Villa 12");
  await screen.getByLabelText("DESTINATION").selectOptions("Deeds");
  await screen.getByLabelText("FILE TYPE").selectOptions("Markdown");
  await screen.saveButton.click();
  await vi.waitFor(() => expect(onClose).toHaveBeenCalled());
  // The folder goes out as the number 1, though the select holds the text "1". The title is the
  // file name, as none was given, and there is no visibility, as the list named no firm.
  expect(save).toHaveBeenCalledExactlyOnceWith({
    name: "Villa 12",
    folder_id: 1,
    format: "md",
    content: "as md",
    title: "Villa 12",
    source: { surface: "client-concierge" },
  });
  expect(onSaved).toHaveBeenCalledWith({ ok: true, id: "d1", name: "Villa 12", folder_id: 1 });
});

// In the last case the receipt is ok but names folder 1, while the dialog sent the preselected 2.
test.each<[what: string, answer: () => Response | Promise<Response>, shown: string]>([
  ["refused in words", () => Response.json({ detail: "Vault is full" }, { status: 507 }), "Vault is full"],
  ["refused without words", () => new Response(null, { status: 500 }), "save failed"],
  ["never answered", () => Promise.reject(new TypeError("Failed to fetch")), "The House did not answer."],
  [
    "filed elsewhere",
    () => Response.json({ ok: true, id: "d1", name: "x", folder_id: 1 }),
    "The server did not confirm this document in the selected folder. Check your Vault before retrying.",
  ],
])("a save that was %s keeps the dialog open", async (_what, answer, shown) => {
  save.mockImplementation(answer);
  const screen = await open();
  await screen.saveButton.click();
  await expect.element(screen.getByRole("alert")).toHaveTextContent(shown);
  expect([onSaved, onClose].map(({ mock }) => mock.calls.length)).toEqual([0, 0]);
  await expect.element(screen.saveButton).toBeEnabled();
});

test("after a lost answer a document goes out again only once the member has been asked", async () => {
  // Only the first save is lost; later ones get the answer set in beforeEach.
  save.mockImplementationOnce(() => new Response("", { status: 504 }));
  const screen = await open();
  await screen.saveButton.click();
  await expect.element(screen.getByRole("alert")).toHaveTextContent(/^The House did not answer/);
  await screen.saveButton.click();
  await expect.element(screen.getByRole("alert")).toHaveTextContent(/^This may have gone out already/);
  // The second press only brought up the question. The third is the member's consent and sends the
  // document.
  expect(save).toHaveBeenCalledTimes(1);
  await screen.saveButton.click();
  await vi.waitFor(() => expect(onClose).toHaveBeenCalled());
});

test("members of a firm choose who sees it, as far as the firm allows", async () => {
  const folders = [{ id: "f1", name: "Deeds" }];
  // No default is given, yet the save below carries "f1": the folder is selected without the
  // member's doing.
  targets.mockImplementation(() => Response.json({ folders, firm: { allow_private: true } }));
  const screen = await open();
  await screen.getByRole("button", { name: "ONLY ME" }).click();
  await screen.saveButton.click();
  await vi.waitFor(() => expect(save.mock.lastCall?.[0]).toMatchObject({ visibility: "private", folder_id: "f1" }));

  targets.mockImplementation(() => Response.json({ folders, firm: {} }));
  // Folders load when open turns true, so the dialog is closed and opened again to fetch the new
  // list. The earlier choice of ONLY ME must not survive it.
  await screen.rerender(<SaveToVaultDialog {...screen.props} open={false} />);
  await screen.rerender(<SaveToVaultDialog {...screen.props} />);
  await expect.element(screen.getByRole("button", { name: "ONLY ME" })).toBeDisabled();
  await expect.element(screen.getByRole("button", { name: "MY FIRM" })).toHaveAttribute("aria-pressed", "true");
});

test("without folders nothing can be saved, and a failed list can be asked for again", async () => {
  // A successful status with a body that isn't JSON. It is answered once, so Retry gets the good
  // list.
  targets.mockImplementationOnce(() => new Response("<html>"));
  const screen = await open();
  await expect.element(screen.getByRole("alert")).toHaveTextContent("Could not load your vault folders.");
  await expect.element(screen.saveButton).toBeDisabled();
  await screen.getByRole("button", { name: "Retry" }).click();
  await expect.element(screen.saveButton).toBeEnabled();
  // A name of blanks alone counts as empty.
  await screen.getByLabelText("FILE NAME").fill(" ");
  await expect.element(screen.saveButton).toBeDisabled();
});
