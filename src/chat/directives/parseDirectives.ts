import { asList, asRecord, type ReplyRecord } from "../../session/requests/replyFields";
import { parseQuestionDirective } from "../questions/questionDirective";
import type { QuestionCardAsk } from "../questions/questionRequest";
import { type BriefDirective, readBrief } from "./briefDirective";
import { type ChartDirective, normalizeChart } from "./chartDirective";
import { readBriefJson, readDirectiveJson } from "./directiveJson";
import {
  BRIEF_MARK,
  CHART_MARK,
  IMPORT_MARK,
  MAIL_MARK,
  MARKET_MARK,
  MARKET_PUBLIC_MARK,
  NAV_MARK,
  NEXT_MARK,
  OFFPLAN_VALUATION_MARK,
  OPEN_MARK,
  PLACES_MARK,
  PROPERTY_DOSSIER_MARK,
  VIEW_MARK,
  WEB_MARK,
} from "./directiveMarkers";
import {
  type MarketPublicRequest,
  type MarketRequest,
  readMarketRequest,
  readPublicMarketRequest,
} from "./marketDirectives";
import { normalizeOffplanValuation, type OffplanValuation, offplanValuationToChart } from "./offplanValuation";
import { clippedText, plainText } from "./payloadFields";
import { normalizePropertyDossier, type PropertyDossierQuery } from "./propertyDossierQuery";
import { stripDirectives } from "./stripDirectives";

/** What a finished reply asks the terminal to do beside the conversation; null where it asks nothing of the kind. */
export interface ReplyDirectives {
  /** The text shown to the member. */
  visible: string;
  /** A search for places, shown on the map. */
  places: { query: string } | null;
  /** A search among the member's documents; an empty query opens it without one. */
  open: { query: string } | null;
  /** The view to switch to. */
  nav: { route: string } | null;
  /** A web page to open beside the chat. */
  web: { url: string } | null;
  /** A search of the House mailbox. */
  mail: { query: string } | null;
  /** A table of working data. */
  view: { dataset: string; filter: ReplyRecord | unknown[] } | null;
  marketPublic: MarketPublicRequest | null;
  market: MarketRequest | null;
  /** Questions offered as the member's next message. */
  next: { questions: string[] } | null;
  brief: BriefDirective | null;
  /** A pasted link to take in. */
  importLink: { url: string } | null;
  chart: ChartDirective | null;
  offplanValuation: OffplanValuation | null;
  propertyDossier: PropertyDossierQuery | null;
  ask: QuestionCardAsk | null;
}

const HTTPS_ADDRESS = /^https:\/\/[^\s"']+$/;
const MAX_FOLLOW_UPS = 3;

function readQuery(payload: unknown): { query: string } | null {
  const { query } = asRecord(payload);
  return typeof query === "string" && query.trim() ? { query: clippedText(query, 200) } : null;
}

function readDocumentSearch(payload: unknown): { query: string } | null {
  return payload ? { query: clippedText(asRecord(payload).query, 200) } : null;
}

function readRoute(payload: unknown): { route: string } | null {
  const { route } = asRecord(payload);
  return typeof route === "string" && route.trim() ? { route: clippedText(route.toLowerCase(), 50) } : null;
}

function readAddress(payload: unknown, length: number): { url: string } | null {
  const url = plainText(asRecord(payload).url).trim();
  return HTTPS_ADDRESS.test(url) ? { url: url.slice(0, length) } : null;
}

function readView(payload: unknown): ReplyDirectives["view"] {
  const { dataset, filter } = asRecord(payload);
  const name = clippedText(dataset, 40);
  return name ? { dataset: name, filter: Array.isArray(filter) ? filter : asRecord(filter) } : null;
}

function readFollowUps(payload: unknown): { questions: string[] } | null {
  const questions = asList(asRecord(payload).questions)
    .map((question) => plainText(question).replace(/\s+/g, " ").trim())
    .filter((question) => question.length >= 8 && question.length <= 140);
  return questions.length > 0 ? { questions: [...new Set(questions)].slice(0, MAX_FOLLOW_UPS) } : null;
}

function marketPayloads(reply: string): ReplyRecord[] {
  const payloads: ReplyRecord[] = [];
  for (let mark = reply.indexOf(MARKET_MARK); mark >= 0; mark = reply.indexOf(MARKET_MARK, mark + 1)) {
    payloads.push(asRecord(readDirectiveJson(reply, mark + MARKET_MARK.length)));
  }
  return payloads;
}

function readAsk(reply: string): QuestionCardAsk | null {
  const { request, rid } = parseQuestionDirective(reply);
  return request && rid ? { rid, request } : null;
}

/** Everything a finished reply carries beside its prose. What can't be used is left out, and costs nothing else. */
export function parseDirectives(reply: string): ReplyDirectives {
  /** Only the first directive of a kind counts, even when it turns out unusable. */
  const first = <Directive>(
    marker: string,
    read: (payload: unknown) => Directive | null,
    readJson = readDirectiveJson,
  ): Directive | null => {
    const mark = reply.indexOf(marker);
    return mark < 0 ? null : read(readJson(reply, mark + marker.length));
  };

  const offplanValuation = first(OFFPLAN_VALUATION_MARK, normalizeOffplanValuation);
  return {
    visible: stripDirectives(reply),
    places: first(PLACES_MARK, readQuery),
    open: first(OPEN_MARK, readDocumentSearch),
    nav: first(NAV_MARK, readRoute),
    web: first(WEB_MARK, (payload) => readAddress(payload, 400)),
    mail: first(MAIL_MARK, readQuery),
    view: first(VIEW_MARK, readView),
    marketPublic: first(MARKET_PUBLIC_MARK, (payload) => readPublicMarketRequest(asRecord(payload))),
    market: readMarketRequest(marketPayloads(reply)),
    next: first(NEXT_MARK, readFollowUps),
    brief: first(BRIEF_MARK, readBrief, readBriefJson),
    importLink: first(IMPORT_MARK, (payload) => readAddress(payload, 2048)),
    chart: first(CHART_MARK, normalizeChart) ?? (offplanValuation && offplanValuationToChart(offplanValuation)),
    offplanValuation,
    propertyDossier: first(PROPERTY_DOSSIER_MARK, normalizePropertyDossier),
    ask: readAsk(reply),
  };
}
