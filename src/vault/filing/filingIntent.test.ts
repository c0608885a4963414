import { expect, test } from "vitest";
import type { ChatAttachment } from "../attachmentRecords";
import { filingIntent, findLinks } from "./filingIntent";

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
  const found = Object.entries(intent).flatMap(([name, is]) => (is ? name : []));
  expect(found.join(" ")).toBe(wanted);
});

test("a text gives its first three https links, each once and without the sentence around it", () => {
  const text = `See https://a.example/1, http://b.example (https://c.example/2) "HTTPS://d.example?" https://a.example/1. https://e.example`;
  expect(findLinks(text)).toEqual(["https://a.example/1", "https://c.example/2", "HTTPS://d.example"]);
});
