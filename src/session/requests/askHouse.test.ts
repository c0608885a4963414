/*
 * Pins down what a request to the House sends and how each kind of answer is told to the caller,
 * with `fetch` replaced by a mock. The thread through it is the difference between reading and
 * writing: a failed read can simply be tried again, while a write without a clear answer may have
 * been carried out, and the member must be told so. A test sets the mock's answer, makes the
 * request and then looks at the result or at the mock's last call.
 */
import { afterEach, expect, test, vi } from "vitest";
import { isPageHeld } from "../../shell/leaveReasons";
import { askHouse, fetchFromHouse, HouseRefusal, type HouseRequest } from "./askHouse";
import { houseTimeOf } from "./houseTime";

/**
 * Replaced once for the whole file; the reset after each test clears answers and calls but leaves
 * the mock in place. The imports run before this line, so it works because `fetch` is looked up
 * when a request is made.
 */
const house = vi.fn<typeof fetch>();
vi.stubGlobal("fetch", house);
afterEach(() => house.mockReset());

const MAYBE_TAKEN = "The House did not answer. It may have taken this: look before you send it again.";

/**
 * Each later call to the mock gets this same `Response`, whose body can be read only once. A test
 * that asks twice therefore has to call this again in between.
 */
const answering = (body: BodyInit | null, status = 200) => house.mockResolvedValue(new Response(body, { status }));
/**
 * Turns a rejection into a value to look at. A request that succeeds gives undefined, so a test
 * expecting a refusal fails rather than passing unseen.
 */
const failureOf = (request: Promise<unknown>) =>
  request.then(
    () => undefined,
    (failure: unknown) => failure,
  );

test("a record travels as JSON, a form as it is but for a Mac's file names, and the session with both", async () => {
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
  form.set("note", "AED");
  // In NFD each é is two characters, a letter and its accent, so the name goes in with 12
  // characters and has to arrive with 10.
  form.append("files", new File(["plan"], "Résumé.pdf".normalize("NFD")));
  answering(null);
  await fetchFromHouse("/vault/upload", { body: form, token: "" });
  const { body, ...request } = house.mock.lastCall?.[1] ?? {};
  expect(request).toMatchObject({ method: "POST", headers: {} });
  // A form gives its values in the order they were added: the note, then the file.
  const [note, file] = (body as FormData).values();
  expect([note, (file as File).name]).toEqual(["AED", "Résumé.pdf"]);
});

test("an answer tells the House's time, but not a picture that the browser has kept for an hour", async () => {
  const answeredAt = (time: number) =>
    house.mockResolvedValueOnce(new Response("{}", { headers: { Date: new Date(time).toUTCString() } }));
  const now = Date.now();
  answeredAt(now);
  await askHouse("/notes");
  // An hour is 3,600,000 ms. If this date counted, the House's time would be off by that much; the
  // 5000 ms allowed below leave room for the header, which has whole seconds only.
  answeredAt(now - 3_600_000);
  await fetchFromHouse("/media/1");
  expect(Math.abs(houseTimeOf(now) - now)).toBeLessThan(5000);
});

// `words` holds what the House itself said and is empty when the caller's `otherwise` had to stand
// in. A page, a list or broken JSON is never shown to the member as a sentence.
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

test.each([
  ["a form", { body: new FormData() }, true],
  ["a file", { method: "PUT", body: new Blob(["x"]) }, true],
  ["a record, whose words are kept,", { body: {} }, false],
  ["a file that is only read", { body: new Blob(["x"]), repeatable: true }, false],
])("while %s is on its way, the page asks before it goes: %s", async (_what, request, holds) => {
  // The hold has to end after a success and after a broken connection alike. Each ending is a
  // function, since setting both beforehand would leave only the last one in force.
  for (const end of [() => answering("{}"), () => house.mockRejectedValue(new TypeError("Failed to fetch"))]) {
    end();
    const asked = failureOf(fetchFromHouse("/vault/upload", request));
    // Looked at without waiting, so the hold must be taken before the request first gives way to
    // other code.
    expect(isPageHeld()).toBe(holds);
    await asked;
    expect(isPageHeld()).toBe(false);
  }
});

test("a stop is the caller's own, not the House's; a wait that was too long is no answer", async () => {
  // `fetch` fails the same way in both cases, so only the signal's reason can tell them apart. A
  // `TimeoutError` is what `AbortSignal.timeout` gives; as this request writes, it is told as
  // perhaps taken.
  house.mockRejectedValue(new TypeError("Failed to fetch"));
  const stopped = (reason: Error) => failureOf(askHouse("/notes", { body: {}, signal: AbortSignal.abort(reason) }));
  expect(await stopped(new Error("left"))).toMatchObject({ message: "left" });
  expect(await stopped(new DOMException("", "TimeoutError"))).toMatchObject({ message: MAYBE_TAKEN });
});

// The key goes along only if the request writes, isn't repeatable and stays on the page's origin.
// 36 characters is the length of a UUID with its hyphens.
test.each<[what: string, path: string, request: HouseRequest, key: unknown]>([
  [
    "what writes has a key of its own",
    "https://client.example/api",
    { body: {} },
    expect.stringMatching(/^[\w-]{36}$/),
  ],
  ["each try of the same says the same", "https://client.example/api", { body: {}, onceKey: "m-1" }, "m-1"],
  ["what only reads needs none", "https://client.example/api", { body: {}, repeatable: true }, undefined],
  ["another origin may not admit it", "https://house.example", { body: {} }, undefined],
])("a request's key: %s", async (_what, apiBase, request, key) => {
  vi.stubGlobal("location", new URL("https://client.example/home"));
  answering("{}");
  await askHouse("/notes", { ...request, apiBase });
  // Not `vi.unstubAllGlobals()`, which would take away the mock of `fetch` for the tests that
  // follow.
  vi.stubGlobal("location", undefined);
  // `Headers` gives null for a missing header, while the table says undefined.
  expect(new Headers(house.mock.lastCall?.[1]?.headers).get("Idempotency-Key") ?? undefined).toEqual(key);
});

// The empty text field is let through; it is the file of 0 bytes that stops the form, before
// anything is sent.
test("a form with an empty file isn't sent, and the member reads which it is", async () => {
  const form = new FormData();
  form.set("body", "");
  form.append("files", new File(["plan"], "plan.pdf"));
  form.append("files", new File([], "passport.pdf"));
  const failure = await failureOf(askHouse("/client/room/R1/messages", { body: form }));
  expect(failure).toEqual(new Error("passport.pdf is empty. Please choose another file."));
  expect(house).not.toHaveBeenCalled();
});

const asks = { reads: {}, writes: { body: {} }, "may be repeated": { body: {}, repeatable: true } };

// The last column is what the two requests without a risk get. With a 504 these are told status
// 504 and "Not there.", while the write gets no status and the warning, even though it passed the
// same `otherwise`.
test.each<[what: string, answer: () => unknown, read: [status: number | undefined, message: string]]>([
  ["a broken connection", () => house.mockRejectedValue(new TypeError("Failed to fetch")), [undefined, "Not there."]],
  ["a gateway that gave up", () => answering("<html>", 504), [504, "Not there."]],
  ["a success that broke off", () => answering('{"id":'), [200, "Not there."]],
  ["somebody else's page", () => answering("<html>Welcome to our network"), [200, "Not there."]],
  ["a success that doesn't name what it promised", () => answering("{}"), [200, "Not there."]],
])("%s is no answer to what writes, whatever was to be said", async (_what, answer, [status, message]) => {
  const confirms = ({ id }: { id?: unknown }) => id;
  for (const [kind, request] of Object.entries(asks)) {
    // Set anew for each kind, because the body of the answer before has been read.
    answer();
    const failure = await failureOf(askHouse("/notes", { ...request, confirms, otherwise: "Not there." }));
    expect(failure).toBeInstanceOf(HouseRefusal);
    expect(failure).toMatchObject(
      kind === "writes" ? { status: undefined, message: MAYBE_TAKEN } : { status, message },
    );
  }
});

test("“null” says that something was done, and answers no question", async () => {
  answering("null");
  expect(await askHouse("/notes", { body: {} })).toBeNull();
  // A read was promised something, so here the same body is refused although the status is 200.
  answering("null");
  expect(await failureOf(askHouse("/notes"))).toMatchObject({ status: 200, name: "HouseRefusal" });
});

test("only an empty success is one where the House need not say anything", async () => {
  answering("");
  expect(await askHouse("/notes", { body: {}, mayBeEmpty: true })).toBeUndefined();
  answering("");
  expect(await failureOf(askHouse("/notes", { body: {} }))).toBeInstanceOf(HouseRefusal);
  // `mayBeEmpty` excuses silence only. Text that isn't JSON may come from something between the
  // page and the House, and is refused despite the 200.
  answering("Blocked by policy");
  expect(await failureOf(askHouse("/notes", { body: {}, mayBeEmpty: true }))).toBeInstanceOf(HouseRefusal);
});
