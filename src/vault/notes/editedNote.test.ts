/*
 * Checks which words `noteWords` sends for an edited copy: how typed texts replace stored values,
 * when the link fills in, and which fields are left out altogether.
 */
import { expect, test } from "vitest";
import { type EditedNote, noteWords, openedCopy } from "./editedNote";
import { readNote } from "./noteRequests";

const note = (fields: Partial<EditedNote>): EditedNote => ({ ...openedCopy(readNote({})), ...fields });

// " villa , ,palm " splits into three pieces, and the blank one is dropped after trimming. An
// emptied text is "" and not undefined, so it replaces the old value instead of falling back to
// it.
test.each<[string, Partial<EditedNote>, object]>([
  ["an untitled note", { title: "" }, { title: "Untitled" }],
  ["typed tags", { tags: ["old"], tagsText: " villa , ,palm " }, { tags: ["villa", "palm"] }],
  ["emptied tags", { tags: ["old"], tagsText: "" }, { tags: [] }],
  ["untouched tags", { tags: ["old"] }, { tags: ["old"] }],
  ["a note without links", {}, { client_id: "C1", asset_id: "", project_id: "" }],
  ["a note with its own link", { client_id: "C2" }, { client_id: "C2" }],
  ["a note of one's own", { id: "N1", by_me: true, visibility: "private" }, { visibility: "private" }],
  ["a typed reminder", { reminderText: "2026-12-24T10:00" }, { reminder_at: "2026-12-24T10:00" }],
  ["an emptied reminder", { reminder_at: "2026-12-24T10:00", reminderText: "" }, { reminder_at: "" }],
])("%s is saved as such", (_what, fields, words) => {
  expect(noteWords(note(fields), { client_id: "C1" }, true)).toMatchObject(words);
});

// `hasFirm` keeps its default, false, as while the answer is still awaited.
test.each([{}, { id: "N1", by_me: true }])("a private note reaches no firm that isn't known yet: %o", (fields) => {
  expect(noteWords(note({ ...fields, visibility: "private" }))).toMatchObject({ visibility: "private" });
});

// N1 lacks `by_me`, so it counts as a colleague's. The untouched reminder has a value but no
// `reminderText`.
test.each<[string, Partial<EditedNote>, boolean, string]>([
  ["who sees somebody else's note", { id: "N1" }, true, "visibility"],
  ["who sees a note where there is no firm", {}, false, "visibility"],
  ["an untouched reminder", { reminder_at: "2026-12-24T10:00" }, true, "reminder_at"],
])("%s isn't sent", (_what, fields, hasFirm, field) => {
  // The key itself must be absent.
  expect(noteWords(note(fields), {}, hasFirm)).not.toHaveProperty(field);
});
