import { execFileSync } from "node:child_process";
import { readFileSync } from "node:fs";
import { resolve } from "node:path";
import { expect, test } from "vitest";

const root = resolve(import.meta.dirname, "..");
const git = (...args: string[]) =>
  execFileSync("git", args, { cwd: root, encoding: "utf8" }).split("\n").filter(Boolean);

/** Files as the pages name them, from any folder on; "/assets/" is an address and ".env" isn't in Git. */
const FILE_PATTERN = /`(\w[\w./-]*(?:\/|\.(?:tsx?|mjs|css|md)))`/g;

test("every file and folder that ARCHITECTURE.md and the READMEs name is there", () => {
  const files = git("ls-files", "--cached", "--others", "--exclude-standard").map((file) => `/${file}`);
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
