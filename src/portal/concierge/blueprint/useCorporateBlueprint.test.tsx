/*
 * Renders the hook that keeps a desk for the view, and checks when it reads from the House and
 * when it listens. Reading starts with the member's arrival and is aborted when they leave, while
 * updates from other views are followed regardless.
 */
import { afterEach, expect, it, vi } from "vitest";
import { renderHook } from "vitest-browser-react";
import { knownCorporateBook } from "../../../corporate/books/corporateBooks";
import { createEmptyCorporateBrief } from "../../../corporate/brief/sanitizeCorporateBrief";
import { heldAnswer, refused, standInHouse } from "../../../session/standInHouse";
import { raise } from "../../../shell/houseEvents";
import { useCorporateBlueprint } from "./useCorporateBlueprint";

const surroundings = { reopenTab: vi.fn(), show: vi.fn(), hide: vi.fn(), say: vi.fn() };

afterEach(() => void vi.unstubAllGlobals());

it("reads the Private Office's records once the member is there, and drops a draft that comes after they left", async () => {
  // Held back so that the draft can arrive after the member has left.
  const draft = heldAnswer();
  const sent = standInHouse({
    "GET /corporate/project-draft": draft.answer,
    "GET /corporate/projects": { projects: [{ id: "PR-1" }] },
    "GET /corporate/projects/PR-1/milestones": { milestones: [{ id: "M-1" }] },
    "GET /corporate/quotes": refused(500, "Not now."),
  });
  const { result, rerender } = await renderHook((isThere?: boolean) =>
    useCorporateBlueprint(isThere ?? false, surroundings),
  );
  // Away from the Private Office, not one request goes out.
  expect(sent).toEqual([]);
  await rerender(true);
  await vi.waitFor(() => expect(sent).toHaveLength(8));
  // The refused quotes stay undefined and don't keep projects or milestones from being stored.
  const book = { projects: [{ id: "PR-1" }], milestones: { "PR-1": [{ id: "M-1" }] }, quotes: undefined };
  await vi.waitFor(() => expect(knownCorporateBook()).toMatchObject(book));
  await rerender(false);
  // Leaving has aborted the signal, so this answer must be ignored. The short wait gives it time
  // to arrive, or the check would pass too early.
  draft.give({ id: "CP-1", blueprint: { title: "Fleet ERP" } });
  await new Promise((resolve) => setTimeout(resolve, 20));
  expect(result.current.store.get().savedDraft).toBeNull();
});

it("follows other views", async () => {
  const { result } = await renderHook(() => useCorporateBlueprint(false, surroundings));
  const { store } = result.current;
  const blueprint = createEmptyCorporateBrief({ title: "Fleet ERP" });
  // An open project is needed here: without one, the update would change only the saved draft and
  // leave `draftId` null.
  store.change({ blueprint });
  raise("zq:corporate-draft-updated", { sourceId: "cws-1", blueprint, draftId: "CP-1" });
  expect(store.get().draftId).toBe("CP-1");
});
