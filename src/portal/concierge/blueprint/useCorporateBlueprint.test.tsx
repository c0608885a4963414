import { afterEach, expect, it, vi } from "vitest";
import { renderHook } from "vitest-browser-react";
import { createEmptyCorporateBrief } from "../../../corporate/brief/sanitizeCorporateBrief";
import { heldAnswer, standInHouse } from "../../../session/standInHouse";
import { raise } from "../../../shell/houseEvents";
import { useCorporateBlueprint } from "./useCorporateBlueprint";

const surroundings = { reopenTab: vi.fn(), show: vi.fn(), hide: vi.fn(), say: vi.fn() };

afterEach(() => void vi.unstubAllGlobals());

it("reads the Private Office's records once the member is there, and drops those that come after they left", async () => {
  const projects = heldAnswer();
  const sent = standInHouse({ "GET /corporate/projects": projects.answer });
  const { result, rerender } = await renderHook((isThere?: boolean) =>
    useCorporateBlueprint(isThere ?? false, surroundings),
  );
  expect(sent).toEqual([]);
  await rerender(true);
  await vi.waitFor(() => expect(sent).toHaveLength(7));
  await rerender(false);
  projects.give([{ id: "PR-1" }]);
  await new Promise((resolve) => setTimeout(resolve, 20));
  expect(result.current.store.get().book).toBeNull();

  await rerender(true);
  await vi.waitFor(() => expect(result.current.store.get().book?.projects).toEqual([{ id: "PR-1" }]));
});

it("follows other views", async () => {
  const { result } = await renderHook(() => useCorporateBlueprint(false, surroundings));
  const { store } = result.current;
  const blueprint = createEmptyCorporateBrief({ title: "Fleet ERP" });
  store.change({ blueprint });
  raise("zq:corporate-draft-updated", { sourceId: "cws-1", blueprint, draftId: "CP-1" });
  expect(store.get().draftId).toBe("CP-1");
});
