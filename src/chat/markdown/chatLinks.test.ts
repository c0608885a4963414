import { expect, test } from "vitest";
import { tokenizeChatLinks } from "./chatLinks";

const site = "https://site.example/r";
const label = "a".repeat(499);

/** The tokens as one text: links as "<label address>", or "<address>" when they show it. */
const shown = (text: string) =>
  tokenizeChatLinks(text)
    .map((token) => {
      if (token.kind === "text") return token.text;
      return token.text === token.href ? `<${token.href}>` : `<${token.text} ${token.href}>`;
    })
    .join("|");

test.each([
  ["", ""],
  ["no link", "no link"],
  [`[Report](${site}) now`, `<Report ${site}>| now`],
  [`[**Report**](${site})`, `<Report ${site}>`],
  [`[a *b* (*c*), **d** ***e*** x*y*](${site})`, `<a b (c), d e x*y* ${site}>`],
  [`[***](${site})`, `<* ${site}>`],
  [`[ ](${site})`, `<  ${site}>`],
  [`[a [b](${site})`, `<a [b ${site}>`],
  [`[x]( \t${site}\t"The title" )`, `<x ${site}>`],
  [`[x](<${site}>'The title')`, `<x ${site}>`],
  [`[x](${site}(1)(2))`, `<x ${site}(1)(2)>`],
  [`[${label}](${site})`, `<${label} ${site}>`],
  // None of these is a bracketed link; an address in it is still one of its own.
  [
    "[x](http://site.example) [x](/r) [x](mailto:a@b.example)",
    "[x](http://site.example) [x](/r) [x](mailto:a@b.example)",
  ],
  [`[${label}a](${site})`, `[${label}a](|<${site}>|)`],
  [`[](${site})`, `[](|<${site}>|)`],
  [`[a\nb](${site})`, `[a\nb](|<${site}>|)`],
  [`[x](<${site}> now`, `[x](|<${site}>| now`],
  [`[x](${site} "no end)`, `[x](|<${site}>| "no end)`],
  [`[x](${site}"title")`, `[x](|<${site}>|"title")`],
  [`[x](${site}`, `[x](|<${site}>`],
  ["[x](https://)", "[x](|https://|)"],
  [`<${site}> <https://>`, `<${site}>| <|https://|>`],
  [`(see ${site}).`, `(see |<${site}>|).`],
  [`${site}_(a)), ${site}]?!`, `<${site}_(a)>|),| |<${site}>|]?!`],
  [`${site}.).`, `<${site}.>|).`],
  ["https://", "https://"],
  [`HTTPS://site.example javascript:alert(1) "${site}"`, `HTTPS://site.example javascript:alert(1) "|<${site}>|"`],
])("the links of %j", (text, expected) => {
  expect(shown(text)).toBe(expected);
});

test.each(["[a](https://a", '[a](https://a "', "https://a)", "<https://", ")", " "])(
  "a reply full of %j is read at once",
  { timeout: 5_000 },
  (piece) => {
    expect(tokenizeChatLinks(`[a](https://a${piece.repeat(100_000)}`)).toBeDefined();
  },
);
