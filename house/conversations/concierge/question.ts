import { amountsIn, sumsAYear } from "../../../src/chat/intents/aedAmounts";
import { ownWords } from "../../../src/chat/intents/ownWords";
import { asList, asRecord, asText, parsedJson, type ReplyRecord } from "../../../src/session/requests/replyFields";
import { ASKING, AUXILIARY } from "../../../src/ui/formats/closedClasses";
import { type Project, projectsOf } from "../../corporate/projects";
import { findListing, homesInNamedBuilding } from "../../homes/listings";
import type { Listing } from "../../homes/openingListings";
import type { Kept } from "../../jsonRecords";
import type { Scope } from "../../market/marketFigures";
import { requireNote } from "../../notes/notes";
import { type Area, areas, findArea, findAreas, namesOnlyAreas } from "../../places/areas";
import { type Place, places } from "../../places/places";
import type { SignedIn } from "../../sessions";
import type { Store } from "../../store";
import { requireDocument, type VaultDocument } from "../../vault/documents";
import { isOfConsole, readMessages } from "../conversations";
import { homeMeant } from "./homeSearch";
import { type OwnHome, ownHomesMeant } from "./ownHomes";
import { corrected } from "./spelling";

/** Who speaks, and from which seat. */
export type Speaker = Pick<SignedIn, "member" | "seat">;

/** What the concierge reads of a document or a note. */
export type Paper = Pick<VaultDocument, "title" | "words"> & Partial<Pick<VaultDocument, "doc_type" | "name">>;

/** What the concierge understands of a turn. */
export interface Question {
  store: Store;
  speaker: Speaker;
  /** The conversation's id; "" where nobody keeps it. */
  conversation: string;
  /** The member's last words, with places and kinds of homes spelt as the House does. */
  words: string;
  /** What they said in this conversation lately, the first words first. `toldInAll` has the rest. */
  told: string[];
  /** What the House said in it. */
  answers: string[];
  /** What it said last. */
  answered: string;
  /** It has lately drafted something that the member confirms themself. */
  hasDrafted: boolean;
  /** The areas that the member names, else that of a home they speak of, else the one that was spoken of last. */
  areas: Area[];
  /** The areas stand in the member's own words. */
  isPlaced: boolean;
  /** They stand there alone; `words` begin with what the member asked before. */
  isPlaceAlone: boolean;
  /** Homes that they name with "@" or by their reference. */
  homes: Listing[];
  /** The home that they speak of without its name. */
  home?: Listing;
  /** The home that stands open beside the conversation. */
  open?: Listing;
  /** The homes of their own that they speak of. Nothing on offer is meant then. */
  own: readonly OwnHome[];
  /** Projects of the Private Office that they name. */
  projects: Kept<Project>[];
  /** Documents of the Vault, and notes, that they name. */
  documents: Paper[];
  /** Documents that came with the message. */
  brought: Paper[];
  /** Documents that an earlier message brought. */
  atHand: Paper[];
  /** The member answers a question card. */
  answersCard: boolean;
  corporate: boolean;
  /** It is asked on the concierge's own page, which alone shows its cards. */
  hasCards: boolean;
  /** The page brings the card of a purchase or a sale with the reply. */
  bringsCard: boolean;
  /** It stands in the member's messages, where the House's people read it, too. */
  isAmongPeople: boolean;
  /** The page of the open home is on screen, and follows what it is told. */
  isOnScreen: boolean;
  /** The places on the map beside the conversation; those that people rate best come first. */
  onMap: Place[];
  /** The title of the blueprint that the Private Office's page has on screen; "" without one. */
  blueprintTitle: string;
  /** What the page calls that project: its id, once the House has it. Others may have its title. */
  openProject?: string;
  /** The page knows the member's projects, and takes no second one of a title. */
  knowsProjects: boolean;
}

/** A turn's text, or the text blocks beside its attachments. */
export function wordsOf(message: unknown): string {
  const { content } = asRecord(message);
  if (typeof content === "string") return content;
  return asList(content)
    .map((block) => asText(asRecord(block).text))
    .filter(Boolean)
    .join("\n");
}

/** Without what only the page reads, and without what others have written. */
const plainWords = (text: string, { member }: Speaker) =>
  ownWords(text.replace(/§ANSWER§[\s\S]*|^\(no text — see attachments\)$/, ""), member.name);

/** The concierge doesn't speak of what the member may not read or no longer has. */
function ifReadable(read: () => Paper): Paper[] {
  try {
    return [read()];
  } catch {
    return [];
  }
}

const NAMED_HOUSE = new RegExp(
  String.raw`\b(${areas.flatMap(({ buildings }) => buildings.join().match(/[^,]+(?= House\b)/g) ?? []).join("|")}) house\b`,
  "gi",
);
/** The House is no house, and neither is "Frond House": as one word it still names the building. */
export const withoutHouse = (words: string) => words.replaceAll("the House", "").replace(NAMED_HOUSE, "$1_house");

/** The texts that a line of the page's prompt quotes. */
export const quotedIn = (line: string): string[] =>
  Array.from(line.matchAll(/"(?:[^"\\]|\\.)*"/g), ([quoted]) => asText(parsedJson(quoted)));

/** The page tells them as "A. Heron Park (4.2★) — 31 Heron Street", in the excerpt of what lies open. */
const placesOnMap = (prompt: string): Place[] =>
  Array.from(
    quotedIn(/^The member has ".*/m.exec(prompt)?.[0] ?? "")
      .join("\n")
      .matchAll(/^[A-Z]\. (.+) \([\d.]+★\) — (.+)$/gm),
  ).flatMap(([, name, address]) => places.find((each) => each.name === name && each.address === address) ?? []);

/** Documents and notes among the references that came with a turn. */
function papersAmong(store: Store, { seat }: Speaker, references: unknown): Paper[] {
  const named = new Map(asList(references).map((each) => [asText(asRecord(each).id), asRecord(each).kind]));
  return [...named].flatMap(([id, kind]) => {
    if (kind === "vault") return ifReadable(() => requireDocument(store, seat, id));
    if (kind !== "note") return [];
    return ifReadable(() => {
      const { title, body } = requireNote(store, seat, id);
      return { title, words: body };
    });
  });
}

/** "Add a blog to  please", "the budget of to 3 million": what a name leaves behind that was taken out of the words. */
const BESIDE_NAME = / (?:for|from|in|into|of|on|to|with)(?= to\b|\s?[,.!?;:]|\s\s|\s*$)/gi;

/** Understands a turn; `filed` are the ids of what the page has just put into the Vault. */
export function readQuestion(
  store: Store,
  speaker: Speaker,
  request: ReplyRecord,
  filed: readonly string[] = [],
): Question {
  const turns = asList(request.messages);
  const corporate = /corporate/.test(asText(request.surface));
  const written = wordsOf(turns.at(-1));
  const said = corporate ? written : corrected(written);
  const conversation = asText(request.conversation_id);
  const { mentions, attachments, activeListing } = asRecord(request.context);

  const references = [...asList(mentions), ...asList(attachments)].map(asRecord);
  const refs = [
    ...references.filter(({ kind }) => kind === "property").map(({ id }) => asText(id)),
    ...Array.from(said.matchAll(/\bZQ-\d+\b/gi), ([ref]) => ref.toUpperCase()),
  ];
  const homes = [...new Set(refs)].flatMap((ref) => findListing(store, ref) ?? []);
  const open = findListing(store, asText(asRecord(activeListing).ref));
  const spelt = findAreas(said);
  const home =
    spelt.length > 0 || corporate
      ? undefined
      : homeMeant({ store, speaker, conversation, open }, said, withoutHouse(said));
  const spokenOf = homes[0] ?? home ?? homesInNamedBuilding(store, said)[0];
  // Where the House names several communities, it speaks of none.
  const spoken = turns.slice(0, -1).flatMap((turn) => {
    const named = findAreas(wordsOf(turn));
    return named.length > 1 && asRecord(turn).role === "assistant" ? [] : named.slice(0, 1);
  });
  const latest = spelt.length > 0 ? undefined : (findArea(spokenOf?.community ?? "") ?? spoken.at(-1));
  // What the House has by now is no part of the next project.
  const submitted = turns.findLastIndex((turn) => /^Blueprint \S+: \w+\. Track it under /.test(wordsOf(turn)));
  const since = turns.slice(Math.max(submitted, 0));
  const isAnswer = (turn: unknown) => asRecord(turn).role === "assistant";
  const answers = since.filter(isAnswer).map(wordsOf);
  const told = since.filter((turn) => !isAnswer(turn)).map((turn) => plainWords(wordsOf(turn), speaker));
  const isPlaceAlone = !corporate && namesOnlyAreas(said);
  const isAmongPeople = request.surface === "client-messages";
  const system = asText(request.system);
  const projects = projectsOf(store, speaker.seat).filter(({ id }) =>
    references.some((each) => each.kind === "project" && each.id === id),
  );
  const own = plainWords(projects.length > 0 ? said.replace(BESIDE_NAME, "").replace(/ +/g, " ") : said, speaker);
  const known = { store, speaker, conversation, homes, open };
  return {
    ...known,
    own: corporate ? [] : ownHomesMeant(known, [...told.slice(0, -1), own]),
    words: isPlaceAlone ? `${told.at(-2) ?? "Tell me about"} ${said}` : own,
    told,
    answers,
    answered: answers.at(-1) ?? "",
    hasDrafted: answers.slice(-4).some((answer) => /\bconfirm (?:it|or cancel)\b/i.test(answer)),
    areas: latest ? [latest] : spelt,
    isPlaced: spelt.length > 0,
    isPlaceAlone,
    home,
    projects,
    documents: papersAmong(store, speaker, mentions),
    brought: papersAmong(
      store,
      speaker,
      filed.map((id) => ({ kind: "vault", id })),
    ),
    atHand: papersAmong(store, speaker, attachments),
    answersCard: said.includes("§ANSWER§"),
    corporate,
    hasCards: !isAmongPeople && !isOfConsole(conversation),
    bringsCard: /^A card for the client's /m.test(system),
    isAmongPeople,
    isOnScreen: /\bActive Property: /.test(system),
    onMap: placesOnMap(system),
    blueprintTitle: /^Current blueprint draft: "(.*)" \(completeness/m.exec(system)?.[1] ?? "",
    openProject: /^OPEN PROJECT (.+?), as /m.exec(system)?.[1],
    knowsProjects: /^Mandates\b/m.test(system),
  };
}

/** All that a member said in a conversation. A page sends its newest messages alone, which may not be kept yet. */
export function toldInAll({ store, speaker, conversation, told }: Question): string[] {
  const kept = readMessages(store, conversation, { limit: 2_000 })
    .messages.filter(({ who }) => who === "user")
    .map(({ text }) => plainWords(text, speaker));
  const first = told.find((each) => kept.includes(each));
  return [...(first === undefined ? kept : kept.slice(0, kept.lastIndexOf(first))), ...told];
}

/** The same question in other words. */
export function asking(question: Question, words: string): Question {
  const areas = findAreas(words);
  return { ...question, words, areas, isPlaced: areas.length > 0 };
}

const OPENING = "and|so|ok|okay|but|oh|then|now|also|thanks|hi|hello|hmm|right|good";
const ASKS = new RegExp(
  String.raw`\?\s*$|^\W*(?:(?:${OPENING})\W+)*(?:${ASKING}|${AUXILIARY}|any|value|show)\b|\b(?:know|tell me|remind me|asked)\b.*\b${ASKING}\b`,
  "i",
);
/** Whether a clause asks for something: "and when does it end", "tell me what it is worth". */
export const asksFor = (clause: string): boolean => ASKS.test(clause);

const numbers = ["studio", "one", "two", "three", "four", "five", "six", "seven"];

/** "Three", or "12": how a sentence begins with a count. */
export function counted(count: number): string {
  const word = count > 0 ? numbers[count] : undefined;
  return word ? word.charAt(0).toUpperCase() + word.slice(1) : String(count);
}

export function bedsIn(words: string): number | undefined {
  const [, count = "", name = ""] =
    /(?:(\d{1,2})|\b(one|two|three|four|five|six|seven))[\s-]*(?:bed|br\b)/i.exec(words) ?? [];
  if (count) return Number(count);
  if (name) return numbers.indexOf(name.toLowerCase());
  return /\bstudio/i.test(words) ? 0 : undefined;
}

const YEARLY = /\b(?:a|per) (?:year|annum)\b|\byearly\b|\b(?:to|for) rent\b/i;

/** The highest price from so much that is named: "3m", "AED 2.5 million", "900k", "2,400,000", "60k a year". */
export function budgetIn(words: string, least = YEARLY.test(words) ? 10_000 : 100_000): number | undefined {
  const amounts = [...amountsIn(words), ...sumsAYear(words)].filter((amount) => amount >= least);
  return amounts.length > 0 ? Math.max(...amounts) : undefined;
}

export const scopeFor = (area?: Area, beds?: number): Scope => ({
  area,
  known: true,
  emirate: area?.emirate ?? "Dubai",
  beds,
  usage: "Residential",
});

/** "AED 2.95 million", in one line wherever it stands. */
export const aed = (amount: number) =>
  amount >= 1_000_000
    ? `AED\u00a0${(Math.round(amount / 10_000) / 100).toLocaleString("en-US")}\u00a0million`
    : `AED\u00a0${Math.round(amount).toLocaleString("en-US")}`;

export const priceOf = ({ price }: Pick<Listing, "price">) => (price === null ? "price on request" : aed(price));

export const list = (items: readonly string[]) =>
  items.length < 2 ? (items[0] ?? "") : `${items.slice(0, -1).join(", ")} and ${items.at(-1)}`;
