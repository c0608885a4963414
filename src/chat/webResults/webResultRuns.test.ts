import { afterEach, expect, test, vi } from "vitest";
import { keepWebResults, loadWebResultsForRunIds, webResultRunIds, webRunIdsFromContext } from "./webResultRuns";
import { extractWebResults, type WebResultsPayload } from "./webResultsPayload";

const payload = (...runs: unknown[]): WebResultsPayload => ({
  kind: "web_results",
  blocks: runs.map((run_id) => ({ kind: "external", run_id })),
});

afterEach(() => {
  vi.unstubAllGlobals();
});

test("web results are found wherever a tool event carries them", () => {
  const found = payload("r1");
  for (const carrier of [found, { web_results: found }, { result: found }, { result: { web_results: found } }]) {
    expect(extractWebResults(carrier)).toEqual(found);
  }
  const other = { ...found, note: "kept", blocks: [null, "house", { kind: "advert" }, { kind: "house", id: 1 }] };
  expect(extractWebResults(other)).toEqual({ ...found, note: "kept", blocks: [{ kind: "house", id: 1 }] });
  const empty = { kind: "web_results", blocks: [{ kind: "advert" }] };
  expect(extractWebResults({ web_results: empty, result: found })).toBeNull();
  expect(extractWebResults({ web_results: { kind: "web_results" }, result: found })).toEqual(found);
  expect(extractWebResults(null)).toBeNull();
});

test("searches are named once each, in order, and only by usable ids", () => {
  const long = "x".repeat(101);
  expect(webResultRunIds([{ ...payload(" b ", 5, ""), run_ids: ["a", "b"] }, payload("a", long, "c")])).toEqual([
    "a",
    "b",
    "c",
  ]);
  const many = Array.from({ length: 12 }, (_, index) => `r${index}`);
  expect(webResultRunIds([payload(...many)])).toEqual(many.slice(0, 8));
  const context = { web_run_ids: [...many, long], other: 1 };
  expect(webRunIdsFromContext(context)).toEqual(many.slice(0, 8));
  expect(webRunIdsFromContext(JSON.stringify(context), 2)).toEqual(["r0", "r1"]);
  for (const nothing of ["{", "null", [], null, { web_run_ids: [long, 3] }, { web_run_ids: "r1" }]) {
    expect(webRunIdsFromContext(nothing)).toBeNull();
  }
});

test("a reply keeps each search's results once", () => {
  const first = keepWebResults([], { tool: "search", web_results: payload("a", "b") });
  expect(first).toHaveLength(1);
  expect(keepWebResults(first, payload("b"))).toBe(first);
  expect(keepWebResults(first, { name: "other tool" })).toBe(first);
  expect(keepWebResults(first, payload("b", "c"))).toHaveLength(2);
  const unnamed = payload(undefined);
  expect(keepWebResults(keepWebResults([], unnamed), unnamed)).toHaveLength(2);
});

test("earlier searches come back in their order, without those that no longer answer", async () => {
  const answers: Record<string, () => unknown> = {
    "https://house.example/api/workspace/web-results/a%2Fb": () => Response.json({ web_results: payload("a/b") }),
    "https://house.example/api/workspace/web-results/gone": () =>
      Response.json({ web_results: payload("gone") }, { status: 404 }),
    "https://house.example/api/workspace/web-results/html": () => new Response("<html>"),
    "https://house.example/api/workspace/web-results/cut": () => Promise.reject(new TypeError("offline")),
    "https://house.example/api/workspace/web-results/c": () => Response.json(payload("c")),
  };
  const request = vi.fn(async (address: string, _options: RequestInit) => answers[address]?.());
  vi.stubGlobal("fetch", request);
  const runs = ["a/b", "gone", "html", "cut", "c", " c "];
  expect(await loadWebResultsForRunIds("https://house.example/api/", "t1", runs)).toEqual([
    payload("a/b"),
    payload("c"),
  ]);
  expect(request).toHaveBeenCalledTimes(5);
  expect(request.mock.calls[0]?.[1]).toMatchObject({ headers: { Authorization: "Bearer t1" } });
  expect(await loadWebResultsForRunIds(undefined, "t1", runs)).toEqual([]);
  expect(request).toHaveBeenCalledTimes(5);
});
