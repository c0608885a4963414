/*
 * Answers a member's question about the home that stands open beside the conversation. The
 * patterns are tried from the top and the first that matches the words supplies the sentence, so
 * their order matters. Without a match the home is described, and undefined leaves the message to
 * the caller.
 */
import { summaryOf } from "../../homes/homeIntelligence";
import type { Listing } from "../../homes/openingListings";
import { described } from "./homes";
import { nextQuestions, replyText } from "./markup";
import { aboutHome, asksForMore } from "./namedRecords";
import { aed, type Question } from "./question";
import type { Reply } from "./replyStream";

/**
 * Said wherever a field is falsy, so a service charge or a parking count of 0 gets this answer
 * too.
 */
const unknown = "The House’s records don’t say. “Enquire” on its page puts the question to the Desk.";

/** What members ask about the home before them. */
const answers: [asked: RegExp, answer: (home: Listing) => string][] = [
  [
    /\b(viewing|visit|see it)\b/i,
    () => "“Book a Viewing” on its page asks the Desk for a time, which it confirms there.",
  ],
  [
    /\b(buy|purchase|an offer)\b/i,
    () => "“Buy Property” on its page sends the House your request. It binds nobody yet.",
  ],
  [
    /\bservice charge/i,
    ({ service_charge_psf: psf, size_sqft }) =>
      psf ? `The service charge is ${aed(psf)} a square foot, which makes ${aed(psf * size_sqft)} a year.` : unknown,
  ],
  [
    /\bhand(ed)?[ -]?over\b/i,
    ({ handover }) => (handover ? `It is handed over by ${handover}.` : "It is ready to move into."),
  ],
  [
    /\bparking\b/i,
    ({ parking }) => (parking ? `It comes with ${parking === 1 ? "one space" : `${parking} spaces`}.` : unknown),
  ],
  [/\b(worth|value|fair|dear|price|yield|rent)\b(?!.*\b(years?|forecast)\b)/i, (home) => summaryOf(home)],
];

/** The home that stands open beside the conversation. */
export function aboutHomeOnScreen({ words, onScreen: home }: Question): Reply | undefined {
  if (!home) return undefined;
  const answer = answers.find(([asked]) => asked.test(words))?.[1](home);
  if (!answer && asksForMore(words)) return undefined;
  // A suggestion is dropped only if the member has just sent exactly the same text.
  const next = ["Is it worth its price?", "Which schools are close by?", "What is its service charge?"];
  return {
    text: replyText(
      answer ?? `That is ${described(home)}. ${aboutHome(home)}`,
      nextQuestions(...next.filter((question) => question !== words)),
    ),
  };
}
