/*
 * Measures typing in a project of the Private Office while a long reply comes in beside it. The
 * visit answers with 200 projects and 100 quotes; openProject clicks through to a draft, and the
 * reading then asks a question whose reply the desk was given beforehand. Keys are pressed until
 * the field can be written in again.
 */
import type { Page } from "@playwright/test";
import { typeUntil } from "./hands";
import { slowestAnswer } from "./pageTimings";
import type { Reading } from "./reading";
import { desk, TERMINAL, type Visit } from "./visits";

const brief = { title: "Booking of boats", objective: "Let guests book the boats", workflow_stage: "requirements" };

/**
 * The title comes after the spread brief and so replaces its title; objective and stage stay the
 * same for all projects.
 */
const projects = Array.from({ length: 200 }, (_, at) => ({
  id: `CP-${at}`,
  title: `Project ${at}`,
  status: "submitted",
  fields: { blueprint: { ...brief, title: `Project ${at}` } },
}));

const quotes = Array.from({ length: 100 }, (_, at) => ({
  id: `CQ-${at}`,
  title: `Quotation ${at}`,
  status: "sent",
  currency: "AED",
  line_items: [{ description: "Design and build", amount_minor: 100_000 }],
  total_minor: 100_000,
}));

/** The Private Office with a full book. */
const office: Visit = {
  address: TERMINAL,
  accessCode: "ZQ-LAYLA-FAMILY",
  answers: {
    "/api/corporate/mandates": { mandates: projects },
    "/api/corporate/projects": { projects },
    "/api/corporate/quotes": { quotes },
  },
};

/**
 * Each click waits for its own button, so no other waits are needed between the steps. With
 * "exact", case counts too, which keeps "PRIVATE OFFICE" and "Private Office" apart.
 */
async function openProject(page: Page): Promise<void> {
  await page.getByRole("button", { name: "PRIVATE OFFICE", exact: true }).click();
  await page.getByRole("button", { name: "Workspace tools and export options" }).click();
  await page.getByRole("menuitem", { name: "Private Office", exact: true }).click();
  await page.getByRole("button", { name: "RESUME DRAFT" }).click();
}

/** Projects of the Private Office. */
export const officeReadings: Reading[] = [
  {
    what: "A blueprint beside a long reply: slowest key",
    budget: "≤ 100 ms",
    from: office,
    take: async (page) => {
      await openProject(page);
      const text = "A sentence of ordinary length about a quiet boat. ".repeat(400);
      // The desk has to know its reply before Enter sends the question. The sentence has 50
      // letters with its spaces, so 400 of them make 20,000.
      await desk("/concierge/next", { text, pace_ms: 1, pieces: [40] });
      await page.getByPlaceholder(/^Describe your mandate/).fill("Tell me everything");
      await page.keyboard.press("Enter");
      await page.getByText(/A sentence of ordinary length/).waitFor();
      await page.getByRole("button", { name: /^SCOPE OF MANDATE/ }).click();
      // Not awaited here: typeUntil gets the promise and types until it settles. The selector
      // finds nothing while the textarea is disabled or read-only, so the match marks the end.
      const end = page
        .locator("[data-writing-foot] textarea:enabled:read-write")
        .first()
        .waitFor({ state: "attached" });
      return slowestAnswer(page, () => typeUntil(page, end));
    },
  },
];
