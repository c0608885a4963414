import { expect, test, vi } from "vitest";
import { createHostedDatabase } from "./hostedDatabase";
import type { LiveDocument } from "./realtimeDatabase";

/** The service's library: what is asked of it, and a place to tell a snapshot. */
const service = vi.hoisted(() => ({
  asked: [] as unknown[],
  tell: (_snapshot: object) => {},
}));

// getApps gives an empty list, so each database made here takes the path that initialises its own
// app and sign-in.
vi.mock("firebase/app", () => ({ getApps: () => [], initializeApp: (config: object) => config }));
vi.mock("firebase/auth", () => ({
  inMemoryPersistence: "memory",
  initializeAuth: (_app: object, { persistence }: { persistence: string }) => ({ persistence, currentUser: null }),
  signInWithCustomToken: async (identity: { currentUser: unknown }, token: string) => {
    if (token !== "good") throw new Error("refused");
    identity.currentUser = {};
  },
}));
vi.mock("firebase/firestore", () => ({
  getFirestore: () => "database",
  collection: (_database: string, path: string) => path,
  doc: (_database: string, path: string) => path,
  where: (...condition: string[]) => condition,
  orderBy: (field: string) => ["by", field],
  query: (...parts: unknown[]) => parts,
  serverTimestamp: () => "now",
  setDoc: async (...written: unknown[]) => void service.asked.push(written),
  onSnapshot: (query: unknown, next: (snapshot: object) => void) => {
    service.asked.push(query);
    // From here on service.tell is the listener's own callback, so calling it acts as a snapshot
    // from the service.
    service.tell = next;
    return () => void service.asked.push("ended");
  },
}));

const document = (id: string, data: object) => ({ id, data: () => data });

test("signs in for this page alone, and tells a refusal", async () => {
  const database = createHostedDatabase({ projectId: "p" });
  expect(database.isSignedIn()).toBe(false);
  await expect(database.signIn("bad")).rejects.toThrow();
  expect(database.isSignedIn()).toBe(false);
  await database.signIn("good");
  expect(database.isSignedIn()).toBe(true);
});

test("follows what was asked for, where an unchanged document stays the same, and writes with the service's time", async () => {
  service.asked.length = 0;
  const database = createHostedDatabase({ projectId: "p" });
  const told: (readonly LiveDocument[])[] = [];
  const end = database.listen(
    { collection: "c", containing: { field: "members", value: "A" }, orderBy: "at" },
    (documents) => told.push(documents),
  );
  await vi.waitFor(() => expect(service.asked).toEqual([["c", ["members", "array-contains", "A"], ["by", "at"]]]));

  const [one, two] = [document("1", { n: 1 }), document("2", { n: 2 })];
  service.tell({ docs: [one], docChanges: () => [{ type: "added", doc: one }] });
  // docChanges names only document 2, while docs lists both in the new order. Document 1 must
  // therefore come from what was kept, as the very same object, which toBe checks below.
  service.tell({ docs: [two, one], docChanges: () => [{ type: "added", doc: two }] });
  expect(told[1]?.map(({ id }) => id)).toEqual(["2", "1"]);
  expect(told[1]?.[1]).toBe(told[0]?.[0]);

  database.merge("presence/A", { online: true });
  await vi.waitFor(() =>
    expect(service.asked.at(-1)).toEqual(["presence/A", { online: true, at: "now" }, { merge: true }]),
  );
  end();
  expect(service.asked.at(-1)).toBe("ended");
});
