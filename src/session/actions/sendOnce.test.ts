/*
 * Checks when words whose answer was lost are looked for at the House instead of going out again.
 * Before each test one such sending is staged through press, so a record of it is kept and the
 * next press with the same words meets it. The mocks are queued reply by reply, and their results
 * and calls tell which way sendOnce took. The last two tests go through sendIntoList, where
 * looking means comparing a list with the ids that were there before.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { isPageHeld } from "../../shell/leaveReasons";
import { changeKeptText } from "../keptText/useKeptText";
import { HouseRefusal } from "../requests/askHouse";
import { isUnsure, sendIntoList, sendOnce } from "./sendOnce";

/**
 * A refusal without a status counts as no answer, so what was sent stays on record; the 503
 * further down is an answer and clears it.
 */
const lost = new HouseRefusal("No answer.");
const FORM = "zq_line";
const send = vi.fn<() => Promise<string>>();
const arrived = vi.fn<(before: string) => Promise<string | undefined>>();
/**
 * The staged sending has "before" and later ones "later": what reaches arrived shows whether the
 * kept state or the new one was used.
 */
const press = (words: string, before = "later", form = FORM) => sendOnce(form, { words }, { before, send, arrived });

beforeEach(async () => {
  vi.resetAllMocks();
  // Resetting mocks doesn't touch kept text. Without this, a record left by one test could make
  // the next one's words a repeat.
  changeKeptText(FORM, "");
  // The press below uses up the loss, so later sendings succeed unless a test queues something
  // else.
  send.mockRejectedValueOnce(lost).mockResolvedValue("sent");
  await expect(press("any news?", "before")).rejects.toBe(lost);
});

test("after a lost answer it counts as sent where the House has it, and goes out where it hasn't", async () => {
  arrived.mockResolvedValueOnce("found");
  expect(await press("any news?")).toBe("found");
  expect(arrived).toHaveBeenCalledExactlyOnceWith("before");
  // That was its answer: the same words are new ones now.
  expect(await press("any news?")).toBe("sent");
  // The two sendings are the lost one and the last; the press in between was settled by looking.
  expect([send, arrived].map(({ mock }) => mock.calls.length)).toEqual([2, 1]);
});

test("EXIT asks first from the look at what is there until the answer", async () => {
  const held: boolean[] = [];
  const note = async () => void held.push(isPageHeld());
  // As both `before` and `send`, it notes the hold once during the look and once during the
  // sending.
  await sendOnce(FORM, "hello", { before: note, send: note });
  expect([...held, isPageHeld()]).toEqual([true, true, false]);
});

test("what is looked for and sent again may have arrived late the first time", async () => {
  arrived.mockResolvedValueOnce(undefined).mockResolvedValueOnce("found");
  send.mockReset().mockRejectedValueOnce(lost);
  await expect(press("any news?")).rejects.toBe(lost);
  expect(await press("any news?", "later still")).toBe("found");
  // Sending again keeps the first `before`. With "later" in its place, an entry from the first try
  // would pass for an older one.
  expect(arrived).toHaveBeenLastCalledWith("before");
});

// "no hurry" takes over the record and its answer clears it, and emptying the field drops it.
// Changed words leave it, and "zq_other" has a place of its own.
test.each<[what: string, between: () => unknown, looks: boolean]>([
  ["something else was sent from there", () => press("no hurry"), false],
  ["its field was emptied", () => changeKeptText(FORM, ""), false],
  ["its words were changed and changed back", () => ["any", "any news?"].map((to) => changeKeptText(FORM, to)), true],
  ["another form has sent something", () => press("hello", "", "zq_other"), true],
])("the same words after %s", async (_what, between, looks) => {
  await between();
  arrived.mockResolvedValue("found");
  expect(await press("any news?")).toBe(looks ? "found" : "sent");
});

// The rows share one record, so their order counts: a refused look keeps it, while the plain
// Error, which comes last, clears it and lets the press after the loop send.
test("nothing goes out while the House doesn't show what it has; where that tells nothing, the member decides", async () => {
  for (const [failure, words, unsure] of [
    [new HouseRefusal("Signed out.", 401, {}, "Signed out."), "Signed out.", true],
    [new HouseRefusal("The House could not complete that request (500).", 500), "It may have taken this", true],
    [new HouseRefusal("No connection."), "It may have taken this", true],
    [new Error("Perhaps."), "Perhaps.", false],
  ] as const) {
    arrived.mockRejectedValueOnce(failure);
    const told = await press("any news?").catch((thrown) => thrown);
    // A form would say of a refusal that the sending failed.
    expect([told.message, isUnsure(told)]).toEqual([expect.stringContaining(words), unsure]);
  }
  // This one call is the staged sending; none of the four presses sent anything.
  expect(send).toHaveBeenCalledOnce();
  expect(await press("any news?")).toBe("sent");
});

test("what is answered while something else from there is on its way doesn't make that one new", async () => {
  let answer: (reply: string) => void = () => {};
  send
    .mockReset()
    .mockReturnValueOnce(new Promise((resolve) => (answer = resolve)))
    .mockRejectedValueOnce(lost);
  const first = press("the passport");
  await expect(press("the visa")).rejects.toBe(lost);
  // The record is the visa's by now. The passport's answer clears only a record equal to its own,
  // so the visa is still looked for.
  answer("sent");
  await first;
  arrived.mockResolvedValue("found");
  expect(await press("the visa")).toBe("found");
});

test("where nobody can look, the member is asked once", async () => {
  send.mockRejectedValueOnce(lost);
  const mail = () => sendOnce("zq_mail", "a home", { send });
  // The second press throws for want of `arrived` and clears the record, so the third goes out
  // like new words.
  for (const words of ["No answer.", "This may have gone out already"]) await expect(mail()).rejects.toThrow(words);
  expect(await mail()).toBe("sent");
});

test("a refusal is an answer: nothing is looked for", async () => {
  send.mockReset().mockRejectedValueOnce(new HouseRefusal("Closed.", 503)).mockResolvedValue("sent");
  await expect(press("closed?")).rejects.toThrow("Closed.");
  expect(await press("closed?")).toBe("sent");
  expect(arrived).not.toHaveBeenCalled();
});

test("into a list nothing goes out without a network; where the list was refused, the member decides", async () => {
  const read = vi.fn<() => Promise<{ id: string }[]>>().mockResolvedValue([{ id: "1" }]);
  const list = () => sendIntoList("zq_list", "a note", { send, read, isIt: () => true });
  send.mockReset();
  read.mockRejectedValueOnce(lost);
  await expect(list()).rejects.toBe(lost);
  expect(send).not.toHaveBeenCalled();

  // A refused list leaves `before` undefined and the note still goes out. After the lost answer
  // there is nothing to compare with, so the next press asks the member.
  read.mockRejectedValueOnce(new HouseRefusal("Away.", 500));
  send.mockRejectedValueOnce(lost).mockResolvedValue("sent");
  await expect(list()).rejects.toBe(lost);
  await expect(list()).rejects.toThrow("This may have gone out already");
  expect(await list()).toBe("sent");
});

test.each([
  ["has arrived beside it", ["two", "one"], "one"],
  ["hasn't arrived", ["two"], "anew"],
])(
  "of two photos of one name, the one whose answer was lost and that %s isn't taken for the other",
  async (_, there, id) => {
    const list: { id: string }[] = [];
    // Forms and ids end in the row's id, because the set of ids already given outlasts a row.
    const photo = (form: string, send: () => Promise<{ id: string }>) =>
      sendIntoList(`${form} ${id}`, "image.jpg", { send, read: async () => list, isIt: () => true });
    await expect(photo("first", () => Promise.reject(lost))).rejects.toBe(lost);
    const named = there.map((name) => ({ id: `${name} ${id}` }));
    // In the first row this takes "two one", so the first photo skips it and gets "one one". In
    // the second row only "two anew" is there, so the first photo is sent again and gets "anew
    // anew".
    await photo("second", async () => named[0] ?? { id: "" });
    list.push(...named);
    expect(await photo("first", async () => ({ id: `anew ${id}` }))).toEqual({ id: `${id} ${id}` });
  },
);
