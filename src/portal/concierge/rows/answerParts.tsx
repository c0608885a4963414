import type { ReactNode } from "react";
import { lazyView } from "../../../ui/lazyView";
import { isMember, type ThreadMessage, type ThreadMessages } from "../../state/threadMessages";
import { AttachmentsPart } from "./AttachmentsPart";
import { FilingPart } from "./FilingPart";
import { FollowUps } from "./FollowUps";
import { QuestionPart } from "./QuestionPart";

const WebPart = lazyView(async () => (await import("./WebPart")).WebPart);
const ChartCard = lazyView(async () => (await import("../../../chat/chartCard/ChartCard")).ChartCard);
const UpcomingMilestone = lazyView(async () => (await import("./UpcomingMilestone")).UpcomingMilestone);
const PlacesPart = lazyView(async () => (await import("./PlacesPart")).PlacesPart);
const InlineCards = lazyView(async () => (await import("./inlineCards")).InlineCards);
const MarketCards = lazyView(async () => (await import("../../../market/answers/MarketCards")).MarketCards);
const ForecastChartBlock = lazyView(
  async () => (await import("../../../market/forecast/ForecastChart")).ForecastChartBlock,
);
const ForecastCard = lazyView(async () => (await import("../../../market/forecast/ForecastCard")).ForecastCard);

export interface AnswerPartProps {
  message: ThreadMessage;
  /** The conversation around it, where a part can also change its message. */
  messages: ThreadMessages;
  /** The last of its conversation. */
  newest: boolean;
}

/** Answers the part's view when the message has something for it. Called for every message: hooks belong in the view. */
type AnswerPart = (props: AnswerPartProps) => ReactNode;

/** For what only the House says. */
const ofHouse =
  (part: AnswerPart): AnswerPart =>
  (props) =>
    isMember(props.message) ? null : part(props);

/**
 * What can stand below the words of a message, from top to bottom. A view that acts in the conversation takes its
 * actions from `ThreadActionsContext`.
 */
export const answerParts: Record<string, AnswerPart> = {
  web: ofHouse((props) =>
    props.message.webResults?.length || props.message.webRunIds?.length ? <WebPart {...props} /> : null,
  ),
  chart: ({ message: { chart, forecast } }) =>
    chart && (!forecast || forecast.insufficient) ? <ChartCard spec={chart} /> : null,
  forecastChart: ({ message: { forecast } }) => (forecast ? <ForecastChartBlock payload={forecast} /> : null),
  question: ofHouse((props) => (props.message.ask ? <QuestionPart {...props} /> : null)),
  milestone: ({ message: { offplanValuation } }) =>
    offplanValuation?.next_milestone ? <UpcomingMilestone milestone={offplanValuation.next_milestone} /> : null,
  attachments: ({ message: { card, named = [] } }) => {
    const items = card?.type === "attachments" ? card.items : [];
    return items.length + named.length > 0 ? <AttachmentsPart items={items} named={named} /> : null;
  },
  filing: ({ message: { card } }) => (card?.type === "filing" ? <FilingPart card={card} /> : null),
  forecast: ofHouse(({ message: { forecast } }) => (forecast ? <ForecastCard payload={forecast} /> : null)),
  inlineCards: (props) => (props.message.inlineCards?.length ? <InlineCards {...props} /> : null),
  market: ({ message: { market } }) => (market ? <MarketCards data={market} /> : null),
  places: ({ message: { places } }) => (places?.results.length ? <PlacesPart {...places} /> : null),
  // A reply may consist of a chart and what to ask next; a card that stood alone leaves no questions behind.
  followUps: ofHouse(({ message: { text, followups }, newest }) =>
    newest && (text || followups) ? <FollowUps followups={followups} /> : null,
  ),
};
