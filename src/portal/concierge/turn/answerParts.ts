import type { ReplyDirectives } from "../../../chat/directives/parseDirectives";
import { type PlaceResult, searchPlacesApi } from "../../../chat/places/searchPlaces";
import { fetchMarketTrendChart } from "../../../market/data/marketTrendChart";
import type { ThreadMessages } from "../thread/threadMessages";

declare module "../../../chat/memory/chatMessage" {
  interface ChatAnswerParts {
    places?: { query: string; results: PlaceResult[] };
    /** Titles of the records that the member named with their words. */
    named?: string[];
    /** The reply is still arriving. */
    streaming?: boolean;
    /** What the House does while there is nothing to read yet. */
    activity?: string;
  }
}

interface Answer {
  apiBase: string;
  token: string;
  messages: ThreadMessages;
  replyKey: string;
}

async function addPlaces({ apiBase, token, messages, replyKey }: Answer, query: string): Promise<void> {
  try {
    messages.patch(replyKey, { places: { query, results: await searchPlacesApi(apiBase, token, query) } });
  } catch {
    const text = messages.get(replyKey)?.text ?? "";
    messages.patch(replyKey, {
      text: `${text}\n\n· The map service is unavailable right now — the written guidance above stands.`,
    });
  }
}

/** Shows what a finished reply asks for beside its words: a chart, and places. What can't be had is left out. */
export async function addAnswerParts(answer: Answer, { chart, offplanValuation, places }: ReplyDirectives) {
  const { apiBase, token, messages, replyKey } = answer;
  if (chart && !("dataset" in chart)) messages.patch(replyKey, { chart, offplanValuation });
  await Promise.all([
    places ? addPlaces(answer, places.query) : undefined,
    chart && "dataset" in chart && chart.dataset === "market_trend"
      ? fetchMarketTrendChart(apiBase, token, chart).then(
          (trend) => messages.patch(replyKey, { chart: trend }),
          () => {},
        )
      : undefined,
  ]);
}
