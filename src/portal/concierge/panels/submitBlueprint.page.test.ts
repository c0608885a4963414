import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { createEmptyCorporateBrief } from "../../../corporate/brief/sanitizeCorporateBrief";
import type { CorporateDraftUpdate } from "../../../corporate/drafts/draftUpdates";
import { refused, standInHouse } from "../../../session/standInHouse";
import { hear } from "../../../shell/houseEvents";
import { type BlueprintDesk, openBlueprintDesk } from "../blueprint/savedBlueprint";
import { submitBlueprint } from "./submitBlueprint";

const surroundings = { reopenTab: vi.fn(), show: vi.fn(), hide: vi.fn(), say: vi.fn() };
const blueprint = createEmptyCorporateBrief({ title: "Fleet ERP" });
const SUBMIT = "POST /corporate/project-draft/CP-1/submit";
let desk: BlueprintDesk;

beforeEach(() => {
  desk = openBlueprintDesk(surroundings);
  desk.store.change({ blueprint });
});
afterEach(() => {
  vi.unstubAllGlobals();
  // `surroundings` is shared by all tests here, and they compare the complete list of `say` calls,
  // so earlier calls have to be cleared.
  vi.clearAllMocks();
});

it("hands a blueprint over once, says so, and offers the draft that is current then", async () => {
  const told: CorporateDraftUpdate[] = [];
  const stopHearing = hear("zq:corporate-draft-updated", (update) => void told.push(update));
  const sent = standInHouse({
    "POST /corporate/project-draft": { id: "CP-1", status: "draft" },
    [SUBMIT]: () => Response.json({ id: "CP-1", status: "submitted" }),
    "GET /corporate/project-draft": { id: "CP-2", blueprint: { title: "Cattle import" } },
  });
  // The second call starts while the first is under way, finds `desk.submitting` set and returns
  // at once.
  await Promise.all([submitBlueprint(desk, () => true), submitBlueprint(desk, () => true)]);
  // By now `submitting` is false again, so this call does get as far as `submit`; the count of
  // three below shows that it sends nothing.
  await submitBlueprint(desk, () => true);
  stopHearing();
  expect(sent).toHaveLength(3);
  expect(surroundings.say.mock.calls).toEqual([["Blueprint CP-1: submitted. Track it under Corporate."]]);
  expect(told).toMatchObject([{ blueprint: null, submitted: "CP-1", submittedClearSummary: true }]);
  // `submit` first sets `savedDraft` to null; CP-2 comes from the reading that follows it.
  expect(desk.store.get()).toMatchObject({ blueprint, submittedId: "CP-1", savedDraft: { id: "CP-2" } });
});

it("stays to be submitted again, without a second draft, when the House didn't take it", async () => {
  const sent = standInHouse({
    "POST /corporate/project-draft": () => Response.json({ id: "CP-1", status: "draft" }),
    [SUBMIT]: refused(500, ""),
  });
  await submitBlueprint(desk, () => true);
  expect(surroundings.say.mock.calls).toEqual([["The House could not record this submission."]]);
  expect(desk.store.get()).toMatchObject({ blueprint, submittedId: null });
  await submitBlueprint(desk, () => true);
  // The first attempt sent requests 0 and 1, so 2 is the second attempt's save. It carries CP-1
  // because `onSaved` had stored that id before the submission was refused.
  expect(sent[2]).toMatchObject({ route: "POST /corporate/project-draft", body: { draft_id: "CP-1" } });
});

it("says nothing to a member who has gone elsewhere", async () => {
  let isHere = true;
  const answer = () => {
    // The member leaves while the draft is being saved, so the step that submits it must not
    // follow: one request in all.
    isHere = false;
    return { id: "CP-1", status: "draft" };
  };
  const sent = standInHouse({ "POST /corporate/project-draft": answer });
  await submitBlueprint(desk, () => isHere);
  expect(sent).toHaveLength(1);
  expect(surroundings.say).not.toHaveBeenCalled();
});

it("leaves a project alone that the member began while the last one was on its way", async () => {
  const next = createEmptyCorporateBrief({ title: "Cattle import" });
  standInHouse({
    "POST /corporate/project-draft": { id: "CP-1", status: "draft" },
    [SUBMIT]: () => {
      // The raised project number is what `isSameProject` compares. `draftId` is set to null here
      // so that a CP-1 written afterwards would show in the last check.
      desk.store.change({ blueprint: next, draftId: null, project: desk.store.get().project + 1 });
      return Response.json({ id: "CP-1", status: "submitted" });
    },
  });
  await submitBlueprint(desk, () => true);
  expect(desk.store.get()).toMatchObject({ blueprint: next, draftId: null, submittedId: null });
});
