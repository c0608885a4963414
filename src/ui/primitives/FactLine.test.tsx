import { expect, test } from "vitest";
import { render } from "vitest-browser-react";
import { FactLine, factLine, unbrokenReferences } from "./FactLine";

test("facts and references go to the next line whole, and no dot is left at a line's end", async () => {
  const view = await render(
    <div style={{ width: 130, font: "14px monospace" }}>
      <FactLine>{factLine(["3 BR", "OFF-PLAN", "", "THE OPEN GULF", "ZQ-2104"])}</FactLine>
    </div>,
  );
  const frame = view.container.querySelector("div")?.getBoundingClientRect() ?? new DOMRect();
  expect(view.container.textContent).toBe("3 BR · OFF-PLAN · THE OPEN GULF · ZQ-2104");
  const facts = [...view.container.querySelectorAll("div > span > span")];
  const tops = facts.map((fact) => fact.getBoundingClientRect().top);
  expect(new Set(tops).size).toBe(3);
  const dots = facts.map((fact) => fact.querySelector("span")).filter((dot) => dot?.textContent === " · ");
  // In sight between two facts of a line only.
  const seen = dots.filter((dot) => dot && dot.getBoundingClientRect().right > frame.left + 1);
  expect(seen).toHaveLength(facts.length - 3);
});

test("a sentence breaks between its words, never within a reference", async () => {
  const view = await render(
    <p style={{ width: 60, font: "14px monospace" }}>{unbrokenReferences("Deal Room DR-1001")}</p>,
  );
  const reference = view.container.querySelector("span");
  expect(reference?.textContent).toBe("DR-1001");
  expect(reference?.getBoundingClientRect().height).toBeLessThan(30);
});

// The time limit of a test is far above what this takes, and far below what looking for a hyphen from every letter would.
test("a word without end is read at once", { timeout: 5_000 }, () => {
  const word = "a".repeat(200_000);
  expect(unbrokenReferences(word)).toBe(word);
});
