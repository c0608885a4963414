import { asList, asRecord, type ReplyRecord } from "../../session/requests/replyFields";
import { parseQuestionDirective } from "../questions/questionDirective";
import type { QuestionCardAsk } from "../questions/questionRequest";
import { type BriefDirective, readBrief } from "./briefDirective";
import { type ChartDirective, normalizeChart } from "./chartDirective";
import type { MarkName } from "./directiveMarkers";
import { markedPieces, readPayload } from "./markedPieces";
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

function readDocumentSearch(payload: unknown): { query: string } {
  return { query: clippedText(asRecord(payload).query, 200) };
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
  const questions = asList(Array.isArray(payload) ? payload : asRecord(payload).questions)
    .map((question) => plainText(question).replace(/\s+/g, " ").trim())
    .filter((question) => question.length >= 8 && question.length <= 140);
  return questions.length > 0 ? { questions: [...new Set(questions)].slice(0, MAX_FOLLOW_UPS) } : null;
}

function readAsk(reply: string): QuestionCardAsk | null {
  const { request, rid } = parseQuestionDirective(reply);
  return request && rid ? { rid, request } : null;
}

/** Everything a finished reply carries beside its prose. What can't be used is left out, and costs nothing else. */
export function parseDirectives(reply: string): ReplyDirectives {
  const all = markedPieces(reply);
  const mandate = all.findIndex(({ name }) => name === "MANDATE");
  const pieces = mandate < 0 ? all : all.slice(0, mandate);
  const payloads = (name: MarkName) => pieces.filter((piece) => piece.name === name).map(readPayload);
  /** Only the first directive of a kind counts, even when it turns out unusable. */
  const first = <Directive>(name: MarkName, read: (payload: unknown) => Directive | null): Directive | null => {
    const [payload] = payloads(name);
    return payload ? read(payload) : null;
  };

  const offplanValuation = first("OFFPLAN_VALUATION", normalizeOffplanValuation);
  return {
    visible: stripDirectives(reply),
    places: first("PLACES", readQuery),
    open: first("OPEN", readDocumentSearch),
    nav: first("NAV", readRoute),
    web: first("WEB", (payload) => readAddress(payload, 400)),
    mail: first("MAIL", readQuery),
    view: first("VIEW", readView),
    marketPublic: first("MARKET_PUBLIC", (payload) => readPublicMarketRequest(asRecord(payload))),
    market: readMarketRequest(payloads("MARKET").flat().map(asRecord)),
    next: first("NEXT", readFollowUps),
    brief: first("BRIEF", readBrief),
    importLink: first("IMPORT", (payload) => readAddress(payload, 2048)),
    chart: first("CHART", normalizeChart) ?? (offplanValuation && offplanValuationToChart(offplanValuation)),
    offplanValuation,
    propertyDossier: first("PROPERTY_DOSSIER", normalizePropertyDossier),
    ask: readAsk(reply),
  };
}
