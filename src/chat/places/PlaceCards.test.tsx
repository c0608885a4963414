import { expect, test, vi } from "vitest";
import { render } from "vitest-browser-react";
import { PlaceCards } from "./PlaceCards";

test("the first eight places are lettered, with what is known of each", async () => {
  const known = [{ rating: 4.6, ratings: 312, types: ["coffee_shop", "cafe"] }, { rating: 4.1 }];
  const results = Array.from({ length: 10 }, (_, index) => ({
    id: `p${index}`,
    name: `Place ${index + 1}`,
    address: "Palm Jumeirah",
    types: [],
    ...known[index],
  }));
  const onSelect = vi.fn();
  // "ß" becomes two capitals, and sixty of them are kept.
  const screen = await render(<PlaceCards results={results} query={"ß".repeat(40)} onSelect={onSelect} />);
  await expect.element(screen.getByText(`ON YOUR MAP · ${"S".repeat(60)}…`, { exact: true })).toBeVisible();
  const rows = screen.getByRole("button").elements();
  expect(rows.map((row) => row.textContent).slice(0, 3)).toEqual([
    "APlace 14.6 (312)coffee shopPalm Jumeirah",
    "BPlace 24.1Palm Jumeirah",
    "CPlace 3Palm Jumeirah",
  ]);
  expect(rows.at(-1)?.textContent).toMatch(/^HPlace 8/);
  expect(rows).toHaveLength(8);
  await screen.getByRole("button", { name: /Place 2/ }).click();
  expect(onSelect).toHaveBeenCalledExactlyOnceWith(results[1]);
});
