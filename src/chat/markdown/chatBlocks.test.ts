import { expect, test } from "vitest";
import { type ChatBlock, parseChatBlocks } from "./chatBlocks";

const p = (text: string): ChatBlock => ({ kind: "paragraph", text });
const h = (level: number, text: string): ChatBlock => ({ kind: "heading", level, text });
const code = (text: string): ChatBlock => ({ kind: "code", text });
const quote = (text: string): ChatBlock => ({ kind: "quote", text });
const table = (hasHeader: boolean, ...rows: string[][]): ChatBlock => ({ kind: "table", rows, hasHeader });
const ul = (...items: string[]): ChatBlock => ({ kind: "list", ordered: false, items });
const ol = (...items: string[]): ChatBlock => ({ kind: "list", ordered: true, items });

const long = "a".repeat(121);

test.each<[string | undefined, ChatBlock[]]>([
  [undefined, []],
  ["", []],
  ["  one \n two\n \n\nthree", [p("  one \n two"), p("three")]],
  ["# Title\ntext", [h(1, "Title"), p("text")]],
  ["   ####  x  ", [h(4, "x")]],
  ["## \r\n", [h(2, "")]],
  ["##### x\n#x\n##", [p("##### x\n#x\n##")]],
  ["    # x\n    - x", [p("    # x\n    - x")]],
  ["**Key points:**\n**Key points**: ", [h(3, "Key points:"), h(3, "Key points")]],
  ["**Price** AED 2m", [p("**Price** AED 2m")]],
  ["**a**", [p("**a**")]],
  [`**${long}**`, [p(`**${long}**`)]],
  ["|", [p("|")]],
  ["so:\n| a | b |\n|:--|--:|\n| 1 | |\n||\nend", [p("so:"), table(true, ["a", "b"], ["1", ""]), p("end")]],
  ["|---|\n| a | b |\n|1|2|3|", [table(false, ["a", "b"], ["1", "2", "3"])]],
  ["- a\n* b\n\n• c\n·  d ", [ul("a", "b"), ul("c", "d ")]],
  ["1. a\n- b\n12) c", [ol("a"), ul("b"), ol("c")]],
  ["7. x\n9. y", [ol("x", "y")]],
  ["-a\n1234. b\n---", [p("-a\n1234. b\n---")]],
  ["a\n```ts\n# x\n\n  | y |\n ``` z\nb", [p("a"), code("# x\n\n  | y |"), p("b")]],
  ["```\n- a\n", [code("- a\n")]],
  ["```", [code("")]],
  ["It says:\n> The fee.\n>\n>And a > b\nend", [p("It says:"), quote("The fee.\n\nAnd a > b"), p("end")]],
])("the blocks of %j", (text, blocks) => {
  expect(parseChatBlocks(text)).toEqual(blocks);
});

test("a numbered list goes on counting behind a blank line, a note or its own bullets", () => {
  const text = "1. a\n2. b\n\n3. c\n- of c\n\nA note\n4. d\n\n1. anew\n\n5. e";
  const numbered = parseChatBlocks(text).flatMap((block) => (block.kind === "list" && block.ordered ? [block] : []));
  expect(numbered.map(({ start = 1, items }) => [start, ...items])).toEqual([
    [1, "a", "b"],
    [3, "c"],
    [4, "d"],
    [1, "anew"],
    [1, "e"],
  ]);
});
