/*
 * Measures the panel beside a long conversation: how soon it opens, how long a big table or list
 * of notes freezes the page, and how typing feels next to it. Most of the readings open the panel
 * once before they measure, which keeps the loading of its script out of the result. The last
 * reading needs no page and times the matching of a pasted text directly.
 */
import type { ElementHandle, Page } from "@playwright/test";
import { filtersIn } from "../../src/workspace/capabilities/matching/capabilityIntent";
import { matchChatCapability } from "../../src/workspace/capabilities/matching/capabilityMatcher";
import { isVideoCallRequest } from "../../src/workspace/capabilities/matching/chatTextPatterns";
import { reachForField, typeText } from "./hands";
import { longestFreeze, slowestAnswer, timeOf, timeToShow } from "./pageTimings";
import { longTalk, type Reading, say } from "./reading";
import { oldestMessage } from "./talkReadings";
import { desk, type Visit } from "./visits";

/**
 * Counts from 1, so the last record bears the full count. openNotes relies on this when it waits
 * for "Note 1000".
 */
const records = (count: number, make: (at: number) => object) => Array.from({ length: count }, (_, at) => make(at + 1));

/** More records than any member has, beside a long conversation. */
const crowded: Visit = {
  ...longTalk,
  answers: {
    "/api/client/mandates/*": records(5000, (at) => ({
      id: `CM-${at}`,
      brief: `A villa with ${at} palms`,
      cls: "property",
      budget_max: at,
    })),
    "/api/notes*": records(1000, (at) => ({
      id: `N${at}`,
      title: `Note ${at}`,
      body: "The lift is booked. ".repeat(20),
      tags: "lift",
    })),
  },
};

/** The button that opens and closes the panel, once all messages are there. */
async function panelButton(page: Page): Promise<ElementHandle | null> {
  await oldestMessage(page);
  // A handle to the element itself, not a locator, so later clicks run on it at once without
  // another search through the long conversation.
  return page.getByRole("button", { name: "PANEL", exact: true }).first().elementHandle();
}

/**
 * Needs a closed panel: the click would close an open one, and timeToShow would go on looking for
 * the text.
 */
const showPanel = (button: ElementHandle | null) => timeToShow(button, "[aria-label=Panel]", "OPEN A VAULT DOCUMENT");

/** Opens the panel once, so that what is measured isn't the loading of its script; answers what opens and closes it. */
async function openedPanel(page: Page): Promise<() => Promise<void>> {
  const button = await panelButton(page);
  await showPanel(button);
  return async () => button?.evaluate((element) => (element as HTMLElement).click());
}

/** A search for words would go through every message and count as the page's own pause. */
const untilShown = (page: Page, selector: string, text: string) =>
  page.waitForFunction(([selector, text]) => document.querySelector(selector)?.textContent?.includes(text), [
    selector,
    text,
  ] as const);

async function openTable(page: Page): Promise<void> {
  // Must come before the message is sent, since this is the reply to it. The filter is empty, and
  // the wait below expects all 5,000 rows of the crowded visit.
  await desk("/concierge/next", { text: 'Here they are.\n§VIEW§{"dataset":"mandates","filter":{}}' });
  await say(page, "Open a table of what I am looking for");
  await untilShown(page, "[aria-label=Panel]", "5000 rows");
}

async function openNotes(page: Page): Promise<void> {
  await say(page, "open my notes");
  // The last note in the list shows that the whole list is there, not only its beginning.
  await untilShown(page, "[aria-label=Notes] li:last-child b", "Note 1000");
}

/** The panel beside the conversation. */
export const panelReadings: Reading[] = [
  {
    what: "The panel opens for the first time",
    budget: "ms",
    from: crowded,
    // The one reading that measures the very first opening, so the loading of the panel's script
    // counts here.
    take: async (page) => showPanel(await panelButton(page)),
  },
  {
    what: "A table of 5,000 rows opens: longest freeze",
    budget: "≤ 100 ms",
    from: crowded,
    take: async (page) => {
      await openedPanel(page);
      return longestFreeze(page, () => openTable(page));
    },
  },
  {
    what: "A list of 1,000 notes opens: longest freeze",
    budget: "≤ 100 ms",
    from: crowded,
    take: async (page) => {
      await openedPanel(page);
      return longestFreeze(page, () => openNotes(page));
    },
  },
  {
    what: "… the panel opens again: longest freeze",
    budget: "≤ 100 ms",
    from: crowded,
    take: async (page) => {
      const toggle = await openedPanel(page);
      await openNotes(page);
      // The panel is open after openedPanel, so this press closes it, and the next one, inside
      // longestFreeze, opens it again with the notes.
      await toggle();
      return longestFreeze(page, toggle);
    },
  },
  {
    what: "… slowest key beside it",
    budget: "≤ 100 ms",
    from: crowded,
    take: async (page) => {
      await openedPanel(page);
      await openNotes(page);
      await reachForField(page);
      return slowestAnswer(page, () => typeText(page, "I am typing beside all of my notes"));
    },
  },
  {
    what: "A pasted text of 100,000 letters is matched",
    budget: "≤ 100 ms",
    // Runs in the measuring process itself and takes no page, which is why this reading has no
    // "from".
    take: () =>
      timeOf(async () => {
        const wish = "Please open the villa with two bedrooms in Dubai Marina under 3m and show ";
        // The sentence has 74 letters with its spaces; 1,400 of them make 103,600, which are cut
        // to exactly 100,000.
        const pasted = wish.repeat(1400).slice(0, 100_000);
        // The results are dropped, as only the time of the three calls together counts.
        isVideoCallRequest(pasted);
        filtersIn(pasted);
        matchChatCapability(pasted, "client");
      }),
  },
];
