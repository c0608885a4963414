/*
 * Checks the helpers around link import without a server: finding a link in text, spotting
 * unanswered questions, and turning replies into probes, errors and request bodies. Tests that
 * reach the network first call answer, which replaces the global fetch with a fixed reply.
 */
import { afterEach, expect, test, vi } from "vitest";
import { hear } from "../../shell/houseEvents";
import { detectImportUrl, unansweredBlocking } from "./importAnswers";
import {
  agentListingFromLink,
  IMPORT_OUTAGE_COPY,
  IMPORT_TERMS_COPY,
  postImportConsole,
  probeImportConsole,
  readImportCard,
} from "./importConsole";

/**
 * Without a body the reply is truly empty, not the text "undefined". A new Response is made for
 * each call, since a body can be read only once.
 */
const answer = (status: number, body?: unknown) =>
  vi.stubGlobal(
    "fetch",
    vi.fn(async () => new Response(body === undefined ? null : JSON.stringify(body), { status })),
  );
afterEach(() => vi.unstubAllGlobals());

test.each([
  ["Have a look (https://homes.example/villa-7).", "https://homes.example/villa-7"],
  ["http://homes.example/villa-7", null],
  ["https://a.b", null],
  ["no link", null],
])("in %j the link is %s", (text, link) => {
  expect(detectImportUrl(text)).toBe(link);
});

test("a question that blocks isn't answered by blanks", () => {
  // The note is unanswered too, but it doesn't block and so must not be listed.
  const card = readImportCard({ questions: [{ id: "jurisdiction", blocking: true }, { id: "note" }] });
  expect(unansweredBlocking(card, { jurisdiction: "  " })).toEqual(["jurisdiction"]);
  expect(unansweredBlocking(card, { jurisdiction: "Dubai" })).toEqual([]);
});

test("what can't be asked is an outage, never a refusal", async () => {
  answer(500, {});
  expect(await probeImportConsole("house")).toMatchObject({
    state: "outage",
    message: IMPORT_OUTAGE_COPY,
    status: 500,
  });
  // One reply lacks a state and the other is empty. Both arrive with status 200, so there is no
  // refusal whose status could be passed on, and the reply's own "enabled: true" must not get
  // through.
  for (const unclear of [{ enabled: true }, undefined]) {
    answer(200, unclear);
    const outage = await probeImportConsole("house");
    expect(outage).toMatchObject({ enabled: false, state: "outage" });
    expect(outage).not.toHaveProperty("status");
  }
});

test("terms that aren't accepted are asked for; other refusals have their own words", async () => {
  const heard = vi.fn();
  const stop = hear("zorv:terms-acceptance-required", heard);
  answer(428, { terms: "network" });
  await expect(postImportConsole("/book/import-console/read")).rejects.toMatchObject({ message: IMPORT_TERMS_COPY });
  answer(409, { message: "Already imported." });
  await expect(postImportConsole("/book/import-console/read")).rejects.toThrow("Already imported.");
  // With no detail or message to quote, the fixed words are used.
  answer(500);
  await expect(postImportConsole("/book/import-console/read")).rejects.toThrow("request failed");
  stop();
});

test("a link that is only looked at creates nothing and submits nothing", async () => {
  answer(200, {});
  const answers = { jurisdiction: "dubai" };
  // Since create isn't given it counts as false, and both flags are dropped although they are true
  // here. The answers are sent either way.
  await agentListingFromLink({ url: "https://homes.example", auto_submit: true, import_photos: true, answers });
  const [, request] = vi.mocked(fetch).mock.calls[0] ?? [];
  expect(JSON.parse(String(request?.body))).toEqual({ url: "https://homes.example", create: false, answers });
});
