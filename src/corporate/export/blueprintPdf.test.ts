/*
 * Follows a blueprint to paper: its Markdown text, the request for a PDF, the chat export that
 * steps in when that route is missing, and the file name. A stood-in House answers, and `sent`
 * holds the requests in their order.
 */
import { afterEach, expect, test, vi } from "vitest";
import { refused, standInHouse } from "../../session/standInHouse";
import { blueprintPdfFileName, fetchBlueprintPdfBlob } from "./blueprintPdf";
import { briefToMarkdown } from "./briefToMarkdown";

afterEach(() => vi.unstubAllGlobals());

/**
 * Has gaps on purpose: the budget "TBD", the deliverable "tbc" and the empty platforms must leave
 * no trace in the text. The second milestone is a bare string, which has to work as well as a
 * record.
 */
const brief = {
  title: "Fleet ERP, stage 2",
  division: "Dravelin Engineering",
  objective: "Track the fleet",
  budget: "TBD",
  services: ["flagship_core"],
  platforms: [],
  deliverables: ["Portal", "tbc"],
  milestones: [{ phase: "Discovery", title: "Scoping", timeline: "2 weeks", status: "pending" }, "Handover"],
  mandate_id: "CP-7",
};

test("a blueprint as a document has what is known of it, and ends with the commercial notice", () => {
  const text = briefToMarkdown(brief);
  // Compares what comes before the notice. The two blanks at some line ends are part of the
  // expected text, so an editor that trims them breaks this test.
  expect(text.slice(0, text.indexOf("---"))).toBe(`# Fleet ERP, stage 2

*Prepared with the ZORV QENT Private Office · Dravelin Engineering*

**Division**  
Dravelin Engineering

**Objective**  
Track the fleet

## Deliverables

- Portal

**ZORV QENT services**  
AI Engineering & Consultancy

## Milestones

1. **Scoping** (Discovery)  
   2 weeks · pending
2. **Handover**

`);
  expect(text).toMatch(/---\n\n\*Commercial notice: .*Private Office\.\*\n$/);
  // A record without a title and a value that is no record get different headings: only the second
  // has a capital B.
  expect(briefToMarkdown({})).toContain("# Project blueprint\n");
  expect(briefToMarkdown(null)).toBe("# Project Blueprint\n");
});

test("a blueprint is printed as it stands, under the House's name for the file", async () => {
  const headers = { "Content-Disposition": 'attachment; filename="CP-7.pdf"' };
  const sent = standInHouse({ "POST /export/blueprint": () => new Response("pdf", { headers }) });
  const { blob, filename } = await fetchBlueprintPdfBlob({ brief, status: "DRAFT" });
  expect([await blob.text(), filename]).toEqual(["pdf", "CP-7.pdf"]);
  // Services go out as labels instead of ids, and without a `draftId` the `mandate_id` becomes the
  // reference.
  expect(sent[0]?.body).toMatchObject({
    blueprint: { objective: "Track the fleet", services: ["AI Engineering & Consultancy"] },
    reference: "CP-7",
    status: "DRAFT",
    disposition: "inline",
  });
});

test("a House that prints no blueprints prints their text, but never a quotation without its figures", async () => {
  const missing = () => new Response("", { status: 404 });
  const sent = standInHouse({ "POST /export/blueprint": missing, "POST /export/chat": () => new Response("pdf") });
  // This reply names no file, so the name is made from the title.
  expect((await fetchBlueprintPdfBlob({ brief })).filename).toBe("fleet-erp-stage-2.pdf");
  expect(sent[1]?.body).toMatchObject({ format: "pdf", messages: [{ text: briefToMarkdown(brief) }] });
  await expect(fetchBlueprintPdfBlob({ brief: { ...brief, quote: { id: "CQ-1" } } })).rejects.toThrow("failed (404)");
  // Two requests were for the plain blueprint and one for the quotation, whose 404 was not
  // followed by a chat export.
  expect(sent).toHaveLength(3);

  // A status other than 404 or 405 doesn't lead to the chat export; the failure reaches the
  // caller, in the House's own words where it gave some.
  standInHouse({ "POST /export/blueprint": () => new Response("", { status: 500 }) });
  await expect(fetchBlueprintPdfBlob({ brief })).rejects.toThrow("Blueprint PDF export failed (500)");
  standInHouse({ "POST /export/blueprint": refused(409, "This project was discarded.") });
  await expect(fetchBlueprintPdfBlob({ brief })).rejects.toThrow("This project was discarded.");
});

test("a file name has only what every system can store", () => {
  // "É" is outside a-z, so it joins the blanks before it in one hyphen, which is then cut from the
  // start.
  expect(blueprintPdfFileName("  Étage / 2 ")).toBe("tage-2.pdf");
  // No character is left here, so the fixed name is used.
  expect(blueprintPdfFileName("مشروع")).toBe("zorv-qent-blueprint.pdf");
});
