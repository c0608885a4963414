import { expect, test } from "vitest";
import { readWords } from "./readWords";

test("a page's words are read without its mark-up", async () => {
  const page =
    "<title>T</title><p title='x'>Villa &amp; garden&nbsp;&constructor;<br>AED 3 &lt; 4<script>run('<p>')</script>";
  expect(await readWords("html", Buffer.from(page))).toBe("Villa & garden &constructor;\nAED 3 < 4");
});

// The time limit of a test is far above what this takes, and far below what reading the rest at every sign would.
test.each(["<", "<script "])("a page full of %j is read at once", { timeout: 5_000 }, async (piece) => {
  expect(await readWords("html", Buffer.from(piece.repeat(400_000)))).toBeDefined();
});
