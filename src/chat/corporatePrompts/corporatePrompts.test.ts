/*
 * Pins down the text that the Corporate Desk's model is given: the member's records, the blueprint
 * as JSON, the desk's persona and the two prompts for officers. The tests call the prompt builders
 * directly on small literal records, with nothing mocked, and compare the strings that come back.
 * Shared wording such as `BRIEF_SCHEMA` or `QUESTION_RULES` is imported and can change freely,
 * while sentences spelled out here have to change together with the prompts. The fixtures are read
 * and not altered, so the tests don't depend on their order.
 */
import { describe, expect, it } from "vitest";
import { QUESTION_RULES } from "../prompts/questionRules";
import { WAYS_RULES } from "../prompts/wordsOnlyRules";
import { corporateBookContext } from "./corporateBookContext";
import { BRIEF_SCHEMA, briefJson, CORPORATE_SERVICES_SUMMARY } from "./corporateBrief";
import { corpPersona } from "./corpPersona";
import { corporateAmendmentPrompt, corporatePricingPrompt } from "./officerPrompts";

/**
 * Positions count from 1, so `times(7, …)` with ids of the form `M-${id}` runs from M-1 to M-7,
 * and the last one stands for the newest.
 */
const times = <Item>(count: number, item: (position: number) => Item) =>
  Array.from({ length: count }, (_, position) => item(position + 1));

/** The section's lines below its heading. */
const linesOf = (section: string) => section.split("\n").slice(3);

describe("the corporate book", () => {
  it("tells every kind of record in its own line", () => {
    // Each list pairs a filled record with an empty one, so that one line shows both the real
    // values and the words that fill in for missing ones. Milestones hang on their project's id,
    // and project 2, whose id is a number and whose list is empty, gets no bracket at all.
    const book = {
      referrals: [{ id: "R-1", subject: "Fund desk", status: "accepted", fee_basis: "2% of fees" }, {}],
      payments: [{ id: "T-1", label: "Deposit", currency: "USD", amount_minor: 1_250_050, status: "paid" }, {}],
      quotes: [{ id: "CQ-1", title: "Ledger", total_minor: 125_000 }, {}],
      projects: [{ id: "P-1", title: "Ledger", status: "delivery" }, { id: 2 }, {}],
      milestones: { "P-1": [{ title: "Scoping" }, { title: "Build", status: "done" }], 2: [] },
      proposals: [{ id: "H-1", title: "Amended plan", status: "accepted" }, {}],
      mandates: [{ id: "M-1", title: "Copper", status: "submitted", budget: "AED 2m" }, {}],
      brief: { title: "Ledger", completeness: 45, indicative_estimate: "AED 1m to 2m" },
    };

    // Most lists come out in reverse, the last record first; payments go by their standing
    // instead. Amounts are in hundredths: 1_250_050 reads as 12500.50, and 125_000 as 1250.00.
    expect(linesOf(corporateBookContext(book))).toEqual([
      'Mandates: mandate "Untitled" (draft); M-1 "Copper" (submitted, target envelope AED 2m)',
      'Proposals from the House: proposal "Proposal" (sent); H-1 "Amended plan" (accepted)',
      'Projects in motion: project "Project" (active); 2 "Project" (active); P-1 "Ledger" (delivery) [milestones: Scoping(pending), Build(done)]',
      'Formal House Quotations (CQ-*): quote "Quote" (AED 0.00, sent); CQ-1 "Ledger" (AED 1250.00, sent)',
      'Payment tranches, paid ones last: tranche "Tranche" (AED 0.00, scheduled); T-1 "Deposit" (USD 12500.50, paid)',
      'Partner corporate referrals: ref "Referral" (submitted); R-1 "Fund desk" (accepted, 2% of fees)',
      'Current blueprint draft: "Ledger" (completeness 45%, indicative estimate: AED 1m to 2m)',
    ]);
  });

  it("tells the newest records of a long list, and how long it is", () => {
    // Both lists are one longer than their limit, 7 against 6 and 9 against 8, so exactly the
    // oldest record of each has to go.
    const [mandates, referrals] = linesOf(
      corporateBookContext({
        mandates: times(7, (id) => ({ id: `M-${id}` })),
        referrals: times(9, (id) => ({ id: `R-${id}` })),
      }),
    );
    // The closing `$` matters: M-2 must end the line, so M-1 can't follow it.
    expect(mandates).toMatch(/^Mandates \(the newest 6 of 7\): M-7 .* M-2 "Untitled" \(draft\)$/);
    expect(referrals).toMatch(/^Partner corporate referrals \(the newest 8 of 9\): R-9 .* R-2 /);
  });

  it("tells what is to be paid now before what will be, in the House's order, and what is paid last", () => {
    const standing = ["paid", "partially_paid", "scheduled", "due", "paid", "scheduled", "claimed", "due"];
    // These ids count from 0, so that T-3 is the payment with `standing[3]`, which is "due".
    const payments = standing.map((status, at) => ({ id: `T-${at}`, status }));
    // Strips each entry down to its id by cutting from the "Tranche" label up to the next
    // semicolon, so that just the order is compared.
    const order = (count: number) =>
      linesOf(corporateBookContext({ payments: payments.slice(0, count) }))[0]?.replace(/ "Tranche"[^;]*/g, "");
    // Of the first six, 1 and 3 are to be paid now, 2 and 5 are scheduled, 0 and 4 are paid.
    // Within each group the given order stays.
    expect(order(6)).toBe("Payment tranches, paid ones last: T-1; T-3; T-2; T-5; T-0; T-4");
    // With all eight, the claimed T-6 and the due T-7 join the front group, and the limit of 6
    // then drops the paid T-0 and T-4. Sorting therefore has to come before cutting.
    expect(order(8)).toBe("Payment tranches, paid ones last (the first 6 of 8): T-1; T-3; T-6; T-7; T-2; T-5");
  });

  // 35_000 is a price of 350.00, of which 10_050, or 100.50, has come in. The cases below change
  // one thing at a time: without a received sum, or once the tranche is paid, the "received" part
  // is left out.
  const partly = { status: "partially_paid", amount_minor: 35_000, paid_minor: 10_050 };
  it.each([
    [{ quote_id: 7 }, "CHF 0.00, scheduled"],
    [{ quote_id: 7, currency: "USD" }, "USD 0.00, scheduled"],
    [{ quote_id: 8 }, "AED 0.00, scheduled"],
    [{ ...partly, quote_id: 7 }, "CHF 350.00, partially_paid, CHF 100.50 received"],
    [{ ...partly, paid_minor: null }, "AED 350.00, partially_paid"],
    [{ ...partly, paid_minor: 35_000, status: "paid" }, "AED 350.00, paid"],
  ])(
    "tells a tranche in its quotation's currency, unless it names its own, with what has come of it: %o",
    (payment, told) => {
      // Quotation ids are text here while `quote_id` is a number, so the match has to hold across
      // the two types. Number 8 comes first and has no currency: a lookup that merely took the
      // first quotation would tell AED where CHF is expected.
      const quotes = [{ id: "8" }, { id: "7", currency: "CHF" }];
      expect(corporateBookContext({ quotes, payments: [payment] })).toContain(`"Tranche" (${told})`);
    },
  );

  it.each([[null], [{}], [{ mandates: [], quotes: null }], [{ brief: { completeness: 80 } }]])(
    "is left out when it tells nothing: %o",
    (book) => {
      // A bare completeness of 80 isn't worth a section either; the blueprint has to hold
      // something besides it.
      expect(corporateBookContext(book)).toBe("");
    },
  );
});

describe("a blueprint, as the model reads it", () => {
  // Thirty titles of 600 characters make 18,000 characters, enough for any cut in `briefJson` to
  // leave broken JSON or lose milestones.
  const milestones = times(30, (at) => ({ phase: `Phase ${at}`, title: "m".repeat(600), status: "pending" }));

  it("is whole, also a long one, without what the model doesn't need", () => {
    const brief = { title: 'Ledger "firm"', milestones };
    // Each of these goes for its own reason: `scope` and `deliverables` are empty, `completeness`
    // is taken out of the told keys by name, and `id` and `quote` don't occur in `BRIEF_SCHEMA`.
    // The key filter works at every depth, so a milestone's `phase`, `title` and `status` survive
    // because the schema names them too.
    const more = { scope: "", deliverables: [], completeness: 45, id: "CP-7", quote: { id: "CQ-1" } };
    expect(JSON.parse(briefJson({ ...brief, ...more } as object))).toEqual(brief);
  });

  it("says nothing where JSON can't hold it", () => {
    // `JSON.stringify` throws on a bigint, and `budget` is a told key, so the value is reached and
    // the catch answers "{}". Null takes another way: it is read as an empty blueprint and nothing
    // is thrown.
    expect(briefJson({ budget: 2_000_000n } as object)).toBe("{}");
    expect(briefJson(null)).toBe("{}");
  });
});

describe("the Corporate Desk's persona", () => {
  // `user_edited_fields` isn't a key of the schema, so `briefJson(edited)` holds the title and the
  // budget alone.
  const edited = { title: "Ledger", user_edited_fields: ["budget"], budget: "AED 2m" };
  const early = { allowBlueprintGeneration: false };

  it("teaches the blueprint only where it may be written", () => {
    // The line breaks on both sides show that the schema stands on a line of its own, as a reply
    // is to write it.
    expect(corpPersona("", "")).toContain(`\n${BRIEF_SCHEMA}\n`);
    expect(corpPersona("", "", null, early)).not.toContain(BRIEF_SCHEMA);
  });

  it("carries the whole knowledge base, or its beginning on early turns", () => {
    // Longer than the 700 characters that an early turn carries. The blank line expected right
    // after the excerpt proves that the 701st was cut.
    const knowledge = "k".repeat(1500);
    expect(corpPersona(knowledge, "")).toContain(`\n\n${knowledge}\n\n`);
    expect(corpPersona(knowledge, "", null, early)).toContain(
      `\n\n${CORPORATE_SERVICES_SUMMARY}\nApproved KB excerpt: ${"k".repeat(700)}\n\n`,
    );
  });

  it("promises nothing without a knowledge base", () => {
    expect(corpPersona("", "")).toContain("\n\nApproved knowledge base unavailable this turn: ");
    // The summary runs straight into the next section, with no heading for an excerpt that would
    // be empty.
    expect(corpPersona(null, "", null, early)).toContain(`${CORPORATE_SERVICES_SUMMARY}\n\nNO PROJECT`);
  });

  it.each([[undefined], [early]])("puts the member's records before the rules and the member last (%o)", (options) => {
    const persona = corpPersona("", "a broker", { mandates: [{ id: "M-1" }], brief: edited }, options);
    const pieces = [
      "M-1",
      'draft: "Ledger"',
      briefJson(edited),
      QUESTION_RULES,
      WAYS_RULES,
      "\n\nThe member is a broker. ",
    ];
    // A missing piece gives -1, which could still sort correctly at the front, so it is ruled out
    // before the order is compared. `toSorted` makes a copy; `sort` would reorder `places` itself
    // and compare it with itself.
    const places = pieces.map((piece) => persona.indexOf(piece));
    expect(places).not.toContain(-1);
    expect(places).toEqual(places.toSorted((one, other) => one - other));
    expect(corpPersona("", "", null, options)).toContain("The member is a corporate member. ");
  });

  it.each([[undefined], [early]])("gives the words that change what was typed by hand (%o)", (options) => {
    // One field of each kind: "users" has another name on the sheet, stakeholders, while
    // "target_market" just has its underscore turned into a space.
    const brief = { title: "Ledger", user_edited_fields: ["users", "target_market"] };
    expect(corpPersona("", "", { brief }, options)).toContain(
      '"Change the stakeholders to …", "Change the target market to …"',
    );
    expect(corpPersona("", "", { brief: { title: "Ledger" } }, options)).not.toContain("by hand");
  });

  it("has the blueprint on screen open before that of the book, and says when there is none", () => {
    const onScreen = { title: "Clinics", timeline: "May" };
    // Two blueprints compete here, and the one in the options wins over the book's. The book's
    // must be gone entirely, or the model would see two open projects.
    const persona = corpPersona("", "", { brief: edited }, { currentBrief: onScreen });
    expect(persona).toContain(`\n${briefJson(onScreen)}\n`);
    expect(persona).not.toContain(briefJson(edited));
    expect(corpPersona("", "", { mandates: [{ id: "M-1" }] })).toContain("NO PROJECT IS OPEN");
  });

  it.each([
    [false, "+ NEW CHAT"],
    [true, "+ NEW PROJECT"],
  ])("names the button that begins another project there (in the workspace: %s)", (inWorkspace, button) => {
    const persona = corpPersona("", "", { brief: edited }, { inWorkspace });
    // The global match collects every such button, so one entry means that the right one is named
    // once and the other not at all.
    expect(persona.match(/"\+ NEW \w+"/g)).toEqual([`"${button}"`]);
    // A placeholder title with a completeness of 0 counts as no project, so there is nothing to
    // begin another one beside.
    const empty = { title: "Untitled Mandate", completeness: 0 };
    expect(corpPersona("", "", { brief: empty }, { inWorkspace })).not.toContain(button);
  });

  it.each([
    ["no project", undefined, true],
    ["an empty one", { title: "Untitled Mandate", completeness: 0 }, true],
    ["one under way, which it would overwrite", { title: "Lockers", completeness: 6 }, false],
  ])("lets a declined project begin anew, or doesn't, beside %s", (_, brief, mayBegin) => {
    // A completeness of 6 is already enough to count as under way.
    expect(corpPersona("", "", { brief }).includes("declined")).toBe(mayBegin);
  });

  it("takes the blueprint in the book's place, and the book from the options", () => {
    const mandates = [{ id: "M-1" }];
    // The persona can be called in two ways: knowledge, member and book, or member, blueprint and
    // knowledge with the book in the options. Records put straight into the options serve as the
    // book too. All three calls must give the very same string.
    const inOrder = corpPersona("Knowledge", "a broker", { mandates, brief: edited });
    expect(corpPersona("a broker", edited, "Knowledge", { memberBook: { mandates } })).toBe(inOrder);
    expect(corpPersona("Knowledge", "a broker", null, { mandates, brief: edited })).toBe(inOrder);
  });
});

describe("the officer's prompts", () => {
  it("prices the project's blueprint and milestones in its currency", () => {
    const prompt = corporatePricingPrompt("Knowledge", { title: "Ledger" }, [{ title: "Scoping" }, {}], "CHF");
    expect(prompt).toContain("\n\nKnowledge\n\n");
    expect(prompt).toContain('blueprint is:\n{"title":"Ledger"}\n\n');
    // A milestone without a title keeps its line, with nothing after the dash.
    expect(prompt).toContain("milestones are:\n- Scoping\n- \n\n");
    expect(prompt).toContain("cost in CHF");
  });

  it("prices in dirhams without a currency, and says when there are no milestones", () => {
    // An empty currency falls back to AED just as a missing one does, and a null blueprint reads
    // as "{}".
    const prompt = corporatePricingPrompt("", null, [], "");
    expect(prompt).toContain("blueprint is:\n{}\n\n");
    expect(prompt).toContain("milestones are:\n(none yet)\n\n");
    expect(prompt).toContain("cost in AED");
  });

  it("keeps long blueprints and plans within bounds for the price, and amends a whole one", () => {
    const long = { scope: "s".repeat(20_000) };
    const milestones = times(300, () => ({ title: "m".repeat(10) }));
    // Finds the blueprint by how its line begins, since the cut one no longer ends in a brace.
    const jsonOf = (prompt: string) => prompt.match(/^\{"scope".*$/m)?.[0];
    // The JSON would be 20,012 characters long. The milestone lines, 12 characters each with their
    // dashes and joined by 299 line breaks, would make 3,899.
    const pricing = corporatePricingPrompt("", long, milestones);
    expect(jsonOf(pricing)).toHaveLength(10_000);
    expect(pricing.match(/milestones are:\n([\s\S]*?)\n\n/)?.[1]).toHaveLength(2000);
    expect(corporateAmendmentPrompt("", long)).toContain(`\n${JSON.stringify(long)}\n`);
  });

  it("amends the member's blueprint with the line that carries it", () => {
    const prompt = corporateAmendmentPrompt("Knowledge", { title: "Ledger" }, "Ada Lind");
    expect(prompt).toContain(
      'The member is Ada Lind. The project\'s CURRENT approved blueprint is:\n{"title":"Ledger"}\n\n',
    );
    expect(prompt).toContain(`\n${BRIEF_SCHEMA}\n`);
    expect(corporateAmendmentPrompt("", null)).toContain("The member is a corporate member. ");
    expect(corporateAmendmentPrompt("", null)).toContain("blueprint is:\n{}\n\n");
  });
});
