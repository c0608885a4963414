/*
 * Turns a forecast into a line chart, or into nothing when forecastChartOption finds nothing to
 * draw. The block asks for the option itself before it draws its card, so a forecast without a
 * chart leaves no empty titled frame in the conversation.
 */
import { useMemo } from "react";
import { ChartArea } from "../../ui/charts/ChartArea";
import { Card } from "../../ui/panels/Card";
import { forecastChartOption } from "./forecastChartOption";
import type { MarketForecast } from "./forecastRecords";

const LABEL = "Indicative forecast: the past, and a low, base and high path ahead";

/** The chart of a forecast alone. */
export function ForecastChartCard({ payload, height = 260 }: { payload: MarketForecast; height?: number }) {
  // A parent that draws again with the same payload object hands ChartArea the same option object.
  const option = useMemo(() => forecastChartOption(payload), [payload]);
  return option ? <ChartArea option={option} height={height} label={LABEL} /> : null;
}

/** The same among the cards of a conversation. */
export const ForecastChartBlock = ({ payload }: { payload: MarketForecast }) =>
  forecastChartOption(payload) ? (
    <Card wide title="INDICATIVE 5-YEAR FORECAST" subtitle="LOW/BASE/HIGH BAND">
      <ForecastChartCard payload={payload} height={220} />
    </Card>
  ) : null;
