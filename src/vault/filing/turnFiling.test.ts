import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { ChatAttachment, VaultArchiveManifest } from "../attachmentRecords";
import { uploadFolderArchive } from "../upload/folderArchive";
import { filingLines } from "./filingReport";
import { extractFolderInputEntries } from "./pickedFiles";
import { fileTurnToVault } from "./turnFiling";

/** The House, by the first part of the path that fits; it gets the name of the file that was sent. */
let answers: Record<string, (fileName: string) => Response>;
const asked: string[] = [];

beforeEach(() => {
  asked.length = 0;
  answers = {
    "/workspace/upload-doc": (name) => Response.json({ id: `id of ${name}` }),
    "/documents/": () => Response.json({ is_property_related: false }),
  };
  vi.stubGlobal("fetch", async (path: string, { body, signal }: RequestInit) => {
    signal?.throwIfAborted();
    asked.push(path);
    const answer = Object.entries(answers).find(([beginning]) => path.startsWith(beginning))?.[1];
    const file = body instanceof FormData ? body.get("file") : null;
    return answer?.(file instanceof File ? file.name : "") ?? new Response(null, { status: 404 });
  });
});

afterEach(() => {
  vi.unstubAllGlobals();
});

function attached(name: string, more: Partial<ChatAttachment> = {}): ChatAttachment {
  return { kind: "file", name, file: new File(["x"], name), ...more };
}

const fileTurn = (attachments: ChatAttachment[], links: string[] = [], signal?: AbortSignal) =>
  fileTurnToVault({ apiBase: "", token: "t1", attachments, links, signal });

test("a turn is filed in the member's order: documents, archives, folders, then pages", async () => {
  answers["/workspace/upload-zip"] = () => Response.json({ folder_id: "f1", zip_name: "plans.zip", members: [] });
  answers["/workspace/upload-folder"] = () =>
    Response.json({ folder_id: "f2", members: [{ name: "a.pdf", status: "filed", vault_id: "d9" }] });
  answers["/workspace/import-url"] = () => Response.json({ id: "p1", title: "Villa 12" });
  const entries = [{ file: new File(["x"], "a.pdf"), path: "Villa/a.pdf" }];
  const { filed, docs } = await fileTurn(
    [
      attached("offer.docx", { media_type: "application/x-zip" }),
      attached("plans.zip"),
      { kind: "folder", name: "Villa", entries },
    ],
    ["https://gulf-keys.example/12"],
  );
  expect(asked).toEqual([
    "/workspace/upload-doc",
    "/workspace/upload-zip",
    "/workspace/upload-folder",
    "/workspace/import-url",
  ]);
  expect(filed.map(({ kind, name, ok }) => `${kind} ${name} ${ok}`)).toEqual([
    "doc offer.docx true",
    "zip plans.zip true",
    "folder Villa true",
    "link Villa 12 true",
  ]);
  expect(docs.map(({ id }) => id)).toEqual(["id of offer.docx", "d9", "p1"]);
});

const manifest = (more: Partial<VaultArchiveManifest>): VaultArchiveManifest => {
  return {
    kind: "folder",
    folder_name: "Villa",
    folder_id: null,
    counts: {},
    members: [],
    vault_ids: [],
    property_pack: null,
    ...more,
  };
};

test.each(["excerpt", "extracted_text"])(
  "what the House has read from a document, its %s, is handed on",
  async (name) => {
    answers["/workspace/upload-doc"] = () => Response.json({ id: "d1", [name]: "Villa 12" });
    const { filed } = await fileTurn([attached("deed.pdf")]);
    expect(filed).toMatchObject([{ id: "d1", excerpt: "Villa 12" }]);
  },
);

test("what the House says it took but does not name counts as not filed", async () => {
  answers["/workspace/upload-doc"] = () => Response.json({ ok: true, name: "deed.docx" });
  answers["/workspace/upload-zip"] = () => Response.json({ ok: true });
  answers["/workspace/import-url"] = () => Response.json({ ok: true, title: "Villa 12" });
  const attachments = [
    attached("deed.docx"),
    attached("plans.zip"),
    { kind: "folder", name: "Villa", preUploadedManifest: manifest({}) } as const,
  ];
  const result = await fileTurn(attachments, ["https://gulf-keys.example/12"]);
  expect(filingLines(result)).toEqual([
    "Not filed — deed.docx: not filed",
    "Not filed — plans.zip: not filed",
    "Not filed — Villa: not filed",
    "Not filed — Villa 12: not read",
  ]);
  expect(result.docs).toEqual([]);
});

test("a folder that the composer uploaded already is only reported", async () => {
  const filed = manifest({
    folder_id: "f1",
    members: [{ name: "a.pdf", path: "", status: "extracted", vault_id: "d1" }],
  });
  const result = await fileTurn([{ kind: "folder", name: "x", preUploadedManifest: filed }]);
  expect(asked).toEqual([]);
  expect(result).toMatchObject({
    filed: [{ kind: "folder", name: "Villa", ok: true }],
    docs: [{ id: "d1", name: "a.pdf" }],
  });
});

test("what goes beyond the limits is named in the receipt: links of a message, files of a folder", async () => {
  answers["/workspace/import-url"] = () => Response.json({ id: "p1", title: "Villa 12" });
  answers["/workspace/upload-folder"] = () =>
    Response.json({ folder_id: "f2", members: [], counts: { total: 200, extracted: 200, skipped: 0 } });
  const files = Array.from({ length: 202 }, (_, at) =>
    Object.assign(new File(["x"], `${at + 1}.jpg`), { webkitRelativePath: `Villa/${at + 1}.jpg` }),
  );
  const picked = extractFolderInputEntries(files);
  const preUploadedManifest = await uploadFolderArchive(picked.entries, "", "t1", picked);
  const links = ["a", "b", "c", "d", "e"].map((page) => `https://gulf-keys.example/${page}`);
  const result = await fileTurn([{ kind: "folder", name: "Villa", preUploadedManifest }], links);
  expect(filingLines(result)).toEqual([
    "Filed to your Vault — folder Villa: 200 of 202 files (2 not filed: 201.jpg, 202.jpg). OCR runs automatically.",
    ...Array(3).fill('Filed to your Vault — the page "Villa 12". No structured facts could be read from it.'),
    "Not filed — https://gulf-keys.example/d, https://gulf-keys.example/e: one message files 3 links — send the others with your next one",
  ]);
});

test("what is filed is marked, and not filed again when its message is sent once more", async () => {
  answers["/workspace/upload-zip"] = () => Response.json({ folder_id: "f1", zip_name: "plans.zip" });
  answers["/workspace/upload-folder"] = () => Response.json({ folder_id: "f2", folder_name: "Villa" });
  answers["/workspace/import-url"] = () => Response.json({ id: "p1", title: "Villa 12" });
  const entries = [{ file: new File(["x"], "a.pdf"), path: "Villa/a.pdf" }];
  const attachments = [
    attached("deed.docx"),
    attached("plans.zip"),
    { kind: "folder", name: "Villa", entries } as const,
  ];
  const message = { apiBase: "", attachments, links: ["https://gulf-keys.example/12"], pages: new Map() };
  const first = await fileTurnToVault(message);
  asked.length = 0;
  const second = await fileTurnToVault(message);
  expect(asked).toEqual([]);
  expect(filingLines(second)).toEqual(filingLines(first));
});

test("one failure keeps nothing else from being filed, and says why", async () => {
  answers["/workspace/upload-doc"] = (name) => {
    if (name === "a.docx") return Response.json({ detail: "Vault is full" }, { status: 507 });
    return name === "b.docx" ? new Response(null, { status: 500 }) : Response.json({ id: "d3" });
  };
  answers["/workspace/import-url"] = () =>
    Response.json({ ok: false, detail: " Page needs a login ", status: "blocked" });
  const result = await fileTurn(
    [attached("a.docx"), attached("b.docx"), { kind: "file", name: "c.docx" }, attached("d.docx")],
    ["https://gulf-keys.example/12"],
  );
  expect(result.filed.map((item) => (item.ok ? "filed" : item.error))).toEqual([
    "Vault is full",
    "the House could not file it (500)",
    "Unsupported document payload",
    "filed",
    "Page needs a login",
  ]);
});

test("property facts of the first document that has some prefill a listing; a picture is always property media", async () => {
  answers["/documents/id%20of%20deed.pdf/listing-facts?wait=8"] = () =>
    Response.json({ is_property_related: true, detected_facts: { name: "Frond K", beds: 0 } });
  answers["/documents/id%20of%20later"] = () =>
    Response.json({ is_property_related: true, detected_facts: { community: "Downtown" } });
  delete answers["/documents/"];
  const { filed, prefill } = await fileTurn([
    attached("shot.jpg", { kind: "image" }),
    attached("deed.pdf"),
    attached("later.pdf"),
    attached("notes.txt"),
  ]);
  expect(prefill).toEqual({ community: "", building: "Frond K", unit_no: "", beds: "0", size_sqft: "" });
  const packs = filed.map((item) => item.ok && item.kind === "doc" && item.property_pack);
  expect(packs).toMatchObject([
    { is_property_related: false, is_property_media: true, image_count: 1, media_vault_ids: ["id of shot.jpg"] },
    { is_property_media: false, image_count: 0, detected_facts: { beds: 0 } },
    { detected_facts: { community: "Downtown" } },
    undefined,
  ]);
});

test("what is filed for the member alone says so to the House, whatever it is", async () => {
  const sent: string[] = [];
  vi.stubGlobal("fetch", async (path: string, { body }: RequestInit) => {
    const seen = body instanceof FormData ? body.get("visibility") : JSON.parse(String(body ?? "{}")).visibility;
    if (!path.startsWith("/documents/")) sent.push(`${path.split("/").at(-1)} ${seen}`);
    return Response.json({ id: "d1", folder_id: "f1" });
  });
  const entries = [{ file: new File(["x"], "a.txt"), path: "Villa/a.txt" }];
  const attachments: ChatAttachment[] = [
    attached("a.txt"),
    attached("b.zip"),
    { kind: "folder", name: "Villa", entries },
  ];
  const links = ["https://homes.example/12"];
  const result = await fileTurnToVault({ apiBase: "", token: "t1", visibility: "private", attachments, links });
  expect(sent).toEqual(["upload-doc private", "upload-zip private", "upload-folder private", "import-url private"]);
  expect(result.visibility).toBe("private");
});

test("a document above 20 MiB goes up in chunks", async () => {
  answers = {
    "/workspace/upload-doc/init": () => Response.json({ upload_id: "u1", upload_url: "/chunks" }),
    "/chunks": () => new Response(null, { status: 201 }),
    "/workspace/upload-doc/complete": () => Response.json({ id: "d1", name: "tour.mp4" }),
  };
  const file = new File([new Uint8Array(20 * 1024 * 1024 + 1)], "tour.mp4");
  const result = await fileTurn([{ kind: "file", name: "tour.mp4", file }]);
  expect(result.docs).toEqual([{ id: "d1", name: "tour.mp4" }]);
});

test("stopping during the second upload keeps the first and reports nothing more", async () => {
  const stop = new AbortController();
  answers["/workspace/upload-doc"] = (name) => {
    if (name === "b.docx") stop.abort();
    stop.signal.throwIfAborted();
    return Response.json({ id: "d1" });
  };
  const result = await fileTurn(
    [attached("a.docx"), attached("b.docx"), attached("c.docx")],
    ["https://x.example"],
    stop.signal,
  );
  expect(result.filed).toHaveLength(1);
  expect(asked).toHaveLength(2);
});
