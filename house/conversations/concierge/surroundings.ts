import { AUXILIARY } from "../../../src/ui/formats/closedClasses";
import { type Area, findArea } from "../../places/areas";
import { searchPlaces } from "../../places/placeSearch";
import { type Place, placeKindIn } from "../../places/places";
import { searchWeb } from "../../web/webRuns";
import { asksForHomes, HOMES, narrowsByMore } from "./homeWords";
import { line, nextQuestions, replyText } from "./markup";
import { type Question, withoutHouse } from "./question";
import type { Reply } from "./replyStream";

const askWhere = (text: string): Reply => ({
  text: replyText(
    text,
    nextQuestions("Which restaurants are good in Dubai Marina?", "Which schools are close to Dubai Hills Estate?"),
  ),
});

/** A community with whatever lies there. */
const showMap = (area: Area | undefined, hasCards: boolean): Reply =>
  area && hasCards
    ? {
        text: replyText(
          `This is ${area.name}, with the places that people rate best.`,
          line("PLACES", { query: area.name }),
          nextQuestions(`Show me homes in ${area.name}`, `Which restaurants are good in ${area.name}?`),
        ),
      }
    : askWhere("“Map” below the concierge’s field opens it. Or tell me what you look for, and around which area.");

/**
 * Whether a line has these words in this order. Each is looked for once, behind the one before: a pattern of all would
 * try them from every place again, which takes minutes for a long text that repeats the first.
 */
const hasInOrder = (text: string, ...words: RegExp[]): boolean =>
  text.split("\n").some((line) => {
    let rest = line;
    return words.every((word) => {
      const found = word.exec(rest);
      if (found) rest = rest.slice(found.index + found[0].length);
      return found !== null;
    });
  });

/** "What's nearby?", "what is around the first one?" */
export const asksAround = (words: string): boolean =>
  words.split(/[^'’\w ]/).some((part) => hasInOrder(part, /\bwhat/i, / (?:near|nearby|close|around)\b/i));

const ASKS_FOR_PLACES =
  /\b(which|where|any|find|show|good|best|nice|nearest|close|how far|near|nearby|around|there|recommend|need an?|looking for|(?:what|how) about)\b|^\W*(?:and )?an? /i;

const begunWith = (best?: Place, other?: Place) =>
  `I would begin with ${best?.name}, which people rate ${best?.rating} out of 5.${other ? ` ${other.name} is close behind.` : ""}`;

/** A home "with a street view" is looked for. */
const STREET_VIEW = /(?<!\bwith (?:an? )?)\bstreet ?view\b/i;
const SUITS = new RegExp(String.raw` (?:these|those|them) (?:suits?|fits?|${AUXILIARY})\b`, "i");
const asksAmongThese = (words: string) => hasInOrder(words, /\bwhich\b/i, SUITS, /\b(?:best|better|good|recommend)\b/i);

/** What somebody looks for around there: "schools in Dubai Marina". */
const searchFor = (words: string, { name }: Area) => `${placeKindIn(words) ?? "places"} in ${name}`;

/** What the page offers to ask below a map: "Show me the street view", "Which of these suits a family best?" */
export function aboutMap({ words, told, answered, onMap, areas, open, hasCards }: Question): Reply | undefined {
  if (HOMES.test(words) || narrowsByMore(words)) return undefined;
  if (STREET_VIEW.test(words)) {
    return onMap.length > 0
      ? { text: "“Street View” below the map shows the street at the place that you choose there." }
      : showMap(areas[0] ?? findArea(open?.community ?? ""), hasCards);
  }
  // "These" are homes where the last answer told of some, each with its size.
  if (!asksAmongThese(words) || / sq ft\b/.test(answered)) return undefined;
  const [area] = areas;
  // A phone shows the map or the conversation, where its places were just told.
  const isTold = area && / people rate /.test(answered);
  const shown = onMap.length === 0 && isTold ? searchPlaces(searchFor(told.at(-2) ?? "", area), 3) : onMap;
  // Nobody settles at a bus stop.
  const [best, other] = shown.toSorted((one, next) => Number(one.kind === "transit") - Number(next.kind === "transit"));
  return best && { text: `Of the places on your map ${begunWith(best, other)}` };
}

/** Places around a home. */
export function aboutPlaces({ words, areas, isPlaced, hasCards }: Question): Reply | undefined {
  const kind = placeKindIn(words);
  const [area] = areas;
  if (!kind && (/^map\b/i.test(words) || hasInOrder(words, /\b(?:on|the|a|show|open)\b/i, /\bmap\b/i))) {
    return showMap(area, hasCards);
  }
  // Who wants a home by the park asks for homes, not for parks.
  const isAsked = kind ? isPlaced || ASKS_FOR_PLACES.test(words) : asksAround(words);
  if (!isAsked || asksForHomes(withoutHouse(words))) return undefined;
  if (!area) return askWhere("Around which area shall I look?");
  const query = searchFor(words, area);
  const found = searchPlaces(query, 3);
  // Who asks for a beach wants no lawn.
  const isNamed = (word: string) => word.length > 3 && words.toLowerCase().includes(word.toLowerCase());
  const named = found.find(({ name }) => name.split(" ").some(isNamed));
  const best = named ?? found[0];
  const other = found.find((place) => place !== best);
  return {
    text: replyText(
      `In ${area.name} ${begunWith(best, other)}`,
      line("PLACES", { query }),
      nextQuestions(`Show me homes in ${area.name}`, `How did prices in ${area.name} move this year?`),
    ),
  };
}

/** What the public web says. */
export function aboutWeb({ words, areas, isPlaced, store, speaker }: Question): Reply | undefined {
  const isOfMarket = isPlaced || /\b(?:dubai|uae|market|propert(?:y|ies)|real estate)\b/i.test(words);
  const asksForNews = isOfMarket && /\bnews (about|on|of|in) (?!.*\b(my|our)\b)/i.test(words);
  if (!asksForNews && !/\b(web|internet|press)\b/i.test(words)) return undefined;
  const place = areas[0]?.name ?? "Dubai";
  return {
    text: replyText(
      `This is what the public web says about ${place}. None of it has been verified by the House; the sources stand beside each statement.`,
      nextQuestions(`Show me homes in ${place === "Dubai" ? "Dubai Marina" : place}`),
    ),
    events: [{ meta: { activity: "Searching the web" } }, { tool: searchWeb(store, speaker.seat, words) }],
  };
}
