import type { Page } from "@playwright/test";
import { clickUntil, typeUntil } from "./hands";
import { slowestAnswer, timeToShow } from "./pageTimings";
import { longTalk, type Reading, readyToWrite, say, terminal } from "./reading";
import { newestMessage, oldestMessage, streamLongReply } from "./talkReadings";
import type { Visit } from "./visits";

const listings = Array.from({ length: 500 }, (_, at) => ({
  ref: `ZQ-${9000 + at}`,
  title: `Villa ${at + 1} by the park`,
  community: "Dubai Hills Estate",
  unit_type: "Villa",
  beds: 4,
  size_sqft: 4000 + at,
  price: 9_000_000 + at,
  tenure: "ready",
}));

const answers = { "/api/client/zorv-listings?*": { items: listings, total: listings.length } };
const besideListings: Visit = { ...longTalk, answers };

const panelOf = (page: Page) => page.getByRole("complementary", { name: "Panel" });

async function openListings(page: Page): Promise<void> {
  await say(page, "show house listings");
  await panelOf(page).getByText("Villa 500 by the park").waitFor({ state: "attached" });
}

/** A long conversation with all of its messages, and five hundred listings beside it. */
async function openAll(page: Page): Promise<void> {
  await newestMessage(page);
  await openListings(page);
  await oldestMessage(page);
}

/** Many listings, and all at once: what a member does meanwhile must not wait. */
export const crowdReadings: Reading[] = [
  {
    what: "500 listings: the cards show",
    budget: "ms",
    from: { ...terminal, answers },
    take: async (page) => {
      await readyToWrite(page);
      await openListings(page);
      const cards = await panelOf(page).getByRole("button", { name: "Cards", exact: true }).elementHandle();
      return timeToShow(cards, "li[data-ref]", "View Property");
    },
  },
  {
    what: "2,000 messages, 500 listings, long reply: slowest key",
    budget: "≤ 100 ms",
    from: besideListings,
    take: async (page) => {
      await openAll(page);
      const { end } = await streamLongReply(page);
      return slowestAnswer(page, () => typeUntil(page, end));
    },
  },
  {
    what: "… slowest click",
    budget: "≤ 100 ms",
    from: besideListings,
    take: async (page) => {
      await openAll(page);
      const { end } = await streamLongReply(page);
      const threads = page.getByTestId("command-threads-toggle");
      const targets = [page.locator("button[aria-label^='Save property']").first(), threads, threads];
      return slowestAnswer(page, () => clickUntil(page, end, targets));
    },
  },
];
