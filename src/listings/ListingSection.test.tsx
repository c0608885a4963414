/*
 * Scrolls a focused button's neighbour up under the head of a listing section, goes back to it by
 * keyboard and compares the two edges on screen.
 */
import { expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { render } from "vitest-browser-react";
import { ListingSection } from "./ListingSection";

test("what Shift+Tab leads back to stands clear of the head that stays above it", async () => {
  const screen = await render(
    <div style={{ height: 300, overflow: "auto" }}>
      <ListingSection label="Frond House">
        <button type="button">Enquire</button>
        <button type="button">Save</button>
        <p style={{ height: 900 }} />
      </ListingSection>
    </div>,
  );
  const top = (name: string) => screen.getByRole("button", { name }).element().getBoundingClientRect().top;
  const head = screen.getByRole("heading").element().closest("header");
  (screen.getByRole("button", { name: "Save" }).element() as HTMLElement).focus();
  // Scrolls by the button's own distance from the top, which would leave it behind the head.
  (screen.container.firstElementChild as HTMLElement).scrollTop = top("Enquire");
  await userEvent.tab({ shift: true });
  // Without a header the bound is NaN, and the comparison fails.
  expect(top("Enquire")).toBeGreaterThanOrEqual(head?.getBoundingClientRect().bottom ?? Number.NaN);
});
