import { expect, test } from "vitest";
import type { ChatAttachment, PropertyPack } from "../attachmentRecords";
import { filingIntent, findLinks, startsSale } from "./filingIntent";
import type { FiledDocument } from "./turnFiling";

const attachments: ChatAttachment[] = [{ kind: "file", name: "deed.docx" }];
const listing = "https://www.gulf-keys.example/villa-12";
const article = "https://news.example/read/list-42";

test.each<[text: string, carried: { attachments?: ChatAttachment[]; links?: string[] }, wanted: string]>([
  ["Please don't save these", { attachments, links: [listing] }, "files"],
  ["do not ever just file it", { links: [listing] }, ""],
  ["Don’t keep this", { links: [listing] }, ""],
  ["I'd rather read it here than lose it", { links: [article] }, "links"],
  ["add this to my vault", { links: [article] }, "links"],
  [`${article}`, { links: [article] }, ""],
  [`${listing}`, { links: [listing] }, "links"],
  ["see", { links: ["http://gulf-keys.example"] }, "links"],
  ["see", { links: ["https://mygulf-keys.example/x", "https://x.example/?u=gulf-keys.example/"] }, ""],
  ["I want to sell my villa", { attachments }, "files sell"],
  ["what would you offer for disposal?", {}, "sell"],
  ["not for sale, no need to list it", {}, ""],
])("%s", (text, carried, wanted) => {
  const intent = filingIntent(text, carried);
  const found = (["files", "links", "sell"] as const).filter((name) => intent[name]);
  expect(found.join(" ")).toBe(wanted);
});

test.each<[text: string, isProperty: boolean, drafted: boolean]>([
  ["Keep this copy of my passport safe", false, false],
  ["keep this offer letter", false, false],
  ["Here is a list of my papers", false, false],
  ["keep my title deed safe", true, false],
  ["I don't want to sell, just look at it", true, false],
  ["For your records, we aren't selling", true, false],
  ["This one is no longer for sale", true, false],
  ["Here is my villa", true, true],
  ["bought this one last week, add it to my homes", true, false],
  ["add it to my mandate", true, true],
  ["Save this, I want to sell", false, true],
])("a sale is drafted for '%s' with a property's file (%s): %s", (text, is_property_related, drafted) => {
  const property_pack = { is_property_related, is_property_media: true } as PropertyPack;
  const filed = [{ kind: "doc", ok: true, name: "scan.jpg", id: "d1", property_pack } as FiledDocument];
  expect(startsSale(filingIntent(text, { attachments }), filed)).toBe(drafted);
});

test("a text gives its first three https links, each once and without the sentence around it", () => {
  const text = `See https://a.example/1, http://b.example (https://c.example/2) "HTTPS://d.example?" https://a.example/1. https://e.example`;
  expect(findLinks(text)).toEqual(["https://a.example/1", "https://c.example/2", "HTTPS://d.example"]);
});
