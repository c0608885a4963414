/*
 * Decides, for one message, which extra views stand below its words. Each entry of the table gets
 * the message's props, looks at the fields it needs and returns a view, or null where they hold
 * nothing to show. Entries wrapped in `ofHouse` also return null for the member's own messages;
 * the rest go by the fields alone. Nothing is kept between calls, so a changed message is simply
 * judged anew.
 */
import { lazyView } from "../../../ui/lazy/lazyView";
import { AttachmentsPart } from "../../../workspace/conversation/AttachmentsPart";
import type { AnswerPart, AnswerParts } from "../../../workspace/conversation/answerPart";
import { FilingPart } from "../../../workspace/conversation/FilingPart";
import { FollowUps } from "../../../workspace/conversation/FollowUps";
import { QuestionPart } from "../../../workspace/conversation/QuestionPart";
import { isMember } from "../../../workspace/conversation/threadMessages";

/**
 * The import runs inside the loader, so this module doesn't pull the view in when it loads. Each
 * loader here picks one named export, which has to keep its name.
 */
const WebPart = lazyView(async () => (await import("../../../workspace/conversation/WebPart")).WebPart);
const ChartCard = lazyView(async () => (await import("../../../chat/chartCard/ChartCard")).ChartCard);
const UpcomingMilestone = lazyView(async () => (await import("./UpcomingMilestone")).UpcomingMilestone);
const PlacesPart = lazyView(async () => (await import("../../../workspace/conversation/PlacesPart")).PlacesPart);
const InlineCards = lazyView(async () => (await import("./inlineCards")).InlineCards);
const OthersCards = lazyView(async () => (await import("./OthersCards")).OthersCards);
const MarketCards = lazyView(async () => (await import("../../../market/answers/MarketCards")).MarketCards);
const ForecastChartBlock = lazyView(
  async () => (await import("../../../market/forecast/ForecastChart")).ForecastChartBlock,
);
const ForecastCard = lazyView(async () => (await import("../../../market/forecast/ForecastCard")).ForecastCard);

/** For what only the House says. */
const ofHouse =
  (part: AnswerPart): AnswerPart =>
  (props) =>
    isMember(props.message) ? null : part(props);

/**
 * What can stand below the words of the concierge's messages, from top to bottom. A view that acts in the conversation
 * takes its actions from `ThreadActionsContext`.
 */
export const answerParts: AnswerParts = {
  web: ofHouse((props) =>
    props.message.webResults?.length || props.message.webRunIds?.length ? <WebPart {...props} /> : null,
  ),
  // A forecast that suffices takes the place of the plain chart: with both present this gives
  // null, and the forecast's own entries speak. If the forecast is marked insufficient, the chart
  // stays.
  chart: ({ message: { chart, forecast } }) =>
    chart && (!forecast || forecast.insufficient) ? <ChartCard spec={chart} /> : null,
  forecastChart: ({ message: { forecast } }) => (forecast ? <ForecastChartBlock payload={forecast} /> : null),
  question: ofHouse((props) => (props.message.ask ? <QuestionPart {...props} /> : null)),
  milestone: ({ message: { offplanValuation } }) =>
    offplanValuation?.next_milestone ? <UpcomingMilestone milestone={offplanValuation.next_milestone} /> : null,
  attachments: ({ message: { card, named = [] } }) => {
    // `card` can be of several kinds, so its items count only when it is of the attachments kind.
    // A filing card beside two entries in `named` gives 0 + 2, and the part is shown with an empty
    // `items`.
    const items = card?.type === "attachments" ? card.items : [];
    return items.length + named.length > 0 ? <AttachmentsPart items={items} named={named} /> : null;
  },
  filing: ({ message: { card } }) => (card?.type === "filing" ? <FilingPart card={card} /> : null),
  forecast: ofHouse(({ message: { forecast } }) => (forecast ? <ForecastCard payload={forecast} /> : null)),
  inlineCards: (props) => (props.message.inlineCards?.length ? <InlineCards {...props} /> : null),
  othersCards: ({ message: { othersCards } }) => (othersCards ? <OthersCards {...othersCards} /> : null),
  market: ({ message: { market } }) => (market ? <MarketCards data={market} /> : null),
  // An empty result list counts as no places. The conditional matters: with `&&`, React would
  // print the 0.
  places: ({ message: { places } }) => (places?.results.length ? <PlacesPart {...places} /> : null),
  // A reply may consist of a chart and what to ask next; a card that stood alone leaves no questions behind.
  followUps: ofHouse(({ message: { text, followups }, newest }) =>
    newest && (text || followups) ? <FollowUps followups={followups} /> : null,
  ),
};
