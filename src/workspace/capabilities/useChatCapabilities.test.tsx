import { useState } from "react";
import { afterEach, expect, test, vi } from "vitest";
import { render } from "vitest-browser-react";
import { clearAllClientSessionCaches } from "../../session/sessionCaches";
import { storeToken } from "../../session/sessionStore";
import { heldAnswer, refused, standInHouse } from "../../session/standInHouse";
import { raise } from "../../shell/houseEvents";
import type { CustomPanelInputs, PanelWish } from "../splitView/panelCommand";
import { useChatCapabilities } from "./useChatCapabilities";

// Session caches and stubbed globals outlive a test, and the last test counts catalog requests, so
// both are reset each time.
afterEach(() => {
  clearAllClientSessionCaches();
  vi.unstubAllGlobals();
});

const create = "client.mandate.create";
const catalog = {
  version: 1,
  actor: { role: "client" },
  capabilities: [
    { id: "chat.operations.open", label: "Actions", panel_id: "chat_operations", mode: "panel" },
    { id: create, label: "Create a Property Mandate", panel_id: "chat_operations", mode: "confirm" },
  ],
};
/**
 * Has to pass receipt verification: a known capability, a known status, and no `record` while
 * approval is pending.
 */
const proposed = {
  id: "OP-1",
  capability_id: create,
  status: "approval_required",
  summary: "Create a property mandate",
  arguments: {
    brief: "A villa in JVC",
    cls: "property",
    budget_max: 8_100_000,
    areas: ["JVC"],
    notes: null,
    client_ref: "CL-1",
  },
};
/**
 * A succeeded receipt is refused unless its record has the entity type that belongs to the
 * capability, an id and a status.
 */
const record = { entity_type: "client_mandate", id: "CM-7", status: "submitted" };
const recorded = { ...proposed, status: "succeeded", record };
const HISTORY = "GET /ai/capabilities/proposals?conversation_id=C-1";

/** A conversation with nothing but its panel. */
function Conversation({ keptAs = "C-1" }) {
  // The host keeps the last panel asked for. `seq` grows with each opening, so asking for the
  // history again mounts it afresh and reads it anew.
  const [wish, setWish] = useState<PanelWish>();
  const [seq, setSeq] = useState(0);
  const { capabilities, views, commands } = useChatCapabilities({
    conversationId: keptAs,
    thread: "TH-1",
    nativePanels: [],
    onMessage: () => {},
    onOpen: (next) => {
      setWish(next);
      setSeq((last) => last + 1);
    },
  });
  return (
    <>
      {commands.map(({ prompt }) => (
        <button key={prompt} type="button" onClick={() => void capabilities.handle(prompt)}>
          {prompt}
        </button>
      ))}
      {wish?.type === "custom" ? views[wish.key]?.({ ...wish, seq } as CustomPanelInputs) : null}
    </>
  );
}

test("a proposed action is reviewed, confirmed, and found among the conversation's actions", async () => {
  const held = heldAnswer();
  // The first reading of the history succeeds and the second is refused, which the last step
  // relies on.
  const histories = [{ proposals: [recorded] }, refused(500, "The register is closed.")];
  standInHouse({
    "GET /ai/capabilities": catalog,
    "POST /ai/capabilities/proposals": proposed,
    "POST /ai/capabilities/proposals/OP-1/confirm": held.answer,
    "GET /ai/capabilities/proposals/OP-1": recorded,
    [HISTORY]: () => histories.shift() ?? {},
  });
  const screen = await render(<Conversation />);
  await screen.getByRole("button", { name: "Create a property mandate" }).click();
  const receipt = screen.getByRole("group", { name: "Chat action" });
  // The whole text is compared, so it also proves what stays out: `notes`, which is null, `cls`
  // and `client_ref`. The budget of 8_100_000 reads as AED 8,100,000.
  await expect
    .element(receipt)
    .toHaveTextContent(
      "Review before submittingCreate a property mandateMaximum budget (AED)AED 8,100,000AreasJVCBriefA villa in JVCReview these details. No business record has been created.ConfirmCancelOperation OP-1",
    );
  await receipt.getByRole("button", { name: "Confirm" }).click();
  // The answer is still held back here, so the decision is under way and the button must not take
  // a second press.
  await expect.element(receipt.getByRole("button", { name: "Checking…" })).toBeDisabled();
  held.give(recorded);
  await expect.element(receipt.getByText("Recorded as CM-7. Status: submitted.")).toBeVisible();

  // The capability's `panel_id` is chat_operations, so its workflow is the history. Choosing the
  // entry there fetches OP-1 again before showing it.
  await receipt.getByRole("button", { name: "Open workflow" }).click();
  await screen.getByRole("button", { name: "Create a property mandate — succeeded · CM-7" }).click();
  await expect.element(receipt.getByText("Recorded", { exact: true })).toBeVisible();
  // A new `seq` mounts the history again, and this second reading meets the refusal.
  await screen.getByRole("button", { name: "Show my actions" }).click();
  await expect.element(screen.getByRole("alert")).toHaveTextContent("The register is closed.");
});

test("in a conversation that another window has archived an action is proposed all the same, in the next one", async () => {
  // C-1 answers 404, so the proposal goes on in a newly made thread, C-2, and the member sees a
  // receipt rather than an error.
  const sent = standInHouse({
    "GET /ai/capabilities": catalog,
    "POST /workspace/chat-threads": { id: "C-2" },
    "POST /ai/capabilities/proposals": ({ conversation_id }) =>
      conversation_id === "C-1" ? refused(404, "That conversation is no longer there.") : proposed,
    "POST /ai/capabilities/proposals/OP-1/confirm": recorded,
  });
  const screen = await render(<Conversation />);
  await screen.getByRole("button", { name: "Create a property mandate" }).click();
  const receipt = screen.getByRole("group", { name: "Chat action" });
  await expect.element(receipt).toBeVisible();
  // The id changes but `thread` stays TH-1, so the hook keeps its capabilities and the open
  // receipt can still be confirmed.
  await screen.rerender(<Conversation keptAs="C-2" />);
  await receipt.getByRole("button", { name: "Confirm" }).click();
  await expect.element(receipt.getByText("Recorded as CM-7. Status: submitted.")).toBeVisible();
  await screen.getByRole("button", { name: "Show my actions" }).click();
  // The history has to follow the new id. The request leaves after the click, hence the polling.
  await expect.poll(() => sent.at(-1)?.route).toBe("GET /ai/capabilities/proposals?conversation_id=C-2");
});

test("another session begins with nothing of the one before", async () => {
  const sent = standInHouse({ "GET /ai/capabilities": catalog, "POST /ai/capabilities/proposals": proposed });
  const screen = await render(<Conversation />);
  await screen.getByRole("button", { name: "Create a property mandate" }).click();
  await expect.element(screen.getByRole("group", { name: "Chat action" })).toBeVisible();
  // The token is stored before the event is raised, because the hook reads the stored token when
  // it hears of the renewal.
  storeToken("another");
  raise("zq:session-restored", { token: "another", me: {} });
  // The host still has the panel open, so what empties it is the new session's own, unused
  // operation state.
  await expect.element(screen.getByText("No action selected.")).toBeVisible();
  // One catalog request for each session: the second must not live on what the first one loaded.
  await expect.poll(() => sent.filter(({ route }) => route === "GET /ai/capabilities")).toHaveLength(2);
});
