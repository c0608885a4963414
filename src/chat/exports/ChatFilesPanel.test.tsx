import type { ComponentProps } from "react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { render } from "vitest-browser-react";
import { watchFiles } from "../../ui/files/watchFiles";
import { ChatFilesPanel } from "./ChatFilesPanel";

const request = vi.fn<typeof fetch>();

beforeEach(() => vi.stubGlobal("fetch", request.mockReset()));

afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

const rows = [{ who: "YOU", user: true, text: "Villas?" }];
const open = (transcript: ComponentProps<typeof ChatFilesPanel>["transcript"] = () => rows) =>
  render(<ChatFilesPanel transcript={transcript} title="Palm" source="console" />);

test("an empty conversation offers nothing", async () => {
  const screen = await open(() => []);
  await expect.element(screen.getByText(/^0 messages selected/)).toBeVisible();
  await expect
    .element(screen.getByRole("status"))
    .toHaveTextContent("There are no messages to export in this conversation.");
  for (const button of screen.getByRole("button").elements()) expect(button).toBeDisabled();
});

test("a conversation that hasn't been read isn't said to be empty", async () => {
  const screen = await open(() => undefined);
  await expect.element(screen.getByRole("status")).toHaveTextContent("have not been read yet");
  await expect.element(screen.getByText(/no messages|0 messages/)).not.toBeInTheDocument();
  await expect.element(screen.getByRole("button", { name: "Export PDF" })).toBeDisabled();
});

test("one export runs at a time, and a failure is told until the next", async () => {
  const { saved } = watchFiles();
  const answers: ((reply: Response) => void)[] = [];
  request.mockImplementation(() => new Promise((answer) => answers.push(answer)));
  const screen = await open();
  const docx = screen.getByRole("button", { name: "Export DOCX" });
  await docx.click();
  await expect.element(screen.getByRole("button", { name: "Export PDF" })).toBeDisabled();
  answers[0]?.(new Response("", { status: 500 }));
  await expect.element(screen.getByRole("alert")).toHaveTextContent("export failed (500)");
  await docx.click();
  await expect.element(screen.getByRole("alert")).not.toBeInTheDocument();
  answers[1]?.(new Response("file"));
  await vi.waitFor(() => expect(saved.map(({ name }) => name)).toEqual(["zorv-qent-export.docx"]));
});

test("the vault's receipt is shown", async () => {
  request.mockImplementation(async (address, options) => {
    if (String(address).endsWith("save-targets")) return Response.json({ folders: [{ id: 1, name: "Chats" }] });
    const { name, folder_id, title, source, content } = JSON.parse(String(options?.body));
    expect({ title, source }).toEqual({ title: "Palm", source: { surface: "console" } });
    expect(content).toContain("Villas?");
    return Response.json({ ok: true, id: "d1", name, folder_id });
  });
  const screen = await open();
  await screen.getByRole("button", { name: "Save to Vault" }).click();
  await screen.getByRole("button", { name: "SAVE", exact: true }).click();
  await expect.element(screen.getByRole("status")).toHaveTextContent("Saved as Palm · d1");
});
