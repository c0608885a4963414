/*
 * Drives the platform terms through the HTTP routes of a test house, from reading and accepting to
 * amending, declining and republishing. Each test signs in for a token, sends requests with it and
 * checks both the reply and what the seat may do afterwards. Publishing and the Desk's list of
 * answers go straight to the store instead of through a route. PDFs are compared by their
 * extracted text.
 */
import { createHash } from "node:crypto";
import { afterEach, beforeEach, expect, test } from "vitest";
import { asList, asRecord, asText } from "../../../src/session/requests/replyFields";
import { openTestHouse, type TestHouse } from "../../testHouse";
import { publishNextVersions, readTermsAnswers } from "./agreementRecords";
import { pdfText } from "./pdfText";

/**
 * Replaced before each test, because publishing changes the terms for every seat and would
 * otherwise leak into the next test.
 */
let house: TestHouse;
beforeEach(async () => {
  house = await openTestHouse();
});
afterEach(() => house.close());

/**
 * Takes a path as the API's replies give it, without the /api prefix. It needs the raw bytes,
 * since decoding a PDF as text would damage it, and joins the pages so that a search covers the
 * whole document.
 */
async function readPdf(path: unknown, token: string): Promise<string> {
  const headers = { authorization: `Bearer ${token}` };
  const reply = await house.app.inject({ url: `/api${path}`, headers });
  expect(reply.headers["content-type"]).toBe("application/pdf");
  return (await pdfText(reply.rawPayload)).join(" ");
}

const mustAccept = async (token: string) =>
  asRecord((await house.get("/auth/me", token)).body.platform_terms).required === true;

/** What the terms' screen sends once both boxes are ticked. */
async function acceptance(token: string) {
  // The id and hash come from the current terms at the moment of the call, so a result kept across
  // a publication goes stale.
  const { terms_id, content_hash } = (await house.get("/platform-terms/current", token)).body;
  return { terms_id, content_hash, accepted_name: "Mei Tanaka", consent: true, authority_confirmed: true };
}

test("a seat reads its agreement, accepts exactly that text and finds the copy in its archive and its Vault", async () => {
  const token = await house.signIn("ZQ-MEI-MARINA");
  expect(await mustAccept(token)).toBe(true);
  // Until the terms are accepted, other routes answer 428; the same request succeeds after
  // acceptance.
  expect((await house.get("/auth/sessions", token)).status).toBe(428);

  const { body: terms } = await house.get("/platform-terms/current", token);
  expect(terms).toMatchObject({ role: "client", version: "1.0" });
  // The hash covers the body exactly as JSON.stringify writes it, so even a different order of
  // keys would change it.
  expect(terms.content_hash).toBe(createHash("sha256").update(JSON.stringify(terms.body_json)).digest("hex"));
  expect(await readPdf(terms.pdf_url, token)).toContain(terms.content_hash);

  expect((await house.post("/platform-terms/accept", await acceptance(token), token)).status).toBe(200);
  expect(await mustAccept(token)).toBe(false);
  expect((await house.get("/auth/sessions", token)).status).toBe(200);

  const { accepted_platform_terms, executed_contracts } = (await house.get("/platform-terms/history", token)).body;
  expect(executed_contracts).toEqual([]);
  expect(accepted_platform_terms).toEqual([
    expect.objectContaining({
      terms_id: terms.terms_id,
      title: terms.title,
      version: "1.0",
      accepted_name: "Mei Tanaka",
      content_hash: terms.content_hash,
    }),
  ]);
  const [record] = asList(accepted_platform_terms).map(asRecord);
  const copy = await readPdf(record?.pdf_url, token);
  for (const part of ["Mei Tanaka", "CL-1004", terms.content_hash]) expect(copy).toContain(part);

  const filed = `/documents/${record?.vault_node_id}/content`;
  expect(await readPdf(filed, token)).toBe(copy);

  const stranger = await house.signIn("ZQ-LAYLA-FAMILY");
  expect((await house.get(asText(record?.pdf_url), stranger)).status).toBe(404);
  // The two routes refuse differently: the archive denies that the copy exists, while the Vault
  // forbids access to it.
  expect((await house.get(filed, stranger)).status).toBe(403);
});

// Answers that do not match the current text give 409, and malformed ones give 400. Consent must
// be the boolean true, so the string "true" fails.
test.each([
  [{ content_hash: "0".repeat(64) }, 409],
  [{ terms_id: "broker-terms-1.0" }, 409],
  [{ consent: "true" }, 400],
  [{ authority_confirmed: false }, 400],
  [{ accepted_name: " M " }, 400],
])("an acceptance with %j is refused", async (fields, status) => {
  const token = await house.signIn("ZQ-MEI-MARINA");
  // The faulty field is spread last so that it replaces the valid one, leaving a single fault in
  // each case.
  const sent = { ...(await acceptance(token)), ...fields };
  expect((await house.post("/platform-terms/accept", sent, token)).status).toBe(status);
  expect(await mustAccept(token)).toBe(true);
});

test("new terms are required again of every seat, and the text read before is refused", async () => {
  const token = await house.signIn("ZQ-DANIEL-CREEK");
  const broker = await house.signIn("ZQ-OMAR-BROKER");
  expect(await mustAccept(token)).toBe(false);
  // Fetched before publishing, so it holds the id and hash of the first version.
  const earlier = await acceptance(token);

  publishNextVersions(house.house.store, "Viewings are confirmed a day before.");
  expect([await mustAccept(token), await mustAccept(broker)]).toEqual([true, true]);
  expect((await house.post("/platform-terms/accept", earlier, token)).status).toBe(409);

  publishNextVersions(house.house.store, "Keys are returned the same day.");
  const { body: terms } = await house.get("/platform-terms/current", token);
  // Two publications take 1.0 to 3.0, and the newest text carries only the latest change, not the
  // one before it.
  expect(terms.version).toBe("3.0");
  const clauses = JSON.stringify(terms.body_json);
  expect(clauses).toContain("Keys are returned the same day.");
  expect(clauses).not.toContain("Viewings are confirmed");

  await house.post("/platform-terms/accept", await acceptance(token), token);
  expect([await mustAccept(token), await mustAccept(broker)]).toEqual([false, true]);
  const history = (await house.get("/platform-terms/history", token)).body.accepted_platform_terms;
  // Newest first; 2.0 is absent because this seat never accepted it.
  expect(asList(history).map((record) => asRecord(record).version)).toEqual(["3.0", "1.0"]);
});

test("the Desk keeps what a member wants changed or why they decline; declining ends the session", async () => {
  const token = await house.signIn("ZQ-MEI-MARINA");
  const { terms_id } = await acceptance(token);
  const ask = (requested_changes: string) =>
    house.post("/platform-terms/request-amendment", { terms_id, requested_changes }, token);
  // Only nine characters remain without the outer spaces. The refused request must also leave no
  // record, as the exact list at the end shows.
  expect((await ask("  too short ")).status).toBe(400);
  expect((await ask("Clause 5: payments in two parts.")).status).toBe(200);
  expect((await house.post("/platform-terms/decline", { terms_id, reason: "Not now" }, token)).status).toBe(200);
  expect((await house.get("/auth/me", token)).status).toBe(401);
  // Read from the store because the token no longer works after declining. The later answer comes
  // first.
  expect(readTermsAnswers(house.house.store)).toEqual([
    expect.objectContaining({ kind: "declined", text: "Not now", name: "Mei Tanaka", ref: "CL-1004", terms_id }),
    expect.objectContaining({ kind: "amendment", text: "Clause 5: payments in two parts." }),
  ]);
});

test("a client's executed contracts each have their PDF with both signatures", async () => {
  const token = await house.signIn("ZQ-LAYLA-FAMILY");
  const contracts = asList((await house.get("/platform-terms/history", token)).body.executed_contracts).map(asRecord);
  // Without this check an empty list would skip the loop and the test would pass without reading a
  // PDF.
  expect(contracts.length).toBeGreaterThan(1);
  for (const { pdf_url, reference, title } of contracts) {
    const text = await readPdf(pdf_url, token);
    const other = asText(title).startsWith("Purchase contract")
      ? "The other side, represented by Zorv Qent"
      : "Nadia Farouk";
    for (const part of [title, reference, "Accepted by Layla Haddad", `Accepted by ${other}`]) {
      expect(text).toContain(part);
    }
  }
});
