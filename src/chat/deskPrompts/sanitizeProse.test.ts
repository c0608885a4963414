import { expect, it } from "vitest";
import { sanitizeProse } from "./sanitizeProse";

it.each([
  ["2020–2024", "2020-2024"],
  ["Dubai — the city", "Dubai, the city"],
  ["calm—exact", "calm, exact"],
  ["`a–b` — see https://homes.example/a—b – now", "`a–b`, see https://homes.example/a—b, now"],
  ["One\n---\nTwo\n ─── \nThree\n***", "One\nTwo\nThree"],
  ["– First\n  — Second", "- First\n  - Second"],
  [null, ""],
])("cleans the prose of %o", (text, clean) => {
  expect(sanitizeProse(text)).toBe(clean);
});

it.each([
  ["a table row", "| a — b |"],
  ["a table row with code in it", "| `a` | b — c `d` |"],
  ["an indented line", "    a — b"],
  ["a fenced block", "```\na — b\n---\n```"],
  ["a block fenced with tildes", "~~~\na — b\n~~~"],
  ["a member of a JSON record", '  "note": "a — b",'],
  ["a JSON text after an address", '  "see https://homes.example/1 — b",'],
  ["dashes between two pieces of code", "`a` --- `b`"],
])("leaves %s as it is", (_case, text) => {
  expect(sanitizeProse(text)).toBe(text);
});
