import type { Locator, Page } from "@playwright/test";
import { slowestAnswer } from "./pageTimings";
import { longTalk, type Reading, typeMessage } from "./reading";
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

const besideListings: Visit = {
  ...longTalk,
  answers: { "/api/client/zorv-listings?*": { items: listings, total: listings.length } },
};

const panelOf = (page: Page) => page.getByRole("complementary", { name: "Panel" });

/** A long conversation with all of its messages, and five hundred listings beside it. */
async function openListings(page: Page): Promise<void> {
  await newestMessage(page);
  await typeMessage(page, "show house listings\n");
  await panelOf(page).getByText("Villa 500 by the park").waitFor({ state: "attached" });
  await oldestMessage(page);
}

/** Presses an element as a hand does. It is looked for once: that takes the browser longer than any press. */
async function handOn(found: Locator): Promise<() => Promise<void>> {
  const element = await found.elementHandle();
  return async () => {
    const { x, y, width, height } = (await element?.boundingBox()) ?? { x: 0, y: 0, width: 0, height: 0 };
    await found.page().mouse.click(x + width / 2, y + height / 2);
  };
}

/** All at once: what a member does meanwhile must not wait. */
export const crowdReadings: Reading[] = [
  {
    what: "2,000 messages, 500 listings, long reply: slowest key",
    budget: "≤ 100 ms",
    from: besideListings,
    take: async (page) => {
      await openListings(page);
      const isUnderWay = await streamLongReply(page);
      return slowestAnswer(page, async () => {
        while (await isUnderWay()) await typeMessage(page, "and more ");
      });
    },
  },
  {
    what: "… slowest click",
    budget: "≤ 100 ms",
    from: besideListings,
    take: async (page) => {
      await openListings(page);
      const shortlist = await handOn(page.locator("button[aria-label^='Save property']").first());
      const threads = await handOn(page.getByTestId("command-threads-toggle"));
      const isUnderWay = await streamLongReply(page);
      return slowestAnswer(page, async () => {
        while (await isUnderWay()) {
          await shortlist();
          await threads();
          await threads();
        }
      });
    },
  },
];
