import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { clearAllClientSessionCaches } from "../../session/sessionCaches";
import { clearStoredSession, storeToken } from "../../session/sessionStore";
import {
  clearProgressiveMediaCache,
  fetchProgressiveMediaBlob,
  type ProgressiveMediaOptions,
  peekProgressiveMedia,
} from "./progressiveMedia";

/** Loads that wait for the test to settle them, by vault node. */
const loads = new Map<string, (bytes: Blob | Error) => void>();
const started: string[] = [];
const revoked = vi.spyOn(URL, "revokeObjectURL");
const photo = new Blob(["x"], { type: "image/png" });

const fetcher: ProgressiveMediaOptions["fetcher"] = ({ nodeId }) => {
  started.push(nodeId);
  return new Promise((resolve, reject) => {
    loads.set(nodeId, (bytes) => (bytes instanceof Error ? reject(bytes) : resolve(bytes)));
  });
};

const load = (id: string, options: ProgressiveMediaOptions = {}) =>
  fetchProgressiveMediaBlob(id, { fetcher, ...options });

async function settle(id: string, bytes: Blob | Error = photo) {
  loads.get(id)?.(bytes);
  await new Promise((done) => setTimeout(done));
}

beforeEach(() => {
  clearProgressiveMediaCache();
  started.length = 0;
  revoked.mockClear();
});

afterEach(async () => {
  for (const id of loads.keys()) await settle(id);
  loads.clear();
  clearStoredSession();
});

test("four pictures load at once; the one the member looks at comes next", async () => {
  const failing = load("a").catch((failure: Error) => failure.message);
  for (const id of ["b", "c", "d", "e", "f", "g"]) load(id);
  load("h", { priority: "high" });
  load("f", { priority: "high" });
  expect(started.join("")).toBe("abcd");
  await settle("c");
  await settle("a", new Error("gone"));
  await settle("b");
  expect(started.join("")).toBe("abcdfhe");
  expect(await failing).toBe("gone");
});

test("one picture in one size is loaded once, and a failure is tried again", async () => {
  const failing = load("a").catch((failure: Error) => failure.message);
  expect(load("a", { variant: "480" })).toBe(load("a", { variant: 480 }));
  expect(started).toEqual(["a"]);
  load("a", { variant: 480 }).catch(() => {});
  await settle("a", new Error("gone"));
  expect(await failing).toBe("gone");

  load("a");
  await settle("a");
  expect(peekProgressiveMedia("a")).toMatchObject({ status: "ready", mime: "image/png" });
  load("a", { variant: "stage" });
  expect(started).toEqual(["a", "a", "a"]);
});

test("80 pictures are kept; the one not looked at for longest makes room", async () => {
  const show = async (id: string) => {
    const entry = load(id);
    await settle(id);
    return (await entry).url;
  };
  const first = await show("0");
  const second = await show("1");
  for (let at = 2; at < 80; at += 1) await show(`${at}`);
  peekProgressiveMedia("0");
  await show("80");
  expect(revoked.mock.calls).toEqual([[second]]);
  expect(peekProgressiveMedia("0")?.url).toBe(first);
  expect(peekProgressiveMedia("1")).toBeNull();
});

test("after sign-out nothing of the old session is kept, shown or waited for", async () => {
  const kept = load("kept");
  await settle("kept");
  const { url } = await kept;
  const pending = ["a", "b", "c", "d", "waiting"].map((id) => load(id));
  clearAllClientSessionCaches();
  expect(revoked).toHaveBeenCalledWith(url);
  expect(peekProgressiveMedia("kept")).toBeNull();
  expect((await pending[4])?.status).toBe("cancelled");

  const again = load("a");
  for (const id of ["b", "c", "d"]) await settle(id);
  expect((await pending[1])?.status).toBe("cancelled");
  expect(peekProgressiveMedia("b")).toBeNull();
  await settle("a");
  expect((await again).status).toBe("ready");
  expect(started).not.toContain("waiting");
});

test("another member's session clears the cache before anything is read", async () => {
  load("a");
  await settle("a");
  storeToken(`x.${btoa('{"sub":"other"}')}.x`);
  expect(peekProgressiveMedia("a")).toBeNull();
});

test("bytes that are no picture are a document, and a picture without a type gets one", async () => {
  const document = load("a");
  await settle("a", new Blob(["x"], { type: "application/pdf" }));
  expect(await document).toMatchObject({ status: "document", url: "", mime: "application/pdf" });
  const picture = fetchProgressiveMediaBlob({ id: "b", name: "view.JPG" }, { fetcher });
  await settle("b", new Blob(["x"], { type: "application/octet-stream" }));
  expect(await picture).toMatchObject({ status: "ready", mime: "image/jpeg" });
  expect((await fetchProgressiveMediaBlob({ id: " " })).err).toBe("Missing media source");
});

test("the session goes with the House's pictures alone, and the House renders what browsers can't", async () => {
  const asked: string[] = [];
  const realFetch = window.fetch;
  window.fetch = async (address, options) => {
    asked.push(`${address} ${new Headers(options?.headers).get("Authorization")}`);
    return String(address).includes("hidden")
      ? Response.json({ detail: "Not yours" }, { status: 403 })
      : new Response(photo);
  };
  try {
    const options = { apiBase: "/api", token: "t1" };
    await fetchProgressiveMediaBlob("https://cdn.example/1.jpg", options);
    await fetchProgressiveMediaBlob("/media/1.jpg", { ...options, variant: "orig" });
    await fetchProgressiveMediaBlob({ id: "n/1", ext: "heic" }, options);
    await expect(fetchProgressiveMediaBlob("hidden", options)).rejects.toMatchObject({ status: 403 });
  } finally {
    window.fetch = realFetch;
  }
  expect(asked).toEqual([
    "https://cdn.example/1.jpg?w=480 null",
    "/api/media/1.jpg Bearer t1",
    "/api/documents/n%2F1/content?w=480&preview=1 Bearer t1",
    "/api/documents/hidden/content?w=480 Bearer t1",
  ]);
});
