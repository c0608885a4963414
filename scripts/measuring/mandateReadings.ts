import type { Page } from "@playwright/test";
import { typeText } from "./hands";
import { slowestAnswer } from "./pageTimings";
import { type Reading, readyToWrite, say, terminal } from "./reading";

const invitations = Array.from({ length: 200 }, (_, at) => ({
  id: `INV-${at + 1}`,
  status: ["sent", "viewed", "information_requested", "passed"][at % 4],
  saved: at % 5 === 0,
  expiry: "2030-01-01T00:00:00Z",
  presentation: {
    project: `Villa ${at + 1} by the park`,
    community: "Dubai Hills Estate",
    unit_type: "Villa",
    beds: at % 7,
    approx_size_sqft: 4000 + at,
    indicative_figure: 9_000_000 + at,
    completion: "Q3 2028",
    match_reasons: ["Close to the school", "Quiet at night"],
    key_risks: ["Paid for while it is built"],
  },
}));

async function openInvitations(page: Page) {
  await readyToWrite(page);
  await say(page, "show invitations");
  const book = page.getByTestId("client-invitations-book");
  await book.getByText("Villa 200 by the park").waitFor({ state: "attached" });
  return book;
}

/** What the House has for a member, in numbers that few ever see. */
export const mandateReadings: Reading[] = [
  {
    what: "200 invitations: slowest key or click",
    budget: "≤ 100 ms",
    from: {
      ...terminal,
      answers: { "/api/client/invitations/*": invitations, "/api/client/invitation/*": invitations[0] },
    },
    take: async (page) => {
      const book = await openInvitations(page);
      const press = (name: string) => book.getByRole("button", { name, exact: true }).first().click();
      return slowestAnswer(page, async () => {
        await book.getByRole("searchbox").focus();
        await typeText(page, "villa 1");
        for (let at = 0; at < 7; at += 1) await page.keyboard.press("Backspace");
        await press("Compare");
        await press("Add to compare");
        await press("Add to compare");
        await press("CARDS");
        await press("Leave compare");
        await press("SAVED (40)");
        await press("LIST");
        await press("SAVED (40)");
        await press("Open Invitation");
        await press("← Back to Invitations");
      });
    },
  },
];
