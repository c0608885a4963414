import { searchDocuments } from "../records/documents";
import { line, nextQuestions, replyText, samples } from "./markup";
import { list, type Question } from "./question";
import type { Reply } from "./replyStream";

const routes: Record<string, RegExp> = {
  vault: /\bvault\b/i,
  messages: /\bmessages\b/i,
  calendar: /\bcalendar\b/i,
  mandates: /\bmandates?\b/i,
  portfolio: /\bportfolio\b/i,
  signatures: /\bsignatures?\b/i,
  account: /\baccount\b/i,
  corporate: /\bcorporate\b/i,
};

/** Writes the mark-up that a message names, such as "§CHART§", or one of each kind. */
export function shownMarkup({ words }: Question): Reply | undefined {
  const named = Array.from(words.matchAll(/§([A-Z_]+)§/g), ([, marker = ""]) => marker).filter((marker) =>
    Object.hasOwn(samples, marker),
  );
  const all = /every (kind of )?mark-?up/i.test(words) ? Object.keys(samples) : named;
  if (all.length === 0) return undefined;
  return { text: replyText("Here it is.", ...[...new Set(all)].map((marker) => samples[marker]?.())) };
}

/** Views, documents, mail, mandates and meetings. */
export function aboutHouse({ words, store, speaker }: Question): Reply | undefined {
  if (/\b(cars?|watch(es)?|jewell?e?ry|yachts?|boats?|handbags?)\b/i.test(words)) {
    return {
      text: replyText(
        "The House keeps to homes, developments and land, so that is better bought elsewhere. For the home behind it I am at your disposal.",
        nextQuestions("Show me villas in Dubai Hills Estate"),
      ),
    };
  }
  const opening = /\b(open|go to|switch to|show( me)?( my)?|pull up|display)\b/i.test(words);
  if (/\b(e-?mails?|mailbox|inbox)\b/i.test(words)) {
    const query = words
      .replace(/.*\b(?:about|from|regarding)\b/i, "")
      .replace(/[?.!]/g, "")
      .trim();
    return { text: replyText("I have looked through the mail for it.", line("MAIL", { query: query || "viewing" })) };
  }
  if (/\b(deed|document|contract|agreement|file|pdf|invoice)s?\b/i.test(words)) {
    const query =
      /\b(title deed|deed|tenancy contract|contract|agreement|invoice)\b/i.exec(words)?.[1]?.toLowerCase() ?? "";
    const found = searchDocuments(store, speaker.seat, query, { limit: 3 });
    const names = list(found.map(({ title }) => `“${title}”`));
    return {
      text: replyText(
        found.length > 0
          ? `Your Vault holds ${names}.`
          : "Your Vault holds nothing of that kind yet. Attach it here, and the House files it for you.",
        opening && found.length > 0 ? line("OPEN", { query }) : undefined,
      ),
    };
  }
  const route = opening ? Object.keys(routes).find((name) => routes[name]?.test(words)) : undefined;
  if (route === "mandates") {
    return { text: replyText("Your mandates stand beside us.", line("VIEW", { dataset: "mandates", filter: {} })) };
  }
  if (route) return { text: replyText("Of course.", line("NAV", { route })) };
  if (/\b(mandate|sell my|dispos|acqui)/i.test(words)) {
    return {
      text: replyText(
        "A mandate tells the House what to buy or sell for you, up to which price and until when. You review it and confirm it yourself; nothing begins before that.",
        nextQuestions("Show my mandates", "What do homes in Dubai Marina sell for?"),
      ),
    };
  }
  if (/\b(meeting|call|viewing|visit|appointment)s?\b|\bsee (it|them)\b/i.test(words)) {
    return {
      text: replyText(
        "Meetings and viewings are agreed in your calendar. Choose a time there, and the Desk confirms it.",
        nextQuestions("Open my calendar", "Show me homes in Dubai Hills Estate"),
      ),
    };
  }
  return undefined;
}
