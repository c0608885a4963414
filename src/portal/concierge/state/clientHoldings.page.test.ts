import { expect, test } from "vitest";
import { heldAnswer, refused, standInHouse } from "../../../session/standInHouse";
import { type ClientHoldings, HOLDINGS_LOADING, loadClientHoldings } from "./clientHoldings";

const OFFPLAN = "GET /offplan/portfolio?customer_id=CL%2F1&summary=1&limit=12";
const ROOMS = "GET /client/rooms/CL%2F1";
const DISPOSALS = "GET /client/disposals/CL%2F1";

function load(answers: Record<string, object | (() => Promise<object>)>) {
  standInHouse(answers);
  const stop = new AbortController();
  const known: { holdings: ClientHoldings } = { holdings: HOLDINGS_LOADING };
  const change = (read: Partial<ClientHoldings>) => {
    known.holdings = { ...known.holdings, ...read };
  };
  return { known, stop, done: loadClientHoldings("CL/1", change, stop.signal) };
}

test("what the House lists is there, and what it refuses or garbles is unreadable", async () => {
  const room = { id: "DR-1", status: "signed", project: "Palm Court" };
  const listed = load({
    [OFFPLAN]: { contracts: [], totals: { contract_count: "3" } },
    [ROOMS]: [room],
    [DISPOSALS]: [],
  });
  await listed.done;
  expect(listed.known.holdings).toMatchObject({ offplan: { contracts: [], total: 3 }, rooms: [room], disposals: [] });

  const garbled = load({ [OFFPLAN]: { items: [] }, [ROOMS]: refused(503, "Later."), [DISPOSALS]: { items: [] } });
  await garbled.done;
  expect(garbled.known.holdings).toEqual({ offplan: "unreadable", rooms: "unreadable", disposals: "unreadable" });
});

test("a slow list holds up no other, and says nothing once another client is asked for", async () => {
  const slow = heldAnswer();
  const { known, stop, done } = load({ [OFFPLAN]: { contracts: [] }, [ROOMS]: slow.answer, [DISPOSALS]: [] });
  await expect
    .poll(() => known.holdings)
    .toMatchObject({ offplan: { contracts: [] }, rooms: "loading", disposals: [] });
  stop.abort();
  slow.give([]);
  await done;
  expect(known.holdings.rooms).toBe("loading");
});
