/*
 * Checks how spoken pieces are joined into lines, on a faked clock that makes pauses exact. Each
 * row of the table is a talk played piece by piece into a new store, whose texts are then compared
 * with the expected lines. A separate test sets typed words before spoken ones.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { createTerminalStore } from "./terminalStore";
import { appendConciergeVoiceMessage } from "./voiceLines";

const THREAD = "TH-G-CL-7";

// The faked timers replace `Date.now()` too, by which the pause is measured.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/**
 * `after` is milliseconds since the piece before, not since the start: 0, 15,000 and 15,000 end at
 * 30,000, yet no gap reaches twenty seconds.
 */
type Said = [after: number, speaker: string, text: string, startNew?: boolean];

test.each<[string, Said[], string[]]>([
  [
    "words within twenty seconds join the line",
    [
      [0, "You", "A villa"],
      [19_999, " user ", "by the sea"],
    ],
    ["A villa by the sea"],
  ],
  [
    "a pause of twenty seconds begins another",
    [
      [0, "You", "A villa"],
      [20_000, "You", "A plot"],
    ],
    ["A villa", "A plot"],
  ],
  [
    "the pause counts from the last words",
    [
      [0, "You", "A"],
      [15_000, "You", "b"],
      [15_000, "You", "c"],
    ],
    ["A b c"],
  ],
  [
    "a transcript that grows stays one line",
    [
      [0, "You", "A villa"],
      [900, "You", "A villa by"],
    ],
    ["A villa by"],
  ],
  [
    "another speaker ends the line",
    [
      [0, "You", "A villa"],
      [10, "House", "Where?"],
      [10, "client", "By the sea"],
    ],
    ["A villa", "Where?", "By the sea"],
  ],
  [
    "a new line can be asked for",
    [
      [0, "You", "A villa"],
      [10, "You", "A villa?", true],
    ],
    ["A villa", "A villa?"],
  ],
  ["silence is no line", [[0, "You", "  "]], []],
])("%s", (_name, said, lines) => {
  const store = createTerminalStore();
  for (const [after, speaker, text, startNew] of said) {
    vi.advanceTimersByTime(after);
    const id = appendConciergeVoiceMessage(store, THREAD, speaker, text, startNew);
    // Joined words give an id as well; here only blank text gives null.
    expect(Boolean(id)).toBe(text.trim() !== "");
  }
  expect(
    store
      .messagesOf(THREAD)
      .all()
      .map(({ text }) => text),
  ).toEqual(lines);
});

test("written words are never continued by spoken ones", () => {
  const store = createTerminalStore();
  store.messagesOf(THREAD).append({ who: "client", text: "A villa" });
  // The typed message is the client's too and no time has passed, so only its missing `liveVoice`
  // makes these words a new line.
  appendConciergeVoiceMessage(store, THREAD, "You", "By the sea");
  expect(store.messagesOf(THREAD).all()).toMatchObject([
    { text: "A villa" },
    { text: "By the sea", who: "client", role: "user", liveVoice: true },
  ]);
});
