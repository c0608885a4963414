/*
 * Measures which parts of the terminal are drawn while a reply streams in, since a new word may
 * redraw its own row but nothing around it. The spied modules go on working and count their calls;
 * timesDrawn reads those counts and resets them, so each reading covers the time since the last
 * one. A measured stretch has to begin with isStill, or late draws from opening something would be
 * counted in it. The reply is fed by hand through heldReply, so the test decides when words
 * arrive.
 */
import { afterEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { render } from "vitest-browser-react";
import "../ui/styles/look.css";
import { settledText } from "../chat/markdown/growingText";
import { clearAllClientSessionCaches } from "../session/sessionCaches";
import { storeMember, storeToken } from "../session/sessionStore";
import { standInHouse } from "../session/standInHouse";
import { SpacedLabel } from "../ui/primitives/SpacedLabel";
import { NotesPanel } from "../vault/notes/NotesPanel";
import { SplitView } from "../workspace/splitView/SplitView";
import { ClientConcierge } from "./concierge/ClientConcierge";
import { ComposerRegion } from "./concierge/composer/ComposerRegion";
import { Conversation } from "./concierge/layout/Conversation";
import { MessageList } from "./concierge/layout/MessageList";
import { CommandHeader } from "./header/CommandHeader";
import { HomeBoard } from "./home/HomeBoard";
import { TerminalApp } from "./TerminalApp";

// Each stays what it is, and can be asked how often it was drawn.
vi.mock(import("../chat/markdown/growingText"), { spy: true });
vi.mock(import("../ui/primitives/SpacedLabel"), { spy: true });
vi.mock(import("../vault/notes/NotesPanel"), { spy: true });
vi.mock(import("../workspace/splitView/SplitView"), { spy: true });
vi.mock(import("./concierge/ClientConcierge"), { spy: true });
vi.mock(import("./concierge/composer/ComposerRegion"), { spy: true });
vi.mock(import("./concierge/layout/Conversation"), { spy: true });
vi.mock(import("./concierge/layout/MessageList"), { spy: true });
vi.mock(import("./header/CommandHeader"), { spy: true });
vi.mock(import("./home/HomeBoard"), { spy: true });

/**
 * The parts that must stay undrawn while words arrive. A part added here also needs a spy above,
 * since timesDrawn reads its mock calls; NEVER takes its names from here by itself.
 */
const around = {
  CommandHeader,
  ClientConcierge,
  Conversation,
  MessageList,
  ComposerRegion,
  SplitView,
  NotesPanel,
  HomeBoard,
};

/** How often each was drawn since it was last asked. */
function timesDrawn(): Record<string, number> {
  // The numbers are copied out before the next line clears the mocks.
  const times = Object.entries(around).map(([name, view]) => [name, vi.mocked(view).mock.calls.length]);
  for (const view of Object.values(around)) vi.mocked(view).mockClear();
  return Object.fromEntries(times);
}
const NEVER = Object.fromEntries(Object.keys(around).map((name) => [name, 0]));
/** Waits until the page has opened: nothing is drawn any more. */
const isStill = () =>
  vi.waitFor(async () => {
    // Discards the draws so far, then asks for 400 ms without a new one. A single draw fails the
    // comparison, and waitFor starts the whole step again.
    timesDrawn();
    await new Promise((resolve) => setTimeout(resolve, 400));
    expect(timesDrawn()).toEqual(NEVER);
  });

afterEach(() => {
  clearAllClientSessionCaches();
  vi.unstubAllGlobals();
});

/** A reply whose words the test lets through, one line at a time. */
function heldReply() {
  let stream: ReadableStreamDefaultController<Uint8Array>;
  const body = new ReadableStream<Uint8Array>({
    // The stream calls start while it is being constructed, so the controller is set before
    // anything can be written.
    start: (controller) => {
      stream = controller;
    },
  });
  // One server-sent event: the data line and the blank line that ends it. Saying "Hi" sends data:
  // {"text":"Hi"}.
  const write = (line: string) => stream.enqueue(new TextEncoder().encode(`data: ${line}\n\n`));
  return {
    answer: () => new Response(body),
    say: (text: string) => write(JSON.stringify({ text })),
    end: () => {
      // The closing mark has to go first, as a closed stream takes no more chunks.
      write("[DONE]");
      stream.close();
    },
  };
}

/**
 * Each word is followed by a space, the last one too: two of "More" give "More More ".
 */
const words = (count: number, word: string) => `${word} `.repeat(count);

test("a word that streams in draws its own row alone, beside the header, a docked panel and the home board", async () => {
  await page.viewport(1440, 900);
  storeToken("h.e30.s");
  storeMember({ role: "client", ref: "CL-7", name: "Layla" });
  const reply = heldReply();
  // The history holds one row of the House already; the streamed reply adds the second.
  standInHouse({
    "GET /workspace/chat-threads/current?surface=client-concierge": { conv_id: "c1" },
    "GET /workspace/chat-history?surface=client-concierge&conv_id=c1": {
      conv_id: "c1",
      messages: [
        { id: "m1", who: "user", text: "Good morning" },
        { id: "m2", who: "house", text: "Good morning, Layla." },
      ],
    },
    "POST /workspace/chat-turn": { conv_id: "c1", user_id: "m3", reply_id: "m4" },
    "POST /ai/stream": reply.answer,
  });
  const screen = await render(<TerminalApp />);
  await expect.element(screen.getByText("Good morning, Layla.")).toBeVisible();
  await screen.getByRole("button", { name: "NOTES", exact: true }).click();
  await expect.element(screen.getByRole("complementary")).toBeVisible();

  await screen.getByRole("textbox", { name: "Message" }).fill("What is new?");
  await screen.getByRole("button", { name: "Instruct" }).click();
  reply.say(words(10, "First"));
  await expect.element(screen.getByText(/First First/)).toBeVisible();
  expect(timesDrawn()).toMatchObject({ CommandHeader: expect.any(Number), SplitView: expect.any(Number) });
  await isStill();
  // Cleared only once the page is still, so both counts cover just the thirty words that follow.
  vi.mocked(settledText).mockClear();
  vi.mocked(SpacedLabel).mockClear();
  reply.say(words(30, "More"));
  // 29 words with their space and one more make 30, so the whole batch is on screen before the
  // draws are counted.
  await expect.element(screen.getByText(/(More ){29}More/)).toBeVisible();
  expect(timesDrawn()).toEqual(NEVER);
  // The words are read each time that their row is drawn, and each of the House's two rows has a label.
  const times = vi.mocked(settledText).mock.calls.length;
  // Shows that the row really was drawn several times, so the zeros above do not come from a page
  // where nothing happened.
  expect(times).toBeGreaterThan(3);
  // With 10 readings the limit is 15: one label for each reading gives 10 and passes, while
  // drawing both rows each time would give 20 and fail.
  expect(vi.mocked(SpacedLabel).mock.calls.length).toBeLessThan(times * 1.5);

  await screen.getByRole("button", { name: "HOME", exact: true }).click();
  await expect.element(screen.getByText("ASK THE HOUSE")).toBeVisible();
  // Proves that the board is drawn and counted at all; otherwise its zero below would say nothing.
  expect(timesDrawn().HomeBoard).toBeGreaterThan(0);
  await isStill();
  reply.say(words(30, "Later"));
  // No text on the page is awaited this time, so a fixed pause gives the words time to arrive and
  // a stray draw time to be counted.
  await new Promise((resolve) => setTimeout(resolve, 600));
  expect(timesDrawn()).toEqual(NEVER);
  reply.end();
});
