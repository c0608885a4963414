import { afterEach, expect, test, vi } from "vitest";
import { renderHook } from "vitest-browser-react";
import { clearAllClientSessionCaches } from "../sessionCaches";
import { storeMember } from "../sessionStore";
import { changeKeptText, useKeptText } from "./useKeptText";

afterEach(() => clearAllClientSessionCaches());

test("updaters see the latest text at once, and every view of the text follows", async () => {
  const field = await renderHook(() => useKeptText("draft"));
  const other = await renderHook(() => useKeptText("draft"));
  let runs = 0;
  await field.act(() => {
    field.result.current[1]("villa");
    field.result.current[1]((text) => {
      runs += 1;
      return `${text} in JVC`;
    });
    expect(runs).toBe(1);
  });
  expect([field.result.current[0], other.result.current[0], runs]).toEqual(["villa in JVC", "villa in JVC", 1]);
});

test("a text stays with its key and its seat, and is gone after signing out", async () => {
  storeMember({ ref: "CL-001" });
  changeKeptText("to Daniel", "for your eyes only");
  const { result, rerender } = await renderHook((key?: string) => useKeptText(key ?? "to Daniel")[0], {
    initialProps: "to Omar",
  });
  expect(result.current).toBe("");
  await rerender("to Daniel");
  expect(result.current).toBe("for your eyes only");

  storeMember({ ref: "CL-002" });
  await rerender("to Daniel");
  expect(result.current).toBe("");

  storeMember({ ref: "CL-001" });
  clearAllClientSessionCaches();
  storeMember({ ref: "CL-001" });
  await rerender("to Daniel");
  expect(result.current).toBe("");
});

test("the browser asks before the page goes with words that it doesn't store", () => {
  const isAsked = () => !window.dispatchEvent(new Event("beforeunload", { cancelable: true }));
  const write = vi.spyOn(Storage.prototype, "setItem").mockImplementation(() => {
    throw new DOMException("It is full.", "QuotaExceededError");
  });
  changeKeptText("letter", "Dear Omar");
  expect(isAsked()).toBe(true);
  write.mockRestore();
  changeKeptText("letter", "Dear Omar,");
  expect(isAsked()).toBe(false);
});
