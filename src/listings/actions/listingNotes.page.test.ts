/*
 * Saves notes on a home against a stubbed House and checks what is posted, what happens when an
 * answer is lost, and which time is shown for a stored note. Stubs and local storage are cleared
 * after each test, so that neither replies nor stored notes reach the next one.
 */
import { afterEach, expect, test, vi } from "vitest";
import { standInHouse } from "../../session/standInHouse";
import { listingNoteTime, saveListingNote } from "./listingNotes";

afterEach(() => {
  vi.unstubAllGlobals();
  localStorage.clear();
});

test.each([
  ["a firm that allows private notes", { org: { allow_private: true } }, "private"],
  ["a firm that keeps its notes open", { org: { allow_private: false } }, undefined],
  ["a member without a firm", {}, undefined],
])("a note on a home goes to the House for its member alone, where that is allowed: %s", async (_, me, visibility) => {
  const sent = standInHouse({ "GET /auth/me": me, "GET /notes": [], "POST /notes": { id: "N1" } });
  await saveListingNote("L-1", "Villa", "Too dear");
  const notes = sent.filter(({ route }) => route === "POST /notes").map(({ body }) => body);
  expect(notes).toMatchObject([{ body: "[Villa · L-1] Too dear" }]);
  // Asserted apart from the match above, which passes over fields it doesn't name: an absent
  // visibility has to be proved too.
  expect(notes[0]?.visibility).toBe(visibility);
});

test("the same words as a moment ago are another note, also when their first answer was lost", async () => {
  const kept: object[] = [];
  let isLost = false;
  standInHouse({
    "GET /notes": () => [...kept],
    "POST /notes": (note) => {
      // Thrown before the push, so the lost note is never kept: three saves leave two notes.
      if (isLost) throw new TypeError("Failed to fetch");
      kept.push({ ...note, id: `N${kept.length}`, by_me: true, updated_at: new Date().toISOString() });
      return kept.at(-1) ?? {};
    },
  });
  const save = () => saveListingNote("L-2", "Villa", "No answer");
  await save();
  isLost = true;
  await expect(save()).rejects.toThrow("The House did not answer.");
  isLost = false;
  await save();
  expect(kept).toHaveLength(2);
});

test("a note that is stored in UTC tells the House's time", () => {
  // 21:03 in UTC is 01:03 four hours ahead, which also moves the date on by a day.
  expect(listingNoteTime({ id: "N-1", text: "", createdAt: "2026-12-23 21:03" })).toBe("2026-12-24 01:03");
});
