/*
 * Checks how notices appear to the client, in their own panel and in the briefing, with the
 * House's answers stood in for. The tests cover the wording and time of each notice, the mark on
 * those that ask for an action, and the difference between no notices and a failed read.
 */
import { afterEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { render } from "vitest-browser-react";
import { refused, standInHouse } from "../../session/standInHouse";
import { createTerminalStore } from "../state/terminalStore";
import { TerminalProvider } from "../state/useTerminal";
import { ClientBriefing } from "./ClientBriefing";
import { ClientNoticesPanel } from "./ClientNoticesPanel";

afterEach(() => vi.unstubAllGlobals());

/**
 * Repeats the panel's words exactly. If they drifted apart, the check that this text is absent
 * would pass for the wrong reason.
 */
const QUIET = "Quiet for now. The House will write when something moves.";

test("notices tell what moved and when, and which of them ask the client to act", async () => {
  // Months count from 0, so 8 is September. The time is built in the browser's own zone and sent
  // as milliseconds, so 22:30 is expected wherever the test runs.
  const moment = new Date(2026, 8, 5, 22, 30);
  standInHouse({
    "GET /client/notices/CL%2F7": [
      { id: 1, title: "Sign the NOC", body: "It is valid for 30 days.", ts: String(moment.getTime()), pri: "action" },
      { id: 2, title: "Title verified", ts: "2026-07-01T09:05" },
    ],
  });
  // The slash in the id must be encoded as %2F, or it would split the path and miss the route
  // above.
  await render(<ClientNoticesPanel client={{ id: "CL/7" }} />);
  await expect.element(page.getByText("Sign the NOC")).toBeVisible();
  // textContent runs the parts of a row together without spaces, as the expected strings show.
  const rows = page.getByRole("listitem").elements();
  expect(rows.map(({ textContent }) => textContent)).toEqual([
    "Sign the NOCIt is valid for 30 days.From the House · 05 Sep 2026, 22:30ACTION",
    "Title verifiedFrom the House · 01 Jul 2026, 09:05",
  ]);
});

test("last year's offer bears its day in the briefing, too", async () => {
  const offer = { id: 1, title: "The House has answered your offer", ts: "2025-07-01T09:05" };
  standInHouse({ "GET /client/notices/CL-7": [offer] });
  await render(
    <TerminalProvider value={createTerminalStore({ seat: { role: "client", clientId: "CL-7" } })}>
      <ClientBriefing client={{ id: "CL-7", name: "Layla" }} wayTo={() => undefined} />
    </TerminalProvider>,
  );
  await expect
    .element(page.getByRole("listitem").filter({ hasText: offer.title }))
    .toHaveTextContent(`${offer.title}01 Jul 2025, 09:05`);
});

test("it is quiet only when the House has said so", async () => {
  // The route reads this at each request, so the same mounted panel first gets a refusal and then,
  // on Retry, an empty list.
  let answer: object = refused(503, "");
  standInHouse({ "GET /client/notices/CL-7": () => answer });
  await render(<ClientNoticesPanel client={{ id: "CL-7" }} />);
  await expect.element(page.getByRole("alert")).toHaveTextContent("Your notices could not be read right now.");
  await expect.element(page.getByText(QUIET)).not.toBeInTheDocument();
  answer = [];
  await page.getByRole("button", { name: "Retry" }).click();
  await expect.element(page.getByText(QUIET)).toBeVisible();
});
