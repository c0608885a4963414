/*
 * Takes note bodies through the editor's nodes and back, and checks how HTML of other shapes
 * becomes lines. The first table demands an exact round trip; the second covers markup that
 * `noteTextToDom` wouldn't build itself.
 */
import { expect, test } from "vitest";
import { editorToNoteText, noteTextToDom, wordsWithoutMarks } from "./noteMarkup";

function editor(content: string | DocumentFragment): HTMLElement {
  const area = document.createElement("div");
  if (typeof content === "string") area.innerHTML = content;
  else area.append(content);
  return area;
}

// In "2 * 3 * 4" the piece "* 3 *" becomes italic and gets its asterisks back on return. "and"
// ends the first list, so "- two" opens a second `ul`.
test.each([
  ["# With the building\n- **Lift** booked\n- from *ten*\n\nGuests: level two", "h3 ul div div"],
  ["***x*** and 2 * 3 * 4", "div"],
  ["<img src=x onerror=alert(1)> & **5 > 3**", "div"],
  ["- one\n- \nand\n- two", "ul div ul"],
  ["#no heading\n-no item", "div div"],
])("%j comes back from the editor as it was written", (body, blocks) => {
  const area = editor(noteTextToDom(body));
  expect([...area.children].map(({ localName }) => localName).join(" ")).toBe(blocks);
  // Pieces are appended as strings, so a typed tag stays text.
  expect(area.querySelector("img")).toBeNull();
  expect(editorToNoteText(area)).toBe(body);
});

// Bold wins over italic inside it, and "5 * 4" loses its bold because it contains an asterisk.
// Empty lines survive in the middle, not at the end.
test.each([
  ["a first line without a block", "Ask <b>Yusuf</b> first<div>then call</div>", "Ask **Yusuf** first\nthen call"],
  [
    "a line break within a block",
    "<div>one<br>two<br></div><ul><li>three<br>four</li></ul>",
    "one\ntwo\n- three\n- four",
  ],
  ["a marked line break", "<div><b>one<br>two</b></div>", "**one**\n**two**"],
  [
    "marks in each other",
    "<div><b>very <i>quiet</i></b> <i>and <b>bright</b></i></div>",
    "**very quiet** *and ***bright**",
  ],
  ["asterisks among bold words", "<div><b>5 * 4</b></div>", "5 * 4"],
  ["a numbered list and a heading of any level", "<ol><li>one</li></ol><h1> Title </h1>", "- one\n# Title"],
  ["blocks in blocks", "<div><ul><li><div>one</div><div>two</div></li></ul></div> <p>three</p>", "- one\n- two\nthree"],
  ["empty lines", "<div>one</div><div><br></div><div> </div><div>two</div><div><br></div>", "one\n\n \ntwo"],
  ["nothing", "<div><br></div>", ""],
])("%s is stored as lines", (_what, html, body) => {
  expect(editorToNoteText(editor(html))).toBe(body);
});

test("a line that mentions a note has its words without their marks", () => {
  expect(wordsWithoutMarks("# Handover\n**30 June**, *perhaps*\n- 5 * 4")).toBe("Handover:\n30 June, perhaps\n- 5 * 4");
});
