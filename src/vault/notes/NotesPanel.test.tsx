import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { render } from "vitest-browser-react";
import { changeKeptText } from "../../session/keptText/useKeptText";
import { clearAllClientSessionCaches } from "../../session/sessionCaches";
import { storeToken } from "../../session/sessionStore";
import { heldAnswer, refused, standInHouse } from "../../session/standInHouse";
import { isPageHeld } from "../../shell/leaveReasons";
import { editedNoteKey, openedCopy } from "./editedNote";
import { NotesPanel } from "./NotesPanel";
import { readNote } from "./noteRequests";

/**
 * Exact, as names differ only by case or ending: a loose "Restore" would also match "RESTORE v1".
 * Rows of the list are found by pattern instead, because their names hold the facts of the note
 * too.
 */
const button = (name: string) => page.getByRole("button", { name, exact: true });
/**
 * Locators look the element up anew at each use, so these constants hold across views that are
 * closed and opened again.
 */
const title = page.getByRole("textbox", { name: "Title" });
const body = page.getByRole("textbox", { name: "Note", exact: true });

const viewing = { id: "N1", title: "Viewing", body: "- quiet", tags: ["villa"], by_me: true, document_ids: ["D1"] };
const school = { id: "N2", title: "School", body: "Ask about the bus", by_me: true };
/**
 * Later entries win, so a test overrides a route by naming it. Tests may also change the returned
 * object after handing it over, to give a route another answer halfway.
 */
const answers = (more: Record<string, object> = {}): Record<string, object> => ({
  "GET /notes": [viewing, school],
  "GET /auth/me": { org: { allow_private: true } },
  "PATCH /notes/N2": school,
  "PATCH /notes/N9": { id: "N9" },
  ...more,
});

beforeEach(() => storeToken("a.b.c"));
// An edited note outlives its view, as tests below show, so what is kept must be cleared or the
// next test would begin inside it.
afterEach(() => {
  clearAllClientSessionCaches();
  vi.unstubAllGlobals();
});

test("words written during a slow save stay, and are saved into the same note", async () => {
  const held = heldAnswer();
  const sent = standInHouse(answers({ "GET /notes?asset_id=A1": [], "POST /notes": held.answer }));
  await render(<NotesPanel link={{ asset_id: "A1" }} />);
  await expect.element(page.getByText("No notes on this record yet — + NEW NOTE starts the file.")).toBeVisible();
  await button("NEW NOTE").click();
  await expect.element(title).toHaveFocus();
  await userEvent.keyboard("Lift");
  await button("SAVE").click();
  // The save is on its way and held, so a second press can't create a second note.
  await expect.element(button("SAVE")).toBeDisabled();
  // Written after the press: the first save must not carry these words, nor may its answer wipe
  // them.
  await body.fill("Booked for ten");
  held.give({ id: "N9" });
  await expect.element(page.getByText("SAVED")).toBeVisible();
  await expect.element(body).toHaveTextContent("Booked for ten");
  // The first save left the editor open because of the newer words. This one has nothing newer
  // behind it, so the panel goes back to the list.
  await button("SAVE").click();
  await expect.element(button("NEW NOTE")).toHaveFocus();
  // Leaves the reads out. The second save must be a PATCH to N9, the id learnt from the first
  // answer, not another POST.
  const saves = sent.filter(({ route }) => /^(POST|PATCH)/.test(route));
  expect(saves).toMatchObject([
    { route: "POST /notes", body: { title: "Lift", body: "", asset_id: "A1", visibility: "firm" } },
    { route: "PATCH /notes/N9", body: { title: "Lift", body: "Booked for ten" } },
  ]);
});

test("EXIT asks first while a note is saved, also before it is sent", async () => {
  const looked = heldAnswer();
  const given = answers();
  const sent = standInHouse(given);
  await render(<NotesPanel />);
  await page.getByRole("button", { name: /School/ }).click();
  // Changed only once the list is there, or the panel would wait for its first read. From here on
  // the look that a save takes before it writes hangs.
  given["GET /notes"] = looked.answer;
  await button("SAVE").click();
  // Checked right after the press: the page is already held although no PATCH has gone out.
  expect([isPageHeld(), sent.some(({ route }) => route === "PATCH /notes/N2")]).toEqual([true, false]);
  looked.give([school]);
  await expect.element(page.getByText("SAVED")).toBeVisible();
  expect(isPageHeld()).toBe(false);
});

test("a note without the House's record of it isn't saved", async () => {
  // An answer without an id can't tell which note was made, so a new note counts as not saved and
  // its words stay.
  standInHouse(answers({ "GET /notes?asset_id=A1": [], "POST /notes": {} }));
  await render(<NotesPanel link={{ asset_id: "A1" }} />);
  await button("NEW NOTE").click();
  await title.fill("Lift");
  await button("SAVE").click();
  await expect.element(page.getByText("NO ANSWER — SAVE AGAIN")).toBeVisible();
  await expect.element(title).toHaveValue("Lift");
});

test("a note whose answer was lost is saved again into itself, not into one that says less or was there before", async () => {
  // What the server holds. N3 has the same title but no reminder, so it says less than the note
  // being written and must not be taken for it.
  const kept: object[] = [{ id: "N3", title: "Lift", by_me: true }];
  let isThere = false;
  const sent = standInHouse(
    answers({
      "GET /notes": () => [...kept],
      "POST /notes": (note: object) => {
        // The first POST is lost before it arrives; the second is stored as N5 and only its answer
        // is lost.
        if (isThere) kept.push({ ...note, id: "N5", by_me: true });
        return Promise.reject(new TypeError("Failed to fetch"));
      },
    }),
  );
  await render(<NotesPanel />);
  await button("NEW NOTE").click();
  await title.fill("Lift");
  await page.getByLabelText("Reminder").fill("2026-12-24T10:00");
  // Another window has just written the same.
  kept.push({ id: "N4", title: "Lift", reminder_at: "2026-12-24T10:00", by_me: true });
  const posts = () => sent.filter(({ route }) => route === "POST /notes").length;
  for (const times of [1, 2]) {
    await button("SAVE").click();
    // Waits for the POST itself, since the message of the first round might still be on the page
    // in the second.
    await vi.waitFor(() => expect(posts()).toBe(times));
    await expect.element(page.getByText("NO ANSWER — SAVE AGAIN")).toBeVisible();
    // Takes effect from the second round on.
    isThere = true;
  }
  await button("SAVE").click();
  await expect.element(page.getByText("SAVED")).toBeVisible();
  // Still two: the third press found N5 and went on with it instead of posting a third time.
  expect(posts()).toBe(2);
});

test("a note that is open in two windows keeps what was written in both, once", async () => {
  // The server's copy, which both windows write to.
  let note = viewing;
  let isHeard = false;
  const given = answers({
    "GET /notes": () => [note],
    "PATCH /notes/N1": (sent: object) => {
      // Stored before the answer is given, so a rejected answer here means saved but not heard of.
      note = { ...note, ...sent };
      return isHeard ? note : Promise.reject(new TypeError("Failed to fetch"));
    },
  });
  standInHouse(given);
  await render(<NotesPanel />);
  await page.getByRole("button", { name: /Viewing/ }).click();
  await title.fill("Second viewing");
  await body.fill("Lift at ten");
  // The other window adds a line and a tag after this panel has read the note.
  note = { ...viewing, body: "- quiet\n- gate 4711", tags: ["villa", "gate"] };
  await button("SAVE").click();
  await expect.element(page.getByText("NO ANSWER — SAVE AGAIN")).toBeVisible();
  const both = { title: "Second viewing", tags: ["villa", "gate"], document_ids: ["D1"] };
  // Merged line by line: "- quiet" has become the member's "- Lift at ten", and the colleague's
  // gate line stays. The typed words keep the "- " because they were filled into the list item.
  expect(note).toMatchObject({ ...both, body: "- Lift at ten\n- gate 4711" });

  // What the House has by now are the member's own words, which they go on with.
  await body.fill("Lift at noon");
  isHeard = true;
  await button("SAVE").click();
  await expect.element(page.getByText("SAVED")).toBeVisible();
  // The second save replaces the member's own line and has the gate line once, although the first
  // save was never confirmed.
  expect(note).toMatchObject({ ...both, body: "- Lift at noon\n- gate 4711" });
});

// A changed note has its id already, so a bare "ok" or an empty 204 is enough here, unlike for a
// new note.
test.each([
  ["says that it is done", "SAVED", { ok: true }],
  ["says nothing", "SAVED", () => new Response(null, { status: 204 })],
  ["says that it isn't done", "NO ANSWER — SAVE AGAIN", { ok: false }],
  ["can't be read", "NO ANSWER — SAVE AGAIN", () => new Response("<html>")],
])("of a changed note whose answer %s stands “%s”", async (_what, told, reply) => {
  standInHouse(answers({ "PATCH /notes/N2": reply }));
  await render(<NotesPanel />);
  await page.getByRole("button", { name: /School/ }).click();
  await title.fill("School bus");
  await button("SAVE").click();
  await expect.element(page.getByText(told)).toBeVisible();
});

test("that a note isn't saved stands there until the next press", async () => {
  // Only these two are faked; requestAnimationFrame stays real, as the wait for a drawn frame
  // below depends on it.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  try {
    standInHouse(answers({ "PATCH /notes/N2": refused(500, "") }));
    await render(<NotesPanel />);
    await page.getByRole("button", { name: /School/ }).click();
    await button("SAVE").click();
    await expect.element(page.getByText("SAVE FAILED")).toBeVisible();
    // A minute is let pass so that a timer that took the message away would have fired by now.
    vi.advanceTimersByTime(60_000);
    await new Promise(requestAnimationFrame);
    await expect.element(page.getByText("SAVE FAILED")).toBeVisible();
    await button("NOTES").click();
    await expect.element(page.getByText("SAVE FAILED")).not.toBeInTheDocument();
  } finally {
    // Put back even if a check fails, or the tests after it would run on stopped timers.
    vi.useRealTimers();
  }
});

test("a refused save keeps the words, and so do another view and a new sign-in's page", async () => {
  const given = answers({ "PATCH /notes/N1": refused(403, "This note is locked.") });
  standInHouse(given);
  const view = await render(<NotesPanel />);
  await page.getByRole("button", { name: /School/ }).click();
  // Opened and left without a change, so the next view begins with the list and not with School.
  await view.unmount();
  // It was only read.
  const again = await render(<NotesPanel />);
  await page.getByRole("button", { name: /Viewing/ }).click();
  await title.fill("Second viewing");
  await button("SAVE").click();
  await expect.element(page.getByText("THIS NOTE IS LOCKED.")).toBeVisible();
  await again.unmount();
  await render(<NotesPanel />);
  // The refused words are back without a press on the row: a changed note reopens with the panel.
  await expect.element(title).toHaveValue("Second viewing");

  // Leaving with unsaved words asks first. Keep writing returns to them, and Discard leads to the
  // list.
  await button("NOTES").click();
  await button("Keep writing").click();
  await expect.element(title).toHaveValue("Second viewing");
  await button("NOTES").click();
  await button("Discard").click();
  await expect.element(page.getByRole("button", { name: /School/ })).toBeVisible();
});

test("the assistant's answer is applied only by a press, and only to the note it was asked for", async () => {
  const held = heldAnswer();
  const given = answers({ "POST /notes/assist": held.answer });
  standInHouse(given);
  await render(<NotesPanel />);
  await page.getByRole("button", { name: /Viewing/ }).click();
  await button("AI ASSIST…").click();
  await page.getByRole("menuitem", { name: "Key points" }).click();
  await expect.element(page.getByText("Writing…")).toBeVisible();
  await button("NOTES").click();
  await page.getByRole("button", { name: /School/ }).click();
  // The answer for Viewing arrives while School is open. It must not turn up there.
  held.give({ suggestion: "- very quiet" });
  // Set after the first request has gone out, so only the next one gets this answer.
  given["POST /notes/assist"] = { suggestion: "- call the school" };
  await button("AI ASSIST…").click();
  await page.getByRole("menuitem", { name: "Action items" }).click();
  await expect.element(page.getByText("AI SUGGESTION — ACTION ITEMS (yours to apply)")).toBeVisible();
  await button("APPEND").click();
  // The words run together because text content has no break between two blocks; the suggestion
  // stands on a line of its own.
  await expect.element(body).toHaveTextContent("Ask about the buscall the school");
  // The pressed button goes away with the suggestion, and the focus must not fall to the page's
  // body with it.
  expect(document.activeElement).not.toBe(document.body);

  given["POST /notes/assist"] = refused(400, "The note has no words yet.");
  await button("AI ASSIST…").click();
  await page.getByRole("menuitem", { name: "Summarise" }).click();
  await expect.element(page.getByText("The assistant is unavailable: The note has no words yet.")).toBeVisible();
  // A refusal brings no text, so there must be nothing to press that could replace the note.
  expect(button("REPLACE BODY").query()).toBeNull();
});

test("an earlier version comes back, but not over words that aren't saved without asking", async () => {
  standInHouse(
    answers({
      "GET /notes/N1/versions": [{ version_no: 1, title: "First", body: "loud", ts: "2026-12-01T10:00:00Z" }],
      "POST /notes/N1/restore/1": { ...viewing, title: "First", body: "loud" },
    }),
  );
  await render(<NotesPanel />);
  await page.getByRole("button", { name: /Viewing/ }).click();
  // An unsaved change, without which the question below would have no reason to come.
  await body.fill("Half a thought");
  await button("HISTORY").click();
  await button("RESTORE v1").click();
  // The first press has only asked; the words are replaced by the confirming Restore.
  await expect.element(body).toHaveTextContent("Half a thought");
  await button("Restore").click();
  await expect.element(body).toHaveTextContent("loud");
  await expect.element(page.getByText("RESTORED v1")).toBeVisible();
  expect(page.getByText("VERSION HISTORY").query()).toBeNull();
});

/**
 * The default content "plan" is four bytes long, which the test with two files of one name relies
 * on. The input is found by selector and filled directly, without the system's file dialog.
 */
const choose = async (name = "plan.pdf", content = "plan") => {
  const chooser = document.querySelector<HTMLInputElement>("input[type=file]");
  if (chooser) await userEvent.upload(chooser, new File([content], name));
};
/** The documents that the note has been saved with last. */
const attached = (sent: ReturnType<typeof standInHouse>) =>
  sent.findLast(({ route }) => route === "PATCH /notes/N2")?.body.document_ids;
/**
 * An empty answer to this search means that no file of the name is there yet, so the upload goes
 * ahead.
 */
const VAULT = "GET /documents/search?q=plan.pdf";
const UPLOAD = "POST /workspace/upload-doc";

test.each<[string, object, string]>([
  ["a success without an id", { ok: true }, "UPLOAD REFUSED · plan.pdf"],
  ["one that says why", { ok: false, detail: "The vault is full" }, "UPLOAD REFUSED · plan.pdf"],
  ["a refusal", refused(413, "Too large"), "UPLOAD REFUSED · plan.pdf"],
  ["an unreadable answer", new Response("<html>"), "NO ANSWER — SAVE AGAIN"],
])("a file that isn't filed waits with its note: %s", async (_what, reply, told) => {
  const sent = standInHouse(answers({ [VAULT]: [], [UPLOAD]: reply }));
  await render(<NotesPanel />);
  await page.getByRole("button", { name: /School/ }).click();
  // An empty file is turned down when it is chosen and never joins the note.
  await choose("empty.pdf", "");
  await expect.element(page.getByText("empty.pdf is empty. Please choose another file.")).toBeVisible();
  await choose();
  await button("SAVE").click();
  await expect.element(page.getByText(told)).toBeVisible();
  await expect.element(button("Detach plan.pdf")).toBeVisible();
  // Undefined if no PATCH went out, or if it named no documents. Either way the note doesn't claim
  // a file that isn't filed.
  expect(attached(sent)).toBeUndefined();
  // Without the waiting file nothing stops the save, and the panel returns to the list.
  await button("Detach plan.pdf").click();
  await button("SAVE").click();
  await expect.element(button("NEW NOTE")).toBeVisible();
});

test("a file is filed as its note is saved, for whoever sees the note by then, also by another window", async () => {
  // What a read of the notes gives. A PATCH is answered with the merged note but doesn't change
  // this, so the test alone decides what another window has made of it.
  let there: object = school;
  const given = answers({
    "GET /notes": () => [there],
    "PATCH /notes/N2": (note: object) => ({ ...there, ...note }),
    [VAULT]: [],
    [UPLOAD]: { id: "D2", name: "plan.pdf" },
  });
  const sent = standInHouse(given);
  await render(<NotesPanel />);
  const seen = () => sent.filter(({ route }) => route === UPLOAD).map(({ body }) => body.visibility);
  const save = async () => {
    await button("SAVE").click();
    await expect.element(button("NEW NOTE")).toBeVisible();
    expect(attached(sent)).toEqual(["D2"]);
  };
  await page.getByRole("button", { name: /School/ }).click();
  await choose();
  await button("ONLY ME").click();
  // Choosing a file sends nothing; the upload waits for SAVE and can take the visibility chosen in
  // between.
  expect(seen()).toEqual([]);
  await save();
  await page.getByRole("button", { name: /School/ }).click();
  await choose();
  // Made private elsewhere after the panel opened it, without a press on ONLY ME here.
  there = { ...school, visibility: "private" };
  await save();
  // The first comes from the member's choice, the second from the server's present record, which
  // is newer than what the panel showed.
  expect(seen()).toEqual(["private", "private"]);
});

const staysOpen = page.getByText("Documents already in the vault stay open to those they were filed for.");

test("what lies in the vault already is said to stay open when its note is made private", async () => {
  standInHouse(answers());
  await render(<NotesPanel />);
  await page.getByRole("button", { name: /Viewing/ }).click();
  await expect.element(button("ONLY ME")).toBeVisible();
  // Viewing has a document, D1, but is still open to the firm, so there is nothing to say yet.
  expect(staysOpen.query()).toBeNull();
  await button("ONLY ME").click();
  await expect.element(staysOpen).toBeVisible();
});

test("a file that was filed for the firm is said to stay open, also where its note wasn't saved with it", async () => {
  // The upload succeeds and the PATCH after it fails, so D2 lies in the vault although no saved
  // note names it.
  standInHouse(answers({ [VAULT]: [], [UPLOAD]: { id: "D2" }, "PATCH /notes/N2": refused(500, "") }));
  await render(<NotesPanel />);
  await page.getByRole("button", { name: /School/ }).click();
  await choose();
  await button("SAVE").click();
  await expect.element(page.getByText("SAVE FAILED")).toBeVisible();
  await button("ONLY ME").click();
  // School had no documents before, so it is the upload of D2 alone that brings this up.
  await expect.element(staysOpen).toBeVisible();
});

test("what changes while a file is filed stays open, and an upload whose answer was lost isn't there twice", async () => {
  const held = heldAnswer();
  let vault: object[] = [];
  // The search is expected with the one-letter é, %C3%A9. The file below is named with e and a
  // separate accent, which would be encoded as e%CC%81, so the name has to be composed before it
  // is asked for.
  const given = answers({
    "GET /documents/search?q=caf%C3%A9.pdf": () => vault,
    // The upload may have arrived although its answer is lost, so a later save has to look before
    // it sends the file again.
    [UPLOAD]: () => Promise.reject(new TypeError("Failed to fetch")),
    // Another file of its name.
    "GET /documents/D7": { size: 5 },
    "GET /documents/D8": { size: 4 },
  });
  const sent = standInHouse(given);
  await render(<NotesPanel />);
  await page.getByRole("button", { name: /School/ }).click();
  // As a Mac names it.
  await choose("café.pdf".normalize("NFD"));
  await button("SAVE").click();
  await expect.element(page.getByText("NO ANSWER — SAVE AGAIN")).toBeVisible();
  // By now it may lie in the vault for the firm.
  await button("ONLY ME").click();
  await expect.element(staysOpen).toBeVisible();
  // Two files of the same name now turn up. The chosen one holds "plan", four bytes, so size 4
  // picks D8 and size 5 rules out D7.
  vault = ["D7", "D8"].map((id) => ({ id, title: "café.pdf" }));
  given["PATCH /notes/N2"] = held.answer;
  await button("SAVE").click();
  // Waits until the PATCH is on its way. Being the first one, it also shows that the failed upload
  // stopped the earlier save before its note was written.
  await vi.waitFor(() => expect(sent.filter(({ route }) => route === "PATCH /notes/N2")).toHaveLength(1));
  // Typed while the PATCH is held, which is why the editor stays open after the save with the
  // newer title.
  await title.fill("School bus");
  held.give(school);
  await expect.element(page.getByText("FILED TO THE VAULT — OCR RUNNING")).toBeVisible();
  await expect.element(title).toHaveValue("School bus");
  // Still the one lost upload: the second save took D8 from the vault.
  expect(sent.filter(({ route }) => route === UPLOAD)).toHaveLength(1);
  expect(attached(sent)).toEqual(["D8"]);
});

test("a note whose view is left while its file is filed is one note, and listed", async () => {
  const held = heldAnswer();
  const kept: object[] = [];
  const given = answers({
    "GET /notes": () => [...kept],
    "POST /notes": (note: object) => {
      // Stored at once, so a second POST would show up as a second entry in the check at the end.
      kept.push({ ...note, id: "N9", by_me: true });
      return kept.at(-1);
    },
    "PATCH /notes/N9": (note: object) => Object.assign(kept[0] ?? {}, note),
    [VAULT]: [],
    [UPLOAD]: held.answer,
  });
  const sent = standInHouse(given);
  const view = await render(<NotesPanel />);
  await button("NEW NOTE").click();
  await title.fill("Lift");
  await choose();
  await button("SAVE").click();
  // The view is closed only when the upload has started, so the save is caught in the middle.
  await vi.waitFor(() => expect(sent.some(({ route }) => route === UPLOAD)).toBe(true));
  await view.unmount();
  await render(<NotesPanel />);
  await title.fill("Lift at ten");
  // The save goes on without the view that began it, and the new view knows of it and waits.
  await expect.element(button("SAVE")).toBeDisabled();
  held.give({ id: "D2" });
  await expect.element(page.getByText("Lift", { exact: true })).toBeInTheDocument();
  await button("SAVE").click();
  await expect.element(page.getByRole("button", { name: /Lift at ten/ })).toBeVisible();
  // One note, with the title typed in the second view and the file filed by the first.
  expect(kept).toMatchObject([{ title: "Lift at ten", document_ids: ["D2"] }]);
});

test("what a colleague writes into a note while its file is filed stays there", async () => {
  const held = heldAnswer();
  let note: object = viewing;
  const given = answers({
    "GET /notes": () => [note],
    "PATCH /notes/N1": (sent: object) => {
      note = { ...note, ...sent };
      return note;
    },
    [VAULT]: [],
    [UPLOAD]: held.answer,
  });
  const sent = standInHouse(given);
  await render(<NotesPanel />);
  await page.getByRole("button", { name: /Viewing/ }).click();
  await choose();
  await button("SAVE").click();
  await vi.waitFor(() => expect(sent.some(({ route }) => route === UPLOAD)).toBe(true));
  // A colleague's write that lands while the upload is held, after the panel has begun to save.
  note = { ...viewing, body: "- quiet\n- gate 4711", tags: ["villa", "gate"] };
  held.give({ id: "D2" });
  await expect.element(button("NEW NOTE")).toBeVisible();
  // Neither body nor tags fall back to what the panel had read, and D2 is added behind D1.
  expect(note).toMatchObject({ body: "- quiet\n- gate 4711", tags: ["villa", "gate"], document_ids: ["D1", "D2"] });
});

test("a file that has gone with the page is asked for again, and not forgotten", async () => {
  // The form in which a file that isn't filed yet stands among the document ids: its name and an
  // id of its own. The text can be kept, but no file stands behind it here, as after a reload.
  const waiting = `waiting plan.pdf ${crypto.randomUUID()}`;
  // Must come before the panel is drawn, which then opens straight on this note.
  changeKeptText(
    editedNoteKey(),
    JSON.stringify({ ...openedCopy(readNote(school)), changes: 1, document_ids: [waiting] }),
  );
  const sent = standInHouse(answers({ [VAULT]: [], [UPLOAD]: { id: "D2" } }));
  await render(<NotesPanel />);
  await button("SAVE").click();
  await expect.element(page.getByText("plan.pdf can't be read any more. Attach it again.")).toBeVisible();
  await choose();
  await button("SAVE").click();
  await expect.element(button("NEW NOTE")).toBeVisible();
  // Choosing plan.pdf again takes the place of the waiting entry; otherwise a second id would
  // stand here.
  expect(attached(sent)).toEqual(["D2"]);
});

test("a vault that can't be searched isn't said to have nothing", async () => {
  standInHouse(answers({ "GET /documents/search?q=plan": refused(503, "Database is locked") }));
  await render(<NotesPanel />);
  await button("NEW NOTE").click();
  await page.getByPlaceholder("Search the vault to attach…").fill("plan");
  await button("VAULT").click();
  await expect.element(page.getByRole("alert")).toBeVisible();
  // A failed search and an empty one must read differently, or the member would take the document
  // for missing.
  await expect.element(page.getByText("Nothing matched.")).not.toBeInTheDocument();
});

test("a record is linked from the keyboard", async () => {
  const sent = standInHouse(
    answers({ "GET /notes/link-search?kind=asset&q=lan": [{ id: "AS-1", label: "Lantern Court" }] }),
  );
  await render(<NotesPanel />);
  await page.getByRole("button", { name: /School/ }).click();
  const field = page.getByLabelText("Linked asset");
  await field.fill("lan");
  await expect.element(page.getByRole("button", { name: "Lantern Court" })).toBeVisible();
  // The arrow moves the focus from the field to the first row, and Enter presses that row.
  await userEvent.keyboard("{ArrowDown}{Enter}");
  await expect.element(field).toHaveValue("Lantern Court (AS-1)");
  // The row is gone after the choice, so the picker has to give the focus back to its field.
  await expect.element(field).toHaveFocus();
  await button("SAVE").click();
  await expect.element(button("NEW NOTE")).toBeVisible();
  // The field shows label and id, but only the id is saved.
  expect(sent.find(({ route }) => route === "PATCH /notes/N2")?.body).toMatchObject({ asset_id: "AS-1" });
});

test("notes that can't be read aren't said to be none, and are there once the House answers", async () => {
  let isReady = false;
  // Asked anew at each request, so changing isReady is enough to let the retry succeed.
  standInHouse(answers({ "GET /notes": () => (isReady ? [viewing] : refused(503, "")) }));
  await render(<NotesPanel />);
  await expect.element(page.getByRole("alert")).toHaveTextContent("Your notes could not be read.");
  // An empty list would claim that there are no notes, which a failed read can't know.
  await expect.element(page.getByText(/No notes yet/)).not.toBeInTheDocument();
  isReady = true;
  await button("Retry").click();
  await expect.element(page.getByRole("button", { name: /Viewing/ })).toBeVisible();
});
