/*
 * Turns a message into a search through the House's listings and words the reply. aboutHomes first
 * decides whether the message is a search at all, then reads the whole wish, asks back if it says
 * too little, and filters, ranks and shows what fits. If nothing fits, unmet offers the nearest
 * home and brings in the mandate for the Desk. Both paths store the wish and the homes with
 * rememberHomes, and later messages such as "what else is there?" build on that.
 */
import { isResetOrBrowseAllPrompt } from "../../../src/chat/intents/propertyWords";
import { listingsFor } from "../../homes/listings";
import type { Listing } from "../../homes/openingListings";
import { briefOf } from "../../mandates/purchaseBrief";
import { findArea } from "../../places/areas";
import type { Store } from "../../store";
import { ranksHomes, rememberHomes, searchIn, showHomes } from "./homeSearch";
import { asksForHomes, narrowsListings } from "./homeWords";
import { line, nextQuestions, card as questionCard, replyText } from "./markup";
import { mandateFor } from "./purchases";
import { asking, counted, list, priceOf, type Question, withoutHouse } from "./question";
import type { Reply } from "./replyStream";
import { goesOnSearching, type HomeWish, leavesNothing, wishedFor, wishIn } from "./wish";

const MOST_SHOWN = 4;

/**
 * An answered card counts as a search even if it says nothing, so this card doesn't follow itself.
 */
const askForWish = () =>
  replyText(
    "Gladly. Three short answers will tell me where to begin.",
    questionCard({
      introduction: "Tell me about the home you have in mind.",
      questions: [
        {
          id: "area",
          prompt: "Where would you like it to be?",
          options: ["Dubai Marina", "Palm Jumeirah", "Dubai Hills Estate", "Downtown Dubai"],
          mode: "multiple",
          free_text_placeholder: "Another area, such as Saadiyat Island",
        },
        {
          id: "home",
          prompt: "Which kind of home?",
          options: ["Two-bedroom apartment", "Three-bedroom apartment", "Four-bedroom villa"],
          mode: "single",
          free_text_placeholder: "Another kind, such as a townhouse",
        },
        {
          id: "budget",
          prompt: "How far may the price go?",
          options: ["AED 3 million", "AED 6 million", "AED 15 million"],
          mode: "single",
          free_text_placeholder: "Another amount in AED",
        },
      ],
    }),
  );

/**
 * Made to stand inside a sentence: no capital, no full stop, and the title only up to its first
 * comma, so "Villa, with pool" becomes "villa".
 */
export const described = (home: Listing) =>
  `the ${home.title.replace(/,.*/, "").toLowerCase()} in ${home.building} (${home.size_sqft.toLocaleString("en-US")} sq ft, looking out on ${home.view}, ${priceOf(home)})`;

/**
 * The leading space belongs to the result, so callers put it straight behind a word and an empty
 * list leaves no gap.
 */
const inPlaces = ({ areas }: HomeWish) => (areas.length > 0 ? ` in ${list(areas)}` : "");

/**
 * The limit in `compared` goes before the wish's own, just as homesFor lays it over the wish.
 */
const dossier = (wish: HomeWish) =>
  line("PROPERTY_DOSSIER", {
    areas: wish.areas,
    budget_max: wish.compared?.priceMax ?? wish.priceMax ?? null,
    beds_min: wish.beds ?? null,
    property_type: wish.type || "empty",
    tenure: wish.tenure,
    query: wish.areas[0] ?? "",
    // Looking around files nothing.
    auto_submit: false,
  });

/** Who names no kind means a home to live in. The House has none to let. */
const homesFor = (store: Store, { compared, isToRent, ...wish }: HomeWish) =>
  isToRent ? [] : listingsFor(store, { ...wish, ...compared, type: wish.type || "home" });

/** How far a price may miss its limit. */
const NEAR = 1.2;

/** A home of the wanted kind, in the same place and at nearly the price, with a room more or less. */
function nearest({ store }: Question, { beds, priceMin, priceMax, ...wish }: HomeWish): Listing | undefined {
  // Features are dropped and both limits give way: 2 to 3 million becomes about 1.67 to 3.6
  // million. A limit in `compared` stays as it is, since homesFor lays it over these.
  const near = { ...wish, features: [], priceMin: priceMin && priceMin / NEAR, priceMax: priceMax && priceMax * NEAR };
  // Where beds are wanted, a home without a bed count gives NaN, which fails the filter below and
  // so never reaches the sort.
  const roomsOff = (home: Listing) => (beds === undefined ? 0 : Math.abs((home.beds ?? Number.NaN) - beds));
  // Measured from the upper limit, else from the lower. With neither, each home is measured
  // against its own price and the result is 0.
  const priceOff = ({ price }: Listing) => Math.abs((price ?? 0) - (priceMax ?? priceMin ?? price ?? 0));
  // Rooms weigh more than price: for two beds up to 3 million, a two-bed at 3.5 million comes
  // before a three-bed at 3 million.
  return homesFor(store, near)
    .filter((home) => roomsOff(home) <= 1)
    .toSorted((one, other) => roomsOff(one) - roomsOff(other) || priceOff(one) - priceOff(other))[0];
}

/** What a home is the first by: "the cheapest", "which is the biggest?" */
const RANKS: readonly (readonly [RegExp, (home: Listing) => number])[] = [
  [/\b(cheap(est)?|least expensive|lowest price)\b/i, ({ price }) => price ?? Number.MAX_VALUE],
  [/\b(bigg|larg)est\b/i, ({ size_sqft }) => -size_sqft],
  [/\bmost expensive\b/i, ({ price }) => -(price ?? 0)],
];

const isArea = (place: string) => findArea(place) !== undefined;

/** What is looked for in vain, where the latest message says only a part of it. */
function toldBefore(question: Question, wish: HomeWish): string {
  // Both wishes are compared as text. Areas are left out because the sentence before already names
  // the place.
  const looked = ({ features = [], ...all }: HomeWish) => [briefOf({ ...all, areas: [] }), ...features].join(", ");
  const latest = wishIn(asking(question, question.told.at(-1) ?? ""));
  return looked(wish) === looked(latest) ? "" : ` I looked for: ${looked(wish)}.`;
}

/** What the House has nothing of, the Desk can look for. */
function unmet(question: Question, wish: HomeWish): Reply {
  const { areas } = wish;
  const place = inPlaces(wish);
  const other = wish.isToRent ? undefined : nearest(question, wish);
  // Called even without a nearest home, so that the wish is kept for the next message. The cards
  // shown earlier then stay those that "the second one" counts from.
  rememberHomes(question, other ? [other] : [], wish);
  const { card, atWork } = mandateFor(question, wish);
  const beyond = atWork
    ? `The Desk looks beyond our stock, by your mandate ${atWork.id}. You change its terms on its page.`
    : "The mandate drafted in this conversation asks for it, so that the Desk can look beyond our stock. Add when you need the home, then confirm it.";
  // The check asks for each area without beds, price or features, to tell a place with no homes
  // from a wish that is too narrow. Without areas it passes, and the second sentence is used.
  const nothing =
    wish.isToRent ||
    !areas.every((place) => homesFor(question.store, { areas: [place], type: "", tenure: "either" }).length > 0)
      ? `The House has no homes${wish.isToRent ? " to let" : ""}${place}.`
      : `Nothing of the House’s own fits that${place} today.${toldBefore(question, wish)}`;
  return {
    text: replyText(
      `${nothing}${other ? ` The nearest is ${described(other)}.` : ""} ${beyond}`,
      nextQuestions(
        `What do homes in ${areas.find(isArea) ?? "Dubai Marina"} ${wish.isToRent ? "rent for" : "cost"}?`,
        other ? `Show me homes in ${other.community}` : "Show me homes in Dubai Hills Estate",
      ),
    ),
    events: other ? [showHomes(question, [other])] : [],
    closing: atWork ? [] : [{ ui_directive: card }],
  };
}

const WHICH_INSTEAD = "Which home shall I look for instead?";

/**
 * Finds homes of the House's own that fit what the member says, and asks when they say too little. What nothing else
 * answers is a search wherever the page takes it for one.
 */
export function aboutHomes(question: Question, isLast = false): Reply | undefined {
  const { store, speaker, conversation, words, answersCard, answered } = question;
  const search = searchIn(store, speaker, conversation);
  // The first row that matches wins, so "the cheapest of the biggest" ranks by price.
  const rank = RANKS.find(([pattern]) => pattern.test(words))?.[1];
  // A ranking counts by itself only once the conversation has a search. As the last resort, the
  // page's own filters decide instead of asksForHomes.
  const isSearch =
    answersCard ||
    (search && ranksHomes(words)) ||
    (isLast ? narrowsListings : asksForHomes)(withoutHouse(words)) ||
    goesOnSearching(question, isLast);
  // The words "homes of ours" are written by the reply at the end of this function. If that
  // wording changes, this pattern must change with it.
  if (!isSearch) {
    // "Not that one" is said of the homes that were just shown.
    return /^\W*not\b|\bdon['’]t like\b/i.test(words) && /\bhomes? of ours\b/.test(answered)
      ? { text: WHICH_INSTEAD }
      : undefined;
  }
  // The cheapest of all may be dearer than "cheaper" has asked for.
  const wish = { ...wishedFor(question), ...(rank && { compared: undefined }) };
  if (leavesNothing(words, wish)) return { text: WHICH_INSTEAD };
  // Numbers are tested against undefined because 0 beds is also something said.
  const says =
    rank !== undefined ||
    isResetOrBrowseAllPrompt(words) ||
    Boolean(wish.type || wish.areas.length || wish.except?.length || wish.features?.length || wish.isToRent) ||
    wish.tenure !== "either" ||
    [wish.beds, wish.priceMin, wish.priceMax].some((each) => each !== undefined);
  if (!says && !answersCard) return isLast ? undefined : { text: askForWish() };

  const all = homesFor(store, wish);
  // "What else is there?"
  const others = /\b(?:else|others?|rest|show me more)\b/i.test(words)
    ? all.filter(({ ref }) => !search?.shown.includes(ref))
    : [];
  // With six that fit and four shown, "what else" leaves two. Once none are left, all that fit are
  // offered again, so the reply doesn't claim that nothing fits.
  const fitting = others.length > 0 ? others : all;
  // The sort ascends, so "biggest" ranks by negative size: 2,000 sq ft gives -2000 and comes
  // before 900. Homes without a price come last for "cheapest".
  const homes = rank ? fitting.toSorted((one, other) => rank(one) - rank(other)) : fitting;
  if (homes.length === 0) return unmet(question, wish);

  const place = inPlaces(wish);
  const shown = homes.slice(0, MOST_SHOWN);
  // Takes the same homes in the same order as the cards, or "the second one" would pick another
  // home than the second card.
  rememberHomes(question, shown, wish);
  const [first, second] = shown;
  const area = first?.community ?? "";
  const begin = first ? described(first) : "";
  const then = second ? ` Then there is ${described(second)}.` : "";
  // The count is of all that fit, not of the cards: three are counted, five become "Several" with
  // four cards.
  return {
    text: replyText(
      homes.length > 1
        ? `${homes.length > MOST_SHOWN ? "Several" : counted(homes.length)} homes of ours${place} fit. I would begin with ${begin}.${then}`
        : `One home of ours${place} fits: ${begin}.`,
      dossier(wish),
      nextQuestions(
        `What do homes in ${area} rent for?`,
        `Which schools are close to ${area}?`,
        `How did prices in ${area} move this year?`,
      ),
    ),
    events: [{ meta: { activity: "Looking through the House’s homes" } }, showHomes(question, shown)],
  };
}
