import { afterEach, expect, test, vi } from "vitest";
import { standInHouse } from "../../session/standInHouse";
import { createHouseDatabase } from "./houseDatabase";

afterEach(() => vi.unstubAllGlobals());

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
      setTimeout(() => this.onopen());
    }
    tell = (frame: object) => this.onmessage({ data: JSON.stringify(frame) });
    close = () => this.onclose();
    send(text: string) {
      const { type, token, collection } = JSON.parse(text);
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
  const database = createHouseDatabase();
  await database.signIn(session);
  const told: unknown[] = [];
  database.listen({ collection: "conversations/C-1/messages" }, (documents) =>
    told.push(documents.map(({ id }) => id)),
  );
  sockets[0]?.tell({ type: "documents", id: 1, whole: true, documents: [{ id: "M-1", data: {} }] });

  session = "renewed";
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
