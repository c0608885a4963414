import { afterEach, expect, test, vi } from "vitest";
import { raise } from "../../shell/houseEvents";
import { openFile } from "./openFile";
import { watchFiles } from "./watchFiles";

afterEach(() => {
  vi.restoreAllMocks();
  vi.useRealTimers();
});

test("an opened file is not saved as well", () => {
  // A spy without an implementation still calls the real window.open, so its first result is the
  // window itself.
  const open = vi.spyOn(window, "open");
  const save = vi.spyOn(HTMLAnchorElement.prototype, "click");
  openFile(new Blob(["Minutes"], { type: "text/plain" }), "minutes.txt");
  const opened: Window | undefined = open.mock.results[0]?.value;
  expect(opened?.closed).toBe(false);
  expect(save).not.toHaveBeenCalled();
  opened?.close();
});

test("an opened file goes as its member leaves", () => {
  const open = vi.spyOn(window, "open");
  openFile(new Blob(["Minutes"], { type: "text/plain" }), "minutes.txt");
  const opened: Window | undefined = open.mock.results[0]?.value;
  raise("zorv:member-left");
  expect(opened?.closed).toBe(true);
});

test("an opened file can still be saved and reloaded after ten minutes", async () => {
  vi.useFakeTimers();
  const { opened } = watchFiles();
  openFile(new Blob(["Terms"], { type: "text/plain" }), "terms.txt");
  // Ten times the minute after which a saved file's address ends.
  vi.advanceTimersByTime(600_000);
  expect(await (await fetch(opened[0] ?? "")).text()).toBe("Terms");
});

test("a file whose window is blocked is saved, and its address ends after a minute", async () => {
  vi.useFakeTimers();
  const { saved } = watchFiles({ blockWindows: true });
  openFile(new Blob(["Minutes"], { type: "text/plain" }), "minutes.txt");
  // Can be read at once, though openFile doesn't wait for saveFile: without a sheet for sharing
  // that one reaches the click before it first pauses.
  expect(saved).toEqual([{ name: "minutes.txt", address: expect.stringMatching(/^blob:/) }]);
  const address = saved[0]?.address ?? "";
  vi.advanceTimersByTime(59_999);
  expect(await (await fetch(address)).text()).toBe("Minutes");
  vi.advanceTimersByTime(1);
  await expect(fetch(address)).rejects.toThrow();
});

// A Blob whose type has a letter outside ASCII reports an empty type, so the row with "é" ends
// like the last one. A parameter after a semicolon is accepted, a comma is not.
test.each([
  ["application/pdf", "opened"],
  ["text/plain; charset=utf-8", "opened"],
  ["image/jpeg", "opened"],
  ["video/mp4", "opened"],
  ["text/html", "saved"],
  ["image/svg+xml", "saved"],
  // Browsers run the scripts of any XML, and follow the last of two types.
  ["audio/minutes+xml", "saved"],
  ["text/plain, text/html", "saved"],
  ["text/plain; name=é", "saved"],
  ["application/octet-stream", "saved"],
  ["", "saved"],
])("a file of type %j is %s", (type, outcome) => {
  const { opened, saved } = watchFiles();
  openFile(new Blob(["<script>"], { type }), "file");
  expect([opened.length, saved.length]).toEqual(outcome === "opened" ? [1, 0] : [0, 1]);
});
