/*
 * Renders the provenance card in a browser for different audiences and checks what each gets to
 * read. The tests rerender the same card with a changed record, so they also cover what must
 * vanish or appear when the record changes. The missing names matter as much as the shown ones:
 * outside the House no owner, source or agent may turn up in the text.
 */
import { expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { render } from "vitest-browser-react";
import { DossierProvenanceCard } from "./DossierProvenanceCard";

/**
 * Holds both the names that are fenced off and the facts that everybody may read, so one record
 * serves the House's test and the others'.
 */
const record = {
  ref: "ZQ-1",
  org_name: "Harbour",
  client_id: "C-7",
  client_name: "Omar",
  agent_id: "A-3",
  agent_name: "Rana",
  status: "under_offer",
  handover: "2027-05-01",
};

test("the House sees who owns, sent and manages a home, and opens them", async () => {
  // One spy for both callbacks, so its calls also show the order of the presses.
  const onOpen = vi.fn();
  const view = await render(
    <DossierProvenanceCard record={record} audience="house" onOpenClient={onOpen} onOpenAgent={onOpen} />,
  );
  await expect.element(page.getByText("Omar (Client Seller)")).toBeVisible();
  await page.getByRole("button", { name: "OPEN CLIENT (C-7)" }).click();
  await page.getByRole("button", { name: "Agent Profile" }).click();
  // The opener is an element, so it is compared by its words. This proves that the pressed button
  // itself was handed over.
  expect(onOpen.mock.calls.map(([id, opener]) => [id, opener.textContent])).toEqual([
    ["C-7", "OPEN CLIENT (C-7)"],
    ["A-3", "Agent Profile"],
  ]);
  // An empty record and no callbacks: the fallbacks show and no button is left.
  await view.rerender(<DossierProvenanceCard record={{}} audience="house" />);
  await expect.element(page.getByText("UNVERIFIED")).toBeVisible();
  await expect.element(page.getByText("House Desk Direct")).toBeVisible();
  expect(page.getByRole("button").elements()).toEqual([]);
});

test.each(["client", "investor", "broker", "agent", "developer"] as const)(
  "a %s sees only how it stands",
  async (audience) => {
    const { container, rerender } = await render(<DossierProvenanceCard record={record} audience={audience} />);
    expect(container.textContent).not.toMatch(/Omar|Harbour|Rana/);
    expect(container.textContent).toContain("UNDER OFFER");
    // 2027-05-01 lies in the second quarter, hence Q2 2027.
    expect(container.textContent).toContain("Handover: Q2 2027");
    // Stewardship takes the place of the publication badge, so the badge's words must go.
    await rerender(<DossierProvenanceCard record={{ stewardship_only: true }} audience={audience} />);
    expect(container.textContent).toContain("HOUSE STEWARDSHIP");
    expect(container.textContent).not.toContain("ZORV QENT LISTING");
  },
);

test("a partner's submission doesn't read as published", async () => {
  const { container, rerender } = await render(
    <DossierProvenanceCard record={{ my_upload: true }} audience="broker" />,
  );
  expect(container.textContent).toContain("Submitted through your workspace");
  expect(container.textContent).not.toContain("PUBLISHED");
  // The same upload with the status "live" does carry the badge, so it is the status that makes
  // the difference here.
  await rerender(<DossierProvenanceCard record={{ my_upload: true, status: "live" }} audience="broker" />);
  expect(container.textContent).toContain("PUBLISHED · ZORV QENT LISTING");
});
