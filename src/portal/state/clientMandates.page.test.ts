/*
 * Checks how a client's list from the House meets the mandates already in the store. The rows of
 * that client are replaced, while other clients' rows, and a receipt applied during the request,
 * remain. A refused request leaves the rows as they were.
 */
import { afterEach, expect, test, vi } from "vitest";
import { heldAnswer, refused, standInHouse } from "../../session/standInHouse";
import { loadClientMandates } from "./clientMandates";
import { applyMandateReceipt } from "./deskBook";
import { createTerminalStore } from "./terminalStore";

const MANDATES = "GET /client/mandates/CL-001";
const { signal } = new AbortController();

afterEach(() => vi.unstubAllGlobals());

const open = () => {
  const store = createTerminalStore({ seat: { role: "client", clientId: "CL-001" } });
  const states = () =>
    store
      .get()
      .mandates.filter(({ clientId }) => clientId === "CL-001")
      .map(({ id, state }) => `${id} ${state}`);
  return { store, states };
};

test("the House's list takes the place of the client's mandates, but not of one recorded while it was on its way", async () => {
  const { store, states } = open();
  const others = store.get().mandates.filter(({ clientId }) => clientId !== "CL-001");
  const list = heldAnswer();
  standInHouse({ [MANDATES]: list.answer });
  const loading = loadClientMandates(store, "CL-001", signal);
  const record = { id: "CM-2", entity_type: "client_mandate", client_ref: "CL-001", status: "submitted" };
  // The receipt has to land between the request and its answer: applied before loading began, CM-2
  // would count as an old row, and the list, which lacks it, would drop it.
  applyMandateReceipt(store, { status: "succeeded", record } as unknown as Parameters<typeof applyMandateReceipt>[1]);
  list.give([{ id: "CM-1", status: "sourcing", budget_max: 9 }]);
  await loading;
  expect(states()).toEqual(["CM-2 submitted", "CM-1 sourcing"]);
  expect(store.get().mandates).toEqual(expect.arrayContaining(others));

  // Nothing is recorded during this second load, so an empty list clears CM-1 and CM-2 alike: a
  // receipt is spared only by the load it overlaps.
  standInHouse({ [MANDATES]: [] });
  await loadClientMandates(store, "CL-001", signal);
  expect(states()).toEqual([]);
});

test("a list that can't be read costs nothing", async () => {
  const { store, states } = open();
  const before = states();
  standInHouse({ [MANDATES]: refused(503, "Later") });
  await loadClientMandates(store, "CL-001", signal);
  expect(states()).toEqual(before);
});
