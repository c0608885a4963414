/*
 * Renders the quotations, once beside the projects, against a House played by `standInHouse`. The
 * handlers read arrays and variables that a test changes midway, so a new text on the page proves
 * that the books were read again. Covered are answers that are refused, slow or lost, the order
 * and wording of tranches, failed reads, and PDFs that arrive late. Session caches are cleared
 * before each test, so that none starts with another's books.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { render } from "vitest-browser-react";
import { clearAllClientSessionCaches } from "../../session/sessionCaches";
import { heldAnswer, refused, standInHouse } from "../../session/standInHouse";
import { ProjectsInMotion } from "../workspace/books/ProjectsInMotion";
import { CorporateQuotes } from "./CorporateQuotes";

beforeEach(() => clearAllClientSessionCaches());
afterEach(() => vi.unstubAllGlobals());

/**
 * The amounts are in minor units and agree with each other: 100_000 for the formation and 5000 of
 * tax make 105_000, shown as AED 1,050.00.
 */
const quote = {
  id: "CQ-1",
  title: "Holding company",
  status: "sent",
  currency: "AED",
  line_items: [{ description: "Formation", amount_minor: 100_000 }],
  tax_label: "VAT 5%",
  tax_minor: 5000,
  total_minor: 105_000,
  terms: "milestone",
  schedule: [{ label: "Deposit", amount_minor: 105_000 }],
};
const tranche = { id: "P-1", quote_id: "CQ-1", sequence: 1, label: "Deposit", amount_minor: 100_000, status: "due" };
/**
 * Both handlers close over the arrays passed in, so replacing an element later changes what the
 * next read gives.
 */
const lists = (quotes: object[], payments: object[] = []) => ({
  "GET /corporate/quotes": () => ({ quotes }),
  "GET /corporate/payments": () => ({ payments }),
});

test("an answer counts once the House has it; a refusal, too, shows how things stand by now", async () => {
  // The declined quotation comes first to show that an answer reaches the right card: CQ-1 is the
  // second article, and only its route for answers is known here.
  const quotes = [{ ...quote, id: "CQ-0", status: "declined" }, quote];
  const project = { id: "CP-1", title: "Holding", status: "submitted" };
  let answer: object = refused(409, "This quotation has lapsed.");
  const sent = standInHouse({
    ...lists(quotes),
    "GET /corporate/projects": () => ({ projects: [project] }),
    "GET /corporate/projects/CP-1/milestones": { milestones: [] },
    "POST /corporate/quotes/CQ-1/respond": () => answer,
  });
  const screen = await render(
    <>
      <CorporateQuotes />
      <ProjectsInMotion />
    </>,
  );
  const card = screen.getByRole("article").nth(1);
  const accept = card.getByRole("button", { name: "ACCEPT QUOTE" });
  await expect.element(card.getByText("AED 1,000.00").first()).toBeVisible();
  await expect.element(card.getByRole("definition").last()).toHaveTextContent("AED 1,050.00");
  await expect.element(screen.getByText("SUBMITTED")).toBeVisible();
  // Changed at the House before the press, while the page still says "SUBMITTED". That text can go
  // only if the projects, too, are read again, even though the answer is refused.
  project.status = "accepted";
  await accept.click();
  await expect.element(card.getByRole("alert")).toHaveTextContent("This quotation has lapsed.");
  await expect.element(screen.getByText("SUBMITTED")).not.toBeInTheDocument();
  // The quotation is still "sent" at the House, so the member can try again after the refusal.
  await expect.element(accept).toBeVisible();

  // The reply is held until `give`, which leaves time to see both answers disabled while the first
  // is on its way.
  const slow = heldAnswer();
  answer = slow.answer();
  await accept.click();
  await expect.element(accept).toBeDisabled();
  await expect.element(card.getByRole("button", { name: "DECLINE" })).toBeDisabled();
  // This has to happen before the reply is released, because the reading that follows must already
  // find the quotation accepted.
  quotes[1] = { ...quote, status: "accepted" };
  slow.give({});
  await expect.element(accept).not.toBeInTheDocument();
  expect(sent.find(({ route }) => route.endsWith("/respond"))?.body).toEqual({ status: "accepted" });
  // The pressed button is gone, so the card itself takes the focus.
  await expect.element(card).toHaveFocus();
});

test("a quotation that was accepted stands so, also where the answer to it is lost", async () => {
  const quotes = [quote];
  standInHouse({
    ...lists(quotes),
    "POST /corporate/quotes/CQ-1/respond": () => {
      // The House takes the answer and the connection fails afterwards. The page can learn of the
      // acceptance only by reading the quotations again after the error.
      quotes[0] = { ...quote, status: "accepted" };
      throw new TypeError("Failed to fetch");
    },
  });
  const screen = await render(<CorporateQuotes />);
  await screen.getByRole("button", { name: "ACCEPT QUOTE" }).click();
  await expect.element(screen.getByText("ACCEPTED", { exact: true })).toBeVisible();
  await expect.element(screen.getByRole("alert")).toHaveTextContent("It may have taken this");
  expect(screen.getByRole("button", { name: "ACCEPT QUOTE" }).elements()).toEqual([]);
});

test("each tranche says how it stands, in its order, and a due one can be reported as paid", async () => {
  // Given in the order 3, 2, 1, with one tranche of another quotation among them: the rows must
  // come out as 1, 2, 3, and the fourth must not show.
  const payments = [
    { ...tranche, id: "P-3", sequence: 3, label: "Handover", status: "scheduled" },
    { ...tranche, id: "P-2", sequence: 2, label: "Licence", status: "partially_paid", paid_minor: 40_000 },
    tranche,
    { ...tranche, id: "P-9", quote_id: "CQ-9", label: "Another's" },
  ];
  const sent = standInHouse({
    ...lists([{ ...quote, status: "accepted" }], payments),
    "POST /corporate/payments/P-1/claim-transfer": () => {
      payments[2] = { ...tranche, status: "claimed" };
      return {};
    },
  });
  const screen = await render(<CorporateQuotes />);
  const rows = screen.getByRole("listitem");
  await expect.element(rows.nth(0)).toHaveTextContent(/^DepositAED 1,000\.00DUE/);
  await expect
    .element(rows.nth(1))
    .toHaveTextContent(/PARTIALLY PAID · AED 400\.00 OF AED 1,000\.00 · REMAINING AED 600\.00/);
  // The end of the pattern matters: a "scheduled" tranche has no button after its status.
  await expect.element(rows.nth(2)).toHaveTextContent(/^HandoverAED 1,000\.00SCHEDULED$/);
  expect(rows.elements()).toHaveLength(3);
  // The query by name needs a single match, so this also shows that the partly paid and the
  // scheduled tranche don't offer the button.
  await screen.getByRole("button", { name: "I PAID BY TRANSFER" }).click();
  await expect.element(rows.nth(0)).toHaveTextContent("TRANSFER REPORTED · AWAITING VERIFICATION");
  expect(sent.filter(({ route }) => route.endsWith("/claim-transfer"))).toHaveLength(1);
});

test("what couldn't be read never reads as none", async () => {
  let answer: object = refused(500, "");
  // The later key replaces the quotations' handler from `lists`, while the payments are still
  // answered.
  standInHouse({ ...lists([]), "GET /corporate/quotes": () => answer });
  const screen = await render(<CorporateQuotes />);
  await expect.element(screen.getByText(/^YOUR QUOTES COULD NOT BE READ RIGHT NOW/)).toBeVisible();
  await expect.element(screen.getByText("NO QUOTES FROM THE HOUSE YET")).not.toBeInTheDocument();
  answer = { quotes: [] };
  await screen.getByRole("button", { name: "TRY AGAIN" }).click();
  await expect.element(screen.getByText("NO QUOTES FROM THE HOUSE YET")).toBeVisible();

  await screen.unmount();
  // Without this the second rendering could start from the empty list that has just been read, and
  // the 403 would not be met as a first answer.
  clearAllClientSessionCaches();
  answer = refused(403, "No.");
  const other = await render(<CorporateQuotes />);
  await expect.element(other.getByText("This area is not enabled for your account — ask the House.")).toBeVisible();
});

test("a slow PDF never appears in the dialog of another quotation", async () => {
  // The PDF of CQ-1 is held back while that of CQ-2 fails at once, so the older request ends after
  // the newer one.
  const slow = heldAnswer();
  standInHouse({
    ...lists([quote, { ...quote, id: "CQ-2", title: "Tenant portal" }]),
    "POST /export/blueprint": ({ draft_id }) =>
      draft_id === "CQ-1" ? slow.answer() : new Response("", { status: 500 }),
  });
  const screen = await render(<CorporateQuotes />);
  const preview = screen.getByRole("button", { name: "PREVIEW PDF" });
  const dialog = screen.getByRole("dialog", { name: "Blueprint PDF Preview" });
  await preview.nth(0).click();
  await expect.element(dialog).toHaveTextContent(/Holding company.*PREPARING/);
  await dialog.getByRole("button", { name: "Close" }).click();
  await preview.nth(1).click();
  await expect.element(dialog.getByRole("alert")).toHaveTextContent("Blueprint PDF export failed (500)");
  slow.give(new Response("%PDF-"));
  // Nothing on the page should change, so there is no text to wait for; the pause gives the late
  // PDF time to do its harm, if it can.
  await new Promise((done) => setTimeout(done, 50));
  await expect.element(dialog).toHaveTextContent(/Tenant portal.*failed \(500\)/);
  // A PDF that had slipped in would make the download possible under the wrong title.
  await expect.element(dialog.getByRole("button", { name: "DOWNLOAD PDF" })).toBeDisabled();
});
