/*
 * Runs streamResumableChunks against an in-memory server that stores real bytes and fails on
 * command, and checks which requests go out, what they leave stored and how failures end.
 * openStorage supplies the fetch function, the request log and the comparison with the source
 * bytes; send drives one transfer to its end under fake timers and returns the outcome as text.
 * Tests of exact waits start the transfer themselves and move the clock by hand.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import {
  committedOffsetFromRange,
  isExternalUploadUrl,
  normalizeResumableChunkBytes,
  type ResumableTransfer,
  streamResumableChunks,
  type UploadProgress,
} from "./resumableTransfer";

const KIB = 1024;
const CHUNK = 256 * KIB;
/**
 * The pattern repeats every 251 bytes and a chunk is no multiple of that (262144 leaves 100), so a
 * chunk stored in another's place makes holdsAll fail.
 */
const bytes = Buffer.from(Uint8Array.from({ length: 2 * CHUNK + 5 }, (_, at) => (at * 31) % 251));

/**
 * A number is the HTTP status of a refusal; undefined in a fault list lets that request through.
 */
type Fault =
  /** The connection breaks before the server has the chunk, or after it. */
  | "lost"
  | "answer lost"
  /** Only half of the chunk arrives, or nothing of it is kept. */
  | "half"
  | "half, answer lost"
  | "nothing kept"
  /** The server is busy, and afterwards knows nothing of what it had. */
  | "forgotten"
  /** The server says that it expects another offset. */
  | "wrong offset"
  | "wrong offset, no range"
  | "no range"
  | number;

/** A server that really keeps the bytes, and fails as it is told: one fault a chunk, then one a probe. */
function openStorage(faults: (Fault | undefined)[] = [], probeFaults: (Fault | undefined)[] = []) {
  let held = Buffer.alloc(0);
  const log: string[] = [];
  const state = (total: number, status = 308) => {
    if (held.length === total) return new Response(null, { status: 200 });
    return new Response(null, { status, headers: held.length ? { Range: `bytes=0-${held.length - 1}` } : {} });
  };

  const fetchImpl = async (_address: RequestInfo | URL, options: RequestInit = {}) => {
    options.signal?.throwIfAborted();
    const [, first = "", total = ""] =
      /bytes (?:(\d+)-\d+|\*)\/(\d+)/.exec(new Headers(options.headers).get("Content-Range") ?? "") ?? [];
    const isProbe = first === "";
    log.push(isProbe ? "?" : `${Number(first) / CHUNK}`);
    const fault = (isProbe ? probeFaults : faults).shift();
    if (fault === "lost") throw new TypeError("Failed to fetch");
    if (fault === "forgotten") {
      held = Buffer.alloc(0);
      return new Response(null, { status: 503 });
    }
    if (typeof fault === "number") return Response.json({ detail: "Not now" }, { status: fault });
    if (isProbe) return state(Number(total));

    const chunk = new Uint8Array(await new Response(options.body).arrayBuffer());
    if (fault === "wrong offset, no range") return new Response(null, { status: 409 });
    if (fault === "wrong offset") return state(Number(total), 409);
    // An empty Range is read as 0 bytes held; without the header the client would take the whole
    // chunk as accepted.
    if (fault === "nothing kept") return new Response(null, { status: 308, headers: { Range: "" } });
    const kept = fault?.startsWith("half") ? chunk.subarray(0, CHUNK / 2) : chunk;
    // Cutting at the request's own offset lets a repeated chunk replace what was held from there
    // on instead of being added twice.
    held = Buffer.concat([held.subarray(0, Number(first)), kept]);
    if (fault?.endsWith("answer lost")) throw new TypeError("Failed to fetch");
    if (fault === "no range") return new Response(null, { status: 308 });
    return state(Number(total));
  };
  return { fetchImpl: fetchImpl as typeof fetch, log, holdsAll: () => held.equals(bytes) };
}

beforeEach(() => {
  // setImmediate stays real, because send needs it to let the Blob reads finish.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
});

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

async function send(storage: ReturnType<typeof openStorage>, more: Partial<ResumableTransfer> = {}) {
  const progress: UploadProgress[] = [];
  const transfer = streamResumableChunks({
    blob: new Blob([bytes]),
    uploadUrl: "/session/1",
    chunkBytes: CHUNK,
    fetchImpl: storage.fetchImpl,
    onProgress: (step) => progress.push(step),
    ...more,
  }).then(
    () => "sent",
    (failure: Error) => failure.message,
  );
  let isOver = false;
  void transfer.then(() => {
    isOver = true;
  });
  // Between two waits the chunks are really read, which takes its own time.
  while (!isOver) {
    await vi.runAllTimersAsync();
    await new Promise(setImmediate);
  }
  return { outcome: await transfer, progress };
}

// In the last column a number is a chunk's start, counted in chunks, and ? is a probe. Four breaks
// with half a chunk each outlast the limit of three retries, because each probe finds more bytes
// than ever before and sets the count back to 0. A 308 without progress and a 409 with a Range
// lead straight to the next chunk, without a probe.
test.each<[what: string, faults: (Fault | undefined)[], probes: (Fault | undefined)[], requests: string]>([
  ["nothing goes wrong", [], [], "0 1 2"],
  ["a chunk is lost on its way", [undefined, "lost"], [], "0 1 ? 1 2"],
  ["only the answer is lost", [undefined, "answer lost"], [], "0 1 ? 2"],
  ["the last answer is lost", [undefined, undefined, "answer lost"], [], "0 1 2 ?"],
  ["half a chunk arrives", ["half"], [], "0 0.5 1.5"],
  [
    "the line breaks again and again, each time with more arrived",
    Array(4).fill("half, answer lost"),
    [],
    "0 ? 0.5 ? 1 ? 1.5 ? 2",
  ],
  ["the server keeps nothing three times", ["nothing kept", "nothing kept", "nothing kept"], [], "0 0 0 0 1 2"],
  ["the server expects an earlier offset", [undefined, "no range", "wrong offset"], [], "0 1 2 2"],
  ["a 409 tells no offset", [undefined, "wrong offset, no range"], [], "0 1 ? 1 2"],
  ["the server is busy for a while", [503, 429, 408], [], "0 ? 0 ? 0 ? 0 1 2"],
  ["the question what is held is lost too", [undefined, "lost"], ["lost"], "0 1 ? 1 2"],
])("every byte arrives when %s", async (_what, faults, probes, requests) => {
  const storage = openStorage(faults, probes);
  const { outcome } = await send(storage);
  expect(outcome).toBe("sent");
  expect(storage.holdsAll()).toBe(true);
  expect(storage.log.join(" ")).toBe(requests);
});

// Four refused chunks with a probe after each of the first three make 7 requests; when the probes
// fail too, the third one ends it at 6. In the last row the server forgets everything, so chunk 0
// is accepted again. That is no new maximum, so the retries keep counting: three rounds of 0 1 ?
// and a final 0 1 make 11.
test.each<[faults: Fault[], probes: Fault[], requests: number, message: string]>([
  [[503, 503, 503, 503], [], 7, "Not now"],
  [["lost", "lost", "lost", "lost"], [], 7, "Failed to fetch"],
  [["lost", "lost", "lost"], ["lost", "lost", "lost"], 6, "Failed to fetch"],
  [
    ["nothing kept", "nothing kept", "nothing kept", "nothing kept"],
    [],
    4,
    "Resumable upload stalled: server committed byte offset did not advance",
  ],
  [Array(4).fill("wrong offset, no range"), [], 7, "Chunk upload failed (409)"],
  [Array(4).fill([undefined, "forgotten"]).flat(), [], 11, "Chunk upload failed (503)"],
])("a transfer gives up after three retries: %j %j", async (faults, probes, requests, message) => {
  const storage = openStorage(faults, probes);
  expect((await send(storage)).outcome).toBe(message);
  expect(storage.log).toHaveLength(requests);
});

test("progress tells what the server holds, and reaches 100 only with the whole file", async () => {
  const { progress } = await send(openStorage());
  const total = bytes.length;
  // 524288 of 524293 bytes would round to 100, so the second step is held at 99.
  expect(progress).toEqual([
    { loaded: CHUNK, total, percent: 50 },
    { loaded: 2 * CHUNK, total, percent: 99 },
    { loaded: total, total, percent: 100 },
  ]);
});

test("after a request without an answer the transfer waits longer each time, so that a short outage costs nothing", async () => {
  const storage = openStorage(["lost", "lost", "lost"], ["lost", "lost"]);
  const transfer = streamResumableChunks({
    blob: new Blob([bytes]),
    uploadUrl: "/session/1",
    fetchImpl: storage.fetchImpl,
  });
  const sent: number[] = [];
  // Without chunkBytes the 8 MiB default sends the file as one chunk. After waits of 500, 1000 and
  // 2000 ms a probe and a new chunk follow together, hence the steps of two. Each pair of advances
  // stops one millisecond before a deadline and then reaches it.
  for (const wait of [0, 499, 1, 999, 1, 1999, 1]) {
    await vi.advanceTimersByTimeAsync(wait);
    sent.push(storage.log.length);
  }
  expect(sent).toEqual([1, 1, 3, 3, 5, 5, 7]);
  await transfer;
  expect(storage.holdsAll()).toBe(true);
});

test.each([
  ["the page went offline: it goes on as soon as the page is back", true, 40_000],
  ["the page went offline for long: it tries again after a minute", true, 60_000],
  ["the browser knew no network from the start: it may be wrong, so the waits stay short", false, 500],
])("%s", async (_what, onLineAtStart, wait) => {
  const page = new EventTarget();
  const navigator = { onLine: onLineAtStart };
  vi.stubGlobal("navigator", navigator);
  vi.stubGlobal("addEventListener", page.addEventListener.bind(page));
  const storage = openStorage(["lost"]);
  const transfer = streamResumableChunks({
    blob: new Blob([bytes]),
    uploadUrl: "/session/1",
    fetchImpl: storage.fetchImpl,
  });
  // Set after the call, which has already read onLine for its start value, but before the lost
  // request is handled, so only the first two rows count as going offline.
  navigator.onLine = false;
  await vi.advanceTimersByTimeAsync(wait - 1);
  expect(storage.log).toEqual(["0"]);
  if (wait === 40_000) page.dispatchEvent(new Event("online"));
  await vi.advanceTimersByTimeAsync(1);
  await transfer;
  expect(storage.holdsAll()).toBe(true);
});

test("an abort ends the wait and the transfer", async () => {
  const storage = openStorage(["lost"]);
  const stop = new AbortController();
  const transfer = streamResumableChunks({
    blob: new Blob([bytes]),
    uploadUrl: "/session/1",
    fetchImpl: storage.fetchImpl,
    signal: stop.signal,
  });
  // The expectation is attached before the abort so that the rejection never goes unhandled. 100
  // ms falls inside the first wait of 500 ms, so no probe is sent.
  const failure = expect(transfer).rejects.toMatchObject({ name: "AbortError", message: "Upload aborted" });
  await vi.advanceTimersByTimeAsync(100);
  stop.abort();
  await failure;
  expect(storage.log).toEqual(["0"]);
});

test("an empty file is refused", async () => {
  const { outcome } = await send(openStorage(), { blob: new Blob([]) });
  expect(outcome).toBe("Cannot stream an empty file through resumable upload");
});

// The storage domain is tested before origins are compared, which matters in the :443 row, where
// the base names the same host. An absolute address below a relative base is external too.
test.each([
  ["/workspace/upload-doc/u1", "https://house.example/api", false],
  ["/workspace/upload-doc/u1", "", false],
  ["https://house.example/api/u1", "https://house.example/api", false],
  ["https://house.example/api/u1", "/api", true],
  ["https://other.example/u1", "https://house.example/api", true],
  ["https://eu.storage.example:443/u1", "https://eu.storage.example", true],
  ["//other.example/u1", "https://house.example/api", true],
  ["/\\other.example/u1", "", true],
  ["session/u1", "https://house.example/api", true],
  [" ", "https://house.example/api", false],
])("only the House's own upload addresses get the session: %s below %s", async (uploadUrl, apiBase, external) => {
  expect(isExternalUploadUrl(uploadUrl, apiBase)).toBe(external);
  if (!uploadUrl.trim()) return;
  const storage = openStorage();
  const fetchImpl = vi.fn(storage.fetchImpl);
  await send(storage, { uploadUrl, apiBase, token: "t1", fetchImpl });
  const [address, options] = fetchImpl.mock.lastCall ?? [];
  expect(address).toBe(uploadUrl.startsWith("/w") ? apiBase + uploadUrl : uploadUrl);
  expect(new Headers(options?.headers).get("Authorization")).toBe(external ? null : "Bearer t1");
});

test("chunks are whole multiples of 256 KiB", () => {
  // 1000000 is cut down to 3 times 256 KiB, 786432 bytes, while sizes that are missing, not a
  // number or below 256 KiB give the default of 8 MiB.
  const sizes = [undefined, 0, Number.NaN, 100_000, 256 * KIB, 1_000_000];
  expect(sizes.map((size) => normalizeResumableChunkBytes(size) / KIB)).toEqual([8192, 8192, 8192, 8192, 256, 768]);
});

test("a range header names the last byte held", () => {
  // Bytes are counted from 0, so a last byte of 99 means 100 held. A blank or missing header means
  // 0, and only an unreadable one gives the fallback 7.
  const ranges = ["bytes=0-99", "BYTES=99", " ", null, "items 5"];
  expect(ranges.map((range) => committedOffsetFromRange(range, 7))).toEqual([100, 100, 0, 0, 7]);
});
