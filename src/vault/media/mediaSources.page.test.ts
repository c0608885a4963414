import { expect, test } from "vitest";
import {
  buildMediaDerivativeUrl,
  isImageExt,
  isInternalMediaUrl,
  mediaExtension,
  mediaSourceKey,
} from "./mediaSources";

const { origin, protocol } = window.location;

test.each([
  ["/media/1.jpg?w=480#top", "stage", "https://h.example/api/", "https://h.example/api/media/1.jpg?w=1600#top"],
  ["/media/1.jpg?a=b+c&w=480", "orig", "/api", "/api/media/1.jpg?a=b+c"],
  ["/api/media/1.jpg", "480", "/api", "/api/media/1.jpg?w=480"],
  ["/api/media/1.jpg", "thumb", "https://h.example/api", "https://h.example/api/media/1.jpg?w=480"],
  ["/apis/1.jpg", 0, "/api", "/api/apis/1.jpg"],
  ["//cdn.example/1.jpg", 799.6, "/api", "//cdn.example/1.jpg?w=800"],
  [" https://cdn.example/1.jpg ", "wide", "/api", "https://cdn.example/1.jpg?w=480"],
  ["data:image/png;base64,AA==", "stage", "/api", "data:image/png;base64,AA=="],
  [" ", "thumb", "/api", ""],
])("the address of %s as %s below %s", (url, variant, apiBase, address) => {
  expect(buildMediaDerivativeUrl(url, variant, apiBase)).toBe(address);
});

test.each([
  ["/documents/1/content", "", true],
  [`${origin}/x`, "", true],
  ["https://h.example/api", "https://h.example/api/", true],
  ["https://h.example/api/media/1.jpg", "https://h.example/api", true],
  ["https://h.example/apis/1.jpg", "https://h.example/api", false],
  ["https://h.example/api/../1.jpg", "https://h.example/api", false],
  ["https://h.example.other.example/api/1", "https://h.example/api", false],
  ["//other.example/x", "/api", false],
  ["/\\other.example/x", "/api", false],
  ["/\t/other.example/x", "/api", false],
  [`blob:${origin}/1`, "", false],
  ["data:image/png,x", "", false],
  [`${protocol}//`, "", false],
  ["", "", false],
])("only the House may see the session: %s below %s", (url, apiBase, internal) => {
  expect(isInternalMediaUrl(url, apiBase)).toBe(internal);
});

test("a source is named by its address, else by its vault node", () => {
  const sources = [
    "/a.jpg",
    "abc123",
    { href: " https://a.example/1 ", id: "n1" },
    { nodeId: "n1" },
    { id: " " },
    null,
  ];
  expect(sources.map((source) => mediaSourceKey(source).key)).toEqual([
    "/a.jpg",
    "node:abc123",
    "https://a.example/1",
    "node:n1",
    "",
    "",
  ]);
});

test("extensions are read from names, addresses and records", () => {
  expect(
    ["/a.JPG?x=1.pdf", { ext: ".HEIC", name: "a.png" }, { name: "a", url: "b.png" }, "abc"].map(mediaExtension),
  ).toEqual(["jpg", "heic", "", ""]);
  expect(["png", "Plan.AVIF?w=1", "deed.pdf", "", null].map(isImageExt)).toEqual([true, true, false, false, false]);
});
