import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { render } from "vitest-browser-react";
import { refused, standInHouse } from "../../session/standInHouse";
import { MarketPulse } from "./MarketPulse";

beforeEach(() => localStorage.clear());
afterEach(() => vi.unstubAllGlobals());

const quotes = Array.from({ length: 20 }, (_, at) => ({ symbol: `S${at}`, label: `Share ${at}`, price: at }));
const head = () => page.getByRole("button", { name: /MARKET PULSE/ });

test("quotes pass by until the strip is opened, which is remembered", async () => {
  const sources = Array.from({ length: 8 }, (_, at) => ({
    title: `Paper ${at}`,
    url: at ? `https://papers.example/${at}` : "",
  }));
  standInHouse({
    "GET /pulse/quotes": {
      quotes: [{ symbol: "G", label: "Gold", price: 4182, change_pct: -1.234 }, ...quotes.slice(1)],
    },
    "GET /pulse/brief": { body: "- Villas rose. [1]", ts: "2026-12-23T08:30:00", sources },
  });
  const { unmount } = await render(<MarketPulse />);
  await expect.element(head()).toHaveTextContent(/GOLD4,182▼1.23%SHARE 1/);
  const tape = document.querySelector(".zq-pulse-tape");
  expect(tape && getComputedStyle(tape).animationDuration).toBe("70s");
  await expect.element(page.getByText("Villas rose.")).not.toBeInTheDocument();

  await head().click();
  await expect.element(page.getByRole("heading", { name: "THE HOUSE BRIEF 23 Dec, 08:30" })).toBeVisible();
  await expect.element(page.getByText("Villas rose.", { exact: true })).toBeVisible();
  expect(
    page
      .getByRole("link")
      .elements()
      .map((link) => link.textContent),
  ).toEqual([1, 2, 3, 4, 5, 6].map((at) => `Paper ${at}`));
  await unmount();
  await render(<MarketPulse />);
  await expect.element(head()).toHaveAttribute("aria-expanded", "true");
  await head().click();
  expect(localStorage.getItem("zorv_pulse_open")).toBe("0");
  expect(document.querySelectorAll("#zq-pulse-tape-css")).toHaveLength(1);
});

test("without quotes and without a brief there is no strip, and one of them is enough", async () => {
  const sent = standInHouse({ "GET /pulse/quotes": refused(500, "Not now."), "GET /pulse/brief": { body: "" } });
  const { container, unmount } = await render(<MarketPulse />);
  await vi.waitFor(() => expect(sent).toHaveLength(2));
  await new Promise((done) => setTimeout(done, 50));
  expect(container.textContent).toBe("");
  await unmount();
  standInHouse({ "GET /pulse/quotes": { quotes: [] }, "GET /pulse/brief": { body: "Rents held." } });
  await render(<MarketPulse />);
  await head().click();
  await expect.element(page.getByText("Rents held.")).toBeVisible();
});
