/*
 * Tests reading and saving a client's standing, which share one store. A reading also sets the
 * client's market and autonomy and writes both to the ledger; a saved choice replaces the standing
 * only once the reply confirms it. Held answers and answers that change between requests bring
 * about the overlaps: a reading overtaken by a save, a second device, and a save whose outcome is
 * unknown.
 */
import { afterEach, expect, test, vi } from "vitest";
import { heldAnswer, refused, standInHouse } from "../../session/standInHouse";
import { loadStanding, type Preferences, saveStanding } from "./clientStanding";
import { createTerminalStore } from "./terminalStore";

afterEach(() => void vi.unstubAllGlobals());

const CLIENT = "CL-7";
const STANDING = "GET /client/standing";
const PREFERENCES = "PUT /client/standing/preferences";
/**
 * A reading passes on market and autonomy only while on_file is true, and a save counts as
 * confirmed only with it, so the tests build their answers on this.
 */
const onFile = { on_file: true, tier: "II", kyc: "VERIFIED", ceiling: 40_000_000, channels: ["email"] };

const openStore = () => createTerminalStore({ seat: { role: "client", clientId: CLIENT } });

// A market on the list wins over the one on file, so UK gives "uk". MARS matches no label and
// falls back to "uae". With only market_on_file, its words are kept behind "raw:", which the
// ledger leaves out.
test.each([
  [{ market: "UK", market_on_file: "GULF STATES" }, "uk", "UNITED KINGDOM"],
  [{ market: "MARS" }, "uae", "UAE"],
  [{ market_on_file: "GULF STATES" }, "raw:GULF STATES", "GULF STATES"],
])("the terminal takes over %j from the client's record", async (members, key, written) => {
  const store = openStore();
  standInHouse({ [STANDING]: { ...onFile, ...members, autonomy: "full" } });
  await loadStanding(store);
  expect(store.get()).toMatchObject({ market: { [CLIENT]: key }, autonomy: { [CLIENT]: "full" } });
  // The market is set before the autonomy, so the last two events come in that order.
  expect(
    store
      .get()
      .events.slice(-2)
      .map(({ detail }) => detail),
  ).toEqual([`${CLIENT} · sourcing scope → ${written}`, `${CLIENT} · autonomy → FULL`]);
});

// The status is named only when the refusal brings no words of its own.
test.each([
  [refused(503, ""), "HTTP 503"],
  [refused(403, "Not for this seat."), "Not for this seat."],
])("a refused reading %j is kept as %j", async (answer, error) => {
  const store = openStore();
  standInHouse({ [STANDING]: answer });
  await loadStanding(store);
  expect(store.get().standing).toEqual({ error });
});

test("an answer from before a saved choice never takes it back", async () => {
  const store = openStore();
  const early = heldAnswer();
  // The save replaces the standing while the first answer is held. That answer, UAE, is therefore
  // dropped, and a second request brings UK.
  const answers: (() => object | Promise<object>)[] = [early.answer, () => ({ ...onFile, market: "UK" })];
  standInHouse({
    [STANDING]: () => answers.shift()?.() ?? {},
    [PREFERENCES]: { ...onFile, market: "UK" },
  });
  const loading = loadStanding(store);
  expect(await saveStanding(store, { market: "UK" })).toEqual({ ok: true });
  early.give({ ...onFile, market: "UAE" });
  await loading;
  expect(store.get()).toMatchObject({ standing: { market: "UK" }, market: { [CLIENT]: "uk" } });
});

test("a way to be reached that another device has switched stays as it was switched there", async () => {
  const store = openStore();
  let channels = ["email", "whatsapp"];
  standInHouse({
    [STANDING]: () => ({ ...onFile, channels }),
    [PREFERENCES]: (sent) => {
      channels = sent.channels as string[];
      return { ...onFile, channels };
    },
  });
  await loadStanding(store);
  // The client was shown email and whatsapp, and the choice below adds only sms. Whatsapp wasn't
  // switched here, so its removal on the other device holds, and email and sms are sent.
  channels = ["email"];
  expect(await saveStanding(store, { channels: ["email", "whatsapp", "sms"] })).toEqual({ ok: true });
  expect(channels).toEqual(["email", "sms"]);
  // The last two are switched off on one device each.
  channels = ["sms"];
  const error = "Keep at least one way for the House to reach you.";
  // Shown were email and sms. This choice drops sms and the other device has dropped email, so
  // nothing remains, and the save stops before anything is sent.
  expect(await saveStanding(store, { channels: ["email"] })).toEqual({ ok: false, error });
  // One that is switched off here was switched off and on again there.
  channels = ["sms", "email"];
  expect(await saveStanding(store, { channels: ["sms"] })).toEqual({ ok: true });
  expect(channels).toEqual(["sms"]);
});

const UNCONFIRMED = "The House returned no confirmed preferences. Reload Account before retrying.";

// Having the chosen field isn't enough when on_file is false, and an empty reply confirms nothing.
// A refusal shows its own words if it has them, otherwise the general sentence.
test.each<[Preferences, object, string]>([
  [{ channels: ["sms"] }, { ...onFile, channels: undefined }, UNCONFIRMED],
  [{ market: "UK" }, { ...onFile, on_file: false, market: "UK" }, UNCONFIRMED],
  [{ market: "UK" }, new Response(""), UNCONFIRMED],
  [{ market: "UK" }, refused(422, "Choose another market."), "Choose another market."],
  [{ market: "UK" }, refused(500, ""), "Your choice could not be saved."],
])("the choice %j answered by %j is not saved", async (preferences, answer, error) => {
  const store = openStore();
  standInHouse({ [PREFERENCES]: answer });
  expect(await saveStanding(store, preferences)).toEqual({ ok: false, error });
  expect(store.get().standing).toBeUndefined();
});

test.each([
  ["the one that the House has", { ...onFile, autonomy: "full" }, "full"],
  ["the last known one while the House can't be read", refused(503, ""), "confirm"],
])("a choice whose answer is lost isn't said to be unsaved: what shows is %s", async (_what, reading, autonomy) => {
  const store = openStore();
  // The first answer serves the load, the second the reading that follows the failed save. If that
  // one is refused too, the known "confirm" stays instead of giving way to an error.
  const answers: object[] = [{ ...onFile, autonomy: "confirm" }, reading];
  const sent = standInHouse({ [STANDING]: () => answers.shift() ?? {}, [PREFERENCES]: refused(504, "") });
  await loadStanding(store);
  const error = "The House did not answer. It may have taken this: look before you send it again.";
  expect(await saveStanding(store, { autonomy: "full" })).toEqual({ ok: false, error });
  // The save returns without waiting for its new reading, so the test waits for the third request:
  // load, save, reading.
  await vi.waitFor(() => expect(sent).toHaveLength(3));
  // A request that was sent isn't yet answered; this turn of the timer lets the reply reach the
  // store before it is checked.
  await new Promise((done) => setTimeout(done));
  expect(store.get()).toMatchObject({ standing: { autonomy }, autonomy: { [CLIENT]: autonomy } });
});
