/*
 * Drives the sheet in a real browser, first by typing and clicking, then by the Enter key. Both
 * callbacks write into one array, so the checks cover their order as well as their arguments.
 * `onClose` merely notes the call, which leaves the sheet mounted for the rounds that follow.
 */
import { expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { render } from "vitest-browser-react";
import { CommandSheet } from "./CommandSheet";

const items = [
  { label: "Vault", example: "Open my vault" },
  { label: "Actions", example: "Show my actions" },
];

test("the member searches what the House can do, and chooses words to send", async () => {
  const told: string[] = [];
  const sheet = await render(
    <CommandSheet
      groups={[{ title: "CONNECTED WORKFLOWS", items }]}
      onPick={(example) => told.push(example)}
      onClose={() => told.push("closed")}
    />,
  );
  const search = sheet.getByRole("textbox", { name: "Search" });
  await expect.element(search).toHaveFocus();
  await search.fill("  ");
  expect(sheet.getByRole("listitem").elements()).toHaveLength(2);
  await search.fill("dance");
  await expect.element(sheet.getByRole("status")).toHaveTextContent(/^Nothing matches/);
  await search.fill("SHOW my");
  await sheet.getByRole("button", { name: /^Actions/ }).click();
  expect(told).toEqual(["Show my actions", "closed"]);

  // Blank words list both items, yet Enter must choose none of them; "open" leaves just the Vault
  // line, which Enter takes.
  for (const [words, taken] of [
    ["  ", []],
    ["dance", []],
    ["open", ["Open my vault", "closed"]],
  ] as const) {
    // Emptied in place, because the callbacks hold on to this same array.
    told.length = 0;
    await search.fill(words);
    await userEvent.keyboard("{Enter}");
    expect(told).toEqual(taken);
  }
});
