import type { ReplyDirectives } from "../../../chat/directives/parseDirectives";
import { hasExplicitPanelIntent } from "../../../chat/intents/panelIntent";
import { shouldAutoOpenPlacesMap, shouldOpenWebPanel } from "../../../chat/intents/webAndMapIntent";
import type { ChatMessage } from "../../../chat/memory/chatMessage";
import { type PlaceResult, searchPlacesApi } from "../../../chat/places/searchPlaces";
import { fetchMarketApi } from "../../../market/data/marketRequests";
import { fetchMarketTrendChart } from "../../../market/data/marketTrendChart";
import { fetchDirectMarketPublic, fetchMarketPublic } from "../../../market/data/publicMarket";
import { fetchForecast } from "../../../market/forecast/forecastRecords";
import { getStoredToken } from "../../../session/sessionStore";
import { API_BASE_URL } from "../../../shell/apiAddresses";
import type { PanelWish } from "../../../workspace/splitView/panelCommand";
import { type TurnInput, turnOptions } from "../turn/turnInput";
import { readMandatesTable } from "./mandatesTable";

declare module "../../../chat/memory/chatMessage" {
  interface ChatAnswerParts {
    places?: { query: string; results: PlaceResult[] };
  }
}

/** A finished reply, as what it directs finds it. */
export interface DirectedReply {
  /** What it answers: some directives count only when the member asked for them. */
  input: TurnInput;
  /** The words that the member reads, and the question card below them. */
  text: string;
  ask: ChatMessage["ask"];
  directives: ReplyDirectives;
  /** Adds to the reply's message; `rows/answerParts.tsx` shows it. */
  add: (parts: Partial<ChatMessage>) => void;
  /** Shows something beside the conversation, while the member is still in it. */
  openPanel: (wish: PanelWish) => void;
  isPanelOpen: () => boolean;
}

/** A reply opens a panel only for a member who asked for one. */
const asksForPanel = ({ input }: DirectedReply) => hasExplicitPanelIntent(input.text, turnOptions(input));

/** What the House's replies call its listings. */
const LISTINGS = ["inventory", "listings", "zqlistings", "residences", "properties", "zorv_listings"];

type DirectiveHandlers = {
  [Name in keyof ReplyDirectives]?: (
    directive: NonNullable<ReplyDirectives[Name]>,
    reply: DirectedReply,
  ) => void | Promise<void>;
};

/** What the terminal does for each directive. One that fails is left out, and costs the others nothing. */
const directiveHandlers: DirectiveHandlers = {
  next: ({ questions }, { ask, add }) => {
    if (!ask) add({ followups: questions });
  },
  chart: async (chart, { directives: { offplanValuation }, add }) => {
    if (!("dataset" in chart)) add({ chart, offplanValuation });
    else if (chart.dataset === "market_trend") {
      add({ chart: await fetchMarketTrendChart(chart) });
    } else if (chart.dataset === "forecast") {
      add({ forecast: await fetchForecast(chart) });
    }
  },
  market: async (request, { add }) => {
    const market = await fetchMarketApi(request);
    add({ market });
    const reported = await fetchMarketPublic(market, request);
    if (reported) add({ market: { ...market, public: reported } });
  },
  marketPublic: async (request, { add }) => {
    const market = await fetchDirectMarketPublic(request);
    if (market) add({ market });
  },
  places: async ({ query }, { text, add, input, openPanel }) => {
    try {
      const results = await searchPlacesApi(API_BASE_URL, getStoredToken(), query);
      add({ places: { query, results } });
      if (shouldAutoOpenPlacesMap(input.text, turnOptions(input))) openPanel({ type: "places", query, results });
    } catch {
      add({ text: `${text}\n\n· The map service is unavailable right now — the written guidance above stands.` });
    }
  },
  view: async ({ dataset, filter }, reply) => {
    const isWanted = asksForPanel(reply) || reply.isPanelOpen();
    if (!isWanted || globalThis.__zqZeroMatchTurn) return;
    if (LISTINGS.includes(dataset.toLowerCase())) {
      reply.openPanel({ type: "custom", key: "zqlistings", title: "Zorv Qent Listings" });
    }
    if (dataset.toLowerCase() !== "mandates") return;
    try {
      reply.openPanel({ type: "table", table: await readMandatesTable(filter), clear: true });
    } catch {
      reply.add({ text: `${reply.text}\n\n· Your mandates could not be read right now. Ask for them again shortly.` });
    }
  },
  web: ({ url }, { input, openPanel }) => {
    if (shouldOpenWebPanel(input.text, url, turnOptions(input))) openPanel({ type: "url", url });
  },
  open: ({ query }, reply) => {
    if (asksForPanel(reply)) reply.openPanel({ type: "doc-search", query });
  },
  nav: ({ route }, reply) => {
    if (route === "vault" && asksForPanel(reply)) reply.openPanel({ type: "doc-search", query: "" });
  },
};

/** Follows everything that a finished reply directs beside its words, all at once. */
export function followDirectives(reply: DirectedReply): void {
  const follow = async <Name extends keyof ReplyDirectives>(name: Name) => {
    const directive = reply.directives[name];
    if (directive) await directiveHandlers[name]?.(directive, reply);
  };
  for (const name of Object.keys(directiveHandlers)) follow(name as keyof ReplyDirectives).catch(() => {});
}
