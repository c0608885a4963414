/*
 * Renders a matter's correspondence in a real browser against a House answered by route, and
 * checks both what the member sees and which requests went out. The mailbox status decides whether
 * anything can be sent; threads lead to letters, and a letter is sent under the matter's ref.
 * Answers given as functions are worked out at each request, which lets a test change what the
 * House holds between two clicks.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { render } from "vitest-browser-react";
import { refused, standInHouse } from "../../session/standInHouse";
import { HouseCorrespondence } from "./HouseCorrespondence";

const STATUS = "GET /member-mail/status";
const THREADS = "GET /member-mail/threads?refs=DR-1";
const LETTERS = "GET /member-mail/threads/T-1/messages";
const SEND = "POST /member-mail/send";

const linked = (status = "connected") => ({
  enabled: true,
  mailbox: { provider: "microsoft", address: "layla@haddad.example", status },
});
const thread = { threadId: "T-1", subject: "Snagging", count: 2, lastTs: "2026-12-01T08:00:00Z" };
/**
 * `more` is spread last, so a test can turn the letter outbound or replace its words.
 */
const letter = (id: string, more: object) => ({ id, direction: "inbound", from: "Zorv Qent", body: "Words.", ...more });

const message = page.getByPlaceholder("Your message to the desk");
const send = page.getByRole("button", { name: "SEND TO THE HOUSE" });

// The tests share one page and its session storage, so what one leaves there would reach the next.
beforeEach(() => sessionStorage.clear());
afterEach(() => vi.unstubAllGlobals());

test("a matter's letters are read, and answered in their thread", async () => {
  const sent = standInHouse({
    [STATUS]: linked(),
    [THREADS]: [thread],
    [LETTERS]: [
      letter("L-1", { webLink: "https://outlook.office.com/mail/L-1", attachments: [{ name: "snags.pdf" }] }),
      letter("L-2", { direction: "outbound", from: "Layla", webLink: "https://outlook.office.com.elsewhere.example/" }),
    ],
  });
  // The empty ref has to fall away: threads are answered for DR-1 alone, and the letter below goes
  // out under DR-1.
  await render(<HouseCorrespondence refs={["", "DR-1"]} />);
  await page.getByRole("button", { name: /^Snagging/ }).click();
  await expect.element(page.getByText("ATTACHMENTS: snags.pdf (open in your mailbox)")).toBeVisible();
  // L-2's host merely begins like Outlook's and belongs to another domain, so it gets no link.
  // `elements()` doesn't wait, hence the awaited text before it.
  expect(page.getByRole("link").elements()).toHaveLength(1);
  await expect.element(page.getByRole("link", { name: "OPEN IN OUTLOOK →" })).toBeVisible();

  await message.fill(" When is it mended? ");
  await send.click();
  await expect.element(page.getByText("Sent from your mailbox to the House.")).toBeVisible();
  await expect.element(message).toHaveValue("");
  expect(sent.find(({ route }) => route === SEND)?.body).toEqual({
    ref: "DR-1",
    threadId: "T-1",
    body: "When is it mended?",
  });
  // Read once on opening the thread and again after sending.
  expect(sent.filter(({ route }) => route === LETTERS)).toHaveLength(2);
});

test("a letter whose answer was lost doesn't go out twice; one that never arrived does", async () => {
  const own = { direction: "outbound", ts: thread.lastTs };
  const found: object[] = [];
  let arrives = false;
  // The letter is stored before the request fails, as when the House has done its work and just
  // the answer is lost.
  const lost = () => {
    // What the member writes in their mailbox meanwhile is another letter.
    found.push(arrives ? letter("L-2", { ...own, bodyHtml: "<p>Is the lift<br>new?</p>" }) : letter("L-1", own));
    return Promise.reject(new TypeError("Failed to fetch"));
  };
  const sent = standInHouse({
    [STATUS]: linked(),
    [THREADS]: () => (found.length > 0 ? [thread] : []),
    [LETTERS]: () => found,
    [SEND]: lost,
  });
  const letters = () => sent.filter(({ route }) => route === SEND);
  await render(<HouseCorrespondence refs={["DR-1"]} />);
  await expect.element(page.getByText(/^NO HOUSE CORRESPONDENCE FOR THIS MATTER YET — WRITE/)).toBeVisible();
  await message.fill("Is the lift new?");
  await send.click();
  await expect.element(page.getByRole("alert")).toHaveTextContent("The House did not answer.");
  // The first try left only L-1, whose words differ, so the second click sends again. This time
  // L-2 holds the member's words, though as HTML with a line break.
  arrives = true;
  await send.click();
  await vi.waitFor(() => expect(letters()).toHaveLength(2));
  // The third click must wait until the second has failed. It then finds L-2 and reports the
  // letter as sent, and the count stays at two.
  await expect.element(send).toBeEnabled();
  await expect.element(message).toHaveValue("Is the lift new?");
  await send.click();
  await expect.element(page.getByText("Sent from your mailbox to the House.")).toBeVisible();
  expect(letters()).toHaveLength(2);
  // No thread existed at the first try, so the body carries no `threadId`.
  expect(letters()[0]?.body).toEqual({ ref: "DR-1", body: "Is the lift new?" });
});

// Threads are answered in all four cases, so the status alone makes the difference. A mailbox to
// be linked again still shows its thread.
test.each([
  ["switched off", refused(404, "Not here."), /^NOT AVAILABLE YET/],
  ["unreachable", refused(503, ""), /^The mailbox status could not be read/],
  ["not linked", { enabled: true, mailbox: null }, /^Connect your mailbox in Account/],
  ["to be linked again", linked("needs_reconnect"), /^Snagging/],
])("a mailbox that is %s sends nothing", async (_how, status, text) => {
  standInHouse({ [STATUS]: status, [THREADS]: [thread] });
  await render(<HouseCorrespondence refs={["DR-1"]} />);
  await expect.element(page.getByText(text)).toBeVisible();
  // Looked up without waiting, so the text above has to be there first; before that, an absent
  // button would prove nothing.
  expect(send.elements()).toEqual([]);
});
