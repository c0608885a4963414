/*
 * Gives readFileText bytes spelled out by hand and compares the text it finds, so that each step
 * of its search for the charset is met: mark, strict UTF-8, a charset named in the page, those of
 * countries, and the western one.
 */
import { expect, test } from "vitest";
import { readFileText } from "./readFileText";

/** Bytes written as letters, one each. */
const bytes = (letters: string) => Uint8Array.from(letters, (letter) => letter.charCodeAt(0));

// In windows-1251 the Danish "Æøå" becomes three Russian letters in a row, but two of the three
// words then mix in Latin ones, which is not under a quarter, so the text stays western. A name
// unknown to browsers makes the decoder throw, and the search goes on.
test.each([
  ["UTF-8", new TextEncoder().encode("Maison d'été · شقة 🙂"), "Maison d'été · شقة 🙂"],
  ["UTF-8 with its mark", bytes("\xef\xbb\xbf\xc3\xa9t\xc3\xa9"), "été"],
  ["UTF-16", bytes("\xff\xfe\x34\x06\x42\x06"), "شق"],
  ["UTF-16, the other way round", bytes("\xfe\xff\x06\x34\x06\x42"), "شق"],
  ["a French spreadsheet's", bytes("Maison d\x92\xe9t\xe9;950\xa0000 \x80"), "Maison d’été;950\u00a0000 €"],
  ["an Arabic spreadsheet's", bytes("\xd4\xde\xc9 \xc7\xe1\xc8\xcd\xd1;12"), "شقة البحر;12"],
  [
    "a Russian spreadsheet's",
    bytes("\xca\xe2\xe0\xf0\xf2\xe8\xf0\xe0 \xf3 \xec\xee\xf0\xff;Villa"),
    "Квартира у моря;Villa",
  ],
  ["a Russian spreadsheet's, in capitals", bytes("\xca\xc2\xc0\xd0\xd2\xc8\xd0\xc0;\xc4\xce\xcc"), "КВАРТИРА;ДОМ"],
  ["a price guide's", bytes("Caf\xe9;\x80\x80\x80"), "Café;€€€"],
  ["a Danish list's, with three such letters in a row", bytes("\xc6\xf8\xe5;K\xf8b;\xc5rhus"), "Æøå;Køb;Århus"],
  ["a page's own", bytes('<meta charset="koi8-r">\xe4\xcf\xcd'), '<meta charset="koi8-r">Дом'],
  ["unknown to browsers", bytes("<meta charset=x-none>\xe9t\xe9"), "<meta charset=x-none>été"],
  ["none, for it is empty", bytes(""), ""],
])("a text is read letter by letter; its charset is %s", async (_charset, content, text) => {
  // Empty bytes are valid UTF-8, and their empty text counts as an answer.
  expect(await readFileText(new Blob([content]))).toBe(text);
});
