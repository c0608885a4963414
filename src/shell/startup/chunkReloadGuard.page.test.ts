import { afterEach, beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { hear } from "../houseEvents";
import { CHUNK_RELOADED_KEY, installChunkReloadGuard, reloadOnceFor } from "./chunkReloadGuard";
import { reloadPage } from "./reloadPage";
import { UNREPEATABLE } from "./unrepeatable";

vi.mock("./reloadPage", () => ({ reloadPage: vi.fn() }));

const fail = (message: string) =>
  window.dispatchEvent(Object.assign(new Event("vite:preloadError"), { payload: new Error(message) }));
const answered = () => sessionStorage.getItem(CHUNK_RELOADED_KEY);

beforeEach(() => {
  sessionStorage.clear();
  installChunkReloadGuard();
});

afterEach(() => {
  vi.restoreAllMocks();
  vi.mocked(reloadPage).mockClear();
});

test("each failure reloads the page once, however they take turns", async () => {
  fail("chart.js is missing");
  await vi.waitFor(() => expect(answered()).toBe("preload:chart.js is missing"));
  await reloadOnceFor("preload:chart.js is missing");
  expect(reloadPage).toHaveBeenCalledTimes(1);

  await reloadOnceFor("preload:chart.js");
  fail("");
  await vi.waitFor(() => expect(answered()).toContain(`\npreload:${location.pathname}`));
  expect(reloadPage).toHaveBeenCalledTimes(3);

  for (const failure of answered()?.split("\n") ?? []) await reloadOnceFor(failure);
  expect(reloadPage).toHaveBeenCalledTimes(3);
});

test("a tab that can't remember the failure doesn't reload", async () => {
  vi.spyOn(Storage.prototype, "setItem").mockImplementation(() => {
    throw new DOMException("full", "QuotaExceededError");
  });
  await reloadOnceFor("chart.js is missing");
  expect(reloadPage).not.toHaveBeenCalled();
});

test("a member who has lost the connection keeps the page, and the reload waits for another time", async () => {
  const connection = vi.spyOn(window, "fetch").mockRejectedValue(new TypeError("offline"));
  await reloadOnceFor("chart.js is missing");
  expect(reloadPage).not.toHaveBeenCalled();
  connection.mockResolvedValue(new Response());
  await reloadOnceFor("chart.js is missing");
  expect(reloadPage).toHaveBeenCalledOnce();
});

const typeInto = (field: Element, words: string) => {
  if ("value" in field) field.value = words;
  else field.textContent = words;
  field.dispatchEvent(new InputEvent("input", { bubbles: true }));
};

test.each([
  ["a call", "<div></div>", (call: Element) => call.toggleAttribute(Object.keys(UNREPEATABLE)[0] as string)],
  ["a half-written form", "<input>", (field: Element) => typeInto(field, "3,100,000")],
  ["a half-written note", "<div contenteditable></div>", (field: Element) => typeInto(field, "The gate's code")],
])("%s outlasts a part that is missing, and the reload waits for its end", async (_what, html, begin) => {
  const isTold = vi.fn();
  onTestFinished(hear("zorv:part-missing", isTold));
  document.body.innerHTML = `<main>${html}</main><input value="not the member's">`;
  const [element] = document.querySelectorAll("main > *");
  begin(element as Element);
  await reloadOnceFor("effects.js is missing");
  expect(reloadPage).not.toHaveBeenCalled();
  expect(isTold).toHaveBeenCalledOnce();
  element?.remove();
  await reloadOnceFor("effects.js is missing");
  expect(reloadPage).toHaveBeenCalledOnce();
});

test("what was written outlasts the missing part that takes its place, and comes back in another field", async () => {
  document.body.innerHTML = "<main><input></main><button>Deal Rooms</button>";
  const [field, button] = document.querySelectorAll<HTMLElement>("input, button");
  typeInto(field as Element, "By spring");
  field?.dispatchEvent(new Event("change", { bubbles: true }));
  button?.click();
  field?.remove();
  await reloadOnceFor("rooms.js is missing");
  button?.click();
  document.body.innerHTML = '<input value="By spring">';
  await reloadOnceFor("rooms.js is missing");
  expect(reloadPage).not.toHaveBeenCalled();
  document.body.innerHTML = "";
  await reloadOnceFor("rooms.js is missing");
  expect(reloadPage).toHaveBeenCalledOnce();
});

test("a field that was emptied again holds no reload up", async () => {
  document.body.innerHTML = "<textarea></textarea>";
  const [field] = document.querySelectorAll("textarea");
  for (const words of ["Is it", ""]) typeInto(field as Element, words);
  await reloadOnceFor("effects.js is missing");
  expect(reloadPage).toHaveBeenCalledOnce();
});
