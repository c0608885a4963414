import { expect, test } from "vitest";
import { chartCsv, chartFileSlug } from "./chartFiles";

test.each([
  ["Median sale price — Dubai Marina", "median-sale-price-dubai-marina"],
  ["…!?", "chart"],
  ["", "chart"],
  ["a".repeat(100), "a".repeat(60)],
])("%j is kept as %s", (title, slug) => {
  expect(chartFileSlug(title)).toBe(slug);
});

test("figures keep their places, and no text runs as a formula", () => {
  const csv = chartCsv({
    type: "bar",
    title: "",
    x: ["Villa, sea view", '5" pipe', "=1+1", "-;=1+1"],
    series: [
      { name: "@SUM(A1)", data: [12_500, -2.5, null, 4] },
      { name: "Line\nbreak", data: [1, 2, 3, 4] },
    ],
    unit: "",
    source: "",
    estimate: true,
  });
  expect(csv.replace("\uFEFF", "").split("\r\n")).toEqual([
    `,'@SUM(A1),"Line\nbreak"`,
    '"Villa, sea view",12500,1',
    '"5"" pipe",-2.5,2',
    "'=1+1,,3",
    `"'-;=1+1",4,4`,
    "",
  ]);
});
