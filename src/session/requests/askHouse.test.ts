import { afterEach, expect, test, vi } from "vitest";
import { askHouse, fetchFromHouse, HouseRefusal } from "./askHouse";

const house = vi.fn<typeof fetch>();
vi.stubGlobal("fetch", house);
afterEach(() => house.mockReset());

const answering = (body: BodyInit | null, status = 200) => house.mockResolvedValue(new Response(body, { status }));
const failureOf = (request: Promise<unknown>) =>
  request.then(
    () => undefined,
    (failure: unknown) => failure,
  );

test("a record travels as JSON, a form as it is, and the session with both", async () => {
  answering("[1,2]");
  expect(await askHouse("/notes", { body: { title: "A" }, token: "t", apiBase: "https://house.example" })).toEqual([
    1, 2,
  ]);
  expect(house.mock.lastCall).toEqual([
    "https://house.example/notes",
    expect.objectContaining({
      method: "POST",
      body: '{"title":"A"}',
      headers: { Authorization: "Bearer t", "Content-Type": "application/json" },
    }),
  ]);

  const form = new FormData();
  answering(null);
  await fetchFromHouse("/vault/upload", { body: form, token: "" });
  expect(house.mock.lastCall?.[1]).toMatchObject({ method: "POST", body: form, headers: {} });
});

test.each([
  ["the House's sentence", '{"detail":"That note is locked."}', "That note is locked."],
  ["one in a nested record", '{"detail":{"detail":"Too large."}}', "Too large."],
  ["plain text", "Too many requests", "Too many requests"],
  ["a page", "<html><body>Bad gateway</body></html>", "Not saved."],
  ["a list of complaints", '{"detail":[{"loc":["body"]}]}', "Not saved."],
  ["JSON that broke off", '{"detail":"That no', "Not saved."],
  ["nothing", "", "Not saved."],
])("a refusal with %s", async (_what, body, message) => {
  answering(body, 409);
  const refusal = await failureOf(askHouse("/notes", { otherwise: "Not saved." }));
  expect(refusal).toBeInstanceOf(HouseRefusal);
  expect(refusal).toMatchObject({ message, status: 409, words: message === "Not saved." ? "" : message });
});

test("no answer at all is a refusal without a status, a stop is the caller's own", async () => {
  house.mockRejectedValue(new TypeError("Failed to fetch"));
  expect(await failureOf(askHouse("/notes"))).toMatchObject({
    status: undefined,
    message: "The House did not answer. Check your connection and try again.",
  });
  const stop = new AbortController();
  stop.abort(new Error("left"));
  expect(await failureOf(askHouse("/notes", { signal: stop.signal }))).toMatchObject({ message: "left" });
});

test("a success that can't be read is a failure; only an empty one is none where the House need not say anything", async () => {
  for (const body of ["", '{"id":', "<html>", "Blocked by policy"]) {
    answering(body);
    expect(await failureOf(askHouse("/notes"))).toBeInstanceOf(HouseRefusal);
    answering(body);
    const failure = await failureOf(askHouse("/notes", { mayBeEmpty: true }));
    expect(failure instanceof HouseRefusal && failure.isUnanswered).toBe(body !== "");
  }
});
