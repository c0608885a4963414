import { afterEach, expect, test, vi } from "vitest";
import { render } from "vitest-browser-react";
import { heldAnswer, refused, standInHouse } from "../../session/standInHouse";
import { hear } from "../../shell/houseEvents";
import { isPageHeld } from "../../shell/leaveReasons";
import { ActionCard } from "./ActionCard";
import { normalizeInlineCard } from "./normalizeInlineCard";

afterEach(() => void vi.unstubAllGlobals());

const TOOLS = "POST /ai/tools/execute";
const CAPABILITIES = "POST /ai/capabilities/execute";
/**
 * The conversation id given here comes back in the requests as `thread_id` and at the end of
 * `dedup_key`.
 */
const cardOf = (source: object) => normalizeInlineCard(source, "inline_card", "C-1");
/**
 * The title carries an ASK marker that must not show in the card's name, and `timeline` is missing
 * so that the card offers a field for it. `more` is spread last and can override any of these.
 */
const mandate = (more: object = {}) =>
  cardOf({
    capability_id: "client.mandate.create",
    title: "Property mandate §ASK§{}§/ASK§",
    args: { requirement: "A villa in JVC", budget_max_aed: 400_000 },
    missing_fields: ["timeline"],
    seq: 7,
    ...more,
  });

test("what the member adds goes with the action, and a failure costs none of it", async () => {
  // The first attempt is refused and the second succeeds.
  const answers = [refused(409, "The Desk is still working on this."), { entity_id: "CM-7" }];
  const sent = standInHouse({ [TOOLS]: () => answers.shift() ?? {} });
  const onConfirm = vi.fn();
  const card = await render(<ActionCard card={mandate()} onConfirm={onConfirm} />);
  await expect.element(card.getByRole("article", { name: "Property mandate" })).toBeVisible();
  // The label itself changes once the field has text, so the next line has to look it up under its
  // new name.
  await card.getByLabelText("timeline (OPTIONAL / ADD)").fill("By spring");
  await expect.element(card.getByLabelText("timeline (ADDED)")).toHaveValue("By spring");

  const confirm = card.getByRole("button", { name: "CONFIRM" });
  await confirm.click();
  await expect.element(card.getByRole("alert")).toHaveTextContent("The Desk is still working on this.");
  await expect.element(card.getByRole("status")).toHaveTextContent("RETRY READY");
  // The refusal must leave the added text in place, since the retry sends it again.
  await expect.element(card.getByLabelText("timeline (ADDED)")).toHaveValue("By spring");

  await confirm.click();
  await expect.element(card.getByRole("status")).toHaveTextContent("CONFIRMED · CM-7");
  await expect.element(card.getByText("Action recorded: Confirm")).toBeVisible();
  // A recorded action offers no button that could record it twice.
  await expect.element(confirm).not.toBeInTheDocument();
  // Two attempts but one call: the failed one isn't reported. The card handed over has the added
  // text among its `args` and the House's `entity_id` as its `ref`.
  expect(onConfirm).toHaveBeenCalledExactlyOnceWith(
    expect.objectContaining({
      seq: 7,
      status: "confirmed",
      ref: "CM-7",
      args: expect.objectContaining({ timeline: "By spring" }),
    }),
  );
  const [first, second] = sent;
  // The retry repeats the first request exactly, `dedup_key` included, so both are recognizable as
  // one action.
  expect(second).toEqual(first);
  expect(first?.body).toMatchObject({
    ...{ operation_id: "client.mandate.create", capability_id: "client.mandate.create", confirmed: true },
    ...{ dedup_key: "client.mandate.create::C-1", thread_id: "C-1", target_desk: "real_estate_desk" },
    arguments: { requirement: "A villa in JVC", timeline: "By spring" },
  });
});

test("an action under way can't be begun again, and one that the House's tools don't know goes to its capabilities", async () => {
  const held = heldAnswer();
  // A 405 from the tools route sends the action on to the capabilities route, whose answer is held
  // back to keep the card busy.
  const sent = standInHouse({ [TOOLS]: refused(405, ""), [CAPABILITIES]: held.answer });
  const card = await render(<ActionCard card={mandate()} />);
  const confirm = card.getByRole("button", { name: "CONFIRM" });
  await confirm.click();
  await expect.element(card.getByRole("status")).toHaveTextContent("PROCESSING…");
  await expect.element(confirm).toBeDisabled();
  // EXIT asks first.
  expect(isPageHeld()).toBe(true);
  // This reply arrives as a normal answer, yet `ok: false` makes it a failure, and the reason is
  // taken from `detail.message`.
  held.give({ ok: false, detail: { message: "The budget is missing." } });
  await expect.element(card.getByRole("alert")).toHaveTextContent("The budget is missing.");
  // The hold on the page has to end with a failure too, or leaving would go on being questioned.
  expect(isPageHeld()).toBe(false);
  // One request to each route, in this order.
  expect(sent.map(({ route }) => route)).toEqual([TOOLS, CAPABILITIES]);
});

test("cancelling asks the House for nothing", async () => {
  const sent = standInHouse();
  const onDismiss = vi.fn();
  const card = await render(<ActionCard card={mandate()} onDismiss={onDismiss} />);
  await card.getByRole("button", { name: "CANCEL" }).click();
  await expect.element(card.getByText("Cancelled — no record was modified.")).toBeVisible();
  // No request at all, and the host is told once.
  expect([sent.length, onDismiss.mock.calls.length]).toEqual([0, 1]);
});

test("a card that the House brings up to date keeps what the member has added", async () => {
  const card = await render(<ActionCard card={mandate()} />);
  // Matched by a pattern because the label's ending changes as soon as the field is filled.
  await card.getByLabelText(/timeline/).fill("By spring");
  // The update raises the budget from 400,000 to 500,000 and brings an empty `timeline`, which
  // must not wipe what was typed.
  const args = { requirement: "A villa in JVC", budget_max_aed: 500_000, timeline: "" };
  await card.rerender(<ActionCard card={mandate({ args, status: "error", error: "Ask again." })} />);
  await expect.element(card.getByText("AED 500,000")).toBeVisible();
  await expect.element(card.getByLabelText(/timeline/)).toHaveValue("By spring");
  await expect.element(card.getByRole("alert")).toHaveTextContent("Ask again.");
});

test("a lead moves on, and what came of a call becomes a note", async () => {
  const sent = standInHouse({ "POST /notes": { id: "N-1" } });
  const lead = { card_type: "lead_triage", title: "A. Osei" };
  const card = await render(<ActionCard card={cardOf(lead)} />);
  const stage = card.getByRole("button", { name: "CONTACTED" });
  await stage.click();
  // Without an id for the lead the card stops before asking the House; the single request checked
  // further down belongs to the second click.
  await expect.element(card.getByRole("alert")).toHaveTextContent("Lead reference is required.");
  // The same card is updated in place with the id, and the same button then works.
  await card.rerender(<ActionCard card={cardOf({ ...lead, entity_id: "L-1" })} />);
  await stage.click();
  await expect.element(stage).toHaveAttribute("aria-pressed", "true");
  // The button reads CONTACTED, but the status goes out as "Contacted".
  expect(sent).toMatchObject([{ route: CAPABILITIES, body: { arguments: { lead_id: "L-1", status: "Contacted" } } }]);

  await card.getByRole("button", { name: "LOG CALL / NOTE" }).click();
  await card.getByLabelText("Note").fill("Wants a garden");
  await card.getByRole("button", { name: "SAVE" }).click();
  await expect.element(card.getByText("Action recorded: Logged note: Wants a garden")).toBeVisible();
  // The note takes the lead's title as its own, and the typed text becomes its body.
  expect(sent.at(-1)).toMatchObject({ route: "POST /notes", body: { title: "A. Osei", body: "Wants a garden" } });
});

test("a notification's card answers the notification, and leads on to the panel that the House names", async () => {
  const opened: unknown[] = [];
  const stop = hear("zq:open-panel", (request) => opened.push(request));
  const reply = { ui_directives: [{ type: "open_panel", open_panel: { panel_id: "deals", focus_id: "R-1" } }] };
  // The slash in the id N/1 has to be encoded, or it would split the path.
  const sent = standInHouse({ "POST /notifications/N%2F1/action": reply });
  // An action may be a record with its own label or a bare name, which then serves as the label.
  const actions = [{ id: "accept", label: "Accept", tone: "gold" }, "open_dossier"];
  const card = await render(<ActionCard card={cardOf({ notification_id: "N/1", entity_id: "DH-1", actions })} />);
  await card.getByRole("button", { name: "OPEN_DOSSIER" }).click();
  await card.getByRole("button", { name: "ACCEPT" }).click();
  // The reply names no record, so the card falls back on its own `entity_id`.
  await expect.element(card.getByRole("status")).toHaveTextContent("CONFIRMED · DH-1");
  stop();
  // Opening the dossier asked the House for nothing; accepting made the one request.
  expect(sent).toMatchObject([{ body: { action: "accept" } }]);
  // The first panel comes from the dossier button, for the card's own record; the second follows
  // the directive in the reply, where `focus_id` becomes the `entity_id`.
  expect(opened).toMatchObject([
    { id: "zqlistings", entity_id: "DH-1" },
    { id: "deals", entity_id: "R-1" },
  ]);
});
