/*
 * Plays conversations sentence by sentence and looks at the card that each one brings, and at the
 * draft that is kept under the card's `dedup_key`. The tab's book of drafts carries what one
 * sentence said over to the next, so the order of the calls is part of each case. Listing cards
 * are handed from call to call by the test itself instead. Between tests the caches and the
 * session storage are emptied. The later tests share one store of cards among several devices,
 * swap the storage contents to change device, and move a fake clock so that each act has its own
 * time.
 */
import { afterEach, describe, expect, test, vi } from "vitest";
import { noteHouseTime } from "../../session/requests/houseTime";
import type { ReplyRecord } from "../../session/requests/replyFields";
import { SESSION_CACHE_CLEANERS } from "../../session/sessionCaches";
import type { MandateType } from "../records/mandateRecords";
import { saleFacts } from "../sales/toldOfSale";
import { listingEntry, listingPapers } from "./listingIntake";
import type { MandateCard } from "./mandateCard";
import { getMandateDraft, goOnWithMandate, mandateDedupKey, upsertMandateDraft } from "./mandateDraftStore";
import { followRecords, syncMandateCardDraft, takeStoredCards } from "./mandateNews";
import {
  beginListing,
  beginMandateForm,
  type MandateOffer,
  offerListingCard,
  offerMandateCard,
} from "./offerMandateCard";

/**
 * The plain key of a sale in conversation `c1`: the operation, then the conversation. A mandate
 * begun by `newMandateDedupKey` has the time in milliseconds as a third part.
 */
const SALE = "client.disposals.submit::c1";
/**
 * An empty `rows` is a list of the House that was read and has nothing on it; null is one that
 * couldn't be read. `given` is spread last and replaces whole fields, so a case that passes
 * `thread: { convId: "c2" }` has no local `id` any more.
 */
const offer = (given: Partial<MandateOffer>) =>
  offerMandateCard({ type: "disposal", thread: { id: "t1", convId: "c1" }, clientId: "CL-1", rows: [], ...given });

/**
 * Both steps are needed. With the storage alone cleared, `book()` would go on returning the book
 * that it holds in memory for the same seat; with the caches alone cleared, it would build the
 * book again from the kept text.
 */
const forget = () => {
  for (const clean of SESSION_CACHE_CLEANERS) clean({ apiBase: "" });
  sessionStorage.clear();
};
// Runs after a failed test as well, so a fake clock or a draft that one case leaves behind can't
// decide the next.
afterEach(() => {
  vi.useRealTimers();
  forget();
});

test("a later text changes only what it names, and leaves what the member has typed", () => {
  const first = offer({ text: "Sell my 3 bed villa in Dubai Hills for 4m", docs: [{ node_id: "d1", name: "Deed" }] });
  const { dedup_key } = first;
  expect(first).toMatchObject({
    thread_id: "c1",
    status: "pending_confirmation",
    args: { community: "Dubai Hills", building: "", beds: "3", asking_price_aed: "4000000", doc_node_ids: ["d1"] },
  });
  // `draft` is merged into what stands, whereas `docs` replaces the whole list, which takes the
  // deed away. The fields aren't passed as `typed`, so a sentence may still change them; these
  // three last because the next one names none of them.
  upsertMandateDraft(dedup_key, {
    draft: { asset_class: "villa", building: "Maple 2", notes: "By appointment" },
    docs: [],
  });

  // Both papers are offered, as if the conversation still had the first. The price is the one
  // field that the sentence names, and goes from 4000000 to 5000000.
  const later = offer({ text: "I want to sell it for 5m", docs: [{ node_id: "d1" }, { node_id: "d2" }] });
  expect(later.dedup_key).toBe(dedup_key);
  expect(getMandateDraft(dedup_key)).toMatchObject({
    draft: {
      asset_class: "villa",
      building: "Maple 2",
      notes: "By appointment",
      beds: "3",
      asking_price_aed: "5000000",
    },
    // The first one was removed by the member.
    docs: [{ id: "d2" }],
  });
});

const TENANCY = "Tenancy contract: Apartment 1103, Coral Terraces, Palm Jumeirah, for AED 210,000";
/**
 * A deed may place a home under another name than its owner uses. The table below expects Al
 * Thanyah Third to fit Emirates Hills, Al Barsha South Fourth to fit JVC, Wadi Al Safa 6 to fit
 * Arabian Ranches and Al Barsha South Third to fit Arjan.
 */
const DEED = "Dubai Land Department. Title deed: Villa 12, Al Thanyah Third";
/**
 * A file name and the member's own question surround what the deed says. The question counts too:
 * with “this” replaced by “my villa’s deed”, the same paper no longer goes with a townhouse in
 * JVC.
 */
const JVC_DEED = "scan.pdf\nDubai Land Department\nTitle deed: Villa 12, Al Barsha South Fourth\nIs this fine?";
const RANCHES_DEED = "Dubai Land Department. Title deed: Villa 12, Wadi Al Safa 6";
const ARJAN_DEED = "Title deed: Flat 12, Al Barsha South Third";
/**
 * The villa is told by the tenancy here, while the deed gives a mere number. That matters for the
 * kind of home: a villa on a deed also goes with the sale of a townhouse, but a villa in a tenancy
 * doesn't, nor does a townhouse in a tenancy go with the sale of a villa.
 */
const VILLA_TENANCY = "scan.pdf\nTenancy contract: Villa 12, Mudon. Title deed: 109/2023\nIs this fine?";

// A paper stays behind if it tells of another place or kind of home than the words. One that tells
// of no home, such as “passport.jpg”, goes along, and so does any of them with “Sell it”. “March”
// is a month here and contradicts no place. `isFiled` overrides a mismatch: the tenancy on the
// Palm goes with a flat in JVC when it is set, and stays behind when it isn't.
test.each<[text: string, tells: string, goes: boolean, isFiled?: boolean]>([
  ["i want to sell my villa in emirates hills for 16.5 million", TENANCY, false],
  ["Sell my flat in JVC", TENANCY, false],
  ["sell my flat in opera court", TENANCY, false],
  ["Sell my flat Heron Tower 1204", TENANCY, false],
  ["Sell my villa", TENANCY, false],
  ["Sell my flat in JVC", TENANCY, true, true],
  ["Sell my flat on the Palm", TENANCY, true],
  ["Sell my flat in Coral Terraces", TENANCY, true],
  ["sell my flat in coral terraces", TENANCY, true],
  ["Sell my flat in March", TENANCY, true],
  ["Sell it", TENANCY, true],
  ["i want to sell my villa in emirates hills for 16.5 million", DEED, true],
  ["Sell my villa in JVC", "My villa in Jumeirah Village Circle, is the deed fine?", true],
  ["Sell my villa in JVC", JVC_DEED, true],
  ["Sell my townhouse in JVC", JVC_DEED, true],
  ["Sell my townhouse in JVC", JVC_DEED.replace("this", "my villa’s deed"), false],
  ["Sell my townhouse in JVC", RANCHES_DEED, false],
  ["Sell my townhouse in Dubailand", RANCHES_DEED, false],
  ["Sell my townhouse in Arabian Ranches", RANCHES_DEED, true],
  ["Sell my townhouse in Dubai Hills", "Title deed: Villa, Hadaeq Sheikh Mohammed Bin Rashid", true],
  ["Sell my flat in JVC", JVC_DEED, false],
  ["Sell my villa in the Marina", JVC_DEED, false],
  ["Sell my villa in Dubailand", JVC_DEED, false],
  ["Sell my flat in Arjan", ARJAN_DEED, true],
  ["Sell my flat in JVC", ARJAN_DEED, false],
  ["Sell my townhouse in Mudon", VILLA_TENANCY, false],
  ["Sell my villa in Mudon", VILLA_TENANCY.replace("Villa", "Townhouse"), false],
  ["Sell my villa in JVC", "passport.jpg", true],
])("“%s” takes a paper along that tells “%s”: %s", (text, tells, goes, isFiled) => {
  const docs = [{ id: "d1", name: "scan.pdf", tells }];
  // The second call offers the paper again without `isFiled` and with words that name no home. The
  // first decision has to hold in both directions: a paper that was kept out stays out, and one
  // that was taken isn't dropped.
  expect(offer({ text, docs, isFiled }).docs).toHaveLength(goes ? 1 : 0);
  // Nor does it come with the words that follow.
  expect(offer({ text: "make it 17 million", docs }).docs).toHaveLength(goes ? 1 : 0);
});

const MARINA = { community: "Dubai Marina", building: "Marina Crest Tower" };
/**
 * `d1204` and `l1204` tell of the same flat in different words: one says Marina Crest Tower in
 * Dubai Marina with 2 beds, the other Marina Crest in JBR with 3. `plan` names the building but no
 * unit, so it can belong to 807 as well as to 1204. `passport` tells of no home and goes with each
 * sale.
 */
const PAPERS = [
  { id: "d807", home: { ...MARINA, unit_no: "807", size_sqft: "950", title_deed_ref: "8071/2021" } },
  { id: "plan", home: { building: "Marina Crest Tower", size_sqft: "1100" } },
  { id: "d1204", home: { ...MARINA, unit_no: "1204", size_sqft: "1450", beds: "2" } },
  {
    id: "l1204",
    home: { community: "JBR", building: "Marina Crest", unit_no: "Unit 1204", title_deed_ref: "12041/2019", beds: "3" },
  },
  { id: "canal", home: { community: "Business Bay", building: "Canal Heights", unit_no: "2406", size_sqft: "700" } },
  { id: "villa", home: { community: "Al Thanyah Fourth", unit_no: "Villa 27", title_deed_ref: "5517/2012" } },
  { id: "passport" },
];
const ALL = PAPERS.map(({ id }) => id);
/**
 * Put together from two papers: the size comes from `d1204` and the title deed from `l1204`. The
 * 1100 sqft of `plan`, which names no unit, must not take the place of 1450. The beds, on which
 * the two papers disagree, aren't checked.
 */
const OF_1204 = { unit_no: "1204", size_sqft: "1450", title_deed_ref: "12041/2019" };

// Papers fill in fields once the words single out one home. “Marina Crest” rules out the canal
// flat and the villa, but 807 and 1204 both remain, so unit and size stay empty. In the rows with
// `ALL` no home is singled out: every paper goes along and the listed fields stay empty.
test.each<[texts: string[], ids: string[], told: object]>([
  [["Sell flat 1204 in Marina Crest"], ["plan", "d1204", "l1204", "passport"], OF_1204],
  [["sell my flat in canal heights"], ["canal", "passport"], { unit_no: "2406", size_sqft: "700" }],
  [["Sell my Canal Heights apartment"], ["canal", "passport"], { unit_no: "2406", size_sqft: "700" }],
  [["Sell my flat in The Greens"], ALL, { unit_no: "", community: "", title_deed_ref: "" }],
  [["Sell my villa in the Springs"], ALL, { unit_no: "", title_deed_ref: "" }],
  [["Sell my flat at the best price"], ALL, { unit_no: "", size_sqft: "", community: "" }],
  [["Sell my flat in Marina Crest"], ["d807", "plan", "d1204", "l1204", "passport"], { unit_no: "", size_sqft: "" }],
  [["Sell my flat", "it is flat 1204"], ["plan", "d1204", "l1204", "passport"], OF_1204],
  [["Sell flat 807", "sorry, I meant flat 1204"], ["plan", "d1204", "l1204"], OF_1204],
])("of the papers of four homes, %j takes %j and what they tell", (texts, ids, told) => {
  const [first = "", ...more] = texts;
  offer({ text: first });
  let card = offer({ text: "Here are the papers", docs: PAPERS, isFiled: true });
  // All papers are offered with each sentence, since one that didn't fit the first home may fit
  // the corrected one.
  for (const text of more) card = offer({ text, docs: PAPERS });
  expect(card.args).toMatchObject(told);
  // Sets leave the order of the papers open. `passport` is added to the expectation of each row,
  // so it is required even where the row doesn't list it.
  expect(new Set(getMandateDraft(card.dedup_key)?.docs.map(({ id }) => id))).toEqual(new Set([...ids, "passport"]));

  // The same words have to lead to the same papers and fields on a listing card. It is begun in
  // `c2`, where the draft that was just made in `c1` isn't among the conversation's mandates.
  const sale = { type: "disposal", thread: { convId: "c2" }, clientId: "CL-1", rows: [], docs: PAPERS } as const;
  let listing = beginListing({ ...sale, text: first }, { docs: PAPERS, prefill: saleFacts(first) });
  // The card that stands is handed in each time and the answer takes its place; `?? listing` keeps
  // the old one when a sentence brings no new card.
  for (const text of more) listing = offerListingCard({ ...sale, text }, [listing], { docs: [] }) ?? listing;
  expect(listingEntry(listing.prefill)).toMatchObject(told);
  expect(new Set(listingPapers(listing))).toEqual(new Set([...ids, "passport"]));
});

test("after a recorded sale, another property gets a card of its own", () => {
  const { dedup_key } = offer({ text: "Sell my villa in Dubai Hills", docs: [{ id: "d1" }] });
  // A status other than "draft" also makes `upsertMandateDraft` drop what was marked as typed,
  // while the draft's own fields stay. That is why the recorded card can still show Dubai Hills.
  upsertMandateDraft(dedup_key, { status: "confirmed", entity_id: "DP-1" });
  expect(offer({ text: "How will you sell it?" })).toMatchObject({
    dedup_key,
    status: "confirmed",
    mandate_ref: "DP-1",
    args: { community: "Dubai Hills" },
  });

  // Neither extra may get into the second card: `d1` went with the first home, and “9 bed” was
  // said before this one was named. A studio has `beds: "0"`, which is an answer, whereas "" means
  // that nothing is known of the beds.
  const second = offer({ text: "for sale too: studio in Meydan", docs: [{ id: "d1" }], earlierText: "sell, 9 bed" });
  expect(second.dedup_key).not.toBe(dedup_key);
  expect(second).toMatchObject({
    status: "pending_confirmation",
    args: { community: "Meydan", beds: "0", doc_node_ids: [] },
  });
  // “it” fits both homes. `mandateMeant` ranks a mandate that waits (1) before a recorded one (2,
  // as no `newest` is given here), so the price goes to the studio.
  expect(offer({ text: "sell it for 1m" }).dedup_key).toBe(second.dedup_key);
  expect(getMandateDraft(dedup_key)).toMatchObject({ status: "confirmed", draft: { community: "Dubai Hills" } });
});

test("the next home takes what its own deed tells also where it is named by its community alone", () => {
  // `canal` is the one paper in Business Bay, so the community is enough to find building, unit
  // and size. “Marina Crest” in the table above isn't, as two flats share it.
  const { args } = offer({ text: "Sell my flat in Business Bay too, for 1.9 million", docs: PAPERS });
  expect(args).toMatchObject({ building: "Canal Heights", unit_no: "2406", size_sqft: "700" });
});

/**
 * The row has no `dedup_key` unless a case adds one, and that one belongs to conversation `c9`.
 * The sale therefore has to be recognised by its building and unit and not by its key.
 */
const ON_RECORD = { id: "DP-8", building: "Acacia Rise", unit_no: "907", community: "Dubai Hills Estate" };
// Both building and unit have to be named. 907 is no unit in “907,000” or “907 sqft”, “Acacia Rise
// 2” is another building, and Sharjah contradicts the community. Naming the home isn't enough
// either where the words ask to sell a different one, as after “Besides” or before “not”. A row
// that is inactive or still a draft isn't taken for a standing sale.
test.each<[text: string, isKnown: boolean, sale?: object]>([
  ["Please sell Acacia Rise 907, I would take 1.7 million for it", true],
  ["please sell acacia rise 907", true],
  ["Sell 907 Acacia Rise", true],
  ["I also want to sell my 1 bed flat in Acacia Rise, unit 907", true],
  ["My flat is Acacia Rise 907, I want to sell it", true],
  ["Sell Acacia Rise 907", true, { dedup_key: "client.disposals.submit::c9::1" }],
  ["Sell Acacia Rise 907", false, { active: false }],
  ["Sell Acacia Rise 907", false, { status: "draft" }],
  ["Sell my flat in Acacia Rise", false],
  ["Sell my flat in Acacia Rise, unit 908", false],
  ["Sell my flat in Acacia Rise for 907,000", false],
  ["Sell my flat in Acacia Rise, 907 sqft", false],
  ["Sell my flat in Acacia Rise 2, unit 907", false],
  ["Sell my apartment 907 in Dubai Hills", false],
  ["Sell my flat in Sharjah, Acacia Rise 907", false],
  ["Besides Acacia Rise 907 I want to sell my villa", false],
  ["Sell my villa, not Acacia Rise 907", false],
])("beside the sale of Acacia Rise 907, “%s” means that one: %s (%j)", (text, isKnown, sale) => {
  const rows = [{ ...ON_RECORD, ...sale }];
  const card = offer({ text, rows });
  expect(card).toMatchObject(isKnown ? { status: "confirmed", ref: "DP-8" } : { status: "pending_confirmation" });
  // What comes next of it begins no other.
  if (isKnown) expect(offer({ text: "sell it for 1.6 million", rows }).dedup_key).toBe(card.dedup_key);
  // A sale on record must not hold the conversation: a home in another place gets a draft, whether
  // or not the sentence before it meant the recorded one.
  expect(offer({ text: "Sell my villa in Meydan", rows }).status).toBe("pending_confirmation");
});

test("a second property that is named before the first is submitted leaves the first card as it is", () => {
  const first = offer({ text: "I want to sell my 3 bed villa in Dubai Hills for 9m" }).dedup_key;
  const second = offer({ text: "I also want to sell my studio in JLT" });
  // The 9m of the villa must not turn up on the studio. The price is empty until a sentence gives
  // one for this home.
  expect(second).toMatchObject({ args: { community: "JLT", beds: "0", asking_price_aed: "" } });
  expect(offer({ text: "sell it for 1m" }).dedup_key).toBe(second.dedup_key);
  // The studio was touched last, but the place and the kind lead back to the villa. Its 3 beds,
  // which this sentence doesn't mention, stay.
  expect(offer({ text: "Sell my villa in Dubai Hills for 8m" })).toMatchObject({
    dedup_key: first,
    args: { beds: "3", asking_price_aed: "8000000" },
  });
  // “another” begins a mandate although a villa is waiting already. Neither the place nor the beds
  // of that villa go over to it.
  const third = offer({ text: "I want to sell another villa" });
  expect([first, second.dedup_key]).not.toContain(third.dedup_key);
  expect(third).toMatchObject({ args: { community: "", beds: "" } });
});

test("what is told below the card of a sale stays with it, also where it corrects the place", () => {
  const { dedup_key } = offer({ text: "List my villa in Dubai Hills" });
  offer({ text: "5 bedrooms, 9 million" });
  offer({ text: "it has 6 baths" });
  // Meydan contradicts Dubai Hills, and in an order to sell that would begin a second card. These
  // words just tell of the home at hand, for which `mandateMeant` falls back on the likeliest
  // mandate instead of returning undefined.
  expect(offer({ text: "no, it's in Meydan" })).toMatchObject({
    dedup_key,
    args: { asset_class: "villa", community: "Meydan", beds: "5", baths: "6", asking_price_aed: "9000000" },
  });
});

/**
 * As a first sentence this gives 2 beds, JVC and 2400000, the values from which the rows below
 * depart.
 */
const JVC = "I want to sell my 2 bed apartment in JVC for 2.4m";
test.each<[order: string, told: string, changes: object]>([
  [
    "I want to sell my home for 3m",
    "it's a penthouse in Downtown",
    { asset_class: "penthouse", community: "Downtown" },
  ],
  ["I want to sell my flat in Marina", "it's in Marina Gate, unit 12B", { community: "Marina Gate", unit_no: "12B" }],
  ["Sell my apartment", "I would take 1.7 million for it", { asking_price_aed: "1700000" }],
  ["Sell my apartment", "I'd take 100k off", {}],
  [JVC, "I would take 2.2 million for it", {}],
  ["Sell my apartment", "two bedrooms and 850,000", { beds: "2", asking_price_aed: "850000" }],
  [JVC, "2.2m please", { asking_price_aed: "2200000" }],
  [JVC, "I’d like around 2.2 million for it", { asking_price_aed: "2200000" }],
  [JVC, "sorry, 2.2", { asking_price_aed: "2200000" }],
  [JVC, "it's rented for 90k, lower it to 2.2m", { asking_price_aed: "2200000" }],
  [JVC, "it's actually a 3 bed", { beds: "3" }],
  [JVC, "not JVC, JBR", { community: "JBR" }],
  [JVC, "Sorry, I meant my flat in JLT", { community: "JLT" }],
  [JVC, "I bought my new villa already, lower the price to 2.2m", { asking_price_aed: "2200000" }],
  ["Sell my apartment", "the size is 1100 sqft not 1000", { size_sqft: "1100" }],
  // None of these tells of this home, or corrects it.
  [JVC, "it's rented for 300k", {}],
  [JVC, "lower it by 100k", {}],
  [JVC, "I'd accept 2.2 million", {}],
  [JVC, "it was 1.9m", {}],
  [JVC, "my neighbour got more, 2.9 million", {}],
  [JVC, "my friend sold her flat in JVC for 2.5m", {}],
  [JVC, "should I lower it to 2m", {}],
  [JVC, "in Marina prices are higher", {}],
  [JVC, "my villa has 5 bedrooms", {}],
  ["Sell my flat in Opera Court", "my villa has 5 bedrooms", {}],
  [JVC, "3 bedrooms, 2.9m in Marina", {}],
  [JVC, "actually, a villa in Meydan would suit us better afterwards", {}],
  ["Sell my apartment", "it's close to the Marina", {}],
  ["Sell my apartment", "+971 50 123 4567", {}],
  ["Sell my apartment", "5 years ago I paid 1.5m", {}],
  ["Sell my apartment", "a villa would be nice afterwards", {}],
])("“%s”, then “%s” changes %j", (order, told, changes) => {
  const { dedup_key, args } = offer({ text: order });
  // `expectation_aed` is taken out and so isn't compared, because a new price may change it as
  // well. Each other field of the first card must come back unchanged unless `changes` names it.
  const { expectation_aed: _, ...before } = Object(args);
  expect(offer({ text: told })).toMatchObject({ dedup_key, args: { ...before, ...changes } });
});

test("no sentence changes what the member has typed, in another window neither", () => {
  const { dedup_key } = offer({ text: JVC });
  // An emptied field counts as typed too: `beds: ""` has to withstand “3 bedrooms”. Since just the
  // asking price was typed, the expectation keeps the 2400000 of the sentence.
  upsertMandateDraft(dedup_key, { typed: { asking_price_aed: "2500000", beds: "" } });
  const kept = { asking_price_aed: "2500000", expectation_aed: "2400000", beds: "" };
  let card = offer({ text: "850k" });
  for (const text of ["no, 3 bedrooms", "sell it for 2m"]) {
    // The check comes before the next sentence, so each round looks at the card of the one before:
    // first that of “850k”, then that of “no, 3 bedrooms”. The card of the last sentence is
    // checked after the loop.
    expect(card).toMatchObject({ dedup_key, args: kept });
    // All that another window has is the card, as the House keeps it.
    forget();
    // The book is empty at this point, so the typed values have to come from the card.
    // `syncMandateCardDraft` lays the card's `typed` over the draft and keeps it as typed, which
    // protects it from the next sentence too.
    syncMandateCardDraft(card);
    card = offer({ text });
  }
  expect(card).toMatchObject({ dedup_key, args: kept });
});

// A new card is due when the words contradict the standing home, or say “other”, “another” or
// “also”. Being more or less exact is no contradiction: a flat in Burj Vista goes with one in
// Downtown, but one in JLT doesn't go with Burj Vista. Units 2203 and 1807 of one building are two
// homes. “March”, “one month” and “newly renovated” stand where a name could stand, but name no
// place.
test.each<[first: string, next: string, isOwn: boolean]>([
  [JVC, "Sell my other flat for 1.2 million", true],
  [JVC, "I also want to sell my apartment", true],
  [JVC, "and sell another one in JVC for 900k", true],
  ["Sell my flat in Opera Court", "Sell my flat in Heron Tower", true],
  ["Sell my flat in Opera Court", "i want to sell my flat in coral terraces for 9.8 million", true],
  ["sell my flat in opera court", "sell my flat in coral terraces", true],
  ["Sell my flat in Opera Court", "sell my Coral Terraces flat for 9.8m", true],
  ["Sell my flat in Opera Court", "sell the coral terraces flat for 9.8m", true],
  ["sell my opera court flat", "Sell my apartment Coral Terraces 1103 for 9.8m", true],
  ["Sell my flat in Opera Court", "sell my opera court flat for 9.8m", false],
  ["Sell my Burj Vista apartment in Downtown for 3.2m", "sell my burj vista apartment for 3m", false],
  ["sell my flat in downtown", "sell my burj vista flat for 3m", false],
  ["sell my flat in downtown", "Sell my apartment Burj Vista 1204 for 3m", false],
  ["Sell my flat in Opera Court", "sell my big bright flat for 9.8m", false],
  ["Sell my flat in Opera Court", "sell my newly renovated flat for 9.8m", false],
  [JVC, "Sell my flat in March for 2.3 million", false],
  [JVC, "sell my flat in the new year", false],
  [JVC, "I want to sell my flat in one month for 1.2m", false],
  ["Sell my flat in Opera Court", "I need to sell my flat on short notice, 9.5m is ok", false],
  [JVC, "Please sell my flat in Heron Tower", true],
  [JVC, "sell my apartment in Jumeirah Village Circle for 2.2m", false],
  ["Sell my flat in Marina Gate, unit 2203, for 2.2m", "Sell my flat in Marina Gate, unit 1807, for 2.3m", true],
  ["Sell my flat 1204 in Burj Vista for 3.2m", "Sell my flat 807 in Burj Vista for 3m", true],
  ["sell my apartment in princess tower, dubai marina", "sell my apartment in princess tower for 2.1m", false],
  ["sell my flat in burj vista", "sell my flat in jlt", true],
  ["Create a mandate for a villa in Meydan", "Create a mandate for a villa in JVC", true],
  ["Create a mandate for a villa in Meydan", "Create another mandate for a villa", true],
  ["Create a mandate for a villa in Meydan", "Open another purchase mandate, 2 million", true],
  ["Create a mandate for a villa in Meydan", "Create a mandate for a villa, up to 9 million", false],
])("after “%s”, “%s” gets a card of its own: %s", (first, next, isOwn) => {
  // The rows carry no type of their own: a first sentence with the word “mandate” is a purchase
  // here, any other a sale.
  const type = first.includes("mandate") ? "purchase" : "disposal";
  const { dedup_key } = offer({ type, text: first });
  const before = getMandateDraft(dedup_key);
  expect(offer({ type, text: next }).dedup_key !== dedup_key).toBe(isOwn);
  // `upsertMandateDraft` puts a new object into the book at each call, even for an empty patch.
  // Being the very same object therefore proves that the first draft wasn't written to at all,
  // which equal fields wouldn't.
  if (isOwn) expect(getMandateDraft(dedup_key)).toBe(before);
});

// The second home was touched last, so a price that reaches the first one shows that the words
// were matched to it, be it by beds, place or kind. Where a sentence has two prices, each has to
// stay with its own home: “The villa stays at 9m, lower the flat to 880k” changes the flat alone.
test.each<[first: string, second: string, told: string, prices: string[]]>([
  [JVC, "Sell my 3 bedroom flat in JVC for 1.9m", "Lower the 2 bed to 2.3m, it's urgent", ["2300000", "1900000"]],
  ["Sell my villa in Meydan for 9m", "Sell my villa in Mudon for 4m", "The Meydan villa: 8.5m", ["8500000", "4000000"]],
  [
    "sell my villa in meydan for 9m",
    "sell my villa in mudon for 4m",
    "make the mudon villa 3m",
    ["9000000", "3000000"],
  ],
  ["Sell my shop in JLT for 3m", "Sell my office for 4m", "Make the shop in JLT 2.9m", ["2900000", "4000000"]],
  ["Sell my house for 7m", "Sell my flat in JLT for 1.4m", "6.9 million for the house", ["6900000", "1400000"]],
  ["Sell my studio in JLT for 900k", "Sell my flat in JLT for 1.4m", "my flat should cost 1.3m", ["900000", "1300000"]],
  [
    "Sell my villa in Meydan for 9m",
    "Thanks for the villa, now sell my flat in JVC for 900k",
    "The villa stays at 9m, lower the flat to 880k",
    ["9000000", "880000"],
  ],
  // None of the two.
  [
    "Sell my flat in JVC for 1m",
    "Sell my flat in JLT for 2m",
    "Lower the flat in mirdif to 800k",
    ["1000000", "2000000"],
  ],
  [
    "Sell my flat in Sharjah for 600k",
    "Sell my flat in Ajman for 400k",
    "The Sharjah one for 590k",
    ["600000", "400000"],
  ],
  // What others got is no price that is asked.
  [
    "Sell my flat in Marina Gate for 2m",
    "Sell my villa in Meydan for 9m",
    "The flat in Marina Gate sold for 2.4m",
    ["2000000", "9000000"],
  ],
])("after “%s” and “%s”, “%s” leaves the prices at %j", (first, second, told, prices) => {
  // The keys are taken before `told` is said, and both prices are read from the book afterwards. A
  // change that lands on the wrong home is thus seen as well as one that is missing.
  const keys = [first, second].map((text) => offer({ text }).dedup_key);
  offer({ text: told });
  expect(keys.map((key) => getMandateDraft(key)?.draft.asking_price_aed)).toEqual(prices);
});

// A kind may become more exact but not less: a house that is then called a villa becomes one,
// whereas a penthouse that is then called an apartment remains a penthouse. “home” leaves the kind
// open, so even an office can follow it.
test.each<[first: string, again: string, args: object]>([
  [
    "Sell my flat in JVC",
    "Sell my 2 bedroom flat for 1.2m",
    { community: "JVC", beds: "2", asking_price_aed: "1200000" },
  ],
  ["Sell my house in Mirdif", "Sell my villa for 4m", { asset_class: "villa", community: "Mirdif" }],
  ["Sell my beautiful villa in Meydan for 9m", "Sell my big villa for 8m", { asking_price_aed: "8000000" }],
  [
    "Sell my penthouse in Marina",
    "Sell my apartment for 8m",
    { asset_class: "penthouse", asking_price_aed: "8000000" },
  ],
  ["I want to sell", "my flat in JVC", { community: "JVC" }],
  ["Sell my home", "It's my office in DIFC, asking 4m", { asset_class: "commercial", community: "DIFC" }],
])("“%s” and “%s” are one sale", (first, again, args) => {
  const { dedup_key } = offer({ text: first });
  expect(offer({ text: again })).toMatchObject({ dedup_key, args });
});

test("a home that is offered by its deed is told from the others like them", () => {
  const sale = { type: "disposal", thread: { convId: "c1" }, clientId: "CL-1", rows: [] } as const;
  const docs = [{ id: "deed" }];
  let cards = [beginListing({ ...sale, text: "Sell this for 5m" }, { docs, prefill: { expectation_aed: "5000000" } })];
  // The listing card is asked first, and a sentence that it doesn't take goes on to `offer`. The
  // answer shows who took it: a listing's `prefill` has the price as `expectation_aed`, while the
  // cases for a draft look at `asking_price_aed` in its `args`.
  const say = (text: string, rows: ReplyRecord[] = []) => {
    const card = offerListingCard({ ...sale, text, rows }, cards, { docs: [] });
    if (card) cards = [card];
    return card ? card.prefill : offer({ text, rows }).args;
  };
  expect(say("Make it 5.2 million")).toEqual({ expectation_aed: "5200000" });
  expect(say("Sell my office in DIFC for 4 million")).toMatchObject({ community: "DIFC", doc_node_ids: [] });
  // “it” is the office now, which was spoken of last; the line after this one makes sure that the
  // listing still stands at 5.2 million.
  expect(say("Make it 4.2 million")).toMatchObject({ community: "DIFC", asking_price_aed: "4200000" });
  expect(cards[0]?.prefill).toEqual({ expectation_aed: "5200000" });
  // The words tell what the scan shows.
  expect(say("I want to sell my villa in Meydan")).toMatchObject({ asset_class: "villa", expectation_aed: "5200000" });
  // The row carries the deed of the listing, so that home is on record by now. The 5 million of
  // the next sentence must not be taken up, and the price remains 5200000.
  const recorded = [{ id: "DP-1", status: "submitted", doc_node_ids: ["deed"] }];
  expect(say("Lower the villa to 5 million", recorded)).toMatchObject({ expectation_aed: "5200000" });
});

test.each([
  ["Mudon", "Make the Mudon villa 3.9 million"],
  ["Jumeirah Village Circle", "Lower the villa in JVC to 3.9 million"],
])("a home that its deed places in %s is meant by “%s”, and not the villa beside it", (community, text) => {
  const sale = { type: "disposal", thread: { convId: "c1" }, clientId: "CL-1", rows: [] } as const;
  // There is no kind of home in what the deed tells, so “villa” contradicts nothing, and the place
  // can decide.
  const prefill = { community, building: "Bloom Towers", unit_no: "305", expectation_aed: "4000000" };
  const card = beginListing({ ...sale, text: "Sell this for 4m" }, { docs: [{ id: "deed" }], prefill });
  // Begun after the listing and a villa by its own words, this one would be the likelier choice if
  // the place in the sentence didn't count. Its price has to be untouched at the end.
  const villa = offer({ text: "Sell my villa in Meydan for 9m" }).dedup_key;
  expect(offerListingCard({ ...sale, text }, [card], { docs: [] })?.prefill).toMatchObject({
    ...{ community, expectation_aed: "3900000" },
  });
  expect(getMandateDraft(villa)?.draft.asking_price_aed).toBe("9000000");
});

test("a villa takes over neither the place nor the price of the flat that was named before", () => {
  // A “home” can still turn out to be anything, so the apartment of the next sentence goes on
  // under the same key. A villa after that apartment can't, and begins its own.
  const vague = offer({ text: "I want to sell my home" });
  const flat = offer({ text: "Sell my apartment in Marina Gate for 2.4 million" });
  expect(flat.dedup_key).toBe(vague.dedup_key);
  const villa = offer({ text: "Put my villa on the market" });
  expect(villa).toMatchObject({ args: { asset_class: "villa", community: "", asking_price_aed: "" } });
  // An apartment is kept as `residential`, yet the word still leads back to it past the villa,
  // which was touched later.
  expect(offer({ text: "Sell the apartment for 2.5m" })).toMatchObject({
    dedup_key: flat.dedup_key,
    args: { asset_class: "residential", community: "Marina Gate", asking_price_aed: "2500000" },
  });
  // Once the villa is recorded, a penthouse must not be taken for that sale and answered with its
  // confirmed card.
  upsertMandateDraft(villa.dedup_key, { status: "confirmed", entity_id: "DP-1" });
  expect(offer({ text: "Put my penthouse up for sale" })).toMatchObject({ status: "pending_confirmation" });
});

test("after a reload the House's list tells what is recorded", () => {
  // Neither row says when it was created. `touchRecorded` gives such a mandate the time 0, and
  // `keysTouched` turns the list round before its stable sort, so that among equal times the row
  // that was read last comes first: DP-2.
  const rows = [
    { id: "DP-1", dedup_key: SALE, community: "Deira" },
    { id: "DP-2", dedup_key: `${SALE}::1790000000000`, community: "Meydan" },
  ];
  expect(offer({ text: "sell it soon", rows })).toMatchObject({ entity_id: "DP-2", args: { community: "Meydan" } });
  // A press without words begins a mandate of its own. Deira, from the earlier text, is on record
  // already and must not be filled in again, and the new key has to differ from those of both
  // rows.
  const pressed = offer({ pressed: true, rows, earlierText: "sell my villa in Deira" });
  expect(pressed).toMatchObject({ status: "pending_confirmation", args: { community: "" } });
  expect(rows.map(({ dedup_key }) => dedup_key)).not.toContain(pressed.dedup_key);
  // While the list can't be read, the plain key may be taken.
  const unsure = offer({ thread: { convId: "c2" }, text: "Sell my villa", rows: null }).dedup_key;
  // The digits at the end show a key from `newMandateDedupKey`; a plain one would end with `::c2`.
  // The next sentence has to find that same draft again although the list still can't be read.
  expect(unsure).toMatch(/::c2::\d+$/);
  expect(offer({ thread: { convId: "c2" }, text: "Sell my villa in JLT", rows: null }).dedup_key).toBe(unsure);
});

test("a purchase begins with what the conversation has said, and goes on once it is open at the House", () => {
  const wish = {
    type: "purchase",
    earlierText: "Find me a 2 bed apartment in Dubai Marina under AED 3,000,000",
  } as const;
  // The thread has just its local id here, as before it is open at the House. The last offer of
  // this test uses the default thread, which has `t1` together with `c1`, and must come to the
  // same key. A purchase keeps its amounts as numbers and its places as a list, where a sale has
  // texts.
  const card = offer({ ...wish, thread: { id: "t1" }, pressed: true });
  expect(card).toMatchObject({
    args: { areas: ["Dubai Marina"], beds_min: 2, budget_max: 3_000_000, property_type: "apartment" },
  });
  const instructed = { type: "purchase", thread: { id: "t2" }, clientId: "CL-1" } as const;
  expect(
    offer({ ...instructed, text: "Please draft a purchase mandate for a villa in Meydan, max AED 5m" }),
  ).toMatchObject({
    args: { areas: ["Meydan"], budget_max: 5_000_000, property_type: "villa" },
  });
  // The earlier text is given again with the next press and still says Dubai Marina. It serves to
  // begin a mandate and must not overwrite what stands in one.
  upsertMandateDraft(card.dedup_key, { draft: { areas: ["Deira"], tenure: "ready" } });
  const again = offer({ ...wish, pressed: true });
  expect(again).toMatchObject({ dedup_key: card.dedup_key, args: { areas: ["Deira"], tenure: "ready" } });
});

test("a card never goes under the key of a draft that the House keeps, but one that stands goes on", () => {
  const key = "client.mandate.create::c1";
  const saved = { type: "purchase", rows: [{ id: "CM-1", dedup_key: key, status: "draft" }] } as const;
  // The House records one mandate for each key, so a new wish under the key of CM-1 would run into
  // that draft. It therefore gets a key of its own.
  const begun = offer({ ...saved, text: "Draft a purchase mandate for a villa in Meydan" });
  expect(begun.dedup_key).not.toBe(key);
  expect(begun).toMatchObject({ status: "pending_confirmation", args: { areas: ["Meydan"] } });
  upsertMandateDraft(key, { entity_id: "CM-1", draft: { areas: ["Deira"] } });
  // The same row goes in again, and it says nothing of areas. Neither that nor the press may empty
  // the “Deira” that was written under the House's key.
  offer({ ...saved, pressed: true });
  expect(getMandateDraft(key)).toMatchObject({ status: "draft", draft: { areas: ["Deira"] } });
});

const STUDIO = "I want to sell my studio in JLT for 900k";
const OFFICE = "Sell my office in DIFC for 4 million";

/** A conversation as the House keeps it for a member's devices, each of which has a tab of its own. */
function devices() {
  // The cards that all devices share, oldest first: a Map keeps the order in which keys were put
  // in, and its last key is used as the newest card.
  const stored = new Map<string, MandateCard>();
  // What the session storage of each device held when it was last in front. The first device goes
  // by the name "".
  const tabs = new Map<string, [string, string][]>();
  const rows: ReplyRecord[] = [];
  let shown = "";
  // Looks a home up by the place on its stored card. One without a card gives "", for which there
  // is no draft and a change does nothing.
  const keyOf = (place: string) => [...stored.values()].find(({ args }) => args.community === place)?.dedup_key ?? "";
  const type = (dedupKey: string, typed: ReplyRecord) => {
    // A minute passes before each act, so that no two of them share a time and the order in which
    // mandates were touched is plain.
    vi.advanceTimersByTime(60_000);
    goOnWithMandate(dedupKey.startsWith("client.disposals") ? "disposal" : "purchase", "c1", dedupKey);
    upsertMandateDraft(dedupKey, { typed });
  };
  return {
    stored,
    draftOf: (place: string) => getMandateDraft(keyOf(place))?.draft,
    /** The tab of a device comes to the front, and its page is loaded anew. */
    reload(device = shown, listFirst = false) {
      // The storage is put away before it is cleared and before that of `device` is looked up.
      // With no other device named, the tab thus gets its own contents back, as in a plain reload;
      // a device that hasn't been in front starts empty.
      tabs.set(shown, Object.entries(sessionStorage));
      forget();
      for (const [key, text] of tabs.get(device) ?? []) sessionStorage.setItem(key, text);
      shown = device;
      // The list and the cards may arrive in either order. Taken first, the list records mandates
      // of which the book may know nothing yet, and the cards then have to fit in with them.
      if (listFirst) followRecords("disposal", rows);
      takeStoredCards([...stored.values()], "c1", true);
    },
    say(text: string, type: MandateType = "disposal") {
      vi.advanceTimersByTime(60_000);
      const card = offer({ type, text, rows, newest: [...stored.keys()].at(-1) });
      // Setting a key that a Map has already leaves it in its old place. Deleting it first moves
      // the card to the end, where the next sentence finds the newest one.
      stored.delete(card.dedup_key);
      // The round trip through JSON keeps what a stored card could keep: undefined fields fall
      // away, and no object is shared with the book.
      stored.set(card.dedup_key, JSON.parse(JSON.stringify(card)));
      return card;
    },
    type,
    write: (place: string) => type(keyOf(place), { title_deed_ref: "12/2024" }),
    dismiss(place: string) {
      // The key has to be read first, since it is found by way of the card that is deleted below.
      const key = keyOf(place);
      upsertMandateDraft(key, { status: "dismissed" });
      stored.delete(key);
    },
    send(place: string) {
      vi.advanceTimersByTime(60_000);
      const dedup_key = keyOf(place);
      const row = { ...getMandateDraft(dedup_key)?.draft, created: new Date().toISOString() };
      // The length is read before the push, so the first id is DP-0. `followRecords` skips rows by
      // the identity of the object, which is why the list grows and its rows aren't copied.
      rows.push({ ...row, id: `DP-${rows.length}`, dedup_key, status: "submitted" });
      followRecords("disposal", rows);
    },
  };
}

const HILLS = "I want to sell my 5 bedroom villa in Dubai Hills for 9 million";
const LOWER = "Lower the price of the studio in JLT to 850k";
/**
 * Names no home, so the order of the cards decides. With DIFC sent, the newest card is a recorded
 * one, which `mandateMeant` ranks first (0), and no price changes. With JLT sent, the newest card
 * is still that of DIFC, which waits and takes the price.
 */
const PRICE = "Make it 1.2 million";

/** What was done since both homes were named, whose price the words then change, and "" where that one is sent. */
const WHOSE: [since: string[], told: string, whose: string][] = [
  [[], PRICE, "DIFC"],
  [["write", "JLT"], PRICE, "JLT"],
  [["dismiss", "DIFC"], PRICE, "JLT"],
  [["dismiss", "JLT"], PRICE, "DIFC"],
  [["send", "DIFC"], PRICE, ""],
  [["send", "DIFC"], LOWER, "JLT"],
  [["send", "JLT"], PRICE, "DIFC"],
  [["say", LOWER, "send", "JLT"], PRICE, ""],
  [["say", HILLS, "send", "Dubai Hills"], PRICE, ""],
  [["say", HILLS], "850k for the studio", "JLT"],
  [["say", HILLS, "send", "JLT"], "Lower the villa's price to 8.5 million", "Dubai Hills"],
];

// Each `look` runs before a sentence and may replace all that the tab has in memory; the outcome
// has to be the same. "" in the third entry is the name of the first device, given so that the
// second argument can be set.
describe.each<[seen: string, look: (house: ReturnType<typeof devices>) => void]>([
  ["on the open page", () => {}],
  ["after a reload", ({ reload }) => reload()],
  ["after a reload that brings the House's list first", ({ reload }) => reload("", true)],
  ["on another device", ({ reload }) => reload("phone")],
])("whose a new price is %s", (seen, look) => {
  test.each(WHOSE)("%j, “%s”: %s", (since, told, whose) => {
    vi.useFakeTimers({ now: Date.now() });
    const house = devices();
    house.say(STUDIO);
    house.say(OFFICE);
    // The list is flat, an act followed by its argument: at each odd index the entry before it
    // names the method. For `["say", LOWER, "send", "JLT"]` this calls `say(LOWER)` and then
    // `send("JLT")`.
    since.forEach((what, at) => {
      if (at % 2 === 1) house[since[at - 1] as "say" | "write" | "dismiss" | "send"](what);
    });
    // What is typed stays in the book of its tab until a later card carries it along. The phone
    // can't know that JLT was written to, so there the price goes to the office, which was named
    // last.
    const isUnknown = seen.includes("device") && since.includes("write");
    const places = ["JLT", "DIFC", "Dubai Hills"];
    const prices = () => places.map((place) => house.draftOf(place)?.asking_price_aed);
    // The second sentence must reach the same home as the first, so the choice also has to survive
    // the next look. `before` is read after `look`, which leaves the sentence itself as the one
    // thing that can change a price.
    for (const text of [told, "Make it 1.3 million"]) {
      look(house);
      const before = prices();
      house.say(text);
      const changed = places.filter((_, at) => prices()[at] !== before[at]);
      expect(changed.join()).toBe(isUnknown ? "DIFC" : whose);
    }
  });
});

test.each([0, 120_000, -120_000])("two devices whose clocks are %s ms apart go on with one mandate", (apart) => {
  vi.useFakeTimers({ now: Date.now() });
  // How far the device's clock is ahead of the House's, in milliseconds. Taking it off again gives
  // the House's time, from which the clock of the next device is set.
  let offset = 0;
  /** Every answer of the House tells its time. */
  const at = (device: string) => {
    const next = device === "phone" ? apart : 0;
    const house = Date.now() - offset;
    vi.setSystemTime(house + next);
    offset = next;
    // The header has whole seconds, so the House's time is known no better than that; the acts lie
    // a minute apart. Without this, clocks two minutes apart could put the acts of the two devices
    // in the wrong order.
    noteHouseTime(new Response(null, { headers: { Date: new Date(house).toUTCString() } }));
    reload(device);
  };
  const { say, type, reload, stored } = devices();
  at("phone");
  const { dedup_key } = say("Create a mandate for a villa in Meydan", "purchase");
  at("laptop");
  type(dedup_key, { sourcing_conditions: "Only with a garden" });
  say("Create a mandate for a villa, up to 5 million", "purchase");
  // Typed after the last sentence, so the stored card lacks it and the phone doesn't see it. When
  // the phone's later card comes back to the laptop, `typedSince` finds the field among those that
  // the shared card didn't have, and keeps it beside the new budget.
  type(dedup_key, { funding: "cash" });
  at("phone");
  expect(say("Create a mandate for a villa, up to 6 million", "purchase").dedup_key).toBe(dedup_key);
  at("laptop");
  expect(getMandateDraft(dedup_key)?.draft).toMatchObject({
    ...{ areas: ["Meydan"], budget_max: 6_000_000, sourcing_conditions: "Only with a garden", funding: "cash" },
  });

  const studio = say(STUDIO).dedup_key;
  type(studio, { title_deed_ref: "12/2024" });
  at("phone");
  const office = say(OFFICE).dedup_key;
  at("laptop");
  // The laptop last wrote to the studio, but the phone named the office after that, and by the
  // House's time the office is the later one whichever clock is ahead.
  expect(say("Make it 4.2 million").dedup_key).toBe(office);

  type(office, { ownership_details: "Mine alone" });
  at("phone");
  // Stands for a dismissal on the phone. The laptop typed into the office last, but
  // `takeStoredCards` finds no card for it and `leaveMandate` sets its time to 0, so the next
  // price goes to the studio.
  stored.delete(office);
  at("laptop");
  expect(say("Make it 950k").dedup_key).toBe(studio);
});

/** The purchase that the conversation's form shows. */
const formShown = () => getMandateDraft(mandateDedupKey("purchase", "c1"));
/**
 * The form at hand is that of `c1`, even where the words are said in another conversation; the
 * last test relies on this.
 */
const openForm = (text: string, convId = "c1") =>
  beginMandateForm({ type: "purchase", thread: { convId }, clientId: "CL-1", rows: [], text }, formShown());
const FLAT = "Add a requirement: 2 bedroom flat in JVC under 1.5 million";
const VILLA = "Add a requirement: villa in Meydan up to 9 million";

// A form into which nothing was typed follows the words: the villa replaces the flat altogether,
// so the 2 beds become null. “Add a requirement” alone names no home and leaves the flat. An
// emptied funding field counts as nothing typed, so the villa still takes the form over.
test.each<[typed: Record<string, unknown>, text: string, shown: object]>([
  [{}, VILLA, { property_type: "villa", areas: ["Meydan"], budget_max: 9_000_000, beds_min: null }],
  [{}, "Add a requirement", { property_type: "apartment", areas: ["JVC"], budget_max: 1_500_000, beds_min: 2 }],
  [{ funding: "" }, VILLA, { property_type: "villa", funding: "" }],
  [
    { funding: "cash" },
    "Add a requirement: flat in JVC up to 2m",
    { beds_min: 2, budget_max: 2_000_000, funding: "cash" },
  ],
  // Typed for this flat, none of it may go over to another home, or be changed by one.
  [{ funding: "cash" }, VILLA, { areas: ["JVC"], budget_max: 1_500_000, funding: "cash" }],
  [{ budget_max: 1_400_000 }, "Add a requirement: flat in JVC up to 2m", { beds_min: 2, budget_max: 1_400_000 }],
])("a form that began with a flat and has %j typed into it shows after “%s” %j", (typed, text, shown) => {
  openForm(FLAT);
  const { dedup_key = "" } = formShown() ?? {};
  // Has to come between the two openings: whether the form holds something typed decides what the
  // second may do with it.
  upsertMandateDraft(dedup_key, { typed });
  openForm(text);
  expect(formShown()?.draft).toMatchObject(shown);
});

test("what was typed into a form is there again after a reload, with the home that it was typed for", () => {
  openForm(FLAT);
  openForm(VILLA);
  upsertMandateDraft(formShown()?.dedup_key ?? "", { typed: { funding: "cash" } });
  // The storage is left alone, unlike in `forget`, so `book()` reads the kept text again. The
  // draft is in it because it says something that the conversation's cards don't bring back.
  for (const clean of SESSION_CACHE_CLEANERS) clean({ apiBase: "" });
  openForm(FLAT);
  expect(formShown()?.draft).toMatchObject({ property_type: "villa", areas: ["Meydan"], funding: "cash" });
});

test("what was typed into a form goes on in another conversation, with what is said there", () => {
  openForm("Add a requirement: flat in JVC");
  upsertMandateDraft(formShown()?.dedup_key ?? "", { typed: { funding: "cash" } });
  // Both sentences speak of a flat in JVC, so the typed funding isn't taken to another home. It
  // goes along into `c2`, and the beds and the budget come from the words said there.
  openForm(FLAT, "c2");
  const shown = getMandateDraft(mandateDedupKey("purchase", "c2"));
  expect(shown?.draft).toMatchObject({ areas: ["JVC"], beds_min: 2, budget_max: 1_500_000, funding: "cash" });
});
