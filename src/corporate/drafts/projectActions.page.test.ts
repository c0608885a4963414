import { afterEach, beforeEach, describe, expect, it, onTestFinished, vi } from "vitest";
import type { CorporateBrief } from "../../chat/corporatePrompts/corporateBrief";
import { changeKeptText, readKeptText } from "../../session/keptText/useKeptText";
import { asRecord } from "../../session/requests/replyFields";
import { clearAllClientSessionCaches } from "../../session/sessionCaches";
import { heldAnswer, refused, standInHouse } from "../../session/standInHouse";
import { hear, raise } from "../../shell/houseEvents";
import { placeOfEditor } from "../blueprint/editors/openEditors";
import { corporateBooks, knownCorporateBook, OWN_OFFICE } from "../books/corporateBooks";
import { createEmptyCorporateBrief } from "../brief/sanitizeCorporateBrief";
import { readFinishedReply } from "../conversation/finishedReply";
import { isDraftDismissed } from "./blueprintStore";
import { readBlueprint } from "./draftContent";
import { draftAsRead, draftWithId, savesAtRest } from "./draftSaves";
import type { CorporateDraftUpdate } from "./draftUpdates";
import {
  discardBlueprintDraft,
  dismissBlueprint,
  enterConversation,
  resetBlueprint,
  resumeBlueprint,
  takeReplyBlueprint,
} from "./projectActions";
import {
  openCorporateDraft,
  putProjectAside,
  saveBeforeClosing,
  saveBlueprintDraft,
  saveCorporateDraft,
  startNewCorporateProject,
  submitBlueprint,
} from "./projectChoices";
import {
  followDrafts,
  followDraftUpdate,
  openProjectDesk,
  type ProjectDesk,
  type ProjectHost,
  readPrivateOffice,
  savedDraftOf,
  showProject,
} from "./projectDesk";
import { standInProjectHost } from "./standInProjectHost";

const DRAFT = "/corporate/project-draft";
/**
 * This route also takes a whole draft that has an id already, which then goes along as `draft_id`.
 * A `CREATE` among the requests therefore doesn't by itself mean a second draft.
 */
const CREATE = `POST ${DRAFT}`;
let said: string[];
let failed: string[];
let desk: ProjectDesk;
let told: CorporateDraftUpdate[];
let stops: (() => void)[];

/**
 * Made once for all tests. Its functions read `said` and `failed` when they are called, so they
 * write to the arrays that `beforeEach` has put there last.
 */
const host = standInProjectHost({
  show: vi.fn(),
  say: (text) => void said.push(text),
  // An empty text isn't recorded, so a check that `failed` is empty still holds when a failure is
  // merely cleared.
  fail: (text) => void (text && failed.push(text)),
});

/**
 * Opens a desk that hears of drafts and of other views' updates. A test that calls it again gets
 * the next view of the same tab; the earlier desk keeps listening until `afterEach`, because its
 * stops are collected too.
 */
function openDesk(more: Partial<ProjectHost> = {}): ProjectDesk {
  const opened = openProjectDesk({ ...host, ...more });
  stops.push(
    followDrafts(opened),
    hear("zq:corporate-draft-updated", (update) => followDraftUpdate(opened, update)),
  );
  return opened;
}

beforeEach(() => {
  // Some of what is kept outlives a desk, as the tests that open a second one show. A new desk
  // alone wouldn't keep the tests apart.
  clearAllClientSessionCaches();
  // Has to come before `openDesk`, which adds to `stops`.
  [said, failed, told, stops] = [[], [], [], []];
  desk = openDesk();
  stops.push(hear("zq:corporate-draft-updated", (update) => void told.push(update)));
});
afterEach(async () => {
  for (const stop of stops) stop();
  await savesAtRest();
  vi.unstubAllGlobals();
  // `host.show` is shared by all tests, and some count its calls.
  vi.clearAllMocks();
});

/**
 * Gives a brief the form in which the code reads one. Where `readBlueprint` yields nothing, the
 * brief is used as it was created.
 */
const brief = (fields: Partial<CorporateBrief>) =>
  readBlueprint(createEmptyCorporateBrief(fields)) ?? createEmptyCorporateBrief(fields);
const FLEET = brief({ title: "Fleet ERP", objective: "Track the fleet", budget: "AED 1m" });
const CATTLE = brief({ title: "Cattle import", objective: "Import cattle" });
/**
 * Reads the store at each call, so a check after an `await` sees what is there by then.
 */
const state = () => desk.store.get();
/**
 * Compares title and id together, since the right brief under the wrong id would be saved over
 * another draft. An undefined title means that no project is open.
 */
const holds = (title: string | undefined, draftId: string | null) => {
  expect([state().blueprint?.title, state().draftId]).toEqual([title, draftId]);
};
/**
 * Makes a draft that counts as read from the House, without a request.
 */
const stored = (id: string, blueprint: CorporateBrief) => draftAsRead(host.form, id, { blueprint });
/**
 * Puts a draft up to be resumed and opens nothing: `blueprint` and `draftId` stay as they are.
 * `begin` is the one that opens it.
 */
const offer = (id: string, blueprint: CorporateBrief) =>
  desk.store.change({ savedDraft: savedDraftOf(stored(id, blueprint)) });
const begin = (id: string, blueprint: CorporateBrief) => showProject(desk, stored(id, blueprint));
/**
 * Leaves reads out, so that a test can pin the exact order of writes without depending on when the
 * desk reads.
 */
const routes = (sent: { route: string }[]) =>
  sent.map(({ route }) => route).filter((route) => !route.startsWith("GET"));

describe("a project at the Private Office", () => {
  it("is read with what the Private Office offers", async () => {
    standInHouse({
      "GET /corporate/project-draft": { id: "CP-1", blueprint: { title: "Fleet ERP", objective: "TBD" } },
      "GET /corporate/catalog": { prompt_digest: "Software and companies." },
    });
    await readPrivateOffice(desk, new AbortController().signal);
    // The objective "TBD" is read as empty, so the title alone counts and completeness is 6.
    // `blueprint` stays null because the draft is offered, not opened.
    expect(state()).toMatchObject({
      blueprint: null,
      savedDraft: { id: "CP-1", title: "Fleet ERP", completeness: 6, blueprint: { objective: "" } },
      catalog: { prompt_digest: "Software and companies." },
    });
  });

  it.each([
    ["draft", "CP-1"],
    ["submitted", undefined],
  ])("is offered again only while it is a draft, where the House names it: %s", async (status, offered) => {
    const blueprint = { title: "Fleet ERP" };
    // The answer to the discard names CP-1 without a status. Whether it may be offered has to come
    // from what was read of it, here or by its id.
    standInHouse({
      [`GET ${DRAFT}`]: { id: "CP-1", status, blueprint },
      [`GET ${DRAFT}?draft_id=CP-1`]: { id: "CP-1", status, blueprint },
      [`DELETE ${DRAFT}/CP-2`]: { ok: true, next_draft: { id: "CP-1", blueprint } },
    });
    await readPrivateOffice(desk, new AbortController().signal);
    expect(state().savedDraft?.id).toBe(offered);
    // A second project is opened only to be discarded, so that CP-1 comes up again by the other
    // way: as the next draft instead of the first read.
    begin("CP-2", CATTLE);
    await discardBlueprintDraft(desk);
    expect(state().savedDraft?.id).toBe(offered);
  });

  it("isn't offered after a discard when it was submitted before this page was opened", async () => {
    // Nothing has been read before in this test, so only the read by id can tell that CP-1 is
    // submitted; the discard's own answer doesn't say so.
    standInHouse({
      [`GET ${DRAFT}?draft_id=CP-1`]: { id: "CP-1", status: "submitted", blueprint: FLEET },
      [`DELETE ${DRAFT}/CP-2`]: { ok: true, next_draft: { id: "CP-1", blueprint: FLEET } },
    });
    begin("CP-2", CATTLE);
    await discardBlueprintDraft(desk);
    expect(state().savedDraft).toBeNull();
  });

  it("is taken up again, and dismissed until it is another one", () => {
    // With nothing offered, resuming does nothing and doesn't bring the view forward.
    resumeBlueprint(desk);
    expect(host.show).not.toHaveBeenCalled();

    offer("CP-1", FLEET);
    dismissBlueprint(desk);
    expect(sessionStorage.getItem("zq.dismissed.homeCorpDraft")).toBe("CP-1");
    // Also in the next view of this tab.
    desk = openDesk();
    offer("CP-1", FLEET);
    expect(isDraftDismissed(state())).toBe(true);
    // A dismissal belongs to one id: CP-1 stays dismissed in the next view, while CP-2 is offered.
    offer("CP-2", FLEET);
    expect(isDraftDismissed(state())).toBe(false);

    resumeBlueprint(desk);
    holds("Fleet ERP", "CP-2");
    // Taking a draft up also removes the stored dismissal, or the same draft would stay hidden
    // after it is put aside again.
    expect(sessionStorage).toHaveLength(0);
    expect(host.show).toHaveBeenCalledOnce();
  });

  it("never goes on under the id of one that was submitted or left behind", () => {
    // No answers are set, so no project gets an id from the House and each id seen below was there
    // already.
    standInHouse();
    offer("CP-1", FLEET);
    // The reply says the same as the offered draft, so it goes on under CP-1.
    takeReplyBlueprint(desk, FLEET);
    expect(state().savedDraft?.id).toBe("CP-1");

    desk = openDesk();
    offer("CP-1", FLEET);
    // This reply is about something else than CP-1, so it begins a project without an id. The
    // second, equal reply must not change that or fall back on CP-1.
    takeReplyBlueprint(desk, CATTLE);
    takeReplyBlueprint(desk, CATTLE);
    expect(state()).toMatchObject({ draftId: null, savedDraft: { id: null, title: "Cattle import" } });

    begin("CP-2", CATTLE);
    desk.store.change({ submittedId: "CP-2" });
    // Even a later reply to the same view starts afresh after a submission: both `draftId` and
    // `submittedId` are cleared, so nothing more is written to CP-2.
    takeReplyBlueprint(desk, FLEET);
    expect(state()).toMatchObject({ draftId: null, submittedId: null, savedDraft: { id: null } });
  });

  it("taken up by a reply after the view was left keeps what the member typed", () => {
    standInHouse();
    // Only `budget` is marked as typed by the member. The reply's AED 9m therefore loses to AED
    // 1m, while its `scope`, which was empty, is taken over.
    offer("CP-1", brief({ ...FLEET, user_edited_fields: ["budget"] }));
    takeReplyBlueprint(desk, brief({ title: "Fleet ERP", budget: "AED 9m", scope: "Vans" }));
    expect(state()).toMatchObject({ draftId: "CP-1", blueprint: { budget: "AED 1m", scope: "Vans" } });
  });
});

describe("a conversation's own project", () => {
  // Has the same title as `CLINIC`, so a match by title alone would pick the wrong draft. The
  // objectives tell them apart.
  const FLATS = brief({ title: "Holding company", objective: "Hold my flats", budget: "AED 1m" });
  const CLINIC = brief({ title: "Holding company", objective: "Hold the clinic", budget: "AED 2m" });
  const OWN = `GET ${DRAFT}?draft_id=CP-1`;
  /** A page has just opened: what was saved last is offered, and the conversation tells the id of another one. */
  const enter = async (answers: Record<string, object>) => {
    // The caller's answers are spread last and so replace these defaults.
    const sent = standInHouse({ [`PATCH ${DRAFT}/CP-1`]: {}, [CREATE]: { id: "CP-NEW", status: "draft" }, ...answers });
    // The draft saved last is offered before the conversation names its own, so a test fails if
    // the offer wins.
    offer("CP-2", CLINIC);
    enterConversation(desk, draftWithId(host.form, "CP-1"));
    await savesAtRest();
    return sent;
  };

  it("is at hand again with all that the House has of it, whatever was saved last", async () => {
    await enter({ [OWN]: { id: "CP-1", blueprint: FLATS } });
    await vi.waitFor(() => holds("Holding company", "CP-1"));
    expect(state().savedDraft).toMatchObject({ id: "CP-1", blueprint: { objective: "Hold my flats" } });
    // Title and objective both differ from CP-1, so likeness can't bind this reply to it. The id
    // that the conversation told does.
    takeReplyBlueprint(desk, brief({ ...FLATS, title: "Another name", objective: "In other words" }));
    holds("Another name", "CP-1");
  });

  it("isn't lost while the House can't be asked for it: a reply adds to what is there", async () => {
    const answers: Record<string, object> = { [OWN]: refused(503, "") };
    const sent = await enter(answers);
    // Waits until the draft has been asked for in vain, so that the reply reaches a desk that
    // knows the id but not the brief.
    await vi.waitFor(() => expect(sent.some(({ route }) => route === OWN)).toBe(true));
    takeReplyBlueprint(desk, brief({ title: "Holding company", scope: "Two flats" }));
    // From here on the House answers, with a budget that the member typed elsewhere.
    answers[OWN] = { id: "CP-1", blueprint: { ...FLATS, budget: "AED 9m", user_edited_fields: ["budget"] } };
    standInHouse({ ...answers, [`PATCH ${DRAFT}/CP-1`]: {} });
    await savesAtRest();
    holds("Holding company", "CP-1");
    // The objective and the budget come from the House and the scope from the reply. Had the reply
    // been saved as the whole project, the first two would be lost.
    expect(state().blueprint).toMatchObject({ objective: "Hold my flats", budget: "AED 9m", scope: "Two flats" });
  });

  it.each([
    ["discarded", refused(404, "")],
    ["submitted", { id: "CP-1", status: "submitted", blueprint: FLATS }],
  ])(
    "that is %s by now makes room for the draft that was saved last, and the next wish is a new one",
    async (_end, own) => {
      // Both endings, a 404 and a submitted status, have to lead to the same place: the
      // conversation lets go of CP-1, and the current draft is offered.
      await enter({ [OWN]: own, [`GET ${DRAFT}`]: { id: "CP-2", blueprint: CLINIC } });
      await vi.waitFor(() => expect(state().savedDraft?.id).toBe("CP-2"));
      holds(undefined, null);
      // The reply equals the offered CP-2, yet it gets no id. A conversation whose own project has
      // ended must not go on in a draft that isn't its own.
      takeReplyBlueprint(desk, CLINIC);
      holds("Holding company", null);
    },
  );

  it("stays aside once the member has put it there", () => {
    standInHouse();
    begin("CP-1", FLATS);
    putProjectAside(desk);
    // The brief is exactly the one put aside, and still it starts without an id; otherwise the
    // next reply would undo the member's choice.
    takeReplyBlueprint(desk, FLATS);
    holds("Holding company", null);
  });

  // A changed budget, AED 3m against AED 1m, still counts as the same project because title and
  // objective agree. The boats share only the title, so they match neither row.
  it.each<[string, CorporateBrief, string | null]>([
    ["that says the same", { ...FLATS, budget: "AED 3m" }, "CP-1"],
    ["but none that says otherwise", brief({ title: "Holding company", objective: "Hold my boats" }), null],
  ])("is the one %s, where an old conversation doesn't tell it", async (_which, reply, draftId) => {
    const rows = Object.entries({ "CP-1": FLATS, "CP-2": CLINIC }).map(([id, blueprint]) => ({
      id,
      status: "draft",
      fields: { blueprint },
    }));
    standInHouse({ "GET /corporate/mandates": { mandates: rows } });
    // The book has to be read first, since the conversation brings no id and the match is made
    // among the mandates known by then.
    await corporateBooks.mandates.read(OWN_OFFICE);
    // CP-2 is open when the conversation is entered, so the test also shows that the open project
    // isn't taken just because it is at hand.
    begin("CP-2", CLINIC);
    enterConversation(desk, undefined);
    takeReplyBlueprint(desk, reply);
    holds("Holding company", draftId);
  });
});

describe("another view's change", () => {
  // The update is spread last, so a case can name another source. The first one gives the desk's
  // own, `client-concierge`, and must change nothing.
  const follow = (update: Partial<CorporateDraftUpdate>) => followDraftUpdate(desk, { sourceId: "cws-1", ...update });

  it.each<[string, Partial<CorporateDraftUpdate>, [title: string | undefined, draftId: string | null]]>([
    ["its own", { sourceId: "client-concierge", blueprint: null, draftId: null }, ["Fleet ERP", "CP-1"]],
    ["an edit", { brief: CATTLE, id: "CP-1" }, ["Cattle import", "CP-1"]],
    ["another draft", { brief: CATTLE, id: "CP-2" }, ["Cattle import", "CP-2"]],
    [
      "one without an id, which would become a second draft here",
      { blueprint: CATTLE, draftId: null },
      ["Fleet ERP", "CP-1"],
    ],
    ["a brief that is put aside", { blueprint: null, draftId: null }, [undefined, null]],
    [
      "a submission",
      { blueprint: null, draftId: null, submitted: "CP-1", submittedClearSummary: true },
      ["Fleet ERP", "CP-1"],
    ],
    ["its draft discarded", { blueprint: null, draftId: null, discardedId: "CP-1" }, [undefined, null]],
    ["another draft discarded", { blueprint: null, draftId: null, discardedId: "CP-9" }, ["Fleet ERP", "CP-1"]],
  ])("is followed: %s", (_case, update, [title, draftId]) => {
    // CP-2 counts as read before the update names it, and CP-1 is the one that is open.
    stored("CP-2", CATTLE);
    begin("CP-1", FLEET);
    follow(update);
    holds(title, draftId);
  });

  it("marks this project as submitted only when it was this one", () => {
    begin("CP-1", FLEET);
    // A submission elsewhere of CP-9 says nothing about CP-1, so the mark must stay off.
    follow({ submitted: "CP-9", submittedClearSummary: true });
    expect(state().submittedId).toBeNull();
    follow({ submitted: "CP-1", submittedClearSummary: true });
    expect(state().submittedId).toBe("CP-1");
  });

  it("doesn't submit a project whose first save has failed", async () => {
    standInHouse({ [CREATE]: refused(503, "") });
    // The failed save leaves a project without an id. CP-9 must not be taken for it merely because
    // there is no id here to compare.
    await saveBlueprintDraft(desk, FLEET, {}).catch(() => {});
    follow({ submitted: "CP-9", submittedClearSummary: true });
    expect(state()).toMatchObject({ submittedId: null, savedDraft: { title: "Fleet ERP" } });
  });
});

describe("saving", () => {
  it("stores what a reply has built, then sends only what changes", async () => {
    // The id contains a slash, so it has to be encoded in the path, as `CP%2F1`; left plain it
    // would name another route.
    const sent = standInHouse({ [CREATE]: { id: "CP/1", status: "draft" } });
    takeReplyBlueprint(desk, FLEET);
    await vi.waitFor(() => holds("Fleet ERP", "CP/1"));
    await saveBlueprintDraft(desk, "budget", "AED 2m");
    const edited = { ...(state().blueprint ?? FLEET), users: "40 drivers" };
    await saveBlueprintDraft(desk, edited, { editedFields: ["budget", "users"], patch: { users: "40 drivers" } });
    // Nothing differs from what was saved, so nothing is sent: four saves make only three
    // requests.
    await saveBlueprintDraft(desk, edited, {});
    expect(routes(sent)).toEqual([CREATE, `PATCH ${DRAFT}/CP%2F1`, `PATCH ${DRAFT}/CP%2F1`]);
    const bodies = sent.filter(({ route }) => route.startsWith("PATCH")).map(({ body }) => body);
    // The patch carries only the changed field, the list of typed fields and the new completeness.
    // Title, objective and budget are filled, which makes 20; a changed budget doesn't raise it.
    expect(bodies[0]).toEqual({ budget: "AED 2m", user_edited_fields: ["budget"], completeness: 20 });
    expect(bodies[1]).toMatchObject({ users: "40 drivers" });
    expect(state()).toMatchObject({ savedDraft: { id: "CP/1", blueprint: { users: "40 drivers" } } });
  });

  it("fails with the House's words, keeps the change on screen, and sends it with the next one", async () => {
    const answers: Record<string, object> = { [CREATE]: refused(503, ""), [`PATCH ${DRAFT}/CP-1`]: refused(500, "") };
    const sent = standInHouse(answers);
    begin("CP-1", FLEET);
    // The patch is refused with 500, but the error names 503. So a failed patch is followed by a
    // save of the whole draft, and the refusal of that one is told.
    await expect(saveBlueprintDraft(desk, "users", "40 drivers")).rejects.toThrow("Blueprint save failed (503)");
    expect(state().blueprint).toMatchObject({ users: "40 drivers" });

    // The patch still fails, so this save succeeds by way of the whole draft. It carries
    // `draft_id`, or it would make a second one, and the earlier change along with the new.
    answers[CREATE] = { id: "CP-1", status: "draft" };
    await saveBlueprintDraft(desk, "timeline", "Spring");
    expect(sent.at(-1)?.body).toMatchObject({
      draft_id: "CP-1",
      blueprint: { users: "40 drivers", timeline: "Spring" },
    });
  });

  it("takes back what is still on its way to the House", async () => {
    const slow = heldAnswer();
    const answers: Record<string, unknown> = { [`PATCH ${DRAFT}/CP-1`]: slow.answer };
    const sent = standInHouse(answers as Record<string, object>);
    begin("CP-1", FLEET);
    const corrected = saveBlueprintDraft(desk, "budget", "AED 9m");
    // The correction has to be on its way before it is undone; otherwise the two could cancel out
    // here and nothing would be tested.
    await vi.waitFor(() => expect(routes(sent)).toHaveLength(1));
    // AED 1m is also what the House was last known to have, so a comparison with that would find
    // nothing to send, and the AED 9m on its way would stay.
    const undone = saveBlueprintDraft(desk, FLEET, { patch: { budget: FLEET.budget }, undo: true });
    answers[`PATCH ${DRAFT}/CP-1`] = {};
    slow.give({});
    await Promise.all([corrected, undone]);
    expect(sent.at(-1)?.body).toMatchObject({ budget: "AED 1m" });
  });

  it("sends what was refused once the session is renewed, and lays it over what a new view reads", async () => {
    const answers: Record<string, object> = { [CREATE]: refused(401, ""), [`PATCH ${DRAFT}/CP-1`]: refused(401, "") };
    const sent = standInHouse(answers);
    begin("CP-1", FLEET);
    await saveBlueprintDraft(desk, "users", "40 drivers").catch(() => {});
    answers[`GET ${DRAFT}`] = { id: "CP-1", status: "draft", blueprint: FLEET };
    // The refused change must survive the desk that made it: the House still answers with the old
    // brief, and the new desk shows "40 drivers" over it.
    desk = openDesk();
    await readPrivateOffice(desk, new AbortController().signal);
    expect(state().savedDraft?.blueprint.users).toBe("40 drivers");

    // Empties the record, so that the patch found below can only be one sent after the session was
    // renewed.
    sent.length = 0;
    answers[`PATCH ${DRAFT}/CP-1`] = {};
    raise("zq:session-restored", { token: "renewed", me: null });
    await savesAtRest();
    expect(sent.find(({ route }) => route.startsWith("PATCH"))?.body).toMatchObject({ users: "40 drivers" });
  });

  it("makes one draft of two quick changes, and keeps a reply that comes meanwhile", async () => {
    const creation = heldAnswer();
    const sent = standInHouse({ [CREATE]: creation.answer });
    // Both changes are made while there is no id. The second has to wait for the first one's
    // answer instead of creating a draft of its own.
    const saves = [saveBlueprintDraft(desk, FLEET, {}), saveBlueprintDraft(desk, "users", "40 drivers")];
    await vi.waitFor(() => expect(sent).toHaveLength(1));
    // Arrives while the creation is held. Its answer brings only an id and a status and must not
    // put the older brief back over this one.
    takeReplyBlueprint(desk, brief({ ...(state().blueprint ?? FLEET), scope: "Vans and lorries" }));
    creation.give({ id: "CP-1", status: "draft" });
    await Promise.all(saves);
    await savesAtRest();
    expect(routes(sent).filter((route) => route === CREATE)).toHaveLength(1);
    expect(state()).toMatchObject({ draftId: "CP-1", blueprint: { users: "40 drivers", scope: "Vans and lorries" } });
  });

  it("doesn't bring a project back that the member has left", async () => {
    const creation = heldAnswer();
    standInHouse({ [CREATE]: creation.answer });
    const saved = saveBlueprintDraft(desk, FLEET, {});
    // The member leaves before the House has answered. The save still completes, but its id goes
    // to the offered draft and not to the empty desk.
    resetBlueprint(desk);
    creation.give({ id: "CP-1", status: "draft" });
    await saved;
    holds(undefined, null);
    expect(state().savedDraft).toMatchObject({ id: "CP-1", title: "Fleet ERP" });
  });

  it("shows a project as submitted where only the answer to its submission was lost", async () => {
    standInHouse({
      [`PATCH ${DRAFT}/CP-1`]: refused(409, "It is submitted."),
      // The whole draft is accepted, but comes back as submitted: that is how the desk learns of a
      // submission whose answer it missed.
      [CREATE]: () => Response.json({ id: "CP-1", status: "submitted" }),
    });
    begin("CP-1", FLEET);
    const saved = saveBlueprintDraft(desk, "users", "40 drivers");
    // The error quotes what was typed, since that change is in neither the submitted blueprint nor
    // a new draft.
    await expect(saved).rejects.toThrow("submitted meanwhile, without your last change. “40 drivers”");
    expect(state().submittedId).toBe("CP-1");
  });
});

describe("a project that is open in another window, too", () => {
  // Within this block the name stands for a maker of messages and hides the record of what the
  // host has said.
  const said = (...texts: string[]) => texts.map((text) => ({ who: "member", text }));
  /** What the House has of it, which the other window changes. */
  let there: { id: string; status: string; blueprint: CorporateBrief; messages: { who: string; text: string }[] };
  let here: { who: string; text: string }[];
  // The answers are functions, so each request sees `there` as it is at that moment, with whatever
  // the other window has written.
  const answers = (): Record<string, object> => ({
    [`GET ${DRAFT}?draft_id=CP-1`]: () => Response.json(there),
    // Lays single fields over the brief, so fields that aren't sent survive. A list such as
    // `user_edited_fields` is replaced whole, so the desk has to send it already joined.
    [`PATCH ${DRAFT}/CP-1`]: (fields: object) => {
      there = { ...there, blueprint: { ...there.blueprint, ...fields } };
      return {};
    },
    // Replaces the blueprint and the messages with those sent. A save that hadn't taken up the
    // other window's changes first would wipe them out here.
    [CREATE]: (draft: object) => {
      there = { ...there, ...draft };
      return Response.json({ id: there.id, status: there.status });
    },
    [`POST ${DRAFT}/CP-1/submit`]: () => Response.json({ id: "CP-1", status: "submitted" }),
  });
  // Changes the House's copy behind the desk's back: no update is raised, so the desk can find out
  // only by reading.
  const writeThere = (fields: Partial<CorporateBrief>, ...texts: string[]) => {
    const user_edited_fields = [...there.blueprint.user_edited_fields, ...Object.keys(fields)];
    const blueprint = { ...there.blueprint, ...fields, user_edited_fields };
    there = { ...there, blueprint, messages: [...there.messages, ...said(...texts)] };
  };

  beforeEach(async () => {
    there = { id: "CP-1", status: "draft", blueprint: FLEET, messages: said("A fleet") };
    here = said("A fleet");
    desk = openDesk({
      conversation: {
        // Reads the variable at each call, because `here` is assigned anew before each test.
        stored: () => here,
        show: () => {},
        insert: (at, messages) => void here.splice(at, 0, ...messages),
      },
    });
    standInHouse(answers());
    // Opening comes before the other window writes, so the desk's last known version is the older
    // one in the tests below.
    await openCorporateDraft(desk, "CP-1");
  });

  it.each<[string, () => Promise<void>]>([
    [
      "a message",
      async () => {
        // The message is put in the conversation before the reply is taken, as the save stores the
        // conversation along with the brief.
        here.push(...said("Vans, too"));
        takeReplyBlueprint(desk, brief({ ...(state().blueprint ?? FLEET), scope: "Vans" }), "Vans, too");
        await savesAtRest();
      },
    ],
    ["a field", () => saveBlueprintDraft(desk, "scope", "Vans")],
    [
      "a field whose first save failed",
      async () => {
        // Both the patch and the whole save are refused, so the scope stays unsaved here.
        standInHouse({ ...answers(), [`PATCH ${DRAFT}/CP-1`]: refused(503, ""), [CREATE]: refused(503, "") });
        await saveBlueprintDraft(desk, "scope", "Vans").catch(() => {});
        standInHouse(answers());
        // The other window writes again between the failed save and the next one, which then has
        // to send the scope and still keep this.
        writeThere({ timeline: "By March" });
        await saveBlueprintDraft(desk, "stage", "Idea");
      },
    ],
    [
      "a submission",
      async () => {
        // Not awaited, so the submission overtakes a save that is still running and has to hand
        // over its scope as well.
        const saved = saveBlueprintDraft(desk, "scope", "Vans");
        await submitBlueprint(desk, () => true);
        await saved;
      },
    ],
  ])("keeps what was written in both after %s", async (_case, write) => {
    writeThere({ budget: "AED 2m", users: "40 drivers" }, "Two million");
    await write();
    const both = { budget: "AED 2m", users: "40 drivers", scope: "Vans" };
    expect(there.blueprint).toMatchObject(both);
    expect(there.blueprint.user_edited_fields).toEqual(expect.arrayContaining(["budget", "users"]));
    // What both had comes first, then the other window's message; one written here follows. Only
    // the first two are compared, because just one case adds a third.
    expect(there.messages.slice(0, 2)).toEqual(said("A fleet", "Two million"));
    expect(state().blueprint).toMatchObject(both);
    // The conversation on screen ends up the same as the stored one, so the other window's message
    // was inserted here too.
    expect(here).toEqual(there.messages);
  });

  // A discarded draft may show itself as a 404 or as an empty answer; both mean that it is gone.
  it.each([
    ["404", refused(404, "")],
    ["null", () => Response.json(null)],
  ])("keeps what is written here where it was discarded there: %s", async (_answer, gone) => {
    const keep = () => Response.json({ id: "CP-2", status: "draft" });
    const sent = standInHouse({
      [`GET ${DRAFT}?draft_id=CP-1`]: gone,
      [`PATCH ${DRAFT}/CP-1`]: refused(404, ""),
      [CREATE]: keep,
    });
    await saveBlueprintDraft(desk, "scope", "Vans");
    // The refused patch is followed by a creation, so the scope isn't lost, and the desk goes on
    // under the new id.
    expect(sent.at(-1)).toMatchObject({ route: CREATE, body: { blueprint: { scope: "Vans" } } });
    expect(state().draftId).toBe("CP-2");
  });

  it("is made anew by a save by hand where it was discarded there", async () => {
    // While the draft exists, saving by hand keeps its id. Once the read finds it gone, the same
    // call makes a new one and returns that id.
    expect(await saveCorporateDraft(desk)).toBe("CP-1");
    standInHouse({ [`GET ${DRAFT}?draft_id=CP-1`]: refused(404, ""), [CREATE]: { id: "CP-2", status: "draft" } });
    expect(await saveCorporateDraft(desk)).toBe("CP-2");
    expect(state().draftId).toBe("CP-2");
  });

  it("shows what was written there once the member looks at it again", async () => {
    writeThere({ budget: "AED 2m" }, "Two million");
    // The same reading that offers drafts also refreshes the open one: first its budget and
    // messages, then the fact that it was submitted.
    await readPrivateOffice(desk, new AbortController().signal);
    expect(state().blueprint).toMatchObject({ budget: "AED 2m" });
    expect(here).toEqual(said("A fleet", "Two million"));
    there.status = "submitted";
    await readPrivateOffice(desk, new AbortController().signal);
    expect(state().submittedId).toBe("CP-1");
  });
});

it.each([
  ["tells them whole", (draft: object) => draft],
  ["leaves their blueprints out", ({ id }: { id: string }) => ({ id })],
])("stays one project when the answer to its first save is lost, where the list of drafts %s", async (_, listed) => {
  const drafts: { id: string; status: string; fields: { blueprint: object } }[] = [];
  const answers: Record<string, object> = {
    // Stores the draft and then answers 504, so the House has it while the desk must take its save
    // as failed.
    [CREATE]: ({ blueprint }: { blueprint: object }) => {
      drafts.push({ id: `CP-${drafts.length + 1}`, status: "draft", fields: { blueprint } });
      return new Response("Gateway timeout", { status: 504 });
    },
    "GET /corporate/project-drafts": () => ({
      drafts: [{ id: "CP-9", fields: { blueprint: CATTLE } }, ...drafts.map(listed)],
    }),
    // Gives the newest draft with its blueprint, or an empty object before there is one. Where the
    // list tells only ids, the brief has to come from a read like this.
    [`GET ${DRAFT}`]: () => drafts.map(({ id, status, fields }) => ({ id, status, ...fields })).at(-1) ?? {},
  };
  const sent = standInHouse(answers);
  await saveBlueprintDraft(desk, FLEET, {}).catch(() => {});
  await saveBlueprintDraft(desk, "users", "40 drivers");
  // The second save finds CP-1 by its brief and patches it. CP-9, which is listed first, must not
  // be taken, and there is no second creation.
  expect(routes(sent)).toEqual([CREATE, `PATCH ${DRAFT}/CP-1`]);
  holds("Fleet ERP", "CP-1");
});

describe("choosing a project", () => {
  const conversation = { stored: () => [], show: vi.fn(), insert: () => {} };
  const answers: Record<string, object> = {
    [`GET ${DRAFT}?draft_id=CP-1`]: { id: "CP-1", blueprint: FLEET, messages: [{ role: "user", content: "A fleet" }] },
    [`GET ${DRAFT}?draft_id=CP-2`]: { id: "CP-2", blueprint: CATTLE },
  };

  it("opens the last one chosen, with its conversation", async () => {
    standInHouse(answers);
    desk = openDesk({ conversation });
    // Both are asked for at once. The later choice wins whatever the order of the answers, and
    // only its conversation is shown.
    await Promise.all([openCorporateDraft(desk, "CP-2"), openCorporateDraft(desk, "CP-1")]);
    holds("Fleet ERP", "CP-1");
    expect(conversation.show.mock.calls).toEqual([[[{ who: "member", text: "A fleet" }]]]);
  });

  it.each([
    ["another one", () => openCorporateDraft(desk, "CP-2")],
    ["a new one", () => startNewCorporateProject(desk)],
  ])("leaves the open one where it is when it can't be saved: %s", async (_case, choose) => {
    standInHouse({ ...answers, [CREATE]: refused(503, "Later, please.") });
    // Leaves a project that exists only on screen, which leaving it would lose.
    await saveBlueprintDraft(desk, FLEET, {}).catch(() => {});
    await choose();
    holds("Fleet ERP", null);
    // The message ends with the House's own words.
    expect(failed).toEqual(["The open blueprint couldn't be saved, so it stays open. Later, please."]);
  });

  it("begins an empty one, into which the member writes while the House makes it", async () => {
    const creation = heldAnswer();
    const sent = standInHouse({ [CREATE]: creation.answer, [`PATCH ${DRAFT}/CP-3`]: {} });
    const started = startNewCorporateProject(desk);
    // `create_new` asks for a draft of its own, and the request is held so that the member types
    // before there is an id.
    await vi.waitFor(() => expect(sent[0]?.body).toMatchObject({ create_new: true }));
    const saved = saveBlueprintDraft(desk, "title", "Clinics");
    creation.give({ id: "CP-3", status: "draft" });
    await Promise.all([started, saved]);
    holds("Clinics", "CP-3");
    // The title waits for the id and goes out as a patch; sent at once, it would have created a
    // second draft.
    expect(routes(sent)).toEqual([CREATE, `PATCH ${DRAFT}/CP-3`]);

    putProjectAside(desk);
    holds(undefined, null);
    resumeBlueprint(desk);
    holds("Clinics", "CP-3");
  });
});

it("keeps what is typed in a project that is left before it has an id", async () => {
  const [fleet, cattle] = [heldAnswer(), heldAnswer()];
  standInHouse({
    // Both projects are created by the same route, so the title in the body decides which held
    // answer each one gets.
    [CREATE]: ({ blueprint }) => (asRecord(blueprint).title === FLEET.title ? fleet : cattle).answer(),
  });
  // What is typed is kept by draft id and field. Projects without an id share the place for null,
  // which is what makes mixing them up possible.
  const scope = (draftId: string | null) => placeOfEditor(draftId, "scope");
  takeReplyBlueprint(desk, FLEET);
  changeKeptText(scope(null), "Ten lorries");
  resetBlueprint(desk);
  // Leaving clears the shared place, so the next project without an id doesn't show these lorries.
  // Resuming puts them back.
  expect(readKeptText(scope(null))).toBe("");
  resumeBlueprint(desk);
  expect(readKeptText(scope(null))).toBe("Ten lorries");

  // Another view begins its own while this one is still being saved.
  takeReplyBlueprint(openDesk({ sourceId: "another" }), CATTLE);
  changeKeptText(scope(null), "Two ships");
  fleet.give({ id: "CP-1", status: "draft" });
  // With the id there, the text of the first project moves to the place of CP-1, although the null
  // place belongs to the second one by now and has to keep its own text.
  await vi.waitFor(() => expect(readKeptText(scope("CP-1"))).toBe("Ten lorries"));
  expect(readKeptText(scope(null))).toBe("Two ships");
  cattle.give({ id: "CP-2", status: "draft" });
  await vi.waitFor(() => expect(readKeptText(scope("CP-2"))).toBe("Two ships"));
});

it("doesn't put what couldn't be saved of one project into the next", async () => {
  const creation = heldAnswer();
  standInHouse({ [CREATE]: creation.answer });
  const scope = placeOfEditor(null, "scope");
  takeReplyBlueprint(desk, FLEET);
  // The form in which a changed but unsaved editor keeps its text; `saveBeforeClosing` takes the
  // working text into the brief before the House has answered.
  changeKeptText(scope, JSON.stringify({ working: "Ten lorries", isChanged: true }));
  const closing = saveBeforeClosing(desk);
  expect(state().blueprint?.scope).toBe("Ten lorries");
  resetBlueprint(desk);
  takeReplyBlueprint(desk, CATTLE);
  // The save fails only after another project has been begun. Putting the text back for a new try
  // would now place the lorries in the cattle project.
  creation.give(refused(503, "Later, please."));
  await expect(closing).rejects.toThrow("Later, please.");
  expect(readKeptText(scope)).toBe("");
});

describe("discarding", () => {
  it("offers the draft that comes next, which a second press doesn't reach", async () => {
    const next_draft = { id: "CP-2", blueprint: CATTLE };
    const DISCARD = `DELETE ${DRAFT}/CP-1`;
    const mandates = [{ id: "CP-1" }, { id: "CP-2" }];
    const sent = standInHouse({
      [DISCARD]: { ok: true, next_draft },
      [`GET ${DRAFT}?draft_id=CP-2`]: { ...next_draft, status: "draft" },
      "GET /corporate/mandates": { mandates },
    });
    await corporateBooks.mandates.read(OWN_OFFICE);
    begin("CP-1", FLEET);
    // The second call comes while the first is running. Were it to act on whatever is current
    // afterwards, it would discard CP-2.
    await Promise.all([discardBlueprintDraft(desk), discardBlueprintDraft(desk)]);
    expect(routes(sent)).toEqual([DISCARD]);
    expect(state()).toMatchObject({ blueprint: null, draftId: null, savedDraft: { id: "CP-2" } });
    expect(knownCorporateBook().mandates).toEqual([{ id: "CP-2" }]);
    // Other views hear of it once, in one update that names both the discarded draft and the one
    // that takes its place.
    expect(told).toMatchObject([
      { draftId: "CP-2", brief: { title: "Cattle import" }, discardedId: "CP-1", submitted: null },
    ]);
  });

  it("of one that the House never had asks nobody, and offers the one from before", async () => {
    const sent = standInHouse({ [CREATE]: refused(503, ""), [`GET ${DRAFT}`]: { id: "CP-2", blueprint: CATTLE } });
    await saveBlueprintDraft(desk, FLEET, {}).catch(() => {});
    await discardBlueprintDraft(desk);
    // Only the failed creation was sent. Without an id there is nothing to delete, so the update
    // names `WORKING_DRAFT` instead.
    expect(routes(sent)).toEqual([CREATE]);
    expect(told.at(-1)).toMatchObject({ draftId: null, blueprint: null, discardedId: "working-draft" });
    expect(state().savedDraft?.id).toBe("CP-2");
  });

  it("reaches a draft that gets its id only then, and reads the next one with its conversation", async () => {
    const creation = heldAnswer();
    const messages = [{ who: "member", text: "Cattle, please" }];
    const sent = standInHouse({
      [CREATE]: creation.answer,
      [`DELETE ${DRAFT}/CP-1`]: { ok: true, next_draft: { id: "CP-2", blueprint: CATTLE } },
      [`GET ${DRAFT}?draft_id=CP-2`]: { id: "CP-2", blueprint: CATTLE, messages },
    });
    desk = openDesk({ conversation: { stored: () => [], show: () => {}, insert: () => {} } });
    takeReplyBlueprint(desk, FLEET);
    await vi.waitFor(() => expect(sent).toHaveLength(1));
    // Called while the creation is held, so it has to wait for the id and then delete that draft;
    // otherwise the House would keep a draft that the member has thrown away.
    const discarded = discardBlueprintDraft(desk);
    creation.give({ id: "CP-1", status: "draft" });
    await discarded;
    holds(undefined, null);
    expect(routes(sent)).toEqual([CREATE, `DELETE ${DRAFT}/CP-1`]);
    // The discard's answer has no messages for CP-2, so they can only come from the read by its
    // id.
    expect(state().savedDraft).toMatchObject({ id: "CP-2", draft: { wanted: { messages } } });
  });

  // The second case answers without an error, but its `ok` is a string. Only a real `true`
  // confirms a discard.
  it.each([
    [refused(409, "The House is reading it."), "Unable to discard draft. The House is reading it."],
    [{ ok: "true" }, "Unable to discard draft. Draft discard was not confirmed by the House."],
  ])("that fails leaves everything and says so: %j", async (answer, words) => {
    standInHouse({ [`DELETE ${DRAFT}/CP-1`]: answer });
    begin("CP-1", FLEET);
    await expect(discardBlueprintDraft(desk)).rejects.toThrow(words);
    holds("Fleet ERP", "CP-1");
    // No other view may hear of a discard that didn't happen, or it would drop a draft that still
    // exists.
    expect(told).toEqual([]);
  });
});

describe("submitting", () => {
  const SUBMIT = `POST ${DRAFT}/CP-1/submit`;
  // A function, because the body of a `Response` can be read only once and some tests save more
  // than once.
  const saved = () => Response.json({ id: "CP-1", status: "draft" });

  it("hands a blueprint over once, says so, and offers the draft that is current then", async () => {
    const sent = standInHouse({
      [CREATE]: saved,
      [SUBMIT]: () => Response.json({ id: "CP-1", status: "submitted" }),
      [`GET ${DRAFT}`]: { id: "CP-2", blueprint: { title: "Cattle import" } },
    });
    begin("CP-1", FLEET);
    // Two presses at once share one submission, and the third, after it has ended, sends nothing.
    // The whole draft is saved first, so that what is handed over is what is on screen.
    await Promise.all([submitBlueprint(desk, () => true), submitBlueprint(desk, () => true)]);
    await submitBlueprint(desk, () => true);
    expect(routes(sent)).toEqual([CREATE, SUBMIT]);
    expect(said).toEqual(["Blueprint CP-1: submitted. Track it under Corporate."]);
    expect(told).toMatchObject([{ blueprint: null, submitted: "CP-1", submittedClearSummary: true }]);
    // The submitted blueprint stays on screen, while CP-2 is merely offered.
    expect(state()).toMatchObject({ blueprint: FLEET, submittedId: "CP-1", savedDraft: { id: "CP-2" } });
  });

  it("takes nothing more from a reply that comes meanwhile, and has it say so", async () => {
    const receipt = heldAnswer();
    const sent = standInHouse({ [CREATE]: saved, [SUBMIT]: receipt.answer });
    begin("CP-1", FLEET);
    const asked = state();
    const submitted = submitBlueprint(desk, () => true);
    await vi.waitFor(() => expect(routes(sent)).toContain(SUBMIT));
    const reply = 'A fountain is added.\n§BRIEF§{"deliverables":["A fountain"]}';
    // `asked` is from before the submission and `now` from while it is under way. The reply is
    // read before the receipt comes, so handing over already closes the blueprint to changes.
    const turn = { userText: "And a fountain, please", asked, now: state(), mayDesign: true };
    const read = readFinishedReply(reply, turn);
    receipt.give(Response.json({ id: "CP-1", status: "submitted" }));
    await submitted;
    expect(read).toMatchObject({ brief: null, text: expect.stringContaining("too late") });
  });

  it("stays to be submitted again, without a second draft, when the answer is lost", async () => {
    // The save of what the reply brought, which comes in a moment, would hear first that it is submitted.
    vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
    // Registered at once, so the real timers come back even when a check below fails.
    onTestFinished(() => void vi.useRealTimers());
    const answers: Record<string, () => object> = { [CREATE]: saved, [SUBMIT]: () => refused(500, "") };
    const sent = standInHouse(answers);
    takeReplyBlueprint(desk, FLEET);
    await submitBlueprint(desk, () => true);
    expect(failed).toEqual(["The House could not record this submission."]);
    expect(state()).toMatchObject({ submittedId: null, draftId: "CP-1" });
    // The House had recorded the submission after all. `SUBMIT` still answers 500, so the success
    // below can only come from the status in the answer to this save.
    answers[CREATE] = () => Response.json({ id: "CP-1", status: "submitted" });
    sent.length = 0;
    await submitBlueprint(desk, () => true);
    // The second try names the draft it already has, or the House would get a second one.
    expect(sent.find(({ route }) => route === CREATE)?.body).toMatchObject({ draft_id: "CP-1" });
    expect(said).toEqual(["Blueprint CP-1: submitted. Track it under Corporate."]);
    expect(state().submittedId).toBe("CP-1");
  });

  it("says nothing to a member who has gone elsewhere", async () => {
    let isHere = true;
    const sent = standInHouse({
      [CREATE]: () => {
        // The member leaves while the save is being answered, so `submitBlueprint` has to ask
        // again after it: the draft is saved, but not submitted.
        isHere = false;
        return saved();
      },
    });
    begin("CP-1", FLEET);
    await submitBlueprint(desk, () => isHere);
    expect(routes(sent)).toEqual([CREATE]);
    expect([...said, ...failed]).toEqual([]);
  });
});
