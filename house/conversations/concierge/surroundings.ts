import { searchPlaces } from "../../places/placeSearch";
import { placeKindIn } from "../../places/places";
import { searchWeb } from "../../web/webRuns";
import { asksForHomes } from "./homeWords";
import { line, nextQuestions, replyText } from "./markup";
import type { Question } from "./question";
import type { Reply } from "./replyStream";

const askWhere = (text: string): Reply => ({
  text: replyText(
    text,
    nextQuestions("Which restaurants are good in Dubai Marina?", "Which schools are close to Dubai Hills Estate?"),
  ),
});

/** A community with whatever lies there. */
const onMap = (area: string): Reply => ({
  text: replyText(
    `This is ${area}, with the places that people rate best.`,
    line("PLACES", { query: area }),
    nextQuestions(`Show me homes in ${area}`, `Which restaurants are good in ${area}?`),
  ),
});

/** "What's nearby?", "what is around the first one?" */
export const asksAround = (words: string): boolean => /\bwhat['’\w ]* (?:near|nearby|close|around)\b/i.test(words);

const ASKS_FOR_PLACES =
  /\b(which|where|any|find|show|good|best|nice|nearest|close|how far|near|nearby|around|there|recommend|need an?|looking for|(?:what|how) about)\b|^\W*(?:and )?an? /i;

/** Places around a home. */
export function aboutPlaces({ words, areas, isPlaced, hasCards }: Question): Reply | undefined {
  const kind = placeKindIn(words);
  const [area] = areas;
  if (!kind && /\b(on|the|a|show|open)\b.*\bmap\b|^map\b/i.test(words)) {
    return area && hasCards
      ? onMap(area.name)
      : askWhere("“Map” below the concierge’s field opens it. Or tell me what you look for, and around which area.");
  }
  // Who wants a home by the park asks for homes, not for parks.
  const isAsked = kind ? isPlaced || ASKS_FOR_PLACES.test(words) : asksAround(words);
  if (!isAsked || asksForHomes(words)) return undefined;
  if (!area) return askWhere("Around which area shall I look?");
  const query = `${kind ?? "places"} in ${area.name}`;
  const found = searchPlaces(query, 3);
  // Who asks for a beach wants no lawn.
  const isNamed = (word: string) => word.length > 3 && words.toLowerCase().includes(word.toLowerCase());
  const named = found.find(({ name }) => name.split(" ").some(isNamed));
  const best = named ?? found[0];
  const other = found.find((place) => place !== best);
  return {
    text: replyText(
      `In ${area.name} I would begin with ${best?.name}, which people rate ${best?.rating} out of 5.${other ? ` ${other.name} is close behind.` : ""}`,
      line("PLACES", { query }),
      nextQuestions(`Show me homes in ${area.name}`, `How did prices in ${area.name} move this year?`),
    ),
  };
}

/** What the public web says. */
export function aboutWeb({ words, areas, store, speaker }: Question): Reply | undefined {
  if (!/\b(web|internet|press)\b|\bnews (about|on|of|in) (?!.*\b(my|our)\b)/i.test(words)) return undefined;
  const place = areas[0]?.name ?? "Dubai";
  return {
    text: replyText(
      `This is what the public web says about ${place}. None of it has been verified by the House; the sources stand beside each statement.`,
      nextQuestions(`Show me homes in ${place === "Dubai" ? "Dubai Marina" : place}`),
    ),
    events: [{ meta: { activity: "Searching the web" } }, { tool: searchWeb(store, speaker.seat, words) }],
  };
}
