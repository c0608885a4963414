import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import { typewriterPacer } from "./typewriterPacer";

const TICK = 24;

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

function words(text: string): number {
  return text.trim().split(" ").length;
}

describe("typewriterPacer", () => {
  it("takes six, three or one word a step, by what is still waiting", () => {
    const shown: string[] = [];
    const prose = "four ".repeat(200).trimEnd();
    typewriterPacer((text) => shown.push(text)).push(prose);
    expect(shown.map(words)).toEqual([6]);

    vi.advanceTimersByTime(200 * TICK);
    expect(shown.at(-1)).toBe(prose);
    shown.reduce((before, after) => {
      const backlog = prose.length - before.length;
      const step = backlog > 400 ? 6 : backlog > 150 ? 3 : 1;
      expect(words(after) - words(before)).toBe(step);
      return after;
    });
  });

  it("shows a text without spaces at once, and nothing for an empty one", () => {
    const onText = vi.fn();
    const pacer = typewriterPacer(onText);
    pacer.push("");
    expect(onText).not.toHaveBeenCalled();
    pacer.push("Certainly.\nHere");
    expect(onText).toHaveBeenCalledExactlyOnceWith("Certainly.\nHere");
  });

  it("makes up for ticks that the platform held back", () => {
    let time = 0;
    const shown: string[] = [];
    typewriterPacer((text) => shown.push(text), { now: () => time }).push("one two three four five six");
    time += 3 * TICK;
    vi.advanceTimersByTime(TICK);
    expect(shown).toEqual(["one", "one two three four"]);
  });

  it("finishes only when all is shown, also what came while it was showing", async () => {
    const shown: string[] = [];
    const pacer = typewriterPacer((text) => shown.push(text));
    pacer.push("one two");
    pacer.push("one two three");
    let finished = "";
    const done = pacer.finish().then((text) => {
      finished = text;
    });
    await vi.advanceTimersByTimeAsync(TICK);
    expect([shown.at(-1), finished]).toEqual(["one two", ""]);
    await vi.advanceTimersByTimeAsync(2 * TICK);
    await done;
    expect([shown.at(-1), finished]).toEqual(["one two three", "one two three"]);
    expect(vi.getTimerCount()).toBe(0);
  });

  it("paces nothing while the page is hidden", async () => {
    let hidden = false;
    const shown: string[] = [];
    const pacer = typewriterPacer((text) => shown.push(text), { isHidden: () => hidden });
    pacer.push("one two three");
    hidden = true;
    await expect(pacer.finish()).resolves.toBe("one two three");
    pacer.push("one two three four five");
    expect(shown).toEqual(["one", "one two three", "one two three four five"]);
    expect(vi.getTimerCount()).toBe(0);
  });

  it.each(["abandoned", "stopped by its signal"])("never shows more once %s", async (way) => {
    const stop = new AbortController();
    const shown: string[] = [];
    const pacer = typewriterPacer((text) => shown.push(text), { signal: stop.signal });
    pacer.push("one two three four");
    vi.advanceTimersByTime(TICK);
    const finished = pacer.finish();
    if (way !== "abandoned") stop.abort();
    expect(pacer.abandon()).toBe("one two");
    pacer.push("one two three four five");
    vi.advanceTimersByTime(100 * TICK);
    await finished;
    expect(shown).toEqual(["one", "one two"]);
  });

  it("shows nothing for a signal that has fired before", () => {
    const onText = vi.fn();
    typewriterPacer(onText, { signal: AbortSignal.abort() }).push("one two");
    expect(onText).not.toHaveBeenCalled();
  });
});
