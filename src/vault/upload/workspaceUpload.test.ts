/*
 * Drives uploadWorkspaceDoc and uploadDeskVaultFile through a test fetch and checks the requests
 * they make, the results they return and the words they fail with. Each request is recorded in
 * asked and answered from answers by its path; the tests share both, and each test starts with an
 * empty record and a House that accepts uploads. A test then replaces single answers, uploads, and
 * reads the record in order.
 */
import { beforeEach, expect, test, vi } from "vitest";
import type { DocumentPayload } from "./documentPayload";
import { DIRECT_UPLOAD_THRESHOLD_BYTES, uploadDeskVaultFile, uploadWorkspaceDoc } from "./workspaceUpload";

/** The House, by path: what it answers, and what it was asked. */
const answers = new Map<string, () => Response>();
const asked: { path: string; headers: Headers; body: BodyInit | null | undefined }[] = [];
const fetchImpl = (async (address: string, options: RequestInit = {}) => {
  const path = address.replace("https://house.example/api", "");
  asked.push({ path, headers: new Headers(options.headers), body: options.body });
  // A path without an entry gets an empty 200, which is why chunk requests succeed at once in
  // tests that set no answer for /chunks/u1. Entries are functions because a Response body can be
  // read only once.
  return answers.get(path)?.() ?? Response.json({});
}) as typeof fetch;

const openSession = (more = {}) => Response.json({ upload_id: "u1", upload_url: "/chunks/u1", ...more });

beforeEach(() => {
  asked.length = 0;
  answers.clear();
  for (const path of ["/workspace/upload-doc", "/vault/upload"]) {
    answers.set(path, () => Response.json({ id: "d1" }));
    answers.set(`${path}/init`, openSession);
    answers.set(`${path}/complete`, () => Response.json({ id: "d1" }));
  }
});

const upload = (payload: DocumentPayload, options = {}) =>
  uploadWorkspaceDoc(payload, "https://house.example/api", "t1", { fetchImpl, ...options });

test("a file of 20 MiB goes in one request, one byte more in three chunks, and either is filed once by its key", async () => {
  vi.stubGlobal("location", new URL("https://house.example/"));
  const largest = new Blob([new Uint8Array(DIRECT_UPLOAD_THRESHOLD_BYTES)]);
  await upload(largest);
  expect(asked.map(({ path }) => path)).toEqual(["/workspace/upload-doc"]);
  expect(asked[0]?.headers.has("Idempotency-Key")).toBe(true);

  asked.length = 0;
  // streamResumableChunks takes a 308 without Range as the whole chunk held, so this one answer
  // carries the transfer to its end.
  answers.set("/chunks/u1", () => new Response(null, { status: 308 }));
  // The name goes in with its accents as separate marks, yet the opening request and the result
  // must hold the composed form.
  const result = await upload(new File([largest, "x"], "résumé.pdf".normalize("NFD")), {
    folderId: 7,
    visibility: "private",
  });
  // Chunks are shown by their byte range: two of 8388608 bytes and a last one of 4194305.
  expect(asked.map(({ path, headers }) => headers.get("Content-Range") ?? path)).toEqual([
    "/workspace/upload-doc/init",
    "bytes 0-8388607/20971521",
    "bytes 8388608-16777215/20971521",
    "bytes 16777216-20971520/20971521",
    "/workspace/upload-doc/complete",
  ]);
  expect(JSON.parse(String(asked[0]?.body))).toEqual({
    filename: "résumé.pdf",
    size: 20971521,
    content_type: "application/octet-stream",
    folder_id: "7",
    visibility: "private",
  });
  expect(asked[4]?.body).toBe('{"upload_id":"u1"}');
  expect(asked[4]?.headers.has("Idempotency-Key")).toBe(true);
  expect(result).toMatchObject({ ok: true, id: "d1", name: "résumé.pdf", size: 20971521 });
});

test("the server's chunk size comes before the caller's", async () => {
  answers.set("/workspace/upload-doc/init", () => openSession({ chunk_bytes: 256 * 1024, upload_id: 7 }));
  answers.set("/chunks/u1", () => new Response(null, { status: 308 }));
  // 600000 bytes make three chunks of 262144 but only two of the caller's 524288, so the count
  // shows which size was used.
  await upload(new Blob([new Uint8Array(600_000)]), { forceResumable: true, chunkBytes: 512 * 1024 });
  expect(asked.filter(({ path }) => path === "/chunks/u1")).toHaveLength(3);
  expect(asked.at(-1)?.body).toBe('{"upload_id":"7"}');
});

// An empty type in the last column means that the type is not checked. A name beside a file wins
// over the file's own, and content without a name is called attachment.
test.each<[payload: DocumentPayload, options: object, sent: [name: string, type: string, text: string]]>([
  [new File(["deed"], "deed.pdf", { type: "application/pdf" }), {}, ["deed.pdf", "application/pdf", "deed"]],
  [new File(["deed"], "أرض.txt".normalize("NFD")), {}, ["أرض.txt", "", "deed"]],
  [new Blob(["deed"]), { name: "a.txt" }, ["a.txt", "", "deed"]],
  [{ name: "b.txt", file: new File(["deed"], "c.txt") }, {}, ["b.txt", "", "deed"]],
  [
    { name: "shot.jpg", dataUrl: "data:x;base64,aGVsbG8=", media_type: "image/jpeg" },
    {},
    ["shot.jpg", "image/jpeg", "hello"],
  ],
  [{ data: "aGVsbG8=" }, {}, ["attachment", "application/octet-stream", "hello"]],
])("a document is sent under its name and type, whatever form it comes in: %#", async (payload, options, sent) => {
  await upload(payload, { ...options, folderId: "f1" });
  const form = asked[0]?.body as FormData;
  const file = form.get("file") as File;
  // A form names an untyped file itself.
  expect([file.name, sent[1] && file.type, await file.text()]).toEqual(sent);
  expect([form.get("folder_id"), form.has("visibility")]).toEqual(["f1", false]);
  expect(asked[0]?.headers.get("Authorization")).toBe("Bearer t1");
});

test("a document without content is refused before anything is sent", async () => {
  await expect(upload({ name: "empty" })).rejects.toThrow("Unsupported document payload");
  expect(asked).toEqual([]);
});

test("an upload that the vault does not confirm has no id", async () => {
  // This reply is no JSON and names no id, so ok is false although the status is 200.
  answers.set("/workspace/upload-doc", () => new Response("stored?"));
  const { ok, id, visibility, ocr_queued, size } = await upload(new Blob(["deed"]));
  expect({ ok, id, visibility, ocr_queued, size }).toEqual({
    ok: false,
    id: null,
    visibility: "firm",
    ocr_queued: true,
    size: 4,
  });
});

const chunked = { forceResumable: true };

// The first column is the step that refuses with status 400; the other steps keep their accepting
// answers. A detail that is a list or blank has no usable words, so the step's own text appears
// with the status.
test.each<[path: string, reply: object, options: object, message: string]>([
  ["", { detail: "Too many files" }, {}, "Too many files"],
  ["", { detail: { detail: "Vault is full" } }, {}, "Vault is full"],
  ["", { detail: [{ msg: "bad" }] }, {}, "Upload failed (400)"],
  ["/init", { detail: { message: "No room" } }, chunked, "No room"],
  ["/init", { detail: " " }, chunked, "Could not start large-file upload (400)"],
  ["/complete", {}, chunked, "Could not finalize Vault upload (400)"],
])("a refusal of %s %j is told in words", async (step, reply, options, message) => {
  answers.set(`/workspace/upload-doc${step}`, () => Response.json(reply, { status: 400 }));
  await expect(upload(new Blob(["deed"]), options)).rejects.toThrow(message);
});

// Status 0 makes the fetch itself throw. Like 502 and 504, that leaves open whether the file was
// stored, so the message must speak of a missing answer, not of a failed upload.
test.each<[step: string, options: object, status: number]>([
  ["", {}, 504],
  ["/complete", chunked, 502],
  ["", {}, 0],
])("without an answer to %s nobody says that a file isn't in the vault", async (step, options, status) => {
  const lost = () => {
    throw new TypeError("Failed to fetch");
  };
  answers.set(`/workspace/upload-doc${step}`, () => (status ? Response.json({}, { status }) : lost()));
  await expect(upload(new Blob(["deed"]), options)).rejects.toThrow(/^The House did not answer\./);
});

test("a session without an address is no session", async () => {
  // Only upload_url is left out here: an upload_id alone must not start a transfer.
  answers.set("/workspace/upload-doc/init", () => Response.json({ upload_id: "u1" }));
  await expect(upload(new Blob(["deed"]), chunked)).rejects.toThrow("Server did not return a resumable upload session");
});

test("the desk's vault gets the parent folder and every further field, and its reply comes back unchanged", async () => {
  const file = new File(["deed"], "deed.pdf");
  const send = (options = {}) =>
    uploadDeskVaultFile(
      "p1",
      file,
      "https://house.example/api",
      "t1",
      { note: " new ", empty: " " },
      { fetchImpl, ...options },
    );
  // toEqual would fail on the ok, name and size that uploadWorkspaceDoc puts into its result.
  expect(await send()).toEqual({ id: "d1" });
  const form = asked[0]?.body as FormData;
  expect([form.get("parent_id"), form.get("note"), form.has("empty")]).toEqual(["p1", "new", false]);

  expect(await send(chunked)).toEqual({ id: "d1" });
  // Index 1 is the init request, since index 0 still holds the direct upload above.
  expect(JSON.parse(String(asked[1]?.body))).toMatchObject({ parent_id: "p1", filename: "deed.pdf", note: "new" });

  answers.set("/vault/upload", () => new Response(null, { status: 500 }));
  await expect(send()).rejects.toThrow("500 /vault/upload (500)");
});
