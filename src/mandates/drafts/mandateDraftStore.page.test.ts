/*
 * Plays through what becomes of a mandate's draft when cards, typing, reloads and the House's
 * records meet. Drafts live in the page's memory, and what was typed is kept in the tab's storage
 * too; `clean` empties only the former, so calling it within a test acts as a reload. Cards come
 * in through `syncMandateCardDraft`, records through `followRecords`, and the member's own words
 * as `typed`. Many tests share the conversation "c1" and its keys, so both stores are emptied
 * after each one.
 */
import { afterEach, expect, test, vi } from "vitest";
import type { ReplyRecord } from "../../session/requests/replyFields";
import { SESSION_CACHE_CLEANERS } from "../../session/sessionCaches";
import { standInHouse } from "../../session/standInHouse";
import { hear } from "../../shell/houseEvents";
import { submitMandate } from "../submissions/mandateSubmissions";
import { isMandateCard } from "./mandateCard";
import {
  getMandateDraft,
  goOnWithMandate,
  mandateDedupKey,
  newMandateDedupKey,
  upsertMandateDraft,
} from "./mandateDraftStore";
import { followRecords, syncMandateCardDraft } from "./mandateNews";

/**
 * The key that a disposal has in conversation "c1" as long as no newer one was made there: the
 * operation, then the conversation.
 */
const SALE = "client.disposals.submit::c1";

const clean = () => {
  for (const each of SESSION_CACHE_CLEANERS) each({ apiBase: "" });
};
// Without clearing the storage as well, what one test typed under a shared key would come back in
// the next.
afterEach(() => {
  clean();
  sessionStorage.clear();
});

test("a change keeps what it doesn't name, and every view hears of it", () => {
  const heard: string[] = [];
  const stop = hear("zq:mandate-draft-sync", ({ dedup_key, record }) => {
    // The check runs while the event is being told: by then the store must already give out the
    // very record that the event carries.
    heard.push(dedup_key);
    expect(getMandateDraft(dedup_key)).toBe(record);
  });
  // Without a key nothing is kept and nobody is told, so this call is missing from `heard` at the
  // end.
  expect(upsertMandateDraft("", { draft: {} })).toBeNull();
  upsertMandateDraft(SALE, { draft: { community: "Deira", beds: "2" }, docs: [{ id: "d1", title: "Deed" }] });
  upsertMandateDraft(SALE, { draft: { community: "Meydan" } });
  expect(getMandateDraft(SALE)).toMatchObject({
    mandate_type: "disposal",
    draft: { community: "Meydan", beds: "2" },
    docs: [{ id: "d1" }],
    status: "draft",
    entity_id: "",
  });
  // An empty list takes the papers away, while a change that doesn't name `docs`, like the one
  // before, leaves them.
  expect(upsertMandateDraft(SALE, { docs: [] })?.docs).toEqual([]);
  // No type was given in either case: the disposal's key names its operation, and a key that names
  // none stands for a purchase.
  expect(upsertMandateDraft("any key", {})?.mandate_type).toBe("purchase");
  stop();
  expect(heard).toEqual([SALE, SALE, SALE, "any key"]);
});

test("a conversation writes under one key of each type", () => {
  expect(mandateDedupKey("disposal", "c1")).toBe(SALE);
  // Making a new key also moves the conversation on to it, for this type alone: the purchase below
  // still has its plain key.
  const fresh = newMandateDedupKey("disposal", "c1");
  expect(fresh).toMatch(/^client\.disposals\.submit::c1::\d+$/);
  expect(mandateDedupKey("disposal", "c1")).toBe(fresh);
  expect(mandateDedupKey("purchase", "c1")).toBe("client.mandate.create::c1");

  // A card that is still open takes the conversation back to its own, older key.
  syncMandateCardDraft({ mandate_type: "disposal", dedup_key: SALE }, "c1");
  expect(mandateDedupKey("disposal", "c1")).toBe(SALE);

  // The first mandate's late confirmation doesn't displace the second one.
  const second = newMandateDedupKey("disposal", "c1");
  upsertMandateDraft(second, { draft: { community: "Deira" } });
  syncMandateCardDraft({ mandate_type: "disposal", dedup_key: SALE, status: "confirmed", ref: "DP-1" }, "c1");
  expect(mandateDedupKey("disposal", "c1")).toBe(second);
});

test("a card is known for a mandate by any of its names", () => {
  // A bare string is no card, even if it names the right operation. An empty `operation_id`
  // doesn't hide the tool's name, which is recognised with spaces around it.
  const cases: [card: unknown, isMandate: boolean][] = [
    [null, false],
    ["client.disposals.submit", false],
    [{ capability_id: "client.viewing.book" }, false],
    [{ mandate_card: true }, true],
    [{ operation_id: "", tool_name: " client.disposals.submit " }, true],
    [{ card_type: "unmet_demand_request_form" }, true],
  ];
  for (const [card, isMandate] of cases) expect(isMandateCard(card)).toBe(isMandate);
});

test("a card goes into the draft without undoing what the member has done there", () => {
  // A card for another operation leaves no draft, although it names the conversation.
  syncMandateCardDraft({ capability_id: "client.viewing.book", thread_id: "c1" });
  expect(getMandateDraft(SALE)).toBeNull();

  // Named only by its tool, it is a disposal all the same.
  syncMandateCardDraft(
    { tool_name: "client.disposals.submit", args: { community: "Deira", doc_node_ids: ["a", "b"] } },
    "c1",
  );
  expect(getMandateDraft(SALE)).toMatchObject({
    mandate_type: "disposal",
    draft: { community: "Deira" },
    docs: [{ title: "Vault Document (a)" }, { title: "Vault Document (b)" }],
  });

  upsertMandateDraft(SALE, { draft: { unit_no: "1204" }, status: "confirmed", entity_id: "DP-7" });
  // The same proposal comes once more, still pending, after the mandate was confirmed.
  const again = { mandate_type: "disposal", thread_id: "c1", status: "pending_confirmation", docs: [] };
  syncMandateCardDraft({ ...again, data: { doc_node_ids: ["c"], unit_no: "", beds: 3 } });
  // The empty `unit_no` doesn't wipe 1204 and the missing `beds` is filled in, as text. The empty
  // list neither removes the papers nor lets the id "c" in, and the status doesn't fall back to
  // pending.
  expect(getMandateDraft(SALE)).toMatchObject({
    draft: { community: "Deira", unit_no: "1204", beds: "3" },
    docs: [{ id: "a" }, { id: "b" }],
    status: "confirmed",
    entity_id: "DP-7",
  });
  // A list with something in it does replace the papers, and `node_id` and `name` are understood
  // as id and title.
  syncMandateCardDraft({ ...again, docs: [{ node_id: "d", name: "Deed.pdf" }] });
  expect(getMandateDraft(SALE)?.docs).toEqual([{ id: "d", title: "Deed.pdf" }]);
});

test("no card changes what the member has typed or emptied, also after a reload, until the House has recorded it", () => {
  const key = "client.disposals.submit::typed";
  const card = {
    ...{ mandate_type: "disposal", dedup_key: key },
    args: { community: "Deira", building: "Heron Tower", beds: "3" },
  };
  syncMandateCardDraft(card);
  // Two separate changes, each naming one field: the second must not make the store forget that
  // the first was typed. An emptied field counts as typed, so "3" may not return.
  upsertMandateDraft(key, { typed: { building: "Opera Court" } });
  upsertMandateDraft(key, { typed: { beds: "" } });
  const kept = { community: "Deira", building: "Opera Court", beds: "" };
  syncMandateCardDraft(card);
  expect(getMandateDraft(key)).toMatchObject({ draft: kept });
  // The page's memory goes with it, the tab's stays.
  clean();
  // The draft is built anew from the card, which brings Deira, while the other two fields must
  // come from the tab's storage.
  syncMandateCardDraft(card);
  expect(getMandateDraft(key)).toMatchObject({ draft: kept });
  // Once confirmed, the recorded building replaces the typed one. The tab's copy goes as well,
  // which is why nothing is left after the next reload.
  upsertMandateDraft(key, { draft: { building: "Heron Tower" }, status: "confirmed", entity_id: "DP-1" });
  expect(getMandateDraft(key)).toMatchObject({ draft: { building: "Heron Tower" } });
  clean();
  expect(getMandateDraft(key)).toBeNull();
});

test("after a reload what this tab has typed stands before the copy in the conversation's card", () => {
  const key = "client.disposals.submit::reloaded";
  upsertMandateDraft(key, { typed: { asking_price_aed: "3500000" } });
  clean();
  const copy = { asking_price_aed: "3000000", beds: "4" };
  syncMandateCardDraft({ mandate_type: "disposal", dedup_key: key, args: copy, typed: copy });
  // The price was typed in this tab and stays at 3,500,000; the bedrooms were not, so the card's 4
  // is taken.
  expect(getMandateDraft(key)).toMatchObject({ draft: { asking_price_aed: "3500000", beds: "4" } });
});

const PURCHASE = "client.mandate.create::c1";
/** The purchase that the conversation's form shows. */
const formShown = () => getMandateDraft(mandateDedupKey("purchase", "c1"));
/**
 * Types as the form would: into the mandate that it shows, or under the plain key while there is
 * none. The conversation is tied to that key before the words are written.
 */
const write = (typed: ReplyRecord) => {
  const key = formShown()?.dedup_key ?? PURCHASE;
  goOnWithMandate("purchase", "c1", key);
  upsertMandateDraft(key, { typed });
};

// `since` is typed after the sending, `recorded` is what the House holds, and `shown` is what the
// form must have. A `rest` is expected just where the typed terms differ from the recorded ones:
// funding that the record lacks, or 3,000,000 against 9,000,000.
test.each<[how: string, isSent: boolean, since: ReplyRecord, recorded: object, shown: object]>([
  ["whose answer was lost", true, {}, { budget_max: 3_000_000 }, { status: "confirmed" }],
  ["that a copy of the tab has sent", false, {}, { budget_max: 3_000_000 }, { status: "confirmed" }],
  [
    "that was changed after its answer was lost",
    true,
    { funding: "cash" },
    { budget_max: 3_000_000 },
    { status: "confirmed", rest: { draft: { budget_max: 3_000_000, funding: "cash" } } },
  ],
  [
    "that a copy of the tab has sent on other terms",
    false,
    {},
    { budget_max: 9_000_000 },
    { status: "confirmed", rest: { draft: { budget_max: 3_000_000 } } },
  ],
])("a mandate %s is there once, however often the House tells of it", async (_how, isSent, since, recorded, shown) => {
  write({ budget_max: 3_000_000 });
  // The request fails without any answer, so the page can't know whether the House has taken the
  // mandate.
  standInHouse({ "POST /client/requirements": () => Promise.reject(new TypeError("Failed to fetch")) });
  if (isSent) await submitMandate("purchase", "CL-1", { dedup_key: PURCHASE }).catch(() => {});
  write(since);
  // The record is matched to the draft by its `dedup_key`, also where this tab has sent nothing.
  const rows = [{ id: "CM-1", dedup_key: PURCHASE, status: "active", ...recorded }];
  // The same rows are told after a reload, again on the same page, and after another reload. None
  // of these rounds may change the outcome or bring up a `rest` that isn't expected.
  for (const isReloaded of [true, false, true]) {
    if (isReloaded) clean();
    followRecords("purchase", rows);
    expect(getMandateDraft(PURCHASE)).toMatchObject({ status: "confirmed", entity_id: "CM-1", draft: recorded });
    expect(formShown()).toMatchObject(shown);
    if (!("rest" in shown)) expect(formShown()?.rest).toBeUndefined();
  }
});

test.each([503, 422])(
  "what was typed into a saved draft is there after a reload, also if it was answered with %s",
  async (status) => {
    const row = { id: "CM-1", dedup_key: PURCHASE, status: "draft", budget_max: 5_000_000 };
    write({});
    followRecords("purchase", [row]);
    write({ budget_max: 6_000_000 });
    standInHouse({ "POST /client/requirements": { status } });
    await submitMandate("purchase", "CL-1", { dedup_key: PURCHASE }).catch(() => {});
    clean();
    // The House still tells of 5,000,000, in a new object as a fresh answer would bring it. The
    // 6,000,000 typed since must stand before it.
    followRecords("purchase", [{ ...row }]);
    expect(formShown()?.draft).toMatchObject({ budget_max: 6_000_000 });
  },
);

test.each([500, 503, 524])(
  "the form hears that its brief was recorded, although the House answered %s",
  async (status) => {
    const row = { id: "CM-1", dedup_key: `brief ${status}`, status: "active", draft_source: "A house by the sea" };
    const heard: string[] = [];
    // Counts only news that is both confirmed and marked as sent; other changes to the draft are
    // told by the same event.
    const stop = hear("zq:mandate-draft-sync", ({ record }) => {
      if (record.status === "confirmed" && record.sent) heard.push(record.entity_id);
    });
    standInHouse({ "POST /client/requirements": { status } });
    upsertMandateDraft(row.dedup_key, { mandate_type: "purchase" });
    // The sending still fails for its caller. The record that follows is what settles it, and the
    // form must hear of that exactly once.
    await expect(submitMandate("purchase", "CL-1", row)).rejects.toThrow();
    followRecords("purchase", [row]);
    stop();
    expect(heard).toEqual(["CM-1"]);
  },
);

test("a mandate that the member goes on with in another conversation isn't left in the first one", () => {
  write({ budget_max: 3_000_000 });
  goOnWithMandate("purchase", "c2", PURCHASE);
  upsertMandateDraft(PURCHASE, { typed: { funding: "cash" } });
  clean();
  expect(mandateDedupKey("purchase", "c2")).toBe(PURCHASE);
  // `formShown` looks at "c1", yet has the funding that was typed after the member moved to "c2":
  // both conversations share one draft.
  expect(formShown()?.draft).toMatchObject({ budget_max: 3_000_000, funding: "cash" });
  const row = { id: "CM-1", dedup_key: PURCHASE, status: "active", budget_max: 3_000_000, funding: "cash" };
  followRecords("purchase", [row]);
  for (const thread of ["c1", "c2"]) {
    expect(getMandateDraft(mandateDedupKey("purchase", thread))).toMatchObject({ status: "confirmed" });
  }
});

test.each<[what: string, leave: () => void]>([
  ["is saved", () => followRecords("purchase", [{ id: "CM-1", dedup_key: PURCHASE, status: "draft", budget_max: 1 }])],
  ["has lost its card", () => upsertMandateDraft(PURCHASE, { status: "dismissed" })],
])("a form stays with its mandate when that %s", (_what, leave) => {
  // A second purchase with words of its own gives the form something to slip to when the first one
  // is saved or dismissed.
  const other = newMandateDedupKey("purchase", "c1");
  upsertMandateDraft(other, { typed: { budget_max: 2 } });
  goOnWithMandate("purchase", "c1", PURCHASE);
  upsertMandateDraft(PURCHASE, { draft: { budget_max: 1 } });
  leave();
  expect(formShown()).toMatchObject({ dedup_key: PURCHASE, draft: { budget_max: 1 } });
});

test("the browser asks before the page goes with what was typed into a mandate, where it stores nothing", () => {
  // `dispatchEvent` returns false when a listener has cancelled the event, and cancelling
  // `beforeunload` is what makes the browser ask.
  const isAsked = () => !window.dispatchEvent(new Event("beforeunload", { cancelable: true }));
  // Replaced on the prototype, `setItem` fails for the tab's storage and the browser's lasting one
  // alike.
  const refused = vi.spyOn(Storage.prototype, "setItem").mockImplementation(() => {
    throw new DOMException("It is full.", "QuotaExceededError");
  });
  goOnWithMandate("purchase", "c1", newMandateDedupKey("purchase", "c1"));
  // A new key alone is nothing to lose, so there is no question yet, even though storing fails.
  expect(isAsked()).toBe(false);
  write({ budget_max: 3_000_000 });
  expect(isAsked()).toBe(true);
  refused.mockRestore();
});
