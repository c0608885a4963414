import { strToU8, zipSync } from "fflate";
import { expect, test } from "vitest";
import { readWords } from "./readWords";

test("a page's words are read without its mark-up", async () => {
  const page =
    "<title>T</title><p title='x'>Villa &amp; garden&nbsp;&constructor;<br>AED 3 &lt; 4<script>run('<p>')</script>";
  expect(await readWords("html", Buffer.from(page))).toBe("Villa & garden &constructor;\nAED 3 < 4");
});

test("tabs part the words of an office letter", async () => {
  const line = (words: string) =>
    `<w:p><w:pPr><w:tabs><w:tab w:val="left" w:pos="2835"/></w:tabs></w:pPr><w:r>${words}</w:r></w:p>`;
  const letter = line("<w:t>Unit 12</w:t><w:tab/><w:t>AED 5</w:t>") + line("<w:tab/>") + line("<w:t>Sold</w:t>");
  const file = zipSync({ "word/document.xml": strToU8(letter) });
  expect(await readWords("docx", Buffer.from(file))).toBe("Unit 12 AED 5\n\nSold");
});

// The time limit of a test is far above what this takes, and far below what reading the rest at every sign would.
test.each(["<", "<script "])("a page full of %j is read at once", { timeout: 5_000 }, async (piece) => {
  expect(await readWords("html", Buffer.from(piece.repeat(400_000)))).toBeDefined();
});
