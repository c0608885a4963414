import { afterEach, expect, onTestFinished, test, vi } from "vitest";
import { page } from "vitest/browser";
import { render } from "vitest-browser-react";
import { readClientStanding } from "../../session/clientProfile";
import { heldAnswer, refused, standInHouse } from "../../session/standInHouse";
import { createTerminalStore, type TerminalRecord } from "../state/terminalStore";
import { TerminalProvider } from "../state/useTerminal";
import type { AccountFocus } from "./ClientAccountPanel";
import { TerminalAccount } from "./TerminalAccount";

afterEach(() => vi.unstubAllGlobals());

const CLIENT = "CL-7";
const PREFERENCES = "PUT /client/standing/preferences";
/**
 * A complete record whose preferences are open to change. Tests spread it and override single
 * fields, so a new value here reaches most expectations below.
 */
const onFile = { on_file: true, tier: "II", kyc: "VERIFIED", ceiling: 40_000_000, market: "UAE", channels: ["email"] };

/**
 * Puts the standing into the store before the first render, so undefined stands for "not answered
 * yet" and an error object for a failed read. The store is handed back so that a test can change
 * the standing later or look at what was saved.
 */
async function openAccount(standing: TerminalRecord["standing"], focus: AccountFocus = {}) {
  const store = createTerminalStore({ seat: { role: "client", clientId: CLIENT } });
  store.change(() => ({ standing }));
  const view = (given: AccountFocus) => (
    <TerminalProvider value={store}>
      <TerminalAccount {...given} />
    </TerminalProvider>
  );
  const { rerender } = await render(view(focus));
  // Renders again with the same store, so only the reason for opening the account changes and the
  // mounted panel stays.
  return { store, focusOn: (given: AccountFocus) => rerender(view(given)) };
}

const channel = (key: string) => page.getByRole("switch", { name: `${key} contact` });
const button = (name: string | RegExp) => page.getByRole("button", { name });
const said = (text: string) => expect.element(page.getByText(text)).toBeVisible();
/**
 * The text of the three facts in page order: identity, tier, ceiling. A dash stands for a value
 * that isn't known.
 */
const facts = () => [...document.querySelectorAll("dd")].map(({ textContent }) => textContent);

test("the account tells only what the House has confirmed, and takes no preference without a record", async () => {
  standInHouse();
  const { store } = await openAccount(undefined);
  await said("Reading your standing…");
  for (const [standing, text, shown] of [
    [{ error: "HTTP 503" }, "Your standing could not be read right now — HTTP 503", ["—", "—", "—"]],
    [
      readClientStanding({ ...onFile, on_file: false }),
      "Your client record is not on file with the House yet",
      ["NOT ON FILE", "—", "—"],
    ],
    [readClientStanding({ ...onFile, kyc: "REVIEW", ceiling: 0 }), "IN REVIEW", ["IN REVIEW", "II", "—"]],
    [
      readClientStanding({ ...onFile, market_on_file: "GULF STATES" }),
      "On file with the House: GULF STATES — choose a market above to change it.",
      ["VERIFIED", "II", `AED ${(40_000_000).toLocaleString()}`],
    ],
  ] as const) {
    // The same mounted account goes through all four standings, so nothing from the one before may
    // linger. In the third, for example, a ceiling of 0 must show a dash and not an amount.
    store.change(() => ({ standing }));
    await said(text);
    expect(facts()).toEqual(shown);
    // Only an answer has the on_file key; an error object has none. An answer with on_file false
    // therefore counts as read but not open: its switches are there, yet closed.
    const isRead = "on_file" in standing;
    const isOpen = isRead && standing.on_file;
    expect(page.getByText("Your choices are saved to your client record").elements()).toHaveLength(isOpen ? 1 : 0);
    // What nobody could read is neither off nor the usual.
    expect(page.getByRole("switch").elements()).toHaveLength(isRead ? 3 : 0);
    // The record names no level, so an answer falls back to Standard, while a failed read leaves
    // no level pressed.
    await expect.element(button(/^Standard/)).toHaveAttribute("aria-pressed", String(isRead));
    // The switch is looked for only after a read, because the panel puts a dash in its place
    // otherwise.
    for (const choice of [button("UK"), button(/^Standard/), ...(isRead ? [channel("sms")] : [])]) {
      await (isOpen ? expect.element(choice).toBeEnabled() : expect.element(choice).toBeDisabled());
    }
  }
});

test("a standing that couldn't be read is read again in sight of the client", async () => {
  const answer = heldAnswer();
  standInHouse({ "GET /client/standing": answer.answer });
  await openAccount({ error: "HTTP 503" });
  await button("Retry").click();
  await said("Reading your standing…");
  // The Retry button goes away with the error and would take the keyboard focus with it; the
  // account itself has to receive it.
  await expect.element(page.getByRole("region", { name: "Account", exact: true })).toHaveFocus();
  answer.give(onFile);
  await expect.element(button("UK")).toBeEnabled();
});

test("ways to reach the client are saved one after the other, and one always stays", async () => {
  const first = heldAnswer();
  // The route calls whatever this holds at that moment, so the test can change the House's answer
  // between two saves.
  let answer: () => object | Promise<object> = first.answer;
  let now = onFile;
  const sent = standInHouse({ "GET /client/standing": () => now, [PREFERENCES]: () => answer() });
  await openAccount(readClientStanding(onFile));
  await channel("email").click();
  await said("Keep at least one way for the House to reach you.");
  // Email is the only channel on file. Switching it off must be turned down on the page, before
  // any request goes out.
  expect(sent.filter(({ route }) => route === PREFERENCES)).toEqual([]);

  await channel("whatsapp").click();
  // The first save is still held back here, so another choice must wait for it.
  await expect.element(channel("sms")).toBeDisabled();
  // Reading and saving now give the same record, so a fresh read of the standing would agree with
  // the save.
  now = { ...onFile, channels: ["email", "whatsapp"] };
  first.give(now);
  await said("Saved — the Desk will use this.");
  await expect.element(channel("whatsapp")).toHaveAttribute("aria-checked", "true");
  // The switch was disabled during the save, which costs it the focus; it must have it back
  // afterwards.
  await expect.element(channel("whatsapp")).toHaveFocus();

  answer = () => refused(422, "The Desk no longer sends texts.");
  await channel("sms").click();
  await said("The Desk no longer sends texts.");
  // A refused save leaves the switch as the House last confirmed it.
  await expect.element(channel("sms")).toHaveAttribute("aria-checked", "false");
  // Each request carries the whole list and not just the switched channel. The second one builds
  // on the first confirmed answer: email and whatsapp, then sms added.
  expect(sent.filter(({ route }) => route === PREFERENCES).map(({ body }) => body)).toEqual([
    { channels: ["email", "whatsapp"] },
    { channels: ["email", "whatsapp", "sms"] },
  ]);
});

test("a market or a level counts once the House has confirmed it", async () => {
  // An answer that succeeds but names no preferences. It must count as a failure, and the market
  // must stay at UAE.
  let answer: object = { on_file: true };
  standInHouse({ [PREFERENCES]: () => answer });
  const { store } = await openAccount(readClientStanding(onFile));
  await button("UK").click();
  await said("The House returned no confirmed preferences. Reload Account before retrying.");
  await expect.element(button("UAE")).toHaveAttribute("aria-pressed", "true");

  answer = { ...onFile, market: "UK" };
  await button("UK").click();
  await said("Saved — sourcing follows UK.");
  await expect.element(button("UK")).toHaveAttribute("aria-pressed", "true");
  // This answer still names UAE as the market, yet the last check finds "uk" in the store: saving
  // a level doesn't move the market.
  answer = { ...onFile, autonomy: "full" };
  await button(/^Wide latitude/).click();
  await said("Saved — the Desk sees your preference.");
  await expect.element(button(/^Wide latitude/)).toHaveAttribute("aria-pressed", "true");
  expect(store.get()).toMatchObject({ market: { [CLIENT]: "uk" }, autonomy: { [CLIENT]: "full" } });
});

test("a section comes into view each time that the account is opened for it, also when what lies above comes later", async () => {
  // Not every browser keeps in sight what was there.
  document.documentElement.style.overflowAnchor = "none";
  // Registered before the steps that may fail, so the style is taken off the page's root in any
  // case.
  onTestFinished(() => document.documentElement.removeAttribute("style"));
  // Held back so that the papers, which stand above the mailbox, are still short when the mailbox
  // first comes into view.
  const papers = heldAnswer();
  standInHouse({ "GET /client/kyc-documents": papers.answer });
  const { focusOn } = await openAccount(readClientStanding(onFile), { focusSection: "email", openSeq: 1 });
  const email = page.getByTestId("member-mailbox-card");
  const kyc = page.getByTestId("client-account-kyc");
  await expect.element(email).toBeInViewport();
  // Thirty papers make the part above taller than the window. Without a correction they would push
  // the mailbox out of sight.
  papers.give({ items: Array.from({ length: 30 }, (_, at) => ({ id: `doc-${at}`, doc_kind: "passport" })) });
  await vi.waitFor(() => expect(kyc.element().clientHeight).toBeGreaterThan(window.innerHeight));
  await expect.element(email).toBeInViewport();

  await focusOn({ focusSection: "kyc", highlightDocId: "doc-4", openSeq: 2 });
  await expect.element(kyc.getByTestId("client-kyc-followup-banner")).toBeInViewport();
  await expect
    .element(page.getByTestId("client-kyc-followup-banner"))
    .toHaveAttribute("data-highlight-doc-id", "doc-4");
  // A scroll from code sends no wheel event, so the test sends one to act like a client who
  // scrolls away by hand.
  window.dispatchEvent(new Event("wheel"));
  window.scrollTo(0, document.documentElement.scrollHeight);
  await expect.element(kyc.getByTestId("client-kyc-followup-banner")).not.toBeInViewport();
  // Section and document are the same as before; only openSeq goes from 2 to 3, and that alone
  // must bring the section back.
  await focusOn({ focusSection: "kyc", highlightDocId: "doc-4", openSeq: 3 });
  await expect.element(kyc.getByTestId("client-kyc-followup-banner")).toBeInViewport();
});
