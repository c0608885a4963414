import { expect, test } from "vitest";
import { parseChatBlocks } from "./chatBlocks";
import { settledText } from "./growingText";
import { parseInline } from "./inlineTokens";

test.each([
  ["Two **vil", "Two **vil**"],
  ["Two **villas*", "Two **villas**"],
  ["Two **", "Two "],
  ["Two *quiet homes ", "Two *quiet homes*"],
  ["A _very", "A _very_"],
  ["See `K 1", "See `K 1`"],
  ["5 * 3, 2*3 and snake_case", "5 * 3, 2*3 and snake_case"],
  ["One **first** and **sec", "One **first** and **sec**"],
  ["See the [Title de", "See the "],
  ["See the [Title deed](https://site.example/a_", "See the "],
  ["See the [Title deed](https://site.example/a_b) now", "See the [Title deed](https://site.example/a_b) now"],
  [
    "As it was [and nobody knows why, though many have asked and more will ask again] **now",
    "As it was [and nobody knows why, though many have asked and more will ask again] **now**",
  ],
  ["So:\n#", "So:\n"],
  ["So:\n## ", "So:\n"],
  ["So:\n## Villas **on", "So:\n## Villas **on**"],
  ["So:\n1.", "So:\n"],
  ["So:\n- **Frond K", "So:\n- **Frond K**"],
  ["So:\n**Key points", "So:\n"],
  ["So:\n**Price** AED", "So:\n**Price** AED"],
  ["So:\n| Home | AED |\n", "So:\n"],
  ["So:\n| Home | AED |\n|--", "So:\n"],
  ["So:\n| Home | AED |\n|--|--|\n| K 14 |", "So:\n| Home | AED |\n|--|--|\n"],
  ["So:\n```ts", "So:\n"],
  ["```\n| a\n**b\n`", "```\n| a\n**b\n"],
  ["```\n| a\n**b", "```\n| a\n**b"],
])("of %j a member sees %j", (text, expected) => {
  expect(settledText(text)).toBe(expected);
});

/** The words on screen, without mark-up. */
const shown = (text: string) =>
  parseChatBlocks(text)
    .map((block) => {
      if (block.kind === "list") return block.items.join("\n");
      return block.kind === "table" ? block.rows.map((row) => row.join("\n")).join("\n") : block.text;
    })
    .flatMap((words) =>
      words.split("\n").map((line) =>
        parseInline(line)
          .map(({ text: piece }) => piece)
          .join(""),
      ),
    )
    .join("\n")
    .trim();

test("a reply only ever grows on screen, letter by letter, and shows none of its marks", () => {
  const reply = `## Three villas that *fit*

The **first** is the quietest: _vacant_ on transfer, at \`AED 38m\`.

**What speaks for them**
- **Frond K 14** looks out on the water
- Garden Homes 7, [from 2019]
1. Ask ***now***

| Home | AED |
|---|---|
| K 14 | **38m** |
| G 7 | 12m |

That is all.`;
  let before = "";
  for (let length = 1; length <= reply.length; length += 1) {
    const now = shown(settledText(reply.slice(0, length)));
    expect(now.slice(0, before.length)).toBe(before);
    expect(now).not.toMatch(/[*_`#|]/);
    before = now;
  }
  expect(before).toBe(shown(reply));
});
