/*
 * Fixes how a brief from outside is made fit for use and how its completeness is counted. Most
 * cases send a loose candidate through sanitizeCorporateBrief, often with a previous brief and the
 * member's message as options, and look at single fields of the result. The scoring table calls
 * computeConfirmedCompleteness directly, so that the stage and completeness it is given reach the
 * count untouched. The last test joins both, reading the score from a sanitized brief.
 */
import { describe, expect, it } from "vitest";
import { computeConfirmedCompleteness } from "./briefCompleteness";
import { createEmptyCorporateBrief, type SanitizeOptions, sanitizeCorporateBrief } from "./sanitizeCorporateBrief";

/**
 * Throws on null, so that a rejected candidate fails its test at once and the callers can read
 * fields without a check.
 */
function sanitized(candidate: object, options?: SanitizeOptions) {
  const brief = sanitizeCorporateBrief(candidate, options);
  if (!brief) throw new Error("No brief");
  return brief;
}

/**
 * Fills each of the seven core fields, which is worth 70 points and so reaches the cap for what
 * was found out.
 */
const CORE = {
  objective: "Sell medical devices",
  business_type: "Distributor",
  target_market: "The Gulf",
  jurisdiction: "Switzerland",
  users: "40 clinics",
  timeline: "Spring",
  budget: "CHF 2m",
};

describe("a corporate brief from outside", () => {
  // A list is no record either, even when its only entry is a full brief.
  it("is nothing unless it is a record, and an empty one without content", () => {
    expect([7, "brief", null, [CORE]].map((value) => sanitizeCorporateBrief(value))).toEqual([null, null, null, null]);
    expect(sanitized({})).toEqual(createEmptyCorporateBrief());
  });

  // Of the 26 deliverables the placeholder goes and 20 remain. A list given for a text field is
  // joined by line breaks without its placeholders, while a record given for one leaves it empty.
  it("loses placeholders, internal names and what is too much, and keeps members it doesn't know", () => {
    const brief = sanitized({
      title: " … ",
      objective: "TBD",
      budget: "n/a",
      scope: "—",
      users: { count: 3 },
      recommendation: "Begin with Flagship_Core.",
      obstacles: ["Licence", "none", "Staff"],
      deliverables: [...Array.from({ length: 25 }, (_, index) => `Part ${index}`), "tbc"],
      mandate_id: "CM-7",
    });
    expect(brief).toMatchObject({ title: "Untitled Mandate", objective: "", budget: "", scope: "", users: "" });
    expect(brief.recommendation).toBe("Begin with AI Engineering & Consultancy.");
    expect(brief.obstacles).toBe("Licence\nStaff");
    expect(brief.deliverables).toHaveLength(20);
    expect(brief).toHaveProperty("mandate_id", "CM-7");
  });

  // The number counts the milestones that are kept, not their place in the input: "Launch" is
  // fifth here and becomes "Phase 3", because the placeholder title and the bare string drop out.
  // A phase that is given stays, and "window" is read as the timeline.
  it("numbers the milestones that have a title", () => {
    const { milestones } = sanitized({
      milestones: [
        { title: "Plan", phase: "Discovery", status: "done", window: "May" },
        { title: "pending" },
        "Build",
        { title: "Build", deliverables: ["Portal", "", "Manual"] },
        { title: "Launch" },
      ],
    });
    expect(milestones).toEqual([
      { phase: "Discovery", title: "Plan", timeline: "May", deliverable: "", status: "done", detail: "" },
      { phase: "Phase 2", title: "Build", timeline: "", deliverable: "", status: "pending", detail: "Portal · Manual" },
      { phase: "Phase 3", title: "Launch", timeline: "", deliverable: "", status: "pending", detail: "" },
    ]);
  });

  // The previous brief holds both fields under their usual names, and the new values must still
  // win over them. The last line clears the usual field again: neither the previous value nor the
  // other name may bring the risk back.
  it("takes a field's other name, also after a brief that has the usual one", () => {
    const previousBrief = sanitized({ feasibility_risks: "Old risk", unanswered_questions: ["Old question"] });
    const brief = sanitized({ feasibility: "New risk", open_questions: ["New question"] }, { previousBrief });
    expect(brief).toMatchObject({ feasibility_risks: "New risk", unanswered_questions: ["New question"] });
    expect(sanitized({ ...brief, feasibility_risks: "" }, { previousBrief: brief }).feasibility_risks).toBe("");
  });

  // An earlier jurisdiction lets the Emirates through even when it was another country, but a
  // placeholder such as "TBD" doesn't. A requirement that names DMCC or a mark that the member
  // edited the field is enough too.
  it.each<[string, object, SanitizeOptions]>([
    ["", {}, {}],
    ["United Arab Emirates", {}, { userText: "A company in Abu Dhabi, please" }],
    ["United Arab Emirates", { confirmed_requirements: ["Licence from DMCC"] }, {}],
    ["United Arab Emirates", {}, { previousBrief: { jurisdiction: "Delaware" } }],
    ["United Arab Emirates", { user_edited_fields: ["jurisdiction"] }, {}],
    ["", {}, { userText: "Crack the market", previousBrief: { jurisdiction: "TBD" } }],
  ])(
    "has the Emirates as its jurisdiction only when somebody spoke of them: %j %j %j",
    (jurisdiction, said, options) => {
      expect(sanitized({ jurisdiction: "United Arab Emirates", ...said }, options).jurisdiction).toBe(jurisdiction);
    },
  );

  // Both slugs of the second row have the same label, so one entry remains. For cattle the main
  // service is dropped and the other one stays.
  it.each([
    [{ objective: "An AI platform", services: ["flagship_core"] }, ["AI Engineering & Consultancy"]],
    [{ objective: "An AI platform", services: ["flagship_core", "ai_systems"] }, ["AI Engineering & Consultancy"]],
    [
      { objective: "Import cattle", services: ["flagship_core", "residency"] },
      ["Residency, Visa & Substance Coordination"],
    ],
  ])("offers the main service only where it suits: %j", (candidate, services) => {
    expect(sanitized(candidate).services).toEqual(services);
  });
});

describe("what a member typed by hand", () => {
  // Budget and milestones are marked as typed by hand, and the cases below try to overwrite them.
  const previousBrief = { ...createEmptyCorporateBrief(CORE), user_edited_fields: ["budget", "milestones"] };

  // Asking to change the timeline doesn't release the budget, and a request not to change it
  // counts as no request.
  it.each([
    ["Go on", "CHF 2m"],
    ["please change the budget to 3m", "CHF 3m"],
    ["please change the timeline", "CHF 2m"],
    ["please don't change the budget", "CHF 2m"],
  ])("stays, unless they ask to change it: %s", (userText, budget) => {
    const brief = sanitized(
      { budget: "CHF 3m", user_edited_fields: ["users", " budget"] },
      { previousBrief, userText },
    );
    // The marks of both briefs are joined, the previous ones first. The candidate's " budget" is
    // trimmed and so adds no second entry.
    expect(brief.budget).toBe(budget);
    expect(brief.user_edited_fields).toEqual(["budget", "milestones", "users"]);
  });

  // The candidate's empty list doesn't wipe the milestones, since they are marked as edited. Equal
  // content with a different object shows that each milestone is copied and not just the list
  // around it.
  it("is a copy, so that an edit of the new brief leaves the old one alone", () => {
    const milestone = { phase: "1", title: "Plan", timeline: "", deliverable: "", status: "pending", detail: "" };
    const edited = { ...previousBrief, milestones: [milestone] };
    const brief = sanitized({ milestones: [] }, { previousBrief: edited });
    expect(brief.milestones).toEqual([milestone]);
    expect(brief.milestones[0]).not.toBe(milestone);
  });
});

describe("the stage of a brief", () => {
  const design = { architecture: "Cloud", milestones: [{ title: "Build" }] };
  const { objective, budget, users, jurisdiction } = CORE;

  // A known stage is accepted despite case and spaces, while an unknown one falls back to what the
  // brief holds. A design with the objective alone still counts as requirements; with the budget
  // added it becomes a blueprint. Four core fields without any design lead to confirmation.
  it.each<[string, object]>([
    ["submitted", { workflow_stage: " Submitted " }],
    ["discovery", { workflow_stage: "dreaming" }],
    ["requirements", { confirmed_requirements: ["Halal"] }],
    ["requirements", { objective, ...design }],
    ["blueprint", { objective, budget, ...design }],
    ["confirmation", { objective, budget, users, jurisdiction }],
  ])("is the one it names, else follows from what is known: %s", (stage, candidate) => {
    expect(sanitized(candidate).workflow_stage).toBe(stage);
  });

  it("goes back, with its design, when the reply comes too early for a blueprint", () => {
    const previousBrief = createEmptyCorporateBrief({ architecture: "On paper" });
    const candidate = { workflow_stage: "blueprint", objective, budget, indicative_estimate: "2m", ...design };
    // With generation switched off, the design fields return to the previous brief's values: its
    // architecture comes back, and the estimate and milestones are empty because they were empty
    // there.
    const early = sanitized(candidate, { previousBrief, allowBlueprintGeneration: false });
    expect(early).toMatchObject({
      workflow_stage: "requirements",
      architecture: "On paper",
      indicative_estimate: "",
      milestones: [],
    });
    // The same candidate without the switch keeps its design, so the setback above comes from the
    // option alone. The empty object asks for one milestone, whatever it holds.
    expect(sanitized(candidate, { previousBrief })).toMatchObject({
      workflow_stage: "blueprint",
      ...design,
      milestones: [{}],
    });
  });
});

describe("completeness", () => {
  // Seven core fields and two requirements add up to 80, which the cap reduces to 70 before any
  // stage or design is counted.
  const confirmed = { ...CORE, confirmed_requirements: ["Halal", "ISO 9001"] };

  // The row of 24 adds 10 for the objective, 5 for the scope, 4 for services and 5 for the
  // recommendation. The last two count only because a field was edited, which also lifts the
  // discovery limit of 20; its claimed 90 is ignored, as the brief isn't submitted.
  it.each<[number, object]>([
    [0, { title: "Untitled mandate", services: ["AI"] }],
    [6, { title: "Fleet ERP" }],
    [20, { objective: "Fleet", budget: "2m", workflow_stage: "discovery" }],
    [60, { ...confirmed, workflow_stage: "requirements" }],
    [45, { objective: "Fleet", workflow_stage: "confirmation" }],
    [70, { ...confirmed, workflow_stage: "confirmation" }],
    [82, { ...confirmed, workflow_stage: "confirmation", architecture: "Cloud" }],
    [
      24,
      {
        objective: "Fleet",
        workflow_stage: "discovery",
        recommendation: "Buy",
        services: ["AI"],
        scope: "EU",
        user_edited_fields: ["scope"],
        completeness: 90,
      },
    ],
    [95, { ...confirmed, workflow_stage: "submitted", completeness: 95 }],
    [100, { ...confirmed, workflow_stage: "submitted", completeness: 950 }],
  ])("is %i", (completeness, brief) => {
    expect(computeConfirmedCompleteness(brief)).toBe(completeness);
  });

  it("is counted anew, whatever the model claims, except for a submitted brief", () => {
    // The objective alone earns 10, and 12 is the floor of the requirements stage, so this also
    // shows which stage the sanitized brief was given.
    expect(sanitized({ objective: "Fleet", completeness: 99 }).completeness).toBe(12);
    expect(sanitized({ workflow_stage: "submitted", objective: "Fleet", completeness: 88 }).completeness).toBe(88);
  });
});
