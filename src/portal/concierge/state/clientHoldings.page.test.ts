import { afterEach, expect, test, vi } from "vitest";
import { clientDisposals, clientRooms } from "../../../mandates/records/clientLists";
import { clientOffplan } from "../../../mandates/records/offplanHoldings";
import { clearAllClientSessionCaches } from "../../../session/sessionCaches";
import { heldAnswer, refused, standInHouse } from "../../../session/standInHouse";
import { clientHoldings } from "./clientHoldings";

// Answers outlive a test in the session's caches, so they are cleared along with the stubbed
// globals.
afterEach(() => {
  clearAllClientSessionCaches();
  vi.unstubAllGlobals();
});

/**
 * The client's id is "CL/1"; its slash has to appear encoded, as %2F, for the route to match.
 */
const OFFPLAN = "GET /offplan/portfolio?customer_id=CL%2F1&summary=1&limit=12";
const ROOMS = "GET /client/rooms/CL%2F1";
const DISPOSALS = "GET /client/disposals/CL%2F1";

/**
 * `allSettled` lets the refused reading fail without ending the test.
 */
const readAll = () => Promise.allSettled([clientOffplan, clientRooms, clientDisposals].map(({ read }) => read("CL/1")));

test("the model hears what the House lists, and of what is refused or garbled that it can't be read", async () => {
  const room = { id: "DR-1", status: "signed", project: "Palm Court" };
  const slow = heldAnswer();
  standInHouse({
    [OFFPLAN]: { contracts: [], totals: { contract_count: "3" } },
    [ROOMS]: [{ ...room, price: 5 }],
    [DISPOSALS]: slow.answer,
  });
  const reading = readAll();
  // Polls, because awaiting `reading` here would hang: the disposals aren't given until further
  // down.
  await expect
    .poll(() => clientHoldings("CL/1"))
    .toMatchObject({ offplan: { contracts: [], totals: { contract_count: 3 } }, rooms: [room], disposals: "loading" });
  // What is sold is no holding any more.
  const sale = { status: "delisted", building: "Sky Quarter" };
  slow.give([
    { ...sale, id: "DP-1", active: false },
    { ...sale, id: "DP-2", active: true },
  ]);
  await reading;
  expect(clientHoldings("CL/1").disposals).toMatchObject([{ id: "DP-2" }]);

  // Without this, the lists read above would still be known and hide the failures.
  clearAllClientSessionCaches();
  standInHouse({ [OFFPLAN]: { items: [] }, [ROOMS]: refused(503, "Later."), [DISPOSALS]: { items: [] } });
  await readAll();
  expect(clientHoldings("CL/1")).toEqual({ offplan: "unreadable", rooms: "unreadable", disposals: "unreadable" });
});
