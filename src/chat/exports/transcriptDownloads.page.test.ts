import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { watchFiles } from "../../ui/files/watchFiles";
import { exportChatDOC, exportChatPDF, exportChatServer } from "./transcriptDownloads";
import { saveChatToVault } from "./transcriptFiling";

const rows = [{ who: "YOU", user: true, text: "Größe?" }];
const readFile = window.fetch.bind(window);
const request = vi.fn<typeof fetch>();

beforeEach(() => {
  vi.useFakeTimers({ now: new Date("2026-11-02T14:05:33Z"), toFake: ["Date", "setTimeout"] });
  vi.stubGlobal("fetch", request);
});

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
  request.mockReset();
});

test("the transcript is printed from a window of its own, once that has loaded", async () => {
  const open = vi.spyOn(window, "open");
  exportChatPDF(rows);
  const opened: Window = open.mock.results[0]?.value;
  const print = vi.spyOn(opened, "print").mockReturnValue();
  await new Promise((loaded) => opened.addEventListener("load", loaded));
  expect(opened.document.body.textContent).toContain("Größe?");
  vi.advanceTimersByTime(349);
  expect(print).not.toHaveBeenCalled();
  vi.advanceTimersByTime(1);
  expect(print).toHaveBeenCalledOnce();
  opened.close();
});

test("a refused print window is no failure", () => {
  watchFiles({ blockWindows: true });
  expect(() => exportChatPDF(rows)).not.toThrow();
});

test("a word processor can tell that the file is UTF-8", async () => {
  const { saved } = watchFiles();
  exportChatDOC(rows, { title: "Palm" });
  expect(saved[0]?.name).toBe("zorv-qent-chat-2026-11-02.doc");
  const file = await readFile(saved[0]?.address ?? "");
  expect(file.headers.get("content-type")).toBe("application/msword");
  expect([...new Uint8Array(await file.arrayBuffer()).slice(0, 3)]).toEqual([0xef, 0xbb, 0xbf]);
});

test("the House renders the rows, and its file is saved under the name it gave", async () => {
  const { saved } = watchFiles();
  request.mockResolvedValueOnce(new Response("1", { headers: { "Content-Disposition": 'x; filename="palm.pdf"' } }));
  request.mockResolvedValueOnce(new Response("2"));
  request.mockResolvedValueOnce(new Response("", { status: 503 }));
  await exportChatServer("/api", "t1", "pdf", rows, { title: "Palm" });
  await exportChatServer("/api", "t1", "pdf", rows);
  await expect(exportChatServer("/api", "t1", "pdf", rows)).rejects.toThrow("export failed (503)");
  expect(saved.map(({ name }) => name)).toEqual(["palm.pdf", "zorv-qent-export.pdf"]);
  const [address, options] = request.mock.calls[0] ?? [];
  expect([address, options?.headers]).toEqual([
    "/api/export/chat",
    { "Content-Type": "application/json", Authorization: "Bearer t1" },
  ]);
  expect(JSON.parse(String(options?.body))).toEqual({
    format: "pdf",
    title: "Palm",
    messages: [{ who: "YOU", text: "Größe?" }],
  });
});

test("the vault gets the transcript as a page, and says what it filed", async () => {
  request.mockResolvedValueOnce(Response.json({ id: "d1" }));
  request.mockResolvedValueOnce(new Response("", { status: 413 }));
  expect(await saveChatToVault("/api", "t1", rows)).toEqual({ id: "d1" });
  await expect(saveChatToVault("/api", "t1", rows)).rejects.toThrow("vault save failed (413)");
  const [address, options] = request.mock.calls[0] ?? [];
  expect([address, options?.headers]).toMatchObject(["/api/vault/upload", { Authorization: "Bearer t1" }]);
  const form = options?.body instanceof FormData ? [...options.body] : [];
  expect(form).toEqual([
    ["parent_id", "F-deals"],
    ["file", expect.objectContaining({ name: "chat-transcript-2026-11-02T14-05-33.html", type: "text/html" })],
    ["by_who", "Desk"],
    ["title", "Chat transcript"],
    ["doc_type", "chat_transcript"],
  ]);
});
