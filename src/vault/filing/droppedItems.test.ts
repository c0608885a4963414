import { expect, test } from "vitest";
import { extractDroppedEntries, readDroppedLinksAndFiles } from "./droppedItems";

type Tree = { [name: string]: Tree | string };

/** An item as browsers hand it over: a directory gives its children in batches of a hundred. */
function entryOf(name: string, content: Tree | string, parent = ""): FileSystemEntry {
  const fullPath = `${parent}/${name}`;
  if (typeof content === "string") {
    const file = (found: (file: File) => void, failed: (error: unknown) => void) =>
      content === "unreadable" ? failed(new Error("gone")) : found(new File([content], name));
    return { isFile: true, isDirectory: false, name, fullPath, file } as unknown as FileSystemEntry;
  }
  const createReader = () => {
    const children = Object.entries(content).map(([child, below]) => entryOf(child, below, fullPath));
    return { readEntries: (found: (batch: FileSystemEntry[]) => void) => found(children.splice(0, 100)) };
  };
  return { isFile: false, isDirectory: true, name, fullPath, createReader } as unknown as FileSystemEntry;
}

/** A drop, whose data is gone after the first moment. */
function drop(tree: Tree, texts: Record<string, string> = {}): DataTransfer {
  let isOver = false;
  queueMicrotask(() => {
    isOver = true;
  });
  const dropped = Object.entries(tree).map(([name, content]) => entryOf(name, content));
  const files = Object.entries(tree).flatMap(([name, content]) =>
    typeof content === "string" ? new File([content], name) : [],
  );
  return {
    get items() {
      return isOver ? [] : dropped.map((entry) => ({ webkitGetAsEntry: () => entry }));
    },
    get files() {
      return isOver ? [] : files;
    },
    getData: (type: string) => (isOver ? "" : (texts[type] ?? "")),
  } as unknown as DataTransfer;
}

test("a folder is read with everything below it, but for system files, unreadable ones and what lies too deep", async () => {
  let deep: Tree = { "deep.pdf": "x" };
  for (let level = 0; level < 9; level += 1) deep = { [`l${level}`]: deep };
  const dropped = await extractDroppedEntries(
    drop({
      Villa: { ".DS_Store": "x", plans: { "a.pdf": "x", "thumbs.DB": "x" }, "b.pdf": "unreadable", deep },
      "loose.pdf": "x",
    }),
  );
  expect(dropped).toMatchObject({ isFolder: true, folderName: "Villa", totalFound: 2, truncated: false });
  expect(dropped.entries.map(({ path }) => path)).toEqual(["Villa/plans/a.pdf", "loose.pdf"]);
});

test("of a large folder 200 files are kept, and the drop says so", async () => {
  const files = Object.fromEntries(Array.from({ length: 450 }, (_, at) => [`${at}.pdf`, "x"]));
  const { entries, totalFound, truncated } = await extractDroppedEntries(drop({ Villa: files }));
  expect([entries.length, totalFound, truncated]).toEqual([200, 400, true]);
});

const webloc = "<plist><dict><key>URL</key><string>https://a.example/1</string></dict></plist>";

test.each<[what: string, tree: Tree, texts: Record<string, string>, urls: string[], files: string[]]>([
  [
    "a link",
    {},
    { "text/uri-list": "# page\r\nhttps://a.example/x?b=1\r\n", "text/plain": "https://b.example" },
    ["https://a.example/x?b=1"],
    [],
  ],
  [
    "a text",
    {},
    { "text/plain": "see http://a.example/1. (https://b.example) https://c.example https://d.example" },
    ["http://a.example/1", "https://b.example", "https://c.example"],
    [],
  ],
  [
    "shortcuts among files",
    { "a.webloc": webloc, "deed.pdf": "x", "b.url": "[InternetShortcut]\r\nURL=https://b.example/2\r\n" },
    {},
    ["https://a.example/1", "https://b.example/2"],
    ["deed.pdf"],
  ],
  ["a folder of shortcuts", { Links: { "a.webloc": webloc } }, {}, ["https://a.example/1"], []],
  ["a path", { "deed.pdf": "x" }, { "text/uri-list": "file:///home/me/deed.pdf" }, [], ["deed.pdf"]],
])("a drop of %s", async (_what, tree, texts, urls, names) => {
  const dropped = await readDroppedLinksAndFiles(drop(tree, texts));
  expect([dropped.urls, dropped.files.map(({ name }) => name), dropped.isFolder]).toEqual([urls, names, false]);
});
