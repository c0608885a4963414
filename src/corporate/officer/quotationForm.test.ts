/*
 * Checks when a quotation may be sent and what is then sent, without drawing anything. The cases
 * start from one priced quotation and replace only the members they are about.
 */
import { expect, test } from "vitest";
import { newQuotation, type QuotationForm, quotationBody, quotationSums } from "./quotationForm";

/**
 * Comes to 1200.50 + 300 + 75 = 1575.50, or 157,550 hundredths; the schedules below are measured
 * against that.
 */
const PRICED: QuotationForm = {
  ...newQuotation("Fleet ERP"),
  lines: [
    { description: " Build ", amount: "1200.5" },
    { description: "Training", amount: "300" },
  ],
  tax: "75",
};
/**
 * The first tranche has no milestone, as a deposit; the second gets M1.
 */
const tranches = (...amounts: string[]): Partial<QuotationForm> => ({
  terms: "milestone",
  schedule: amounts.map((amount, at) => ({ label: `Part ${at + 1}`, amount, milestoneId: at ? `M${at}` : "" })),
});

// 575.50 + 1000 meets the total exactly, while 575.49 is one hundredth short and fails. A tranche
// of nothing fails although the sum is right.
test.each<[string, Partial<QuotationForm>, boolean]>([
  ["in advance", {}, true],
  ["with an empty line", { lines: [...PRICED.lines, { description: "", amount: "" }] }, false],
  ["with a line for nothing", { lines: [{ description: "Build", amount: "0" }] }, false],
  ["with tranches that add up", tranches("575.5", "1000"), true],
  ["with tranches that don't", tranches("575.49", "1000"), false],
  ["with a tranche of nothing", tranches("1575.5", ""), false],
  [
    "with a nameless tranche",
    { terms: "milestone", schedule: [{ label: " ", amount: "1575.5", milestoneId: "" }] },
    false,
  ],
])("a quotation %s can be sent, or can't", (_, change, isValid) => {
  expect(quotationSums({ ...PRICED, ...change }).isValid).toBe(isValid);
});

test("a quotation travels in hundredths, in advance as one tranche, without what is empty", () => {
  // Turning it into JSON and back drops members that are undefined, so this is compared as it
  // travels: no `tax_label`, and a blank title replaced.
  expect(JSON.parse(JSON.stringify(quotationBody({ ...PRICED, title: " " }, "CHF")))).toEqual({
    currency: "CHF",
    title: "Project quote",
    line_items: [
      { description: "Build", amount_minor: 120_050 },
      { description: "Training", amount_minor: 30_000 },
    ],
    tax_minor: 7500,
    terms: "full_advance",
    schedule: [{ label: "Full payment in advance", amount_minor: 157_550 }],
  });
  const { schedule } = quotationBody({ ...PRICED, ...tranches("575.5", "1000") }, "AED");
  expect(schedule).toEqual([
    { label: "Part 1", amount_minor: 57_550, milestone_id: undefined },
    { label: "Part 2", amount_minor: 100_000, milestone_id: "M1" },
  ]);
});
