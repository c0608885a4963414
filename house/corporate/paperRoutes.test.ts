/*
 * Asks the printing routes of a fresh test house for papers and reads the words back out of the
 * PDFs. A shared helper sends the request with the current token and reduces the reply to status,
 * file name and words, so refusals, which are no PDFs, take the same path. The first test posts
 * what a page holds; the second must take a project through submission, quotation and answer
 * before the records have anything to print.
 */
import { afterEach, beforeEach, expect, test } from "vitest";
import { asList, asRecord } from "../../src/session/requests/replyFields";
import { readWords } from "../files/readWords";
import { openTestHouse, type TestHouse } from "../testHouse";

let house: TestHouse;
/**
 * Read by `printed` at each call, so assigning another member's token changes who asks.
 */
let daniel: string;
beforeEach(async () => {
  house = await openTestHouse();
  daniel = await house.signIn("ZQ-DANIEL-CREEK");
});
afterEach(() => house.close());

async function printed(method: "GET" | "POST", path: string, payload?: object) {
  const headers = { authorization: `Bearer ${daniel}` };
  const reply = await house.app.inject({ method, url: `/api${path}`, headers, payload });
  const isPdf = reply.headers["content-type"] === "application/pdf";
  // A PDF has to be read from its raw bytes; the body as text would garble it.
  const words = isPdf ? await readWords("pdf", reply.rawPayload) : reply.body;
  // The file name travels percent-encoded, and a reply without the header gives an empty name.
  const name = decodeURIComponent(String(reply.headers["content-disposition"] ?? ""));
  // Where a line wraps depends on the layout, so each run of white space becomes one space before
  // words are compared.
  return { status: reply.statusCode, name, words: words.replace(/\s+/g, " ") };
}

test("a blueprint and a quotation are printed as the page has them", async () => {
  const blueprint = { title: "Fleet ERP", scope: "Vans **and** boats", milestones: [{ title: "Design" }] };
  const asked = { title: "Fleet ERP", blueprint, reference: "CP-1", status: "DRAFT", disposition: "attachment" };
  const paper = await printed("POST", "/export/blueprint", asked);
  expect(paper.name).toBe("attachment; filename*=UTF-8''Fleet ERP.pdf");
  for (const words of ["CP-1 · DRAFT", "Vans and boats", "1. Design"]) expect(paper.words).toContain(words);

  const line_items = [{ description: "Build", amount_minor: 100_000 }];
  // No subtotal is given, so the paper has to derive it: 105,000 less 5,000 tax is the 1,000.00
  // expected below.
  const quote = { currency: "CHF", line_items, tax_minor: 5000, tax_label: "VAT 5%", total_minor: 105_000 };
  // An empty blueprint is enough here because the quotation is printed in its place.
  const { name, words } = await printed("POST", "/export/blueprint", { title: "Fleet", blueprint: {}, quote });
  expect(name).toMatch(/^inline/);
  for (const part of ["Build CHF 1,000.00", "SUBTOTAL CHF 1,000.00", "VAT 5% incl. CHF 1,050.00"]) {
    expect(words).toContain(part);
  }
  expect((await printed("POST", "/export/blueprint", {})).status).toBe(422);
});

test("invoice and agreement are printed from the records, for their member alone", async () => {
  const draft = { blueprint: { title: "Fleet ERP", milestones: [{ title: "Launch" }] } };
  const { id } = (await house.post("/corporate/project-draft", draft, daniel)).body;
  await house.post(`/corporate/project-draft/${id}/submit`, {}, daniel);
  await house.atDesk(`/projects/${id}/accept`, {});
  // With 5% tax this comes to 2,100.00, split evenly between acceptance and the one milestone:
  // 1,050.00 each.
  await house.atDesk(`/projects/${id}/quote`, { price: 2000, description: "Build" });
  const read = async (name: string) =>
    asList((await house.get(`/corporate/${name}`, daniel)).body.items).map((each) => asRecord(each).id);
  const [quote] = await read("quotes");
  // The agreement exists only once the member has accepted, so the same request is refused here
  // and succeeds below.
  expect(await printed("GET", `/corporate/quotes/${quote}/pdf`)).toMatchObject({ status: 409 });
  await house.post(`/corporate/quotes/${quote}/respond`, { status: "accepted" }, daniel);

  const agreement = await printed("GET", `/corporate/quotes/${quote}/pdf`);
  for (const words of ["Build: AED 2,000.00", "Daniel Okafor"]) expect(agreement.words).toContain(words);
  const [due, scheduled] = await read("payments");
  // 50 of 1,050.00 leaves the 1,000.00 that the invoice must show as remaining.
  await house.atDesk(`/corporate-payments/${due}/book`, { amount: 50 });
  const invoice = await printed("GET", `/corporate/payments/${due}/invoice-pdf`);
  expect(invoice.words).toContain("On acceptance AED 1,050.00");
  expect(invoice.words).toContain("Remaining AED 1,000.00");
  expect(invoice.words).toMatch(/Pay to Zorv Qent Private Office, First Dune Bank IBAN AE\d\d .* Reference: CI-\d+-1/);
  // The second payment still waits for its milestone and has no invoice yet.
  expect((await printed("GET", `/corporate/payments/${scheduled}/invoice-pdf`)).status).toBe(409);

  // From here on another member asks; she gets 404, as if the records didn't exist.
  daniel = await house.signIn("ZQ-LAYLA-FAMILY");
  expect((await printed("GET", `/corporate/payments/${due}/invoice-pdf`)).status).toBe(404);
  expect((await printed("GET", `/corporate/quotes/${quote}/pdf`)).status).toBe(404);
});
