/*
 * Renders the list of investment opportunities in a browser against a House played by
 * `standInHouse`, and checks what the member reads and what gets sent. Handlers given as functions
 * run at each request, so a test changes a variable or a record and the next read or press meets
 * the new state. `standInHouse` gives back the log of requests, which proves both what was sent
 * and what was held back. The session caches are cleared before each test, since lists and typed
 * amounts would otherwise outlive the one before.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { render } from "vitest-browser-react";
import { clearAllClientSessionCaches } from "../../session/sessionCaches";
import { refused, standInHouse } from "../../session/standInHouse";
import { InvestmentOpportunities } from "./InvestmentOpportunities";

beforeEach(() => clearAllClientSessionCaches());
afterEach(() => vi.unstubAllGlobals());

const granted = (id: string, title: string) => ({ id, title, status: "published", my_access: "granted" });
/**
 * The document's name carries the id of its opportunity, so a button such as "Memorandum O-2 ·
 * OPEN" tells whose data room it came from.
 */
const documentsOf = (id: string) => ({ documents: [{ id: `V-${id}`, name: `Memorandum ${id}` }] });

test("what couldn't be read never reads as none", async () => {
  let answer: object = refused(500, "");
  standInHouse({ "GET /corporate/opportunities": () => answer });
  const screen = await render(<InvestmentOpportunities />);
  await expect.element(screen.getByRole("alert")).toHaveTextContent(/could not read the investment opportunities/);
  await expect.element(screen.getByText("No opportunities are open right now.")).not.toBeInTheDocument();
  answer = { opportunities: [] };
  await screen.getByRole("button", { name: "Retry" }).click();
  await expect.element(screen.getByText("No opportunities are open right now.")).toBeVisible();
});

test("access is asked for only while an opportunity is open and the member has none", async () => {
  // One object serves as the House's record: the handler builds the list from it at each request,
  // so changing `my_access` here shows at the next read. The other two rows are copies taken at
  // that moment, which is why their texts are checked before the request for access.
  const port = { id: "O-1", title: "Port", status: "published", my_access: "" };
  const sent = standInHouse({
    "GET /corporate/opportunities": () => ({
      opportunities: [port, { ...port, id: "O-2", my_access: "in_review" }, { ...port, id: "O-3", status: "closed" }],
    }),
    "POST /corporate/opportunities/O-1/access-request": () => {
      port.my_access = "requested";
      return {};
    },
  });
  const screen = await render(<InvestmentOpportunities />);
  const rows = screen.getByRole("listitem");
  // Title and status stand next to each other in the text, and the pattern is anchored at both
  // ends, so a button in this row would fail it.
  await expect.element(rows.nth(1)).toHaveTextContent(/^PortIN REVIEW$/);
  await expect.element(rows.nth(2)).toHaveTextContent(/^PortCLOSED$/);
  await screen.getByRole("button", { name: "REQUEST DOSSIER ACCESS" }).click();
  await expect.element(rows.nth(0)).toHaveTextContent(/^PortREQUESTED$/);
  // The pressed button goes once access is "requested". Focus has to stay within the row instead
  // of falling back to the page.
  await vi.waitFor(() => expect(rows.nth(0).element().contains(document.activeElement)).toBe(true));
  // With no row at "granted", no data room may be asked for.
  expect(sent.some(({ route }) => route.includes("data-room"))).toBe(false);
});

test("each opportunity has its own amount, which a refusal leaves for another try", async () => {
  let answer: object = refused(409, "That opportunity is closed.");
  const sent = standInHouse({
    "GET /corporate/opportunities": { opportunities: [granted("O-1", "Port"), granted("O-2", "Clinics")] },
    "GET /corporate/opportunities/O-1/data-room": documentsOf("O-1"),
    "GET /corporate/opportunities/O-2/data-room": documentsOf("O-2"),
    "POST /corporate/opportunities/O-2/eoi": () => answer,
  });
  const screen = await render(<InvestmentOpportunities />);
  const clinics = screen.getByRole("listitem").nth(1);
  const amounts = screen.getByRole("textbox", { name: "Indication of amount (non-binding)" });
  await amounts.nth(0).fill("AED 1m");
  await amounts.nth(1).fill("AED 2m");
  await clinics.getByRole("button", { name: "SUBMIT EOI" }).click();
  await expect.element(clinics.getByRole("alert")).toHaveTextContent("That opportunity is closed.");
  await expect.element(amounts.nth(1)).toHaveValue("AED 2m");
  // Unlike the 409, a 504 leaves open whether the House took the amount, so the member reads
  // another text and the next press is treated differently.
  answer = refused(504, "");
  await clinics.getByRole("button", { name: "SUBMIT EOI" }).click();
  await expect.element(clinics.getByRole("alert")).toHaveTextContent("It may have taken this");
  answer = {};
  // Empties the log, so that the counts below leave out the two tries above.
  sent.length = 0;
  // Nobody knows whether the House has it: that is for the member to say.
  await clinics.getByRole("button", { name: "SUBMIT EOI" }).click();
  await expect.element(clinics.getByRole("alert")).toHaveTextContent("press again to send it anew");
  expect(sent.filter(({ route }) => route.endsWith("/eoi"))).toEqual([]);
  // Both presses of the double click together may send "AED 2m" just once; the list of amounts at
  // the end shows it.
  await clinics.getByRole("button", { name: "SUBMIT EOI" }).dblClick();
  await expect.element(amounts.nth(1)).toHaveValue("");
  await expect.element(amounts.nth(0)).toHaveValue("AED 1m");
  // The second half of a slow double press finds the field empty.
  await clinics.getByRole("button", { name: "SUBMIT EOI" }).click();
  // A new amount after a success goes out at once, without the second press that the uncertain one
  // needed.
  await amounts.nth(1).fill("AED 3m");
  await clinics.getByRole("button", { name: "SUBMIT EOI" }).click();
  await expect.element(amounts.nth(1)).toHaveValue("");
  const interests = sent.filter(({ route }) => route.endsWith("/eoi"));
  expect(interests.map(({ body }) => body.amount_indication)).toEqual(["AED 2m", "AED 3m"]);

  await screen.getByRole("button", { name: "Memorandum O-2 · OPEN" }).click();
  await expect.element(screen.getByRole("dialog")).toHaveTextContent("Data room · Clinics");
});
