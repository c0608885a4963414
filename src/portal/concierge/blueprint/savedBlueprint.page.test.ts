/*
 * Drives the concierge's project from a member's or the House's first move to what the store, the
 * session storage and the other views end up with. Each test works on a fresh desk, and
 * `standInHouse` answers its requests and lists them in `sent`. Actions are called as plain
 * functions on that desk, after which the tests compare `state()`, the mocked `surroundings` and
 * the updates gathered in `told`. Saving and discarding depend on order, so those tests hold
 * answers back or press twice to make calls overlap.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import type { CorporateBrief } from "../../../chat/corporatePrompts/corporateBrief";
import { corporateBooks, knownCorporateBook, OWN_OFFICE } from "../../../corporate/books/corporateBooks";
import { createEmptyCorporateBrief, sanitizeCorporateBrief } from "../../../corporate/brief/sanitizeCorporateBrief";
import { isDraftDismissed } from "../../../corporate/drafts/blueprintStore";
import type { CorporateDraftUpdate } from "../../../corporate/drafts/draftUpdates";
import { heldAnswer, refused, standInHouse } from "../../../session/standInHouse";
import { hear } from "../../../shell/houseEvents";
import {
  type BlueprintDesk,
  dismissBlueprint,
  followDraftUpdate,
  openBlueprintDesk,
  readPrivateOffice,
  resetBlueprint,
  resumeBlueprint,
  savedDraftOf,
  takeReplyBlueprint,
} from "./savedBlueprint";
import { discardBlueprintDraft, saveBlueprintDraft } from "./writeBlueprint";

/**
 * One set of mocks serves all desks here, so their calls must be cleared after each test or counts
 * such as `toHaveBeenCalledOnce` would add up.
 */
const surroundings = { reopenTab: vi.fn(), show: vi.fn(), hide: vi.fn(), say: vi.fn() };
let desk: BlueprintDesk;
let told: CorporateDraftUpdate[];
let stopHearing: () => void;

// Storage is emptied before the desk opens, because a dismissal outlives a desk and would
// otherwise reach the next test.
beforeEach(() => {
  sessionStorage.clear();
  desk = openBlueprintDesk(surroundings);
  told = [];
  // Hears what this desk itself raises, since `tellDraftUpdate` goes out on the same event.
  stopHearing = hear("zq:corporate-draft-updated", (update) => void told.push(update));
});
afterEach(() => {
  stopHearing();
  vi.unstubAllGlobals();
  vi.clearAllMocks();
});

/**
 * Passes the fields through the same sanitizing as a draft from the House, with the brief as its
 * own predecessor; a null result falls back to the unsanitized one.
 */
function brief(fields: Partial<CorporateBrief>): CorporateBrief {
  const made = createEmptyCorporateBrief(fields);
  return sanitizeCorporateBrief(made, { previousBrief: made }) ?? made;
}
const FLEET = brief({ title: "Fleet ERP", objective: "Track the fleet", budget: "AED 1m" });
const CATTLE = brief({ title: "Cattle import", objective: "Import cattle" });
const state = () => desk.store.get();
/**
 * Compares title and id as a pair, so a brief that lands under the wrong id fails too.
 */
const holds = (title: string | undefined, draftId: string | null) => {
  expect([state().blueprint?.title, state().draftId]).toEqual([title, draftId]);
};

describe("a project at the Private Office", () => {
  it("is read with what the Private Office offers", async () => {
    standInHouse({
      "GET /corporate/project-draft": { id: "CP-1", blueprint: { title: "Fleet ERP", objective: "TBD" } },
      "GET /corporate/catalog": { prompt_digest: "Software and companies." },
    });
    // The signal is never aborted, so both answers may be stored. The draft arrives as
    // `savedDraft` only: `blueprint` stays null until the member takes it up, and the placeholder
    // objective "TBD" is read as empty.
    await readPrivateOffice(desk, new AbortController().signal);
    expect(state()).toMatchObject({
      blueprint: null,
      savedDraft: { id: "CP-1", title: "Fleet ERP", completeness: 6, blueprint: { objective: "" } },
      catalog: { prompt_digest: "Software and companies." },
    });
  });

  it("is taken up again, and dismissed until it is another one", () => {
    // With neither a project nor a saved draft, resuming returns before it touches the panel.
    resumeBlueprint(desk);
    expect(surroundings.show).not.toHaveBeenCalled();

    desk.store.change({ savedDraft: savedDraftOf(FLEET, "CP-1") });
    // Given no key, the dismissal takes the draft's own id, which is why CP-1 is stored and CP-2
    // later counts as not dismissed.
    dismissBlueprint(desk);
    expect(sessionStorage.getItem("zq.dismissed.homeCorpDraft")).toBe("CP-1");
    // Also in the next view of this tab.
    desk = openBlueprintDesk(surroundings);
    desk.store.change({ savedDraft: savedDraftOf(FLEET, "CP-1") });
    expect(isDraftDismissed(state())).toBe(true);
    desk.store.change({ savedDraft: savedDraftOf(FLEET, "CP-2") });
    expect(isDraftDismissed(state())).toBe(false);

    // Resuming clears the dismissal, then takes the saved draft over with its id, as nothing is
    // under way.
    resumeBlueprint(desk);
    holds("Fleet ERP", "CP-2");
    expect(sessionStorage).toHaveLength(0);
    expect(surroundings.show).toHaveBeenCalledOnce();
  });

  it("never goes on under the id of one that was submitted or left behind", () => {
    // Nothing is under way and both titles are "Fleet ERP", so the reply continues the saved draft
    // and keeps CP-1.
    desk.store.change({ savedDraft: savedDraftOf(FLEET, "CP-1") });
    takeReplyBlueprint(desk, FLEET);
    expect(state().savedDraft?.id).toBe("CP-1");

    desk = openBlueprintDesk(surroundings);
    desk.store.change({ savedDraft: savedDraftOf(FLEET, "CP-1") });
    // "Cattle import" doesn't match the saved "Fleet ERP", so the first reply gets a null id. The
    // second finds a project under way and looks to the saved draft for its id, which must by then
    // be null rather than CP-1.
    takeReplyBlueprint(desk, CATTLE);
    takeReplyBlueprint(desk, CATTLE);
    expect(state()).toMatchObject({ draftId: null, savedDraft: { id: null, title: "Cattle import" } });

    // After a reset `isBegunAnew` is set, so even an equal title no longer makes the reply a
    // continuation.
    resetBlueprint(desk);
    takeReplyBlueprint(desk, CATTLE);
    expect(state()).toMatchObject({ draftId: null, savedDraft: { id: null, title: "Cattle import" } });

    // A submitted id is final: the reply drops both CP-2 and the mark of its submission, and goes
    // on without an id.
    desk.store.change({ draftId: "CP-2", submittedId: "CP-2" });
    takeReplyBlueprint(desk, FLEET);
    expect(state()).toMatchObject({ draftId: null, submittedId: null, savedDraft: { id: null } });

    // Resuming passes over the submitted project, though its brief is still there, and takes the
    // saved one with its null id.
    desk.store.change({ draftId: "CP-3", submittedId: "CP-3", savedDraft: savedDraftOf(CATTLE, null) });
    resumeBlueprint(desk);
    holds("Cattle import", null);
  });
});

it("taken up by a reply after the view was left keeps what the member typed", () => {
  // Naming the budget in `user_edited_fields` is what protects it: AED 1m outlasts the reply's AED
  // 9m, while the scope, which nobody typed, is filled in.
  const typed = brief({ ...FLEET, user_edited_fields: ["budget"] });
  desk.store.change({ savedDraft: savedDraftOf(typed, "CP-1") });
  takeReplyBlueprint(desk, brief({ title: "Fleet ERP", budget: "AED 9m", scope: "Vans" }));
  expect(state()).toMatchObject({ draftId: "CP-1", blueprint: { budget: "AED 1m", scope: "Vans" } });
});

describe("another view's change", () => {
  const sourceId = "cws-1";
  // The update is spread last, so that a row can replace the foreign `sourceId` with the desk's
  // own.
  const follow = (update: Partial<CorporateDraftUpdate>) => followDraftUpdate(desk, { sourceId, ...update });
  const begin = () => desk.store.change({ blueprint: FLEET, draftId: "CP-1", savedDraft: savedDraftOf(FLEET, "CP-1") });

  // Rows give the update and the title and id expected after it. An absent member leaves its value
  // alone while null clears it, so `blueprint: null` by itself keeps CP-1. Discarding CP-1 clears
  // both because it is the id at hand; discarding CP-9 doesn't match and leaves them. `brief` and
  // `id` stand in where `blueprint` and `draftId` are absent.
  it.each<[string, Partial<CorporateDraftUpdate>, [title: string | undefined, draftId: string | null]]>([
    ["its own", { sourceId: "client-concierge", blueprint: null, draftId: null }, ["Fleet ERP", "CP-1"]],
    ["an edit", { brief: CATTLE, id: "CP-1" }, ["Cattle import", "CP-1"]],
    ["a brief that is cleared", { blueprint: null }, [undefined, "CP-1"]],
    ["another draft's id", { draftId: "CP-2" }, ["Fleet ERP", "CP-2"]],
    [
      "a submission",
      { blueprint: null, draftId: null, submitted: "CP-1", submittedClearSummary: true },
      ["Fleet ERP", "CP-1"],
    ],
    ["its draft discarded", { blueprint: null, draftId: null, discardedId: "CP-1" }, [undefined, null]],
    ["another draft discarded", { blueprint: null, draftId: null, discardedId: "CP-9" }, ["Fleet ERP", "CP-1"]],
  ])("is followed: %s", (_case, update, [title, draftId]) => {
    begin();
    follow(update);
    holds(title, draftId);
  });

  it("is offered as the saved draft, but opens nothing here", () => {
    // No project is open, so brief and id go to `savedDraft` alone; otherwise another view could
    // open a project beside this conversation.
    follow({ blueprint: CATTLE, draftId: "CP-2", submitted: null });
    expect(state()).toMatchObject({
      blueprint: null,
      draftId: null,
      savedDraft: { id: "CP-2", title: "Cattle import" },
    });
  });

  it("marks this project as submitted only when it was this one", () => {
    begin();
    // CP-9 differs from the CP-1 at hand, so `submittedId` isn't touched.
    follow({ submitted: "CP-9" });
    expect(state().submittedId).toBeNull();
    follow({ submitted: "CP-1" });
    expect(state().submittedId).toBe("CP-1");
  });
});

describe("saving", () => {
  it("creates a draft and sends its fields, then only what changes", async () => {
    // The slash in the id shows that it is encoded before it goes into a path.
    const sent = standInHouse({ "POST /corporate/project-draft": { id: "CP/1", status: "draft" } });
    takeReplyBlueprint(desk, FLEET);
    // Taking the reply has raised an update of its own, which is dropped here.
    told = [];
    await saveBlueprintDraft(desk, "budget", "AED 2m");
    expect(sent.map(({ route }) => route)).toEqual([
      "POST /corporate/project-draft",
      "PATCH /corporate/project-draft/CP%2F1",
    ]);
    expect(sent[0]?.body).toMatchObject({
      title: "Fleet ERP",
      fields: { budget: "AED 2m" },
      discovery_state: { workflow_stage: "discovery", completeness: 20 },
    });
    expect(sent[1]?.body).toMatchObject({ title: "Fleet ERP", budget: "AED 2m", user_edited_fields: ["budget"] });
    // The first PATCH carries the whole brief, as the creation sent only a part of it.
    expect(Object.keys(sent[1]?.body ?? {})).toHaveLength(26);

    const edited = { ...(state().blueprint ?? FLEET), budget: "AED 3m" };
    await saveBlueprintDraft(desk, edited, { editedFields: ["budget"], patch: { budget: "AED 3m" } });
    // `toEqual` is strict on purpose: once the draft exists, a patch holds the changed field, the
    // list of edited ones and the completeness, and nothing else.
    expect(sent[2]?.body).toEqual({ budget: "AED 3m", user_edited_fields: ["budget"], completeness: 20 });
    expect(state()).toMatchObject({
      blueprint: { budget: "AED 3m" },
      draftId: "CP/1",
      savedDraft: { id: "CP/1", blueprint: { budget: "AED 3m" } },
    });
    expect(told.at(-1)).toMatchObject({ sourceId: "client-concierge", draftId: "CP/1", submitted: null });
  });

  it("fails with the House's words, and sends what it refused with the next change", async () => {
    const answers = { "POST /corporate/project-draft": refused(500, ""), "PATCH /corporate/project-draft/CP-1": {} };
    const sent = standInHouse(answers);
    await expect(saveBlueprintDraft(desk, FLEET)).rejects.toThrow("Draft create failed (500)");
    // Status 200 alone doesn't count as saved when no draft comes with it.
    answers["POST /corporate/project-draft"] = refused(200, "");
    await expect(saveBlueprintDraft(desk, FLEET)).rejects.toThrow("did not return a confirmed draft");

    // With an id at hand, the next saves go to PATCH instead of POST.
    desk.store.change({ blueprint: FLEET, draftId: "CP-1" });
    answers["PATCH /corporate/project-draft/CP-1"] = refused(503, "");
    const first = { ...FLEET, users: "40 drivers", user_edited_fields: ["users"] };
    const users = saveBlueprintDraft(desk, first, { patch: { users: "40 drivers" } });
    await expect(users).rejects.toThrow("Blueprint save failed (503)");
    // A refused change isn't shown as saved: the store still holds the very same object.
    expect(state().blueprint).toBe(FLEET);

    answers["PATCH /corporate/project-draft/CP-1"] = {};
    const second = { ...first, timeline: "Spring", user_edited_fields: ["users", "timeline"] };
    await saveBlueprintDraft(desk, second, { patch: { timeline: "Spring" } });
    // The second save names only the timeline, yet carries the refused users along. The missing
    // title shows that this isn't simply the whole brief again.
    expect(sent.at(-1)?.body).toMatchObject({ users: "40 drivers", timeline: "Spring" });
    expect(sent.at(-1)?.body).not.toHaveProperty("title");
  });

  it("makes one draft of two quick changes, and keeps a reply that comes meanwhile", async () => {
    const creation = heldAnswer();
    const sent = standInHouse({ "POST /corporate/project-draft": creation.answer });
    takeReplyBlueprint(desk, FLEET);
    // Neither save is awaited, so the second is asked for before the House has given the draft an
    // id.
    const saves = [saveBlueprintDraft(desk, "budget", "AED 2m"), saveBlueprintDraft(desk, "users", "40 drivers")];
    // Waits until the creation is on its way, so that the reply below falls between request and
    // answer.
    await vi.waitFor(() => expect(sent).toHaveLength(1));
    takeReplyBlueprint(desk, brief({ ...FLEET, scope: "Vans and lorries" }));
    creation.give({ id: "CP-1", status: "draft" });
    await Promise.all(saves);
    // A second POST here would mean two drafts for one project.
    expect(sent.map(({ route }) => route.split(" ")[0])).toEqual(["POST", "PATCH", "PATCH"]);
    expect(state().blueprint).toMatchObject({ budget: "AED 2m", users: "40 drivers", scope: "Vans and lorries" });
  });

  it("doesn't bring a project back that the member has left", async () => {
    const creation = heldAnswer();
    standInHouse({ "POST /corporate/project-draft": creation.answer });
    takeReplyBlueprint(desk, FLEET);
    const saved = saveBlueprintDraft(desk, "budget", "AED 2m");
    // The member leaves while the creation is still unanswered. Its result may update the saved
    // draft, but must not reopen the project.
    resetBlueprint(desk);
    creation.give({ id: "CP-1", status: "draft" });
    await saved;
    holds(undefined, null);
    expect(state().savedDraft).toMatchObject({ id: "CP-1", blueprint: { budget: "AED 2m" } });
  });
});

describe("discarding", () => {
  it("offers the draft that comes next, which a second press doesn't reach", async () => {
    const next_draft = { id: "CP-2", blueprint: CATTLE };
    const DISCARD = "DELETE /corporate/project-draft/CP-1";
    const mandates = [{ id: "CP-1" }, { id: "CP-2" }];
    const answers: Record<string, object> = {
      [DISCARD]: { ok: true, next_draft },
      "GET /corporate/mandates": { mandates },
    };
    const sent = standInHouse(answers);
    await corporateBooks.mandates.read(OWN_OFFICE);
    sent.length = 0;
    desk.store.change({ blueprint: FLEET, draftId: "CP-1" });
    // Both presses start before an answer, yet one DELETE goes out. A second could otherwise hit
    // CP-2, the draft offered next.
    await Promise.all([discardBlueprintDraft(desk), discardBlueprintDraft(desk)]);
    expect(sent).toHaveLength(1);
    expect(state()).toMatchObject({ blueprint: null, draftId: null, savedDraft: { id: "CP-2" } });
    // CP-1 leaves the mandates already read, without another request for them.
    expect(knownCorporateBook().mandates).toEqual([{ id: "CP-2" }]);
    expect(told).toMatchObject([
      { draftId: "CP-2", brief: { title: "Cattle import" }, discardedId: "CP-1", submitted: null },
    ]);

    // What the member begins now is no continuation of the draft that is offered.
    takeReplyBlueprint(desk, FLEET);
    // The titles differ, so the new project doesn't inherit CP-2.
    expect(state().savedDraft?.id).toBeNull();
    answers["GET /corporate/project-draft"] = next_draft;
    // Without an id there is nothing to delete at the House: it is only asked for the current
    // draft, and other views hear "working-draft" as the discarded id.
    await discardBlueprintDraft(desk);
    expect(sent.map(({ route }) => route)).toEqual([DISCARD, "GET /corporate/project-draft"]);
    expect(told.at(-1)).toMatchObject({ draftId: null, blueprint: null, discardedId: "working-draft" });
    expect(state().savedDraft?.id).toBe("CP-2");
  });

  // The last row answers with the text "true", which isn't accepted as a confirmation.
  it.each([
    [refused(409, "The House is reading it."), "Unable to discard draft. The House is reading it."],
    [refused(500, ""), "Unable to discard draft."],
    [{ ok: "true" }, "Unable to discard draft. Draft discard was not confirmed by the House."],
  ])("that fails leaves everything and says so: %j", async (answer, said) => {
    standInHouse({ "DELETE /corporate/project-draft/CP-1": answer });
    desk.store.change({ blueprint: FLEET, draftId: "CP-1" });
    await expect(discardBlueprintDraft(desk)).rejects.toThrow();
    // Comparing the whole list of calls also shows that the member is told once.
    expect(surroundings.say.mock.calls).toEqual([[said]]);
    holds("Fleet ERP", "CP-1");
    // Other views hear nothing, or they would drop a draft that still exists.
    expect(told).toEqual([]);
  });
});
