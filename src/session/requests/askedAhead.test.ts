/*
 * Checks by the number of calls whether an ask took over the answer that was begun ahead or put
 * the question anew.
 */
import { afterEach, expect, test, vi } from "vitest";
import { askedAhead } from "./askedAhead";

afterEach(() => void vi.restoreAllMocks());

function asked() {
  const question = vi.fn(async (token: string, about: string) => `${about} of ${token}`);
  return { question, ...askedAhead(question) };
}

test("what was asked ahead is asked for once, and answers once", async () => {
  const { question, begin, ask } = asked();
  begin("layla", "talk");
  begin("layla", "talk");
  expect(await ask("layla", "talk")).toBe("talk of layla");
  expect(question).toHaveBeenCalledTimes(1);
  await ask("layla", "talk");
  expect(question).toHaveBeenCalledTimes(2);
});

test("an answer for one seat never reaches another, nor that seat once somebody else has asked", async () => {
  const { question, begin, ask } = asked();
  begin("layla", "talk");
  expect(await ask("daniel", "talk")).toBe("talk of daniel");
  await ask("layla", "talk");
  expect(question).toHaveBeenCalledTimes(3);
});

test("a refusal and an old answer are asked for anew", async () => {
  const { question, begin, ask } = asked();
  question.mockRejectedValueOnce(new Error("Accept the terms first."));
  begin("layla", "talk");
  // The failure is marked in a catch handler, which runs as a microtask; without this pause the
  // ask below would be handed the refusal itself.
  await Promise.resolve();
  expect(await ask("layla", "talk")).toBe("talk of layla");

  begin("layla", "talk");
  // A begun answer counts for 30 000 ms, so at 60 000 it is dropped: two begins and two asks make
  // four calls.
  vi.spyOn(performance, "now").mockReturnValue(performance.now() + 60_000);
  await ask("layla", "talk");
  expect(question).toHaveBeenCalledTimes(4);
});
