import { afterEach, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { render } from "vitest-browser-react";
import { clearAllClientSessionCaches } from "../../session/sessionCaches";
import { heldAnswer, refused, standInHouse } from "../../session/standInHouse";
import { CorporateAmendComposer } from "./CorporateAmendComposer";
import { CorporateQuoteComposer } from "./CorporateQuoteComposer";

// Both composers keep their drafts outside the component, so a draft left behind would open in the
// next test for the same project id, CP-1.
afterEach(() => {
  vi.unstubAllGlobals();
  clearAllClientSessionCaches();
  sessionStorage.clear();
});

/**
 * Used both as the submitted blueprint and as the base of the Desk's reply, so the two differ only
 * where a test changes them.
 */
const FLEET = { title: "Fleet ERP", objective: "Track 40 vans", timeline: "Six months", workflow_stage: "submitted" };
/**
 * Answers with one server-sent event: a `data:` line closed by a blank line, carrying the whole
 * reply in a single piece. It returns a function, so each request gets a new Response, whose body
 * can be read only once.
 */
const stream = (text: string) => () => new Response(`data: ${JSON.stringify({ delta: { text } })}\n\n`);
/**
 * Gives the composer a fixed size, so that the layout doesn't depend on the page around it.
 */
const frame = (view: React.ReactNode) => <div style={{ width: 1200, height: 700 }}>{view}</div>;

test("changes by hand and by asking go to the member together, once, however often the sending fails", async () => {
  const brief = JSON.stringify({ ...FLEET, timeline: "Nine months" });
  // Changed between the presses below, so that one composer meets a different answer each time.
  const answers: Parameters<typeof standInHouse>[0] = {
    "POST /ai/stream": stream(`Done.\n§BRIEF§${brief}`),
    "POST /corporate/mandates/CP-1/proposals": {},
    "POST /corporate/proposals/P-1/send": refused(409, "The House no longer works on that project."),
  };
  const sent = standInHouse(answers);
  const onSent = vi.fn();
  // What the member wrote by hand is the House's to change, too.
  const mandate = { id: "CP-1", title: "Fleet ERP", blueprint: { ...FLEET, user_edited_fields: ["timeline"] } };
  const screen = await render(
    frame(<CorporateAmendComposer mandate={mandate} memberLabel="Daniel Okafor" onSent={onSent} />),
  );
  // The opening line names the project, which shows that the conversation is ready before anything
  // is typed.
  await expect.element(screen.getByText(/^Amending Fleet ERP\. Tell me what to change/)).toBeVisible();
  await screen.getByRole("textbox", { name: "Message" }).fill("Extend the timeline to nine months");
  await userEvent.keyboard("{Enter}");
  // The reply's brief has reached the sheet, although the member had written the timeline by hand.
  await expect.element(screen.getByText("Nine months", { exact: true })).toBeVisible();

  // Still open when it is sent.
  await screen.getByRole("button", { name: "Track 40 vans" }).click();
  // Typed at the end of the open editor, which nothing closes before the send button is pressed.
  await userEvent.keyboard("{End} and 3 boats");
  const send = screen.getByRole("button", { name: "SEND AS PROPOSED CHANGES" });
  // The House answers with an empty record here. Without an id there is no proposal to send on,
  // and the officer is told so.
  await send.click();
  await expect.element(screen.getByRole("alert")).toHaveTextContent("The House did not confirm the proposal");
  answers["POST /corporate/mandates/CP-1/proposals"] = { id: "P-1" };
  // This time the proposal is made as P-1, but passing it on to the member is refused with a 409.
  await send.click();
  await expect.element(screen.getByRole("alert")).toHaveTextContent("The House no longer works on that project.");
  answers["POST /corporate/proposals/P-1/send"] = {};
  // The third press goes through. `onSent` must have been called once only, with the id from the
  // second press.
  await send.click();
  await expect.poll(() => onSent.mock.calls).toEqual([["P-1"]]);

  const proposals = sent.filter(({ route }) => route.endsWith("/proposals"));
  // Three presses, two requests for a proposal: the first gave no id, the second gave P-1, and the
  // third sent P-1 on without making another.
  expect(proposals).toHaveLength(2);
  // The body holds the reply's timeline and the text from the open editor together. The timeline
  // is again marked as the member's own, although that mark was withheld from the Desk.
  expect(proposals[1]?.body).toMatchObject({
    title: "Proposed changes by the House",
    blueprint: {
      objective: "Track 40 vans and 3 boats",
      timeline: "Nine months",
      workflow_stage: "amendment",
      user_edited_fields: expect.arrayContaining(["timeline"]),
    },
  });
});

test("a currency that comes late is the automatic one, but not the officer's", async () => {
  // Held back so that the test decides when each arrives: the currency after the officer's choice,
  // the quotation's id after the busy state has been seen.
  const [currency, quoted] = [heldAnswer(), heldAnswer()];
  const sent = standInHouse({
    "GET /corporate/config": { supported_currencies: ["AED", "USD", "CHF"] },
    "GET /corporate/projects/CP-1/quote-currency": currency.answer,
    "GET /corporate/projects/CP-1/milestones": { milestones: [{ id: "M1", title: "Design", status: "pending" }] },
    "POST /corporate/projects/CP-1/quotes": quoted.answer,
  });
  const onSent = vi.fn();
  const screen = await render(
    frame(
      <CorporateQuoteComposer
        project={{ id: "CP-1", title: "Fleet ERP" }}
        blueprint={null}
        onSent={onSent}
        onCancel={() => {}}
      />,
    ),
  );
  // Found by the start of its label, because the rest changes between AUTO and OVERRIDDEN.
  const choice = () => screen.getByRole("combobox", { name: /^CURRENCY/ });
  await choice().selectOptions("USD");
  // Arrives after USD was chosen: the reset button takes up CHF, while the select keeps USD.
  currency.give({ currency: "CHF" });
  await expect.element(screen.getByRole("button", { name: "RESET TO CHF" })).toBeVisible();
  await expect.element(choice()).toHaveValue("USD");
  await screen.getByRole("button", { name: "RESET TO CHF" }).click();
  await expect.element(screen.getByText("CURRENCY · AUTO (CHF)")).toBeVisible();

  const send = screen.getByRole("button", { name: "SEND TO CLIENT" });
  // The one line is still empty, so there is nothing to send yet.
  await expect.element(send).toBeDisabled();
  await screen.getByRole("textbox", { name: "Description of line 1" }).fill("Build");
  await screen.getByRole("textbox", { name: "Amount of line 1" }).fill("1200.50");
  await expect.element(screen.getByText("TOTAL CHF 1,200.50", { exact: true })).toBeVisible();
  await screen.getByRole("button", { name: "+ ADD LINE" }).click();
  await screen.getByRole("button", { name: "Remove line 2" }).click();
  // The pressed remove button is gone, and the focus has moved to the group of rows instead of
  // being lost.
  await expect.element(screen.getByRole("group", { name: "LINE ITEMS (CHF)" })).toHaveFocus();
  // What can't be read would be sent as no tax.
  const tax = screen.getByRole("textbox", { name: "Tax", exact: true });
  await tax.fill("five per cent");
  // The button is enabled, since the sums don't see the bad tax. The press sends nothing and takes
  // the officer to the field.
  await send.click();
  await expect.element(tax).toHaveFocus();
  await tax.fill("");
  await send.click();
  // The second half of a double press would drop the sheet.
  await expect.element(screen.getByRole("button", { name: "CANCEL" })).toBeDisabled();
  quoted.give({ id: "CQ-1" });
  await expect.poll(() => onSent.mock.calls).toEqual([["CQ-1"]]);
  const [quote] = sent.filter(({ route }) => route.endsWith("/quotes"));
  // An empty tax is allowed and travels as 0; the title is the one that a new quotation starts
  // with.
  expect(quote?.body).toMatchObject({ currency: "CHF", title: "Fleet ERP — quote", tax_minor: 0 });
});
