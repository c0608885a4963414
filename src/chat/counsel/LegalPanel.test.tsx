/*
 * Runs the panel in a browser with `fetch` replaced, so the reading of the event stream is tested
 * along with what the member sees. Each test queues its responses on the shared `fetchMock`, opens
 * the panel with `openPanel`, asks, and compares the text of the entries. The mock is reset after
 * each test, so neither answers nor recorded calls carry over.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { render } from "vitest-browser-react";
import { API_BASE_URL } from "../../shell/apiAddresses";
import { LegalPanel } from "./LegalPanel";

const fetchMock = vi.fn<typeof fetch>();
beforeEach(() => vi.stubGlobal("fetch", fetchMock));
afterEach(() => {
  vi.unstubAllGlobals();
  fetchMock.mockReset();
});

const record = (data: object) => `data: ${JSON.stringify(data)}\n\n`;
const say = (text: string) => record({ delta: { text } });

/** A body in the given pieces of bytes; `broken` ends it as a lost connection does. */
function bodyOf(text: string, { size = 1000, broken = false } = {}): Response {
  // Cutting bytes and not characters means that a piece may end inside a character such as the
  // dash, which takes three bytes in UTF-8.
  const bytes = new TextEncoder().encode(text);
  let from = 0;
  return new Response(
    new ReadableStream<Uint8Array>({
      // Each pull does one thing, so a broken body fails one pull after its last piece. Failing in
      // the same pull would discard that piece before it was read.
      pull(controller) {
        if (from < bytes.length) {
          controller.enqueue(bytes.slice(from, from + size));
          from += size;
        } else if (broken) controller.error(new TypeError("network error"));
        else controller.close();
      },
    }),
  );
}

async function openPanel() {
  const screen = await render(<LegalPanel />);
  const field = screen.getByPlaceholder("Ask the counsel line…");
  return {
    screen,
    // The panel disables the field while it waits, so an enabled field marks the end of the
    // exchange, whether it was answered or failed.
    ask: async (question: string) => {
      await field.fill(question);
      await userEvent.keyboard("{Enter}");
      await expect.element(field).toBeEnabled();
    },
    // Reads the page anew at each call. The label runs into the words, as in "YOUEscrow?".
    entries: () =>
      screen
        .getByRole("article")
        .elements()
        .map((entry) => entry.textContent),
  };
}

test("an answer arrives whole however it is cut, with its sources", async () => {
  const meta = {
    jurisdiction: "dubai",
    sources: [{ number: 1, title: "Escrow", citation: "Law No. 8", url: "https://laws.example/8" }],
    web_citations: [{ title: "A page", url: "javascript:alert(1)" }],
    stripped: 2,
  };
  // Between the two halves of the answer stand a comment line, broken JSON and an empty record,
  // all to be passed over. The "late" piece follows [DONE] and must not show.
  const stream = [say("Five per cent — "), ": ping\n\n", "data: {half\n\n", "data:\n\n", say("a year.")];
  fetchMock.mockResolvedValue(
    bodyOf([...stream, record({ meta }), "data: [DONE]\n\n", say("late").trim()].join(""), { size: 7 }),
  );
  const { screen, ask, entries } = await openPanel();
  await ask("  Escrow? ");
  expect(entries()).toEqual([
    "YOUEscrow?",
    expect.stringMatching(
      /^COUNSELFive per cent — a year\.DUBAI · 1 PRIMARY SOURCE · 2 UNVERIFIED CITATIONS REMOVED\[1\] Escrow — Law No\. 8 SOURCE/,
    ),
  ]);
  // The web page's `javascript:` address must not become a link, so the source's is the only one
  // found.
  const links = screen.getByRole("link").elements();
  expect(links.map((link) => link.getAttribute("href"))).toEqual(["https://laws.example/8"]);
});

test("a failure is told, and the next question leaves it out", async () => {
  const unavailable = "COUNSELThe counsel line is unavailable — nothing was recorded. Try again in a moment.";
  const { ask, entries } = await openPanel();
  // Three ways to fail: a 503, a connection lost after some words, and a stream that ends without
  // an answer. Only the second leaves words worth keeping.
  fetchMock.mockResolvedValueOnce(new Response("", { status: 503 }));
  await ask("Rents?");
  fetchMock.mockResolvedValueOnce(bodyOf(say("By five"), { broken: true }));
  await ask("Rents!");
  fetchMock.mockResolvedValueOnce(bodyOf("data: [DONE]\n\n"));
  await ask("Hello?");
  expect(entries()).toEqual([
    "YOURents?",
    unavailable,
    "YOURents!",
    "COUNSELBy five",
    unavailable,
    "YOUHello?",
    unavailable,
  ]);

  // Sources without any words still count as an answer, and the missing jurisdiction reads as
  // GENERAL.
  fetchMock.mockResolvedValueOnce(bodyOf(record({ meta: { sources: [] } })));
  await ask("Fees?");
  expect(entries().at(-1)).toBe("COUNSELGENERAL · 0 PRIMARY SOURCES");
  const [address, request] = fetchMock.mock.lastCall ?? [];
  expect(address).toBe(`${API_BASE_URL}/legal/ask`);
  // The notices of failure are left out, the half answer "By five" stays, and the new question
  // isn't repeated in the history.
  expect(JSON.parse(String(request?.body))).toEqual({
    question: "Fees?",
    history: [
      { role: "user", content: "Rents?" },
      { role: "user", content: "Rents!" },
      { role: "assistant", content: "By five" },
      { role: "user", content: "Hello?" },
    ],
  });
});

test("one question at a time, and none without words", async () => {
  // Holds the reply back until the test calls `answer`, so that the waiting state can be looked
  // at.
  let answer = (_reply: Response) => {};
  fetchMock.mockReturnValue(
    new Promise((resolve) => {
      answer = resolve;
    }),
  );
  const { screen, ask } = await openPanel();
  await ask("   ");
  expect(fetchMock).not.toHaveBeenCalled();

  // The `ask` helper would wait here for a field that stays disabled until the reply is released
  // below.
  const field = screen.getByPlaceholder("Ask the counsel line…");
  await field.fill("Tenancy?");
  await screen.getByRole("button", { name: "ASK" }).click();
  await expect.element(screen.getByRole("button", { name: "COUNSEL…" })).toBeDisabled();
  await expect.element(field).toBeDisabled();
  answer(bodyOf(say("Twelve months.")));
  await expect.element(screen.getByRole("log").getByText("Twelve months.")).toBeVisible();
  // Whoever types on needn't reach for the field.
  await expect.element(field).toHaveFocus();
});
