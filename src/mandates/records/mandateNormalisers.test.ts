/*
 * Checks how loosely named and loosely written input becomes the fixed fields of a purchase or a
 * disposal, and how `draftWith` lays later input over a draft. The tables pair an input with the
 * fields it should give. `toMatchObject` ignores fields that a row doesn't name, but a list that
 * is named has to match whole.
 */
import { expect, test } from "vitest";
import { draftWith, normalizeDisposalDraft, normalizePurchaseDraft } from "./mandateNormalisers";

test("a purchase is read from whatever speaks of one", () => {
  // Zero depends on the field: `beds_min: 0` is a studio and goes before `bedrooms: 3`, while a
  // budget of 0 is read as null. A `budget_max` of "-" also gives null, and doesn't give way to
  // the 5 in `max_price_aed`.
  const cases: [given: object, read: object][] = [
    [{}, { property_type: "", tenure: "either", areas: [], budget_max: null, beds_min: null, draft_source: "" }],
    [{ community: "Dubai Hills; Downtown / Palm" }, { areas: ["Dubai Hills", "Downtown", "Palm"] }],
    [{ areas: ["Marina", ""], location: "Deira" }, { areas: ["Marina"] }],
    [{ cls: "offplan" }, { property_type: "apartment", tenure: "offplan" }],
    [
      { cls: "land", status: "Ready to build" },
      { property_type: "land", tenure: "ready" },
    ],
    [{ status: "Off Plan" }, { tenure: "offplan" }],
    [{ property_type: "Plot" }, { property_type: "land" }],
    [
      { budget_min: 750.6, max_price_aed: "Dhs. 2,000,000" },
      { budget_min: 751, budget_max: 2_000_000 },
    ],
    [
      { budget_min: 0, budget_max: "-", max_price_aed: 5, size_min: "any" },
      { budget_min: null, budget_max: null, size_min: null },
    ],
    [{ beds_min: 0, bedrooms: 3 }, { beds_min: 0 }],
    [
      { beds_min: "", beds_max: "two" },
      { beds_min: null, beds_max: null },
    ],
    [
      { purpose: "flipping", handover_timeline: "Q4 2027" },
      { purpose: "", completion_by: "Q4 2027" },
    ],
    // As the House's own cards name it.
    [
      { budget_max_aed: 400_000, timeline: "By spring", readiness: "Off-plan", bedrooms: 3 },
      { budget_max: 400_000, completion_by: "By spring", tenure: "offplan", beds_min: 3 },
    ],
    [{ brief: "A quiet villa" }, { sourcing_conditions: "A quiet villa", draft_source: "A quiet villa" }],
  ];
  for (const [given, read] of cases) expect(normalizePurchaseDraft(given)).toMatchObject(read);
});

test("a disposal is read from whatever speaks of one", () => {
  // Figures end up as text here. A single price fills both price fields, 1234.5 is rounded to
  // "1235", and 2.5 baths stay as written. An empty `beds` gives way to `bedrooms`, even where
  // that is 0.
  const cases: [given: object, read: object][] = [
    [{}, { asset_class: "residential", marketing_preferences: "Off-Market Private Placement", beds: "" }],
    [{ expectation_aed: "AED 4,500,000" }, { asking_price_aed: "4500000", expectation_aed: "4500000" }],
    [
      { asking_price_aed: 1234.5, expectation_aed: 900 },
      { asking_price_aed: "1235", expectation_aed: "900" },
    ],
    [
      { areas: ["Deira"], project: "Tower 2", unit_no: 1204 },
      { community: "Deira", building: "Tower 2", unit_no: "1204" },
    ],
    [
      { beds: "", bedrooms: 0, baths: 2.5 },
      { beds: "0", baths: "2.5" },
    ],
  ];
  for (const [given, read] of cases) expect(normalizeDisposalDraft(given)).toMatchObject(read);
});

test("what is said later goes over a draft, but neither an empty value nor a default does", () => {
  const villa = { asset_class: "villa", community: "Meydan", asking_price_aed: "5000000", notes: "By appointment" };
  const later = draftWith("disposal", villa, { community: "", notes: null, beds: 4, expectation_aed: 6_000_000 });
  // The villa names one price, so both count as the same and the new expectation moves the asking
  // price too. The "residential" that the normaliser adds by itself doesn't replace "villa".
  expect(later).toMatchObject({ ...villa, beds: "4", asking_price_aed: "6000000", expectation_aed: "6000000" });
  // Once the member tells the two prices apart, each is changed alone.
  const apart = draftWith("disposal", { ...later, expectation_aed: "5500000" }, { asking_price_aed: 7_000_000 });
  // The draft holds 6000000 and 5500000. Normalising the new asking price alone would give an
  // expectation of 7000000 as well, but that is dropped because the two already differ.
  expect(apart).toMatchObject({ asking_price_aed: "7000000", expectation_aed: "5500000" });

  const wish = { areas: ["Marina"], tenure: "ready", property_type: "villa" };
  // The tenure comes from `cls`, a member of another name; it counts because it differs from the
  // default "either".
  expect(draftWith("purchase", wish, { areas: [], cls: "offplan" })).toMatchObject({
    areas: ["Marina"],
    tenure: "offplan",
  });
  // A new place replaces the list of areas and isn't added to it.
  expect(draftWith("purchase", wish, { community: "Deira", beds_min: 0 })).toMatchObject({
    ...wish,
    areas: ["Deira"],
    beds_min: 0,
  });
});
