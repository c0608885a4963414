import { afterEach, expect, test, vi } from "vitest";
import { heldAnswer, standInHouse } from "../../session/standInHouse";
import { createHouseDatabase } from "./houseDatabase";

/** A page has one, which ends with it. */
const database = createHouseDatabase();
afterEach(() => {
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

/** Sockets of a House that lets in whoever names this token. */
function standInSockets(valid: () => string) {
  const opened: StandInSocket[] = [];
  class StandInSocket {
    asked: unknown[] = [];
    onopen = () => {};
    onmessage = (_event: { data: string }) => {};
    onclose = () => {};
    constructor() {
      opened.push(this);
      // Opening is put off by a timer because connect assigns its handlers only after the
      // constructor has returned.
      setTimeout(() => this.onopen());
    }
    tell = (frame: object) => this.onmessage({ data: JSON.stringify(frame) });
    close = () => this.onclose();
    send(text: string) {
      const { type, token, collection } = JSON.parse(text);
      // A request for a sign of life names no collection and so is recorded as undefined.
      if (type === "listen") this.asked.push(collection);
      else if (token === valid()) this.tell({ type: "signed-in" });
      else this.close();
    }
  }
  vi.stubGlobal("WebSocket", StandInSocket);
  return opened;
}

test("a link that ends comes back with the session of that time, and then tells everything anew", async () => {
  let session = "first";
  standInHouse({ "GET /messaging/live-token": () => ({ token: session, account_id: "AC-1" }) });
  const sockets = standInSockets(() => session);
  await database.signIn(session);
  const told: unknown[] = [];
  database.listen({ collection: "conversations/C-1/messages" }, (documents) =>
    told.push(documents.map(({ id }) => id)),
  );
  sockets[0]?.tell({ type: "documents", id: 1, whole: true, documents: [{ id: "M-1", data: {} }] });

  session = "renewed";
  // Closing an open link starts the first wait of 500 ms; after it a new token is fetched, so the
  // second socket signs in with "renewed" and asks for the same listener again.
  sockets[0]?.close();
  expect(database.isSignedIn()).toBe(false);
  await vi.waitFor(() => expect(sockets[1]?.asked).toEqual(["conversations/C-1/messages"]));
  const documents = [
    { id: "M-1", data: {} },
    { id: "M-2", data: {} },
  ];
  sockets[1]?.tell({ type: "documents", id: 1, whole: true, documents });
  expect(told).toEqual([["M-1"], ["M-1", "M-2"]]);
});

test("a link that answers stays, be it late; one that only looks open is replaced", async () => {
  vi.useFakeTimers();
  let token = { token: "own", account_id: "AC-1" } as object;
  standInHouse({ "GET /messaging/live-token": () => token });
  const sockets = standInSockets(() => "own");
  const isIn = database.signIn("own");
  await vi.advanceTimersByTimeAsync(0);
  await isIn;
  const [first] = sockets;
  const sign = { type: "refused", id: 0 };
  // The first test's listener is asked for again at this sign-in, so only what follows is
  // compared.
  const before = first?.asked.length;
  for (let times = 0; times < 5; times++) {
    // 26 seconds pass the 25 of silence, so one request goes out, and the answer a second later
    // falls within the 5 seconds allowed.
    await vi.advanceTimersByTimeAsync(26_000);
    first?.tell(sign);
  }
  expect(first?.asked.slice(before)).toEqual(Array(5).fill(undefined));

  const late = heldAnswer();
  token = late.answer();
  window.dispatchEvent(new Event("online"));
  await vi.advanceTimersByTimeAsync(6000);
  // Whoever signs in again meanwhile doesn't wait for it.
  expect(database.isSignedIn()).toBe(false);
  // After 5 seconds without a sign the database began to come back and is waiting for a token.
  // This sign sets a new timer, so the token that arrives late is dropped and no second socket
  // opens.
  first?.tell(sign);
  late.give({ token: "own" });
  await vi.advanceTimersByTimeAsync(1000);
  expect(sockets).toHaveLength(1);

  token = { token: "own" };
  document.dispatchEvent(new Event("visibilitychange"));
  await vi.advanceTimersByTimeAsync(6000);
  expect(sockets).toHaveLength(2);
  await vi.advanceTimersByTimeAsync(24_000);
  expect([sockets.length, database.isSignedIn()]).toEqual([2, true]);

  // Writing also asks for a sign; this socket gives none within 5 seconds and is replaced.
  database.merge("conversations/C-1/typing/AC-1", {});
  await vi.advanceTimersByTimeAsync(6000);
  expect(sockets).toHaveLength(3);
});
