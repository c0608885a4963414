import { type ListingWish, listingsFor, picturesOf } from "../../homes/listings";
import type { Listing } from "../../homes/openingListings";
import { createMandate } from "../../mandates/createMandate";
import { slug } from "../../slug";
import { showListings } from "../../web/webRuns";
import { card, line, nextQuestions, replyText } from "./markup";
import { counted, list, priceOf, type Question, wishIn, withoutHouse } from "./question";
import type { Reply } from "./replyStream";

const MOST_SHOWN = 4;

const askForWish = () =>
  replyText(
    "Gladly. Three short answers will tell me where to begin.",
    card({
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

export const described = (home: Listing) =>
  `the ${home.title.replace(/,.*/, "").toLowerCase()} in ${home.building} (${home.size_sqft.toLocaleString("en-US")} sq ft, looking out on ${home.view}, ${priceOf(home)})`;

/** Only who asks for it has the House search for them; everyone else just looks. */
const asksToSearch = /\b(search|look|source|hunt)\b.*\bfor (me|us)\b|\bon (my|our) behalf\b/i;

const dossier = (wish: ListingWish, words: string) =>
  line("PROPERTY_DOSSIER", {
    areas: wish.areas,
    budget_max: wish.priceMax ?? null,
    beds_min: wish.beds ?? null,
    property_type: wish.type || "empty",
    tenure: wish.tenure,
    query: wish.areas[0] ?? "",
    auto_submit: asksToSearch.test(words),
  });

/** Loosens a wish step by step until something fits it whose pictures a card can show. */
function nearest(question: Question, wish: ListingWish): Listing | undefined {
  const looser = [
    { ...wish, type: "", tenure: "either" as const },
    { ...wish, type: "", tenure: "either" as const, priceMax: undefined },
    { ...wish, type: "", tenure: "either" as const, priceMax: undefined, beds: undefined },
  ];
  const { store } = question;
  return looser
    .map((each) => listingsFor(store, each).findLast(({ ref }) => picturesOf(store, ref).length > 0))
    .find(Boolean);
}

/** A mandate for the Desk, which the member completes and confirms; `isUnmet` for what the House hasn't got. */
export function mandateCard({ words }: Question, { areas, beds, priceMax, type }: ListingWish, isUnmet = true) {
  const [community] = areas;
  const wish = [type || "home", community ?? "anywhere", beds ?? "any", priceMax ?? "any"].join(" ");
  const data = {
    requirement: words,
    property_type: type || undefined,
    community,
    bedrooms: beds,
    budget_max_aed: priceMax,
  };
  return {
    type: "inline_card",
    inline_card: {
      card_type: "operation_confirmation",
      capability_id: createMandate.id,
      // The same wish again is the same card; another one is a mandate of its own.
      dedup_key: `${createMandate.id}::${slug(wish)}`,
      title: "Property mandate",
      subtitle: "The Desk looks beyond our stock",
      ...(isUnmet && { zero_matches: true }),
      missing_fields: ["budget_max_aed", "timeline"],
      data,
    },
  };
}

const isAsking =
  /\b(buy|looking for|find|show me|available|listings?|homes?|house|propert(y|ies)|villas?|apartments?|flats?|penthouses?|townhouses?|studios?|offices?|bed(room)?s?)\b/i;

/** Finds homes of the House's own that fit what the member says, and asks when they say too little. */
export function aboutHomes(question: Question): Reply | undefined {
  const wish = wishIn(question);
  // "Up to 3 million" goes on with the homes that were spoken of.
  const narrows = wish.priceMax !== undefined || wish.beds !== undefined;
  if (!question.answersCard && !narrows && !isAsking.test(withoutHouse(question.words))) return undefined;
  const says = wish.areas.length > 0 || wish.priceMax !== undefined || wish.beds !== undefined || wish.type !== "";
  if (!says && !question.answersCard) return { text: askForWish() };

  const fitting = listingsFor(question.store, wish);
  const wantsCheapest = /\b(cheap(est)?|least expensive|lowest price)\b/i.test(question.words);
  const homes = wantsCheapest
    ? fitting.filter(({ price }) => price !== null).sort((one, other) => (one.price ?? 0) - (other.price ?? 0))
    : fitting;
  const place = wish.areas.length > 0 ? ` in ${list(wish.areas)}` : "";
  if (homes.length === 0) {
    const other = nearest(question, wish);
    return {
      text: replyText(
        `Nothing of the House’s own fits that${place} today.${other ? ` The nearest is ${described(other)}.` : ""} The mandate drafted in this conversation asks for it, so that the Desk can look beyond our stock. Add when you need the home, then confirm it.`,
        nextQuestions(
          `What do homes${place || " in Dubai Marina"} cost?`,
          other ? `Show me homes in ${other.community}` : "Show me homes in Dubai Hills Estate",
        ),
      ),
      events: other ? [{ tool: showListings(question.store, question.speaker.seat, [other]) }] : [],
      closing: [{ ui_directive: mandateCard(question, wish) }],
    };
  }
  // The cards draw their pictures from the Vault; the listings beside the conversation show all that fit.
  const pictured = homes.filter(({ ref }) => picturesOf(question.store, ref).length > 0);
  const shown = (pictured.length > 0 && !wantsCheapest ? pictured : homes).slice(0, MOST_SHOWN);
  const [first, second] = shown;
  const area = first?.community ?? "";
  const begin = first ? described(first) : "";
  const then = second ? ` Then there is ${described(second)}.` : "";
  return {
    text: replyText(
      homes.length > 1
        ? `${homes.length > MOST_SHOWN ? "Several" : counted(homes.length)} homes of ours${place} fit. I would begin with ${begin}.${then}`
        : `One home of ours${place} fits: ${begin}.`,
      dossier(wish, question.words),
      nextQuestions(
        `What do homes in ${area} rent for?`,
        `Which schools are close to ${area}?`,
        `How did prices in ${area} move this year?`,
      ),
    ),
    events: [
      { meta: { activity: "Looking through the House’s homes" } },
      { tool: showListings(question.store, question.speaker.seat, shown) },
    ],
  };
}
