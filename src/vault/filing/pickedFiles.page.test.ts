import { afterEach, expect, test, vi } from "vitest";
import type { ChatAttachment } from "../attachmentRecords";
import { ATTACH_ACCEPT, FILING_ACCEPT } from "./fileKinds";
import { buildUserContent } from "./modelContent";
import { extractFolderInputEntries, readFilesAsAttachments, readFilesForFiling } from "./pickedFiles";

afterEach(() => vi.restoreAllMocks());

const MIB = 1024 * 1024;

function fileOf(name: string, type = "", size = 1): File {
  return new File([new Uint8Array(size)], name, { type });
}

async function pick(...files: File[]): Promise<ChatAttachment[]> {
  const attachments: ChatAttachment[] = [];
  readFilesForFiling(files, (attachment) => attachments.push(attachment));
  await vi.waitFor(() => expect(attachments).toHaveLength(files.length));
  return attachments;
}

test.each<[file: File, kind: string, type: string, isRead: boolean]>([
  [fileOf("photo.heic"), "file", "application/octet-stream", false],
  [fileOf("offer.docx", "application/x-zip"), "file", "application/x-zip", false],
  [fileOf("plans.ZIP"), "file", "application/zip", false],
  [fileOf("deed.pdf"), "pdf", "application/pdf", true],
  [fileOf("scan", "application/pdf"), "pdf", "application/pdf", true],
  [fileOf("view.png", "image/png", 3 * MIB), "image", "image/png", true],
  [fileOf("view.png", "image/png", 20 * MIB + 1), "file", "image/png", false],
  [fileOf("note", "text/plain"), "file", "text/plain", false],
])("a picked file is read only when the model can see it: %#", async (file, kind, type, isRead) => {
  const [attachment] = await pick(file);
  expect([attachment?.kind, attachment?.media_type, Boolean(attachment?.dataUrl)]).toEqual([kind, type, isRead]);
});

test("of one pick the first 20 files count, and those that the vault doesn't take are left out", async () => {
  const sink = vi.fn();
  const texts = Array.from({ length: 25 }, (_, at) => fileOf(`${at}.txt`));
  const unknown = [fileOf("readme"), fileOf("plans.tar.gz", "application/gzip")];
  expect(readFilesForFiling([...unknown, ...texts], sink).refused).toEqual(unknown);
  expect(sink).toHaveBeenCalledTimes(18);
});

test("a picture that can't be read is still handed on, as a plain file", async () => {
  vi.spyOn(FileReader.prototype, "readAsDataURL").mockImplementation(function (this: FileReader) {
    this.onerror?.(new ProgressEvent("error") as ProgressEvent<FileReader>);
  });
  expect(await pick(fileOf("view.png"))).toMatchObject([{ kind: "file", name: "view.png", media_type: "image/jpeg" }]);
  expect(await readFilesAsAttachments([fileOf("view.png")])).toMatchObject([{ kind: "image", ext: "png" }]);
});

test("attachments keep the order of the files, and leave out what the vault doesn't take", async () => {
  const files = [fileOf("view.HEIC"), fileOf("setup.exe"), fileOf("offer.docx"), fileOf("deed.pdf")];
  const found = await readFilesAsAttachments(files);
  expect(found.map(({ kind, ext, dataUrl }) => `${kind} ${ext} ${Boolean(dataUrl)}`)).toEqual([
    "image heic true",
    "file docx false",
    "pdf pdf true",
  ]);
});

test("a picked folder has its name, its paths and no system files", () => {
  const inFolder = (path: string) => {
    const file = fileOf(path.split("/").at(-1) ?? "");
    Object.defineProperty(file, "webkitRelativePath", { value: path });
    return file;
  };
  const files = ["Villa/.DS_Store", "Villa/plans/a.pdf", ...Array.from({ length: 200 }, (_, at) => `Villa/${at}.pdf`)];
  const folder = extractFolderInputEntries(files.map(inFolder));
  expect(folder).toMatchObject({ isFolder: true, folderName: "Villa", totalFound: 201, truncated: true });
  expect([folder.entries.length, folder.entries[0]?.path]).toEqual([200, "Villa/plans/a.pdf"]);
  expect(extractFolderInputEntries([fileOf("a.pdf")]).folderName).toBe("Uploaded Folder");
  expect(extractFolderInputEntries([]).isFolder).toBe(false);
});

test("the model sees pictures and PDFs before the text", async () => {
  const read = await readFilesAsAttachments([fileOf("a.png", "image/png"), fileOf("b.pdf"), fileOf("c.txt")]);
  expect(buildUserContent("", read)).toEqual([
    { type: "image", source: { type: "base64", media_type: "image/png", data: "AA==" } },
    { type: "document", source: { type: "base64", media_type: "application/pdf", data: "AA==" } },
    { type: "text", text: "Review the attached." },
  ]);
  expect(buildUserContent("Hello", read.slice(2))).toBe("Hello");
});

test("file dialogs offer what the vault takes", () => {
  expect(ATTACH_ACCEPT).toBe(
    ".pdf,.docx,.doc,.csv,.xlsx,.xls,.pptx,.ppt,.txt,.md,.json,.xml,.html,.htm,.eml,.rtf,.png,.jpg,.jpeg,.webp,.gif,.heic,.heif,.avif,.tif,.tiff,.zip,.7z,.mp3,.wav,.m4a,.aac,.ogg,.flac,.mp4,.mov,.webm,.mkv,.avi,.dwg,.dxf,.ifc,.rvt,.skp,.glb,.gltf,.step,.stp,.obj,.fbx",
  );
  expect(FILING_ACCEPT).toBe(`application/pdf,image/*,${ATTACH_ACCEPT}`);
});
