import { readdirSync, readFileSync } from "node:fs";
import { join, resolve } from "node:path";
import { expect, test } from "vitest";

const root = resolve(import.meta.dirname, "..");

/** What isn't part of the project, by name: ".gitignore" tells no folders apart. */
const leftOut = `.git\n${readFileSync(join(root, ".gitignore"), "utf8")}`
  .trim()
  .replace(/[/\r]/g, "")
  .replaceAll(".", "\\.")
  .replaceAll("*", ".*")
  .replaceAll("\n", "|");
const LEFT_OUT = new RegExp(`^(?:${leftOut})$`);

/** Read from the folder itself, for a downloaded archive has no Git. */
const filesBelow = (folder: string): string[] =>
  readdirSync(root + folder, { withFileTypes: true })
    .filter(({ name }) => !LEFT_OUT.test(name))
    .flatMap((entry) => {
      const path = `${folder}/${entry.name}`;
      return entry.isDirectory() ? filesBelow(path) : path;
    });

/** Files as the pages name them, from any folder on; "/assets/" is an address and ".env" isn't in Git. */
const FILE_PATTERN = /`(\w[\w./-]*(?:\/|\.(?:tsx?|mjs|css|md)))`/g;

test("every file and folder that ARCHITECTURE.md and the READMEs name is there", () => {
  const files = filesBelow("");
  const isThere = (name: string) =>
    files.some((file) => (name.endsWith("/") ? file.includes(`/${name}`) : file.endsWith(`/${name}`)));
  const missing = files
    .filter((file) => /\/(README|ARCHITECTURE)\.md$/.test(file))
    .flatMap((page) =>
      [...readFileSync(root + page, "utf8").matchAll(FILE_PATTERN)]
        .map(([, name = ""]) => name)
        .filter((name) => !isThere(name))
        .map((name) => `${page}: ${name}`),
    );
  expect(missing).toEqual([]);
});
