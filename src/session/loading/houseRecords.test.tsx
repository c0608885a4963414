import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { render } from "vitest-browser-react";
import { raise } from "../../shell/houseEvents";
import { useFocusKept } from "../../ui/focus/useFocusKept";
import { askHouse } from "../requests/askHouse";
import { asList, asText } from "../requests/replyFields";
import { clearAllClientSessionCaches } from "../sessionCaches";
import { clearStoredSession, storeMember, storeToken } from "../sessionStore";
import { heldAnswer, refused, standInHouse } from "../standInHouse";
import { tellHouseNews } from "./houseReading";
import { houseRecords, useHouseRecords } from "./houseRecords";
import { LoadedView } from "./LoadedView";

/**
 * Adds the event to the types alone, so that `houseRecords` and `raise` take its name. `undefined`
 * lets it be raised without a second argument, unlike `zq:session-restored`.
 */
declare module "../../shell/houseEvents" {
  interface HouseEvents {
    "zq:test-sold": undefined;
  }
}

/**
 * A function rather than one store, because followers live in the closure of `houseRecords`: a
 * shared store would carry those of one test into the next.
 */
const newSales = () =>
  houseRecords(
    async (client, signal) => asList(await askHouse(`/sales/${client}`, { signal })).map(asText),
    ["zq:test-sold"],
  );
type Sales = ReturnType<typeof newSales>;

/**
 * Token and member carry the same ref, so both name the same person. Records are kept by seat, and
 * a second call with another ref is how a test changes seats.
 */
const signIn = (ref: string) => {
  storeToken(`h.${btoa(JSON.stringify({ sub: ref, role: "client" }))}.s`);
  storeMember({ role: "client", ref, name: ref });
};
/**
 * Something that must not happen can't be polled for, so the tests give it 50 ms and then look.
 */
const soon = () => new Promise((resolve) => setTimeout(resolve, 50));

beforeEach(() => signIn("layla"));
// Stops what is still being read and empties the records before the replaced globals come back.
afterEach(() => {
  clearAllClientSessionCaches();
  vi.unstubAllGlobals();
});

function SalesList({ sales, of = "book" }: { sales: Sales; of?: string | null }) {
  const loaded = useHouseRecords(sales, of);
  return (
    <LoadedView loaded={loaded} empty="No sales." loadingText="Reading…">
      {(names) => <p>{names.join(", ")}</p>}
    </LoadedView>
  );
}

// The requests add up to 4: the first reading, the refused refresh, the event and the return to
// the page. Each is made once, however many views show the record.
test("several views share one reading, and what changes reaches them all", async () => {
  const sales = newSales();
  const answers: Record<string, object> = { "GET /sales/book": ["villa"] };
  const sent = standInHouse(answers);
  const both = (
    <>
      <SalesList sales={sales} />
      <SalesList sales={sales} />
      <SalesList sales={sales} of={null} />
    </>
  );
  const view = await render(both);
  await expect.poll(() => page.getByText("villa").elements()).toHaveLength(2);
  await view.rerender(
    <>
      {both}
      <SalesList sales={sales} />
    </>,
  );
  // A view that joins a followed record takes the answer from `known`; `follow` starts a reading
  // only if nobody followed, the last one failed or no answer is there. The view with null asks
  // nothing.
  expect(page.getByText("villa").elements()).toHaveLength(3);
  expect(sent).toHaveLength(1);

  // The refusal doesn't reject `refresh`. It shows in each view as an alert, next to the answer
  // that was there before.
  answers["GET /sales/book"] = refused(503, "The book is closed.");
  await sales.refresh("book");
  await expect.poll(() => page.getByRole("alert").elements()).toHaveLength(3);
  expect(page.getByText("villa").elements()).toHaveLength(3);

  answers["GET /sales/book"] = [];
  raise("zq:test-sold");
  await expect.poll(() => page.getByText("No sales.").elements()).toHaveLength(3);
  document.dispatchEvent(new Event("visibilitychange"));
  await expect.poll(() => sent).toHaveLength(4);
  // A record still being read is read again by `refresh` even when nobody shows it, so the count
  // below holds only once this reading is over.
  await expect.poll(() => sales.known("book").loading).toBe(false);

  // With its last follower gone, the record is deleted by `refresh` instead of read, and the event
  // then finds no key to go through.
  await view.unmount();
  await sales.refresh("book");
  raise("zq:test-sold");
  expect(sent).toHaveLength(4);
  expect(sales.known("book")).toEqual({ failed: false, loading: false });
});

test("however often it is asked for, one reading runs and one waits, and nobody gets an answer older than their call", async () => {
  const sales = newSales();
  const early = heldAnswer();
  const answers = [early.answer, () => ["late"]];
  const sent = standInHouse({ "GET /sales/book": () => answers.shift()?.() ?? {} });
  const stop = sales.follow("book", () => {});
  // `follow` has already started a reading, which is older than these three calls. They share the
  // one that waits behind it, so "early" reaches none of them; `refresh` gives no answer, hence
  // the undefined.
  const asked = [sales.read("book"), sales.read("book"), sales.refresh("book")];
  await soon();
  expect(sent).toHaveLength(1);
  early.give(["early"]);
  expect(await Promise.all(asked)).toEqual([["late"], ["late"], undefined]);
  expect(sent).toHaveLength(2);
  stop();
});

test("a burst of news is read for at once and when it is over, not for each of them", async () => {
  const sales = newSales();
  const answers = { "GET /sales/book": ["villa"] };
  const sent = standInHouse(answers);
  const stop = sales.follow("book", () => {});
  await soon();
  // 50 pieces of news cost two requests: one at once, and one after the burst for what moved
  // meanwhile. With the first reading that makes 3.
  for (let at = 0; at < 50; at++) tellHouseNews();
  await expect.poll(() => sent).toHaveLength(2);
  answers["GET /sales/book"] = ["villa", "flat"];
  await expect.poll(() => sales.known("book").answer).toEqual(["villa", "flat"]);
  expect(sent).toHaveLength(3);
  stop();
});

test("what is read as the network returns is read again once it carries", async () => {
  // Faked before anything is read, so that the second try after "online" waits on a clock the test
  // can move. Only `setTimeout` is replaced.
  vi.useFakeTimers({ toFake: ["setTimeout"] });
  const sales = newSales();
  const tooEarly = () => new Response("", { status: 504 });
  const answers = [() => ["villa"], tooEarly, () => ["flat"]];
  standInHouse({ "GET /sales/book": () => answers.shift()?.() });
  const stop = sales.follow("book", () => {});
  await vi.waitFor(() => expect(sales.known("book").answer).toEqual(["villa"]));
  window.dispatchEvent(new Event("online"));
  await vi.waitFor(() => expect(sales.known("book").failed).toBe(true));
  vi.advanceTimersByTime(5000);
  await vi.waitFor(() => expect(sales.known("book")).toMatchObject({ answer: ["flat"], failed: false }));
  stop();
  vi.useRealTimers();
});

test("a change made before the House answers isn't undone by an answer that was under way", async () => {
  const sales = newSales();
  const early = heldAnswer();
  standInHouse({ "GET /sales/book": early.answer });
  await render(<SalesList sales={sales} />);
  await expect.element(page.getByText("Reading…")).toBeVisible();
  // No answer is there yet, so the change has to be applied to the one that arrives: "flat, villa"
  // becomes "flat".
  sales.change("book", (now) => now.filter((name) => name !== "villa"));
  early.give(["flat", "villa"]);
  // Without `exact`, "flat, villa" would match as well and the test would prove nothing.
  await expect.element(page.getByText("flat", { exact: true })).toBeVisible();
  sales.change("book", (now) => [...now, "plot"]);
  await expect.element(page.getByText("flat, plot")).toBeVisible();
});

test("at sign-out what is on screen stays and nothing is asked any more; who signs in next never sees it", async () => {
  const sales = newSales();
  const late = heldAnswer();
  const answers: Record<string, object> = {
    "GET /sales/book": ["Layla's villa"],
    "GET /sales/other": ["Layla's flat"],
  };
  const sent = standInHouse(answers);
  await render(<SalesList sales={sales} />);
  await expect.element(page.getByText("Layla's villa")).toBeVisible();
  await sales.read("other");
  answers["GET /sales/book"] = late.answer;
  // The first refresh is held by `late` and the second waits behind it, so sign-out meets both a
  // request under way and one not yet sent.
  void sales.refresh("book");
  void sales.refresh("book");
  await soon();
  const asked = sent.length;

  // Empties the records but tells no view, so the text stays. The two events below go through the
  // keys of the records, find none and ask nothing.
  clearAllClientSessionCaches();
  raise("zq:test-sold");
  document.dispatchEvent(new Event("visibilitychange"));
  await soon();
  expect(sent).toHaveLength(asked);
  await expect.element(page.getByText("Layla's villa")).toBeVisible();

  signIn("daniel");
  // Never given, so Daniel's view stays at "Reading…" and a villa on screen could only come from
  // Layla's late answer.
  answers["GET /sales/book"] = heldAnswer().answer;
  // Goes through the followers' keys too, which outlive the sign-out; that is how the mounted view
  // gets a record of Daniel's seat.
  raise("zq:session-restored", { token: "t", me: null });
  await expect.element(page.getByText("Reading…")).toBeVisible();
  late.give(["Layla's villa"]);
  await soon();
  expect(page.getByText("Layla's villa").query()).toBeNull();
  expect(sales.known("other").answer).toBeUndefined();
});

test("a session that ends without a word leaves nothing to the next member either", async () => {
  const sales = newSales();
  const late = heldAnswer();
  const answers: Record<string, object> = { "GET /sales/book": ["Layla's villa"] };
  standInHouse(answers);
  const layla = await render(<SalesList sales={sales} />);
  await expect.element(page.getByText("Layla's villa")).toBeVisible();
  answers["GET /sales/book"] = late.answer;
  void sales.refresh("book");
  await soon();
  await layla.unmount();
  // The cache cleaners don't run here, so Layla's record is still in the store when Daniel signs
  // in. Only the comparison of seats keeps it from him.
  clearStoredSession();
  signIn("daniel");

  answers["GET /sales/book"] = ["Daniel's plot"];
  const shown: (string | null)[] = [];
  // Notes the page's text at each change, so that a name shown for a moment counts too. It starts
  // after Layla's view has gone.
  const watch = new MutationObserver(() => shown.push(document.body.textContent));
  watch.observe(document.body, { subtree: true, childList: true, characterData: true });
  await render(<SalesList sales={sales} />);
  late.give(["Layla's villa"]);
  await expect.element(page.getByText("Daniel's plot")).toBeVisible();
  await soon();
  watch.disconnect();
  expect(shown.join()).not.toContain("Layla");
});

/**
 * Rows are keyed by name, so the pressed button itself leaves the page and takes the focus with
 * it. `tabIndex` -1 lets the list receive the focus from code without becoming a stop for the Tab
 * key.
 */
function Withdrawing({ sales }: { sales: Sales }) {
  const { answer = [] } = useHouseRecords(sales, "book");
  const list = useFocusKept<HTMLDivElement>(answer.length);
  return (
    <div ref={list} tabIndex={-1} data-testid="list">
      {answer.map((name) => (
        <button key={name} type="button" onClick={() => sales.change("book", (now) => now.filter((x) => x !== name))}>
          {name}
        </button>
      ))}
    </div>
  );
}

test("the focus stays in a list whose pressed row has gone", async () => {
  const sales = newSales();
  standInHouse({ "GET /sales/book": ["villa", "flat"] });
  await render(<Withdrawing sales={sales} />);
  await page.getByRole("button", { name: "villa" }).click();
  await expect.element(page.getByTestId("list")).toHaveFocus();
});
