/*
 * Runs the desk's hook against a stood-in House and checks when it reads and what it lets into its
 * store. The first test holds a draft's answer back until the member has left; the second changes
 * a row of the mandates between two refreshes of the books.
 */
import { afterEach, expect, it, vi } from "vitest";
import { renderHook } from "vitest-browser-react";
import { heldAnswer, refused, standInHouse } from "../../session/standInHouse";
import { corporateBooks, knownCorporateBook, OWN_OFFICE } from "../books/corporateBooks";
import { createEmptyCorporateBrief } from "../brief/sanitizeCorporateBrief";
import { standInProjectHost } from "./standInProjectHost";
import { useProjectDesk } from "./useProjectDesk";

const host = standInProjectHost();

afterEach(() => void vi.unstubAllGlobals());

it("reads the Private Office's records once the member is there, and drops a draft that comes after they left", async () => {
  const draft = heldAnswer();
  const sent = standInHouse({
    "GET /corporate/project-draft": draft.answer,
    "GET /corporate/projects": { projects: [{ id: "PR-1" }] },
    "GET /corporate/projects/PR-1/milestones": { milestones: [{ id: "M-1" }] },
    "GET /corporate/quotes": refused(500, "Not now."),
  });
  const { result, rerender } = await renderHook((isThere?: boolean) => useProjectDesk(isThere ?? false, host));
  // Without an argument the hook takes the member to be elsewhere, so nothing may have been asked
  // yet.
  expect(sent).toEqual([]);
  await rerender(true);
  await vi.waitFor(() => expect(sent).toHaveLength(8));
  const book = { projects: [{ id: "PR-1" }], milestones: { "PR-1": [{ id: "M-1" }] }, quotes: undefined };
  await vi.waitFor(() => expect(knownCorporateBook()).toMatchObject(book));
  await rerender(false);
  // Leaving has aborted the signal, so readCurrentDraft finds that it is no longer current and
  // stops before it changes the store.
  draft.give({ id: "CP-1", blueprint: { title: "Fleet ERP" } });
  // A dropped answer leaves no sign to wait for, so the test gives it 20 ms in which it could
  // still wrongly arrive.
  await new Promise((resolve) => setTimeout(resolve, 20));
  expect(result.current.store.get().savedDraft).toBeNull();
});

it("shows a submitted project as the books have it, once they know of its submission", async () => {
  const row = { id: "CP-1", status: "draft", fields: { blueprint: { title: "Fleet ERP", scope: "Vans" } } };
  // The answer is built from `row` at each request, so changing that object below changes what the
  // next refresh brings.
  standInHouse({ "GET /corporate/mandates": () => ({ mandates: [row] }) });
  const { result } = await renderHook(() => useProjectDesk(true, host));
  const { store } = result.current;
  const blueprint = createEmptyCorporateBrief({ title: "Fleet ERP", scope: "Vans and boats" });
  store.change({ blueprint, draftId: "CP-1", submittedId: "CP-1" });
  await corporateBooks.mandates.refresh(OWN_OFFICE);
  // The row is still a draft, so its "Vans" is older than "Vans and boats" on screen. `toBe`
  // checks that the very same object stayed.
  expect(store.get().blueprint).toBe(blueprint);
  Object.assign(row, { status: "submitted", fields: { blueprint: { title: "Fleet ERP", scope: "Ships" } } });
  await corporateBooks.mandates.refresh(OWN_OFFICE);
  expect(store.get().blueprint).toMatchObject({ scope: "Ships" });
});
