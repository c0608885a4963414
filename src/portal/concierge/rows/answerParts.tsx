import type { ReactNode } from "react";
import { lazyView } from "../../../ui/lazyView";
import type { ThreadMessage, ThreadMessages } from "../../state/threadMessages";
import { isMember } from "../turn/modelTurns";
import { FilingPart } from "./FilingPart";
import { FollowUps } from "./FollowUps";
import { QuestionPart } from "./QuestionPart";

const WebPart = lazyView(async () => (await import("./WebPart")).WebPart);
const ChartCard = lazyView(async () => (await import("../../../chat/chartCard/ChartCard")).ChartCard);
const PlacesPart = lazyView(async () => (await import("./PlacesPart")).PlacesPart);
const InlineCardsPart = lazyView(async () => (await import("./InlineCardsPart")).InlineCardsPart);
const MarketCards = lazyView(async () => (await import("../../../market/answers/MarketCards")).MarketCards);
const ForecastChartBlock = lazyView(
  async () => (await import("../../../market/forecast/ForecastChart")).ForecastChartBlock,
);
const ForecastCard = lazyView(async () => (await import("../../../market/forecast/ForecastCard")).ForecastCard);

export interface AnswerPartProps {
  message: ThreadMessage;
  /** The conversation around it, where a part can also change its message. */
  messages: ThreadMessages;
}

/** Answers the part's view when the message has something for it. Called for every message: hooks belong in the view. */
type AnswerPart = (props: AnswerPartProps) => ReactNode;

/**
 * What can stand below the words of a reply, from top to bottom. A view that acts in the conversation takes its actions
 * from `ThreadActions`.
 */
export const answerParts: Record<string, AnswerPart> = {
  web: (props) => (props.message.webRunIds?.length || props.message.webResults ? <WebPart {...props} /> : null),
  chart: ({ message: { chart, forecast } }) =>
    chart && (!forecast || forecast.insufficient) ? <ChartCard spec={chart} /> : null,
  forecastChart: ({ message: { forecast } }) => (forecast ? <ForecastChartBlock payload={forecast} /> : null),
  question: (props) => (props.message.ask ? <QuestionPart {...props} /> : null),
  filing: ({ message: { card } }) => (card?.type === "filing" ? <FilingPart card={card} /> : null),
  forecast: ({ message }) =>
    message.forecast && !isMember(message) ? <ForecastCard payload={message.forecast} /> : null,
  inlineCards: (props) => (props.message.inlineCards?.length ? <InlineCardsPart {...props} /> : null),
  market: ({ message: { market } }) => (market ? <MarketCards data={market} /> : null),
  places: ({ message: { places } }) => (places ? <PlacesPart {...places} /> : null),
  followUps: (props) => (props.message.followups?.length ? <FollowUps {...props} /> : null),
};
