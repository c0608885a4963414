/*
 * Gives readFinishedReply whole replies, words followed by §BRIEF§ and JSON, and checks the
 * blueprint and the text that come back. Two snapshots drive the cases: `asked`, the project when
 * the message was sent, and `now`, the project when the reply is read. Where both have the same
 * project number and submission, the reply may change the blueprint; where they differ, its brief
 * is dropped and the text says so. blueprintAfter writes out a whole form and amended only the
 * fields it is given, because an empty field means something else in each.
 */
import { describe, expect, it } from "vitest";
import type { CorporateBrief } from "../../chat/corporatePrompts/corporateBrief";
import { createEmptyCorporateBrief } from "../brief/sanitizeCorporateBrief";
import { type ProjectAtHand, readFinishedReply } from "./finishedReply";

const MILESTONE = {
  phase: "1",
  title: "Shipment",
  timeline: "May",
  deliverable: "Cattle",
  status: "pending",
  detail: "",
};
const CATTLE = createEmptyCorporateBrief({
  title: "Cattle import",
  objective: "Import 400 cattle",
  budget: "AED 1m",
  timeline: "6 months",
  services: ["Company Establishment & Structuring"],
  assumptions: ["One port"],
  milestones: [MILESTONE],
});
/**
 * `draft` is left out, so no case here has a submission under way. A different `project` number
 * stands for another project opened in the same view.
 */
const at = (blueprint: CorporateBrief | null, changes: Partial<ProjectAtHand> = {}): ProjectAtHand => ({
  blueprint,
  submittedId: null,
  project: 0,
  ...changes,
});

interface Case {
  wrote?: object;
  userText?: string;
  asked?: ProjectAtHand;
  /**
   * Falls back to `asked`: nothing has happened while the reply was on its way.
   */
  now?: ProjectAtHand;
}
/** The blueprint after a reply that wrote out the whole form, with only these fields filled in. */
function blueprintAfter({ wrote, userText = "For two farms", asked = at(CATTLE), now = asked }: Case) {
  // The title "…" is one that begins no project, so a case that expects a new one has to write its
  // own; `wrote` comes last and wins over the form.
  const brief = { ...createEmptyCorporateBrief({ title: "…" }), workflow_stage: "requirements", ...wrote };
  const reply = `Noted.\n§BRIEF§${JSON.stringify(brief)}`;
  return readFinishedReply(reply, { userText, asked, now, mayDesign: true }).brief;
}

describe("the blueprint after a reply", () => {
  it("keeps what the reply doesn't speak of, but for what it has settled", () => {
    // "TBD" and the service "flagship_core" leave the budget and the services as they were. The
    // form's empty assumptions do count, as settled, and "One port" goes.
    expect(blueprintAfter({ wrote: { users: "Two farms", budget: "TBD", services: ["flagship_core"] } })).toMatchObject(
      {
        title: "Cattle import",
        users: "Two farms",
        budget: "AED 1m",
        services: CATTLE.services,
        milestones: [MILESTONE],
        assumptions: [],
      },
    );
  });

  it("loses what the member asked to change", () => {
    // The form's budget and timeline are both empty. Only the budget is named in the member's
    // words, so it is emptied, while the timeline stays at "6 months".
    const emptied = blueprintAfter({ userText: "Change the budget: we have none yet" });
    expect(emptied).toMatchObject({ budget: "", timeline: "6 months" });
  });

  // The member's words name no field and both snapshots are the same, so a change can come only
  // from what is written in the reply.
  const amended = (written: object, blueprint: CorporateBrief | null = CATTLE) =>
    readFinishedReply(`Noted.\n§BRIEF§${JSON.stringify(written)}`, {
      userText: "We do without that",
      asked: at(blueprint),
      now: at(blueprint),
      mayDesign: true,
    }).brief;

  it.each([
    [{ budget: "AED 2m" }],
    [{ milestones: [] }],
    [{ budget: "", services: [] }],
    [{ assumptions: ["One port", "One ship"], timeline: "" }],
  ])("changes in what a reply writes, be it empty, and in nothing else: %o", (written) => {
    // Completeness and division are taken out, so nothing is claimed about them. With an empty
    // budget and no services written, the rest must still be as in CATTLE, such as the timeline of
    // "6 months".
    const { completeness, division, ...rest } = { ...CATTLE, ...written };
    expect(amended(written)).toMatchObject(rest);
  });

  it("has the plan that was asked for, also where the reply doesn't name the stage", () => {
    const known = createEmptyCorporateBrief({
      ...CATTLE,
      workflow_stage: "requirements",
      milestones: [],
      users: "Two",
    });
    const asked = at(known);
    // The reply names no stage and mayDesign is false below, so the stage "blueprint" has to
    // follow from the member's request and the plan that is written.
    const reply = `Here it is.\n§BRIEF§${JSON.stringify({ milestones: [MILESTONE], architecture: "By ship" })}`;
    const { brief } = readFinishedReply(reply, {
      userText: "Give me the full blueprint",
      asked,
      now: asked,
      mayDesign: false,
    });
    expect(brief).toMatchObject({ workflow_stage: "blueprint", milestones: [MILESTONE], architecture: "By ship" });
  });

  it("begins with a title", () => {
    expect(amended({ deliverables: ["Lockers"] }, null)).toBeNull();
    expect(amended({ title: "…", deliverables: ["Lockers"] }, null)).toBeNull();
    expect(amended({ title: "Lockers" }, null)).toMatchObject({ title: "Lockers" });
  });

  it("keeps what was corrected while the reply was on its way", () => {
    // The budget goes from 1m when asked to 3m by hand, and the reply's 2m loses although the
    // member had asked for it. The emptied timeline is a correction too and isn't filled again.
    // Nobody touched `users`, so the reply may set it.
    const now = at({ ...CATTLE, budget: "AED 3m", timeline: "" });
    const wrote = { budget: "AED 2m", timeline: "6 months", users: "Two farms" };
    const userText = "Change the budget to AED 2m";
    expect(blueprintAfter({ wrote, userText, now })).toMatchObject({
      budget: "AED 3m",
      timeline: "",
      users: "Two farms",
    });
  });

  it("changes a project that was read from the House only while the reply was on its way", () => {
    // The project number is 0 in both, so this is the same project, only not read yet when the
    // question was sent. Its AED 1m is therefore no correction made meanwhile, and gives way to
    // the reply's AED 2m.
    const asked = at(null);
    expect(blueprintAfter({ wrote: { budget: "AED 2m" }, asked, now: at(CATTLE) })).toMatchObject({
      budget: "AED 2m",
      timeline: "6 months",
    });
  });

  // Put into `now` alone, it is a submission that overtook the reply. Put into `asked`, `now`
  // follows by default, the two agree and the reply may begin a new project.
  const submitted = { submittedId: "CP-1" };
  it.each<[string, Case, string | undefined]>([
    ["that begins it", { asked: at(null) }, "Fleet ERP"],
    ["that another project was opened before", { now: at(CATTLE, { project: 1 }) }, undefined],
    ["that the submission was faster than", { now: at(CATTLE, submitted) }, undefined],
    ["asked for after the submission", { asked: at(CATTLE, submitted) }, "Fleet ERP"],
    ["to a greeting", { userText: "hello" }, undefined],
  ])("comes from a reply, or doesn't: one %s", (_, change, title) => {
    const brief = blueprintAfter({ wrote: { title: "Fleet ERP" }, ...change });
    expect(brief?.title).toBe(title);
    // A project that begins takes nothing over: CATTLE's "AED 1m" here would mean that the two
    // were mixed.
    if (brief) expect(brief.budget).toBe("");
  });
});

/**
 * The budget is marked as the member's own. A reply that comes too late is read beside an empty
 * brief, so neither this mark nor a repeated title may keep the note from being shown.
 */
const typed = at({ ...CATTLE, user_edited_fields: ["budget"] });
it.each<[string, ProjectAtHand, written: object, told: boolean]>([
  ["was submitted meanwhile", { ...typed, submittedId: "CP-1" }, { budget: "AED 2m" }, true],
  ["was discarded meanwhile", at(null, { project: 1 }), { deliverables: ["A fountain"] }, true],
  ["made room for another one", { ...typed, project: 1 }, { budget: "AED 2m" }, true],
  ["made room, and is only repeated", at(null, { project: 1 }), { title: CATTLE.title }, true],
  ["is still at hand", typed, { deliverables: ["A fountain"] }, false],
])("below a reply stands that it changes no project, or doesn't, where its own %s", (_, now, written, told) => {
  const reply = `Done.\n§BRIEF§${JSON.stringify(written)}`;
  const { text } = readFinishedReply(reply, { userText: "That too, please", asked: typed, now, mayDesign: true });
  // Both patterns are anchored at each end: the note is followed by exactly one more sentence, and
  // without a note nothing stands below "Done."
  expect(text).toMatch(told ? /^Done\.\n\n· This answer came too late, and changes no project\. [^.]+\.$/ : /^Done\.$/);
});

it.each([
  ["", "…"],
  ['§BRIEF§{"title":"Cattle import"}', "…"],
  ['{"questions":[{"prompt":"Where?","options":["Dubai","Zug"]}]}', ""],
])("a reply without words reads as one, unless it asks something: %j", (reply, text) => {
  const read = readFinishedReply(reply, { userText: "", asked: at(null), now: at(null), mayDesign: true });
  // The text may be empty only where there is a card, so `ask` has to be null in just the rows
  // that read "…".
  expect([read.text, read.ask === null]).toEqual([text, text !== ""]);
});
