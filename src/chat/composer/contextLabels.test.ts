import { expect, test } from "vitest";
import { attachmentKindLabel, formatByteSize } from "./attachmentLabels";
import { contextBadge } from "./contextChips";

test.each([
  [0, ""],
  [-5, ""],
  [Number.NaN, ""],
  [undefined, ""],
  [1023, "1023 B"],
  [1536, "1.5 KB"],
  [1_048_575, "1024.0 KB"],
  [1_048_576, "1.0 MB"],
])("%s bytes read %j", (bytes, text) => {
  expect(formatByteSize(bytes)).toBe(text);
});

test.each([
  ["Listing", "", "PROPERTY"],
  ["blueprint", undefined, "BLUEPRINT"],
  ["contact", "  ", "CLIENT"],
  ["note", undefined, "NOTE"],
  ["mandate", undefined, "VAULT"],
  ["property", " title deed ", "TITLE DEED"],
])("a record of kind %j with the badge %j is tagged %s", (kind, badge, tag) => {
  expect(contextBadge(kind, badge)).toBe(tag);
});

test.each([
  ["pdf", "plan.zip", "PDF"],
  ["image", "capture.jpg", "IMG"],
  ["folder", "deeds.zip", "FOLDER"],
  ["file", "photos.ZIP", "ZIP"],
  ["file", "rents.XLSX", "SHEET"],
  ["file", "call.m4a", "AUDIO"],
  ["file", "tour.mov", "VIDEO"],
  ["file", "letter.docx", "DOC"],
] as const)("an attachment of kind %s named %s is labelled %s", (kind, name, label) => {
  expect(attachmentKindLabel({ kind, name })).toBe(label);
});
