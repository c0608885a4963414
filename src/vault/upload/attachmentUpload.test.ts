import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { ChatAttachment } from "../attachmentRecords";
import { fileAttachmentsToVault, uploadDocToVault } from "./attachmentUpload";
import { uploadFolderArchive } from "./folderArchive";

const house = vi.fn<(path: string, form: FormData) => Response>();

beforeEach(() => {
  house
    .mockReset()
    .mockImplementation(() =>
      Response.json({ vault_id: "d1", name: "Deed.PDF", folder_id: "f1", excerpt: "Villa 12" }),
    );
  vi.stubGlobal("fetch", async (address: string, { body }: RequestInit) => house(address, body as FormData));
});

afterEach(() => {
  vi.unstubAllGlobals();
});

const deed: ChatAttachment = { kind: "pdf", name: "deed.pdf", file: new File(["deed"], "deed.pdf") };

test("an attachment is uploaded once, and its receipt names the document in every way", async () => {
  const attachment = { ...deed };
  const receipt = await uploadDocToVault(attachment, "/api", "t1", { folderId: "f1", role: "client" });
  expect(receipt).toMatchObject({ id: "d1", vault_id: "d1", node_id: "d1", name: "Deed.PDF", ext: "pdf", kind: "pdf" });
  const [path, form] = house.mock.lastCall ?? [];
  expect([path, form?.get("folder_id"), form?.get("role")]).toEqual(["/api/workspace/upload-doc", "f1", "client"]);

  const again = await uploadDocToVault(attachment, { apiBase: "/api" });
  expect(again).toMatchObject({ id: "d1", name: "Deed.PDF", folder_id: "f1", excerpt: "Villa 12", ocr_queued: true });
  expect(house).toHaveBeenCalledOnce();
});

test("what the vault refuses or does not confirm is left out of a list", async () => {
  house.mockImplementation((_path, form) => {
    const { name } = form.get("file") as File;
    if (name === "refused.pdf") return Response.json({ detail: "No" }, { status: 400 });
    return Response.json(name === "unconfirmed.pdf" ? { ok: true } : { id: name });
  });
  const attachments = ["a.pdf", "refused.pdf", "unconfirmed.pdf", "b.pdf"].map((name) => ({ ...deed, name }));
  const names = await fileAttachmentsToVault("/api", "t1", [null, ...attachments]);
  expect([...names]).toEqual(["a.pdf", "b.pdf"]);
  expect(names.records.map(({ id }) => id)).toEqual(["a.pdf", "b.pdf"]);
  expect(attachments.map(({ filed }) => filed)).toEqual([true, undefined, undefined, true]);
  const receipts = await fileAttachmentsToVault([deed], { apiBase: "/api", returnObjects: true });
  expect(receipts).toHaveLength(1);
});

const folder = (count: number) =>
  Array.from({ length: count }, (_, at) => ({ file: new File(["x"], `${at}.pdf`), path: `/Villa/plans/${at}.pdf` }));

test("a folder goes up with the paths inside it, and the manifest is completed from its members", async () => {
  const members = ["extracted", "filed", "extracted", "too large", "unreadable"].map((status, at) => {
    return { name: `${at}.pdf`, status, vault_id: at < 3 ? `d${at}` : undefined };
  });
  house.mockReturnValue(Response.json({ folder_id: "f1", members }));
  const manifest = await uploadFolderArchive(folder(250), "/api", "t1");
  const form = house.mock.lastCall?.[1];
  expect(form?.getAll("files")).toHaveLength(200);
  expect(form?.getAll("paths")[1]).toBe("Villa/plans/1.pdf");
  expect(form?.get("folder_name")).toBe("Villa");
  expect(manifest).toMatchObject({
    kind: "folder",
    folder_name: "Villa",
    folder_id: "f1",
    vault_ids: ["d0", "d1", "d2"],
    counts: { total: 5, extracted: 3, skipped: 2 },
    property_pack: null,
  });
});

test("a folder without files or one that is refused fails in words", async () => {
  await expect(uploadFolderArchive([])).rejects.toThrow("No files found in the selected folder.");
  house.mockReturnValue(new Response(null, { status: 413 }));
  await expect(uploadFolderArchive(folder(1))).rejects.toThrow("Folder upload failed (413)");
});
