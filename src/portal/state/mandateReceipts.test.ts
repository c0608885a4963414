/*
 * Checks that a mandate receipt changes the client's followed list before the House's own list
 * arrives, and that the later list is then taken in. The House's second answer is held back, so
 * the state between the two can be seen.
 */
import { afterEach, expect, test, vi } from "vitest";
import { clientMandates } from "../../mandates/records/clientLists";
import { heldAnswer, standInHouse } from "../../session/standInHouse";
import type { OperationReceipt } from "../../workspace/capabilities/operationReceipts";
import { applyMandateReceipt } from "./mandateReceipts";
import { createTerminalStore } from "./terminalStore";

afterEach(() => void vi.unstubAllGlobals());

const CLIENT = "CL-001";
const record = { entity_type: "client_mandate", id: 12, status: "active", client_ref: CLIENT, budget_max: 3_000_000 };
const receipt = (more: object = {}, status = "succeeded") =>
  ({ id: "op", capability_id: "client.mandate.create", status, record: { ...record, ...more } }) as OperationReceipt;

test("a recorded mandate of this client stands in their list at once, and as the House has it soon after", async () => {
  const store = createTerminalStore({ seat: { role: "client", clientId: CLIENT } });
  const listed = () => clientMandates.known(CLIENT).answer?.map(({ id, status }) => `${id} ${status}`);
  const later = heldAnswer();
  // Used up in order: the first list comes at once, the second only when `later.give` is called,
  // and further requests get an empty object.
  const answers: (() => object | Promise<object>)[] = [() => [{ id: "M-1", status: "active" }], later.answer];
  const sent = standInHouse({ [`GET /client/mandates/${CLIENT}`]: () => answers.shift()?.() ?? {} });
  const stop = clientMandates.follow(CLIENT, () => {});
  await vi.waitFor(() => expect(listed()).toEqual(["M-1 active"]));

  // Each of these fails just one condition, namely the client, the entity type or the status, so
  // none may touch the list.
  for (const other of [
    receipt({ client_ref: "CL-002" }),
    receipt({ entity_type: "client_disposal" }),
    receipt({}, "failed"),
  ]) {
    applyMandateReceipt(store, other);
  }
  expect(listed()).toEqual(["M-1 active"]);
  applyMandateReceipt(store, receipt());
  // The id is text here and was the number 12 before. Both compare as "12", so the row is
  // replaced, not doubled.
  applyMandateReceipt(store, receipt({ id: "12", status: "closed" }));
  expect(listed()).toEqual(["M-1 active", "12 closed"]);

  later.give([{ id: "M-1", status: "paused" }]);
  await vi.waitFor(() => expect(listed()).toContain("M-1 paused"));
  expect(sent.length).toBeGreaterThan(1);
  stop();
});
