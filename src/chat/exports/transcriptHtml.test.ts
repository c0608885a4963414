import { expect, test } from "vitest";
import { markdownToExportHtml, transcriptHTML } from "./transcriptHtml";

/** The fragment without its styling. */
const bare = (text: string) => markdownToExportHtml(text).replace(/ style="[^"]*"|<\/?div[^>]*>/g, "");

test.each([
  ["a\r\n\r\n  b", "<p>a</p><p>  b</p>"],
  ["# One\n#### Four\n##### Five\n#Six", "<h1>One</h1><h4>Four</h4><p>##### Five</p><p>#Six</p>"],
  ["***\n---\n____\n--", "<hr><hr><hr><p>--</p>"],
  ["- a\n• b\n* c\n1) d\n2. e", "<ul><li>a</li><li>b</li><li>c</li></ul><ol><li>d</li><li>e</li></ol>"],
  ["1. a\n\n2. b\ntext", '<ol><li>a</li></ol><ol start="2"><li>b</li></ol><p>text</p>'],
  [
    "- x\n | a | **b** |\n|:--|--:|\n| 1 | |\nend",
    "<ul><li>x</li></ul><table><tr><th>a</th><th><strong>b</strong></th></tr><tr><td>1</td><td></td></tr></table><p>end</p>",
  ],
  ["|\n|--|", "<p>|</p>"],
  ["`a*b` **c `*d*`**", "<p><code>a&#42;b</code> <strong>c <code>&#42;d&#42;</code></strong></p>"],
  ["(*e*) *f g*, 2 * 3 * 4 h*i*", "<p>(<em>e</em>) <em>f g</em>, 2 * 3 * 4 h*i*</p>"],
  ["***x*** **5* hotel**", "<p><em><strong>x</strong></em> <strong>5* hotel</strong></p>"],
  ["Yes. §BRIEF§ {}", "<p>Yes.</p>"],
])("%j as a fragment", (text, html) => {
  expect(bare(text)).toBe(html);
});

test("nothing that was said or named becomes markup", () => {
  const hostile = '</title><script>alert(1)</script><img src="x" onerror=alert(1)>';
  const text = `${hostile}\n# ${hostile}\n- **${hostile}**\n\`${hostile}\`\n| ${hostile} |`;
  const page = transcriptHTML([{ who: hostile, user: true, text }], { title: hostile });
  expect(page).not.toMatch(/<(script|img)/i);
  expect(page.match(/<\/title>/gi)).toHaveLength(1);
  expect(page.match(/&lt;img src="x" onerror=alert\(1\)&gt;/gi)).toHaveLength(8);
});

test("a title with & stands in the page's title and, in capitals, in its heading", () => {
  const page = transcriptHTML([], { title: "Villa & garden" });
  expect(page).toContain("<title>Villa &amp; garden</title>");
  expect(page).toContain(">VILLA &amp; GARDEN · ");
});
