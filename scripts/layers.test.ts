import { readdirSync, readFileSync } from "node:fs";
import { dirname, join, relative, resolve } from "node:path";
import { expect, test } from "vitest";

/** The layers of src/, lowest first; imports point down. Neighbours in one row may import each other one way only. */
const rows = [
  ["shell"],
  ["ui"],
  ["session"],
  ["vault"],
  ["chat"],
  ["market", "meetings"],
  ["workspace"],
  ["listings", "mandates", "messaging", "portfolio", "corporate", "inventory"],
  ["portal", "gate"],
  ["library.ts"],
];

const source = resolve(import.meta.dirname, "../src");
const rowOf = (layer: string) => rows.findIndex((row) => row.includes(layer));

/** Every import between two layers, as "from → to" with a file that makes it. */
function importsBetweenLayers(): Map<string, string> {
  const found = new Map<string, string>();
  const files = readdirSync(source, { recursive: true, encoding: "utf8" });
  for (const file of files.filter((name) => /\.tsx?$/.test(name))) {
    const from = file.split(/[\\/]/)[0] ?? "";
    for (const [, path = ""] of readFileSync(join(source, file), "utf8").matchAll(
      /(?:from|import|module)\s*\(?\s*"(\.[^"]+)"/g,
    )) {
      const target = relative(source, resolve(source, dirname(file), path));
      const to = target.split(/[\\/]/)[0] ?? "";
      if (to !== from && to !== "..") found.set(`${from} → ${to}`, file);
    }
  }
  return found;
}

test("imports between the layers of src/ point down", () => {
  const imports = importsBetweenLayers();
  const wrong = [...imports].filter(([pair]) => {
    const [from = "", to = ""] = pair.split(" → ");
    if (rowOf(from) === -1 || rowOf(to) === -1) return true;
    return rowOf(to) > rowOf(from) || (rowOf(to) === rowOf(from) && imports.has(`${to} → ${from}`));
  });
  expect(wrong).toEqual([]);
});
