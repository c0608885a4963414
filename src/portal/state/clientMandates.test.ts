/*
 * Follows a client's mandates into the store by two routes, receipts of single operations and the
 * House's whole list. A receipt adds or replaces one row, while a list replaces the client's rows
 * together. The last test lets the two overlap, where the list has to be asked for again.
 */
import { afterEach, expect, test, vi } from "vitest";
import { heldAnswer, refused, standInHouse } from "../../session/standInHouse";
import type { OperationReceipt } from "../../workspace/capabilities/operationReceipts";
import { applyMandateReceipt, loadMandates } from "./clientMandates";
import { createTerminalStore } from "./terminalStore";

afterEach(() => void vi.unstubAllGlobals());

const CLIENT = "CL-001";
const MANDATES = `GET /client/mandates/${CLIENT}`;
const record = { entity_type: "client_mandate", id: 12, status: "active", client_ref: CLIENT, budget_max: 3_000_000 };

const receipt = (more: object = {}, status = "succeeded") =>
  ({ id: "op", capability_id: "client.mandate.create", status, record: { ...record, ...more } }) as OperationReceipt;

function openStore(clientId = CLIENT) {
  const store = createTerminalStore({ seat: { role: "client", clientId } });
  const states = () => store.get().mandates.map(({ id, state }) => `${id} ${state}`);
  return { store, states };
}

test("a recorded mandate of this client is kept, the newest word on it alone", () => {
  const { store, states } = openStore();
  // Each of these differs from the good receipt in one point, the client, the kind of record or
  // the outcome, so each condition is tested by itself.
  for (const other of [
    receipt({ client_ref: "CL-002" }),
    receipt({ entity_type: "client_disposal" }),
    receipt({}, "failed"),
  ]) {
    applyMandateReceipt(store, other);
  }
  expect(states()).toEqual([]);
  applyMandateReceipt(store, receipt());
  // The first receipt had the number 12 as its id, this one has the text "12". Both are kept as
  // text, so the later one replaces the row instead of adding another.
  applyMandateReceipt(store, receipt({ id: "12", status: "closed" }));
  expect(states()).toEqual(["12 closed"]);
  expect(store.get().mandates.at(-1)).toMatchObject({ clientId: CLIENT, budget: 3_000_000 });
});

test("the House's list takes the place of the client's own mandates, unless it can't be read", async () => {
  const { store, states } = openStore();
  applyMandateReceipt(store, receipt());
  let answer: object = refused(503, "Not now.");
  standInHouse({ [MANDATES]: () => answer });
  await loadMandates(store);
  expect(states()).toEqual(["12 active"]);
  answer = [{ id: "CM-1", status: "active", budget_max: 5 }];
  await loadMandates(store);
  expect(states()).toEqual(["CM-1 active"]);
});

test("a mandate that is recorded while the list is on its way is not lost", async () => {
  const { store, states } = openStore();
  const early = heldAnswer();
  // The empty list is held back until the receipt has changed the store. The load then finds other
  // mandates than it began with, drops that list and asks once more, and the second answer has the
  // record.
  const answers: (() => object | Promise<object>)[] = [early.answer, () => [record]];
  standInHouse({ [MANDATES]: () => answers.shift()?.() ?? {} });
  const loading = loadMandates(store);
  applyMandateReceipt(store, receipt());
  early.give([]);
  await loading;
  expect(states()).toEqual(["12 active"]);
});
