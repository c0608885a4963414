import type { Page } from "@playwright/test";
import { addDays, houseTimeText } from "../../src/ui/formats/houseTime";
import { clickUntil, reachForField, typeText, typeUntil } from "./hands";
import { slowestAnswer } from "./pageTimings";
import { type Reading, readyToWrite } from "./reading";
import { streamLongReply } from "./talkReadings";
import { askAs, desk, TERMINAL, type Visit } from "./visits";

const LAYLA = "ZQ-LAYLA-FAMILY";
const layla: Visit = { address: TERMINAL, accessCode: LAYLA };
/** Her conversation of two thousand messages. */
const LONG_TALK = "Haddad Family Office";

async function choose(page: Page, entry: RegExp): Promise<void> {
  await readyToWrite(page);
  await page.getByRole("button", { name: "Workspace tools and export options" }).click();
  await page.getByRole("menuitem", { name: entry }).click();
}

/** As many conversations as the busiest member has. */
async function writeConversations(count: number): Promise<string> {
  const ask = await askAs(LAYLA);
  const conversations: { id: string; title: string }[] = await ask("GET", "/messaging/conversations");
  const { account_id } = await (await askAs("ZQ-YUSUF-FAMILY"))("GET", "/messaging/profile");
  for (let at = conversations.length; at < count; at += 1) {
    await ask("POST", "/messaging/conversations", {
      kind: "group",
      new_group: true,
      org_scope: true,
      title: `Matter ${at}`,
      members: [account_id],
    });
  }
  return conversations.find(({ title }) => title === LONG_TALK)?.id ?? "";
}

/** Two guests come into the call that the page is in. */
async function inviteTwo(page: Page): Promise<void> {
  const ask = await askAs(LAYLA);
  const { meetings } = await ask("GET", "/meetings/mine");
  const { join_path } = await ask("GET", `/meetings/room/${meetings[0].room_id}`);
  for (const name of ["Nadia", "Omar"]) {
    const guest = await (await page.context().browser()?.newContext())?.newPage();
    // Their devices aren't this machine: small pictures weigh little.
    await guest?.addInitScript(() => {
      const { mediaDevices } = navigator;
      const open = mediaDevices.getUserMedia.bind(mediaDevices);
      mediaDevices.getUserMedia = () => open({ audio: true, video: { width: 320, height: 180, frameRate: 10 } });
    });
    await guest?.goto(`${TERMINAL.slice(0, -1)}${join_path}&name=${name}`);
    await guest?.getByLabel(/^Encrypted/).check();
    await guest?.getByRole("button", { name: "JOIN THE MEETING" }).click();
  }
  await page.getByText("3 IN THE ROOM").waitFor();
}

const today = houseTimeText(new Date()).slice(0, 10);
const entry = (at: number) => {
  const day = addDays(`${today.slice(0, 7)}-01`, at % 31);
  const hour = String(8 + (at % 10)).padStart(2, "0");
  return {
    id: `entry-${at}`,
    title: `Entry ${at}`,
    start: `${day}T${hour}:00`,
    end: `${day}T${hour}:30`,
    kind: "personal",
  };
};
const event = (at: number) => ({
  ...entry(at),
  id: `event-${at}`,
  day: entry(at).start.slice(0, 10),
  kind: "market",
  feed: "economic",
});
const crowdedCalendar: Visit = {
  ...layla,
  answers: {
    "/api/calendar/personal?*": { events: Array.from({ length: 600 }, (_, at) => entry(at)) },
    "/api/calendar/market?*": {
      feeds: { economic: { selected: true, count: 400 } },
      events: Array.from({ length: 400 }, (_, at) => event(at)),
      prefs: { feeds: ["economic"], countries: [], impact_floor: "none", watchlist: [], view: "both" },
      count: 400,
    },
  },
};

/** What goes on with others, or in a crowd of entries, while the member works. */
export const liveReadings: Reading[] = [
  {
    what: "2,000 messages, 500 conversations, more coming: slowest key",
    budget: "≤ 100 ms",
    from: layla,
    take: async (page) => {
      const id = await writeConversations(500);
      await choose(page, /^Messages & Email/);
      await page.getByRole("navigation", { name: "Conversations" }).getByText(LONG_TALK, { exact: true }).click();
      const field = page.getByRole("textbox", { name: "Message" });
      await field.focus();
      const news = (async () => {
        for (let at = 0; at < 20; at += 1)
          await desk(`/messaging/CL-1005/${id}/write`, { body: `Another word, ${at}` });
      })();
      return slowestAnswer(page, () => typeUntil(page, news));
    },
  },
  {
    what: "A call of three in the corner: slowest key",
    budget: "≤ 100 ms",
    from: layla,
    take: async (page) => {
      await readyToWrite(page);
      await page.getByTestId("command-video-call").click();
      await page.getByText("MEETING · IN").waitFor();
      await inviteTwo(page);
      await page.keyboard.press("Escape");
      await reachForField(page);
      return slowestAnswer(page, () => typeText(page, "What do we know of the terrace, and who has the keys?"));
    },
  },
  {
    what: "20,000 letters in the console, 600 entries: slowest key",
    budget: "≤ 100 ms",
    from: crowdedCalendar,
    take: async (page) => {
      await choose(page, /^Calendar/);
      await page.getByText("Entry 1", { exact: true }).first().waitFor();
      const { end } = await streamLongReply(page, "section[aria-label='House console']");
      return slowestAnswer(page, () => typeUntil(page, end));
    },
  },
  {
    what: "600 entries, 400 market events: slowest click or key",
    budget: "≤ 100 ms",
    from: crowdedCalendar,
    take: async (page) => {
      await choose(page, /^Calendar/);
      await page.getByText("Entry 1", { exact: true }).first().waitFor();
      const button = (name: string | RegExp) => page.getByRole("button", { name, exact: true });
      const views = ["WEEK", "AGENDA", "MONTH", /^Market/, "Both", "Next month", "Previous month"].map(button);
      const day = page.getByTitle("Open this day", { exact: true }).nth(10);
      const end = page.waitForTimeout(4000);
      return slowestAnswer(page, async () => {
        await clickUntil(page, end, [...views, day]);
        for (const each of [button("MONTH"), button("Both"), day, button("Add a personal item")]) await each.click();
        await typeText(page, "Lunch with Omar and the Odehs");
      });
    },
  },
];
