/*
 * Tests the blueprint pane as its user meets it: correcting fields, undoing, submitting, and
 * saving a PDF. Host plays the part of whoever shows the pane: it keeps the newest blueprint in
 * state, applies each edit at once and then passes it to the save mock. Tests steer it from
 * outside through held, which is the current blueprint, through reply, which changes it as another
 * writer would, and through save, which can be made to fail.
 */
import { useState } from "react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { render } from "vitest-browser-react";
import type { CorporateBrief } from "../../chat/corporatePrompts/corporateBrief";
import { clearAllClientSessionCaches } from "../../session/sessionCaches";
import { refused, standInHouse } from "../../session/standInHouse";
import { watchFiles } from "../../ui/files/watchFiles";
import { createEmptyCorporateBrief } from "../brief/sanitizeCorporateBrief";
import { editBlueprint } from "../drafts/blueprintEdit";
import { newDraft, settleDraft } from "../drafts/draftSaves";
import type { EditBlueprint } from "./amendBrief";
import { closeOpenEditors, hasUnsavedEditors } from "./editors/openEditors";
import { ProjectPresentation } from "./ProjectPresentation";

/**
 * The starting point that the tests count on, such as "By May" for the timeline. A test that needs
 * other content spreads it into a new object.
 */
const boats = createEmptyCorporateBrief({
  title: "Booking of the boats",
  workflow_stage: "requirements",
  objective: "Let guests book",
  business_type: "Hotels",
  users: "200 guests",
  timeline: "By May",
});

/**
 * An editable field is a button named by label and value, such as "Timeline: By June". A string
 * must match the whole name; tests that don't care about the value use a pattern.
 */
const button = (name: string | RegExp) => page.getByRole("button", { name, exact: true });
const submit = button("SUBMIT TO THE HOUSE");
const undo = button("UNDO LAST CHANGE");

/** The newest blueprint, as whoever shows the pane has it. */
let held: CorporateBrief;
/**
 * Merges fields into the blueprint without going through onEdit, so the pane sees a change that
 * isn't its user's own.
 */
let reply: (fields: Partial<CorporateBrief>) => void;
/**
 * Succeeds unless a test makes it reject. Its second argument tells which fields were edited and
 * the patch.
 */
const save = vi.fn<EditBlueprint>();
const onSubmit = vi.fn();

interface HostProps {
  brief?: CorporateBrief;
  draftId?: string | null;
  submitted?: string;
}

function Host({ brief = boats, draftId = "CP-1", submitted }: HostProps) {
  const [blueprint, setBlueprint] = useState(brief);
  // Set anew at each render, so edit below builds on the newest blueprint, and tests can read the
  // result without looking at the page.
  held = blueprint;
  reply = (fields) => setBlueprint((now) => ({ ...now, ...fields }));
  const edit: EditBlueprint = async (changed, details) => {
    // The change is shown before it is saved, so a refused save leaves it on screen. The rejection
    // of save then passes on to the pane, which has to tell of it.
    setBlueprint(editBlueprint(held, changed, details).brief);
    await save(changed, details);
  };
  const ways = { onEdit: edit, onSubmit, submitted };
  return <ProjectPresentation brief={blueprint} draftId={draftId} project={1} {...ways} />;
}

/**
 * Opens the field's editor, replaces its whole text and commits with Enter. The text goes through
 * the keyboard syntax, so braces and square brackets in it would be read as keys.
 */
async function amend(name: RegExp, text: string) {
  await button(name).click();
  await userEvent.keyboard(`{Control>}a{/Control}${text}{Enter}`);
}

// Text typed into an editor outlasts its view, so what one test leaves behind mustn't reach the
// next.
beforeEach(() => {
  clearAllClientSessionCaches();
  sessionStorage.clear();
});
// Resetting also drops calls and any rejection that was queued but not used.
afterEach(() => {
  vi.unstubAllGlobals();
  vi.resetAllMocks();
});

test("a field is corrected twice and taken back; what a reply has written since stays", async () => {
  await render(<Host />);
  await expect.element(undo).not.toBeInTheDocument();
  await amend(/^Timeline/, "By June");
  await expect.element(page.getByRole("status")).toHaveTextContent("Saved ✓");
  await expect.element(button("Timeline: By June")).toHaveFocus();
  await amend(/^Timeline/, "By July");
  // The second save names only its own change, not the sum of both corrections.
  expect(save.mock.lastCall?.[1]).toEqual({ editedFields: ["timeline"], patch: { timeline: "By July" } });
  // Arrives after both corrections. Undo must take back the timeline alone; putting back a whole
  // earlier blueprint would lose this text.
  reply({ architecture: "An app for guests" });
  await undo.click();
  await expect.element(button("Timeline: By June")).toBeVisible();
  await undo.click();
  await expect.element(button("Timeline: By May")).toBeVisible();
  await expect.element(undo).not.toBeInTheDocument();
  // With both corrections undone, the field no longer counts as edited by the user.
  expect(held).toMatchObject({ timeline: "By May", architecture: "An app for guests", user_edited_fields: [] });
});

test("ten corrections can be taken back, and a refused one stays on screen with the House's reason", async () => {
  await render(<Host />);
  // Eleven corrections, "Step 0" to "Step 10", one more than can be taken back. The oldest way
  // back, to the empty stage, is dropped.
  for (let at = 0; at < 11; at++) await amend(/^Stage/, `Step ${at}`);
  save.mockRejectedValueOnce(new Error("The House is closed."));
  // This undo goes from "Step 10" to "Step 9" and its save is refused, yet it stays and counts as
  // one of the ten. The nine undos below then end at "Step 0".
  await undo.click();
  await expect.element(page.getByRole("status")).toHaveTextContent("The House is closed.");
  await expect.element(button("Stage: Step 9")).toBeVisible();
  for (let at = 0; at < 9; at++) await undo.click();
  await expect.element(undo).not.toBeInTheDocument();
  expect(held.stage).toBe("Step 0");
});

test("that a change wasn't saved is told until the project is submitted with it, and stays where it came too late", async () => {
  const { rerender } = await render(<Host />);
  save.mockRejectedValueOnce(new Error("Save failed (503)"));
  await amend(/^Timeline/, "By June");
  const told = page.getByRole("status").first();
  await expect.element(told).toHaveTextContent("Save failed (503)");
  // The submission carries the unsaved change with it, so the message has nothing left to tell.
  await rerender(<Host submitted="CP-1" />);
  await expect.element(told).toBeEmptyDOMElement();

  await rerender(<Host />);
  // Here the submission arrives while the save is still under way, and the save fails afterwards.
  // The submission can't have cleared this message, so it must stay.
  save.mockImplementationOnce(async () => {
    void rerender(<Host submitted="CP-1" />);
    throw new Error("Submitted without it.");
  });
  await amend(/^Timeline/, "By July");
  await expect.element(told).toHaveTextContent("Submitted without it.");
});

test("what is typed outlasts the view and goes along to the first draft, until it is given up", async () => {
  const draft = newDraft({ body: (content) => ({ ...content }), notCreated: String, notSaved: String });
  const first = await render(<Host draftId={null} />);
  await button(/^Timeline/).click();
  await userEvent.keyboard("{Control>}a{/Control}{Delete}");
  // Null stands for a blueprint without a draft. Text that was emptied counts as unsaved too.
  expect(hasUnsavedEditors(null)).toBe(true);
  // The view is gone before the draft gets its id, so the typed text has to be kept outside the
  // component and moved from null to "CP-1".
  await first.unmount();
  settleDraft(draft, { id: "CP-1", status: "draft" });
  expect([hasUnsavedEditors(null), hasUnsavedEditors("CP-1")]).toEqual([false, true]);

  await render(<Host />);
  const field = page.getByRole("textbox", { name: "Timeline" });
  await expect.element(field).toHaveValue("");
  // An editor that comes back with its view mustn't take the focus, unlike one that was just
  // opened by a click.
  await expect.element(field).not.toHaveFocus();
  await field.click();
  // Escape gives up the text, shows the stored value again and hands the focus back to the field's
  // button.
  await userEvent.keyboard("{Escape}");
  await expect.element(button("Timeline: By May")).toHaveFocus();
  expect(hasUnsavedEditors("CP-1")).toBe(false);
  expect(save).not.toHaveBeenCalled();
});

test("a submission first saves the open editors; it waits for one that can't be saved, and for a save that fails", async () => {
  await render(<Host />);
  await button(/^Title/).click();
  await userEvent.keyboard("{Control>}a{/Control}{Delete}");
  await button("AMEND SERVICES").click();
  // Typed but never added with a button of its own; the submission must still take it up as a
  // service.
  await page.getByPlaceholder("Add custom service…").fill("Boat registry");
  await submit.click();
  await expect.element(page.getByRole("alert")).toHaveTextContent("This field cannot be empty.");
  // The services could be saved, but one editor that can't be saved holds back the whole
  // submission, so nothing is sent in part.
  expect(save).not.toHaveBeenCalled();

  await page.getByRole("textbox", { name: "Title" }).fill("Boats");
  await expect.element(page.getByRole("alert")).not.toBeInTheDocument();
  save.mockRejectedValueOnce(new Error("The House is closed."));
  await submit.click();
  await expect.element(page.getByRole("status")).toHaveTextContent("The House is closed.");
  expect(onSubmit).not.toHaveBeenCalled();
  // After a failed save the typed text still counts as unsaved, so the next attempt sends it
  // again.
  expect(hasUnsavedEditors("CP-1")).toBe(true);

  await submit.click();
  await vi.waitFor(() => expect(onSubmit).toHaveBeenCalledOnce());
  // Both editors go into one save with one patch, before onSubmit is called.
  expect(save.mock.lastCall?.[1]).toMatchObject({ patch: { title: "Boats", services: ["Boat registry"] } });
  expect(hasUnsavedEditors("CP-1")).toBe(false);
});

test("rows are added, moved and taken out by keyboard; a list offers as many as are stored", async () => {
  await render(<Host brief={{ ...boats, assumptions: Array.from({ length: 11 }, (_, at) => `Row ${at}`) }} />);
  await button("+ ADD MILESTONE").click();
  // No click in between: a new row takes the focus, so typing goes straight into it.
  await userEvent.keyboard("First boat");
  await button("+ ADD MILESTONE").click();
  await userEvent.keyboard("All boats");
  await button("Move milestone 2 up").click();
  // The moved row is now the first and can't go further up, so the focus goes to its other button.
  await expect.element(button("Move milestone 1 down")).toHaveFocus();
  await button("SAVE MILESTONES").click();
  // A phase belongs to its row and moves along with it; it isn't numbered again by position.
  expect(held.milestones.map(({ phase, title }) => [phase, title])).toEqual([
    ["Phase 2", "All boats"],
    ["Phase 1", "First boat"],
  ]);

  await button("AMEND LIST").click();
  await button("+ ADD ASSUMPTION").click();
  await userEvent.keyboard("The last one");
  // Eleven rows and this one make twelve, the most that the list offers, so the button goes.
  // Taking out a row brings it back.
  await expect.element(button("+ ADD ASSUMPTION")).not.toBeInTheDocument();
  await button("Remove item 1").click();
  await button("+ ADD ASSUMPTION").click();
  // Saves while the newest row is still blank. That row is dropped: 11 + 1 - 1 + 1 blank leaves 11
  // stored.
  await userEvent.keyboard("{Control>}{Enter}{/Control}");
  expect(held.assumptions).toHaveLength(11);
  expect(held.assumptions.at(-1)).toBe("The last one");
  closeOpenEditors("CP-1");
});

// Both ways of saving must merge the editor's own changes into the newest list instead of writing
// back the list it was opened with.
test.each(["its own save", "a submission"])(
  "what another window adds to a list beneath its editor stays at %s",
  async (way) => {
    await render(<Host brief={{ ...boats, services: ["Boat registry", "Berths"], assumptions: ["Calm sea"] }} />);
    await button("AMEND SERVICES").click();
    await button("Remove Boat registry").click();
    await button("AMEND LIST").click();
    await page.getByRole("textbox", { name: /, 1$/ }).fill("Calm sea in May");
    // Comes while both editors are open with changes that aren't saved.
    reply({ services: ["Boat registry", "Berths", "Crew hire"], assumptions: ["Calm sea", "Two piers"] });
    if (way === "a submission") await submit.click();
    else {
      // Fill left the focus in the list's row, so the keys save that editor; the services are
      // saved by the button in their own group.
      await userEvent.keyboard("{Control>}{Enter}{/Control}");
      await page.getByRole("group", { name: "Services" }).getByRole("button", { name: /^SAVE/i }).click();
    }
    // Only the removal is applied: "Boat registry" goes, and "Crew hire", which the editor never
    // listed at its opening, stays.
    await vi.waitFor(() => expect(held.services).toEqual(["Berths", "Crew hire"]));
    expect(held.assumptions).toEqual(["Calm sea in May", "Two piers"]);
  },
);

test("a saved PDF shows what is on screen", async () => {
  const { saved } = watchFiles();
  // A function, because the body of a Response can be read only once and more than one request is
  // answered.
  const pdf = () => new Response("%PDF", { headers: { "Content-Type": "application/pdf" } });
  const sent = standInHouse({ "POST /export/blueprint": pdf });
  await render(<Host />);
  const download = button("DOWNLOAD PDF");
  await download.click();
  await vi.waitFor(() => expect(saved).toHaveLength(1));
  await download.click();
  await vi.waitFor(() => expect(saved).toHaveLength(2));
  // Two files were saved from one request: as long as the blueprint is unchanged, the PDF that was
  // made is used again. The correction below makes it outdated and causes the second request.
  expect(sent).toHaveLength(1);
  await amend(/^Timeline/, "By June");
  await download.click();
  await vi.waitFor(() => expect(saved).toHaveLength(3));
  expect(sent).toMatchObject([
    { body: { blueprint: { timeline: "By May" }, draft_id: "CP-1", status: "DRAFT · COLLECTING REQUIREMENTS" } },
    { body: { blueprint: { timeline: "By June" } } },
  ]);
});

test("a PDF that the House can't make in any way is told", async () => {
  const { saved } = watchFiles();
  // Both export routes refuse, so no way to a file is left: the alert must appear and nothing may
  // be saved.
  standInHouse({ "POST /export/blueprint": refused(503, ""), "POST /export/chat": refused(503, "") });
  await render(<Host />);
  await button("DOWNLOAD PDF").click();
  await expect.element(page.getByRole("alert")).toHaveTextContent("The House couldn't make that file.");
  expect(saved).toEqual([]);
});

test("a blueprint that can only be read shows what there is, and no editor", async () => {
  standInHouse({ "POST /export/blueprint": refused(503, "Later") });
  // Without onEdit the pane can only be read. The scope is filled with "TBD" to show that prose
  // appears whenever it isn't empty.
  await render(<ProjectPresentation brief={{ ...boats, scope: "TBD" }} submitted="CP-1" onSubmit={onSubmit} />);
  await expect.element(page.getByText("SUBMITTED · CP-1")).toBeVisible();
  const headings = page
    .getByRole("heading", { level: 3 })
    .elements()
    .map(({ textContent }) => textContent);
  // Empty lists, advice and estimate have no heading here, while the milestones keep theirs
  // without any entry.
  expect(headings).toEqual(["CONFIRMED BRIEF PARAMETERS", "THE OBJECTIVE", "SCOPE OF MANDATE", "MILESTONES"]);
  const buttons = page
    .getByRole("button")
    .elements()
    .map(({ textContent }) => textContent);
  expect(buttons).toEqual(["PREVIEW PDF", "DOWNLOAD PDF"]);
});
