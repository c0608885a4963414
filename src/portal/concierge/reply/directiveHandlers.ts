import type { ReplyDirectives } from "../../../chat/directives/parseDirectives";
import type { ChatRequirement } from "../../../chat/intents/chatRequirement";
import { shouldAutoOpenPlacesMap, webPageToOpen } from "../../../chat/intents/webAndMapIntent";
import type { ChatMessage } from "../../../chat/memory/chatMessage";
import { type PlaceResult, searchPlacesApi } from "../../../chat/places/searchPlaces";
import { foundPages } from "../../../chat/webResults/citations";
import { fetchMarketApi } from "../../../market/data/marketRequests";
import { fetchMarketTrendChart } from "../../../market/data/marketTrendChart";
import { fetchDirectMarketPublic, fetchMarketPublic } from "../../../market/data/publicMarket";
import { fetchForecast } from "../../../market/forecast/forecastRecords";
import { getStoredToken } from "../../../session/sessionStore";
import { API_BASE_URL } from "../../../shell/apiAddresses";
import { isMember } from "../../../workspace/conversation/threadMessages";
import { pageHasPanel } from "../../../workspace/panels/pageViews";
import { findDocument } from "../../../workspace/splitView/modes/documentSearch";
import type { PanelWish } from "../../../workspace/splitView/panelCommand";
import { goto } from "../../navigation/viewRouting";
import { changePanel, currentThread } from "../../state/terminalStore";
import type { Turn } from "../turn/conciergeTurn";
import { openFoundListings } from "../turn/listingsTurn";
import { isProposalOpen } from "../turn/mandateCardOffer";
import { turnOptions } from "../turn/turnInput";
import { asksOnPhone } from "./asksOnPhone";
import { readMandatesTable } from "./mandatesTable";

declare module "../../../chat/memory/chatMessage" {
  interface ChatAnswerParts {
    places?: { query: string; results: PlaceResult[] };
  }
}

/** A finished reply, as what it directs finds it. */
export interface DirectedReply {
  /** What it answers: some directives count only when the member asked for them. */
  turn: Pick<Turn, "store" | "thread" | "input" | "flags" | "isOffice" | "begunAt" | "capabilities">;
  /** The words that the member reads, and the question card below them. */
  text: string;
  ask: ChatMessage["ask"];
  directives: ReplyDirectives;
  /** What the member looks for, as far as their own words tell. */
  requirement: ChatRequirement | null;
  /** Adds to the reply's message; `rows/answerParts.tsx` shows it. */
  patchReply: (parts: Partial<ChatMessage>) => void;
}

interface Directed extends DirectedReply {
  /** Shows something beside the conversation, unless the member has gone on. `kind` goes on in the reply's questions. */
  openPanel: (wish: PanelWish, kind: string) => void;
  /** Takes the member to another view, unless they have gone on. */
  goto: (view: string) => void;
}

/** What the House's replies call its listings. */
const LISTINGS = ["inventory", "listings", "zqlistings", "residences", "properties", "zorv_listings"];

type DirectiveHandlers = {
  [Name in keyof ReplyDirectives]?: (
    directive: NonNullable<ReplyDirectives[Name]>,
    reply: Directed,
  ) => void | Promise<void>;
};

/** What the terminal does for each directive, in this order. One that fails is left out, and costs the others nothing. */
const directiveHandlers: DirectiveHandlers = {
  next: ({ questions }, { ask, patchReply }) => {
    if (!ask) patchReply({ followups: questions });
  },
  chart: async (chart, { patchReply }) => {
    if (!("dataset" in chart)) patchReply({ chart });
    else if (chart.dataset === "market_trend") {
      patchReply({ chart: await fetchMarketTrendChart(chart), isHouseChart: true });
    } else if (chart.dataset === "forecast") {
      patchReply({ forecast: await fetchForecast(chart) });
    }
  },
  offplanValuation: (offplanValuation, { patchReply }) => patchReply({ offplanValuation }),
  market: async (request, { patchReply }) => {
    const market = await fetchMarketApi(request);
    patchReply({ market });
    const reported = await fetchMarketPublic(market, request);
    if (reported) patchReply({ market: { ...market, public: reported } });
  },
  marketPublic: async (request, { patchReply }) => {
    const market = await fetchDirectMarketPublic(request);
    if (market) patchReply({ market });
  },
  places: async ({ query }, { text, patchReply, turn: { input }, openPanel }) => {
    try {
      const results = await searchPlacesApi(API_BASE_URL, getStoredToken(), query);
      patchReply({ places: { query, results } });
      if (shouldAutoOpenPlacesMap(input.text, turnOptions(input))) {
        openPanel({ type: "places", query, results }, "places");
      }
    } catch {
      patchReply({
        text: `${text}\n\n· The map service is unavailable right now — the written guidance above stands.`,
      });
    }
  },
  view: async ({ dataset, filter }, { turn: { store, flags }, text, openPanel, patchReply }) => {
    const isWanted = flags.asksForPanel || store.get().concierge.panel.open;
    if (!isWanted || globalThis.__zqZeroMatchTurn) return;
    if (LISTINGS.includes(dataset.toLowerCase())) {
      openPanel({ type: "custom", key: "zqlistings", title: "Zorv Qent Listings" }, "inventory");
    }
    if (dataset.toLowerCase() !== "mandates") return;
    try {
      const table = await readMandatesTable(filter);
      if (table.rows.length > 0) openPanel({ type: "table", table, clear: true }, "table");
    } catch {
      patchReply({ text: `${text}\n\n· Your mandates could not be read right now. Ask for them again shortly.` });
    }
  },
  web: ({ url }, { turn: { store, thread, input }, openPanel }) => {
    const messages = store.messagesOf(thread.id).all();
    const { title, name, excerpt } = store.get().concierge.panel.context ?? {};
    const before = messages.slice(0, messages.findLastIndex(isMember) + 1).map(({ text }) => text);
    const found = messages.flatMap(({ webResults }) => foundPages(webResults));
    const page = webPageToOpen(input.text, url, turnOptions(input), [...before, ...found, title, name, excerpt]);
    if (page) openPanel({ type: "url", url: page }, "url");
  },
  open: async ({ query }, { turn: { flags }, openPanel }) => {
    if (flags.asksForPanel) openPanel({ type: "doc-search", query, docId: (await findDocument(query))?.id }, "vault");
  },
  nav: ({ route }, { turn: { flags }, openPanel, goto }) => {
    if (!flags.asksForPanel) return;
    if (route === "vault") openPanel({ type: "open-mode", mode: "pick" }, "vault");
    else goto(route);
  },
};

/** Follows everything that a finished reply directs beside its words, all at once. */
export function followDirectives(reply: DirectedReply): void {
  const { turn, directives, requirement } = reply;
  const { store, thread, capabilities } = turn;
  /** The member is still in the conversation, and has opened no panel by themselves while the reply arrived. */
  const isHere = () => {
    const { view, concierge } = store.get();
    const hasOpenedOther = concierge.panel.open && concierge.panel.pressedAt > turn.begunAt;
    return view === "concierge" && currentThread(store.get())?.id === thread.id && !hasOpenedOther;
  };
  const directed: Directed = {
    ...reply,
    openPanel: (wish, kind) => {
      const isInTheWay = asksOnPhone({ text: "", ask: reply.ask });
      if (!isHere() || isInTheWay || (wish.type === "custom" && !pageHasPanel(wish.key))) return;
      capabilities.openPanel(wish);
      changePanel(store, { kind });
    },
    goto: (view) => {
      if (isHere()) goto(store, view);
    },
  };
  // What the reply opens in so many words stands in front of the listings.
  if (!turn.isOffice) {
    openFoundListings({
      input: turn.input,
      requirement,
      directives,
      openPanel: (wish) => {
        // "Here they are. Shall I narrow them?" can wait, "Which area?" can't.
        const isInTheWay = !directives.propertyDossier && asksOnPhone(reply);
        // "In Dubai Marina" may speak of the proposal; only "show me …" takes its place.
        if (isInTheWay || (isProposalOpen(turn) && !turn.flags.asksForPanel)) return;
        directed.openPanel(wish, "zqlistings");
      },
    });
  }
  const follow = async <Name extends keyof ReplyDirectives>(name: Name) => {
    const directive = directives[name];
    if (directive) await directiveHandlers[name]?.(directive, directed);
  };
  for (const name of Object.keys(directiveHandlers)) follow(name as keyof ReplyDirectives).catch(() => {});
}
