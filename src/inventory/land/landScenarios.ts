/*
 * Gives a plot's downside, base and upside scenarios, either as stated in the assessment or worked
 * out from the underwritten figures. Each name is looked up first among the stated scenarios; only
 * where no scenarios record exists does the calculation step in. The results may still hold texts
 * or gaps, so they need formatting before they are shown.
 */
import { asNumber, firstPresent, type ReplyRecord } from "../../session/requests/replyFields";
import { coerceRecord } from "./looseValues";

/** How a plot's development would turn out. Its figures are written as loosely as those that they come from. */
export interface LandScenario {
  label?: unknown;
  exit_psf_aed?: unknown;
  gdv_aed?: unknown;
  total_cost_aed?: unknown;
  net_profit_aed?: unknown;
  roi_on_cost_pct?: unknown;
  margin_on_gdv_pct?: unknown;
}

type ScenarioName = "downside" | "base" | "upside";

/** What is underwritten, under prices and costs that come out differently. */
function stressed(returns: ReplyRecord, cost: ReplyRecord, prices: number, costs: number): LandScenario {
  // A zero counts as not given, just like an unreadable figure, so the results below are either
  // undefined or not zero.
  const times = (value: unknown, factor: number) => {
    const figure = asNumber(value);
    return figure ? figure * factor : undefined;
  };
  // Passes undefined and 0 through untouched; a zero profit must not vanish.
  const whole = (figure: number | undefined) => figure && Math.round(figure);
  const gdv = times(returns.gdv_aed, prices);
  const total = times(cost.total_development_cost_aed, costs);
  // Taken from the unrounded figures, as are the two shares below; rounding is left to the result.
  // Since neither gdv nor total can be zero here, the divisions have a real divisor.
  const net = gdv !== undefined && total !== undefined ? gdv - total : undefined;
  return {
    exit_psf_aed: whole(times(returns.target_sale_psf_aed, prices)),
    gdv_aed: whole(gdv),
    total_cost_aed: whole(total),
    net_profit_aed: whole(net),
    ...(net !== undefined && {
      roi_on_cost_pct: (net / (total ?? 0)) * 100,
      margin_on_gdv_pct: (net / (gdv ?? 0)) * 100,
    }),
  };
}

const computed: Record<ScenarioName, (returns: ReplyRecord, cost: ReplyRecord) => LandScenario> = {
  downside: (returns, cost) => ({
    label: "Downside (-12% PSF / +10% Cost)",
    ...stressed(returns, cost, 0.88, 1.1),
  }),
  // Nothing is calculated here: profit and shares are copied even if they don't follow from
  // revenue and cost.
  base: (returns, cost) => ({
    label: "Base Case (Underwritten)",
    exit_psf_aed: firstPresent(returns, "target_sale_psf_aed", "exit_psf_aed"),
    gdv_aed: returns.gdv_aed,
    total_cost_aed: cost.total_development_cost_aed,
    net_profit_aed: firstPresent(returns, "net_development_profit_aed", "net_profit_aed"),
    roi_on_cost_pct: returns.roi_on_cost_pct,
    margin_on_gdv_pct: returns.margin_on_gdv_pct,
  }),
  upside: (returns, cost) => ({
    label: "Upside (+10% PSF / -5% Cost)",
    ...stressed(returns, cost, 1.1, 0.95),
  }),
};

/**
 * The spread comes first so that the three figures with two possible names overwrite it; the
 * scenario's own name for a figure is tried before the one used in underwriting.
 */
const readScenario = (given: ReplyRecord): LandScenario => ({
  ...given,
  exit_psf_aed: firstPresent(given, "exit_psf_aed", "target_sale_psf_aed"),
  total_cost_aed: firstPresent(given, "total_cost_aed", "total_development_cost_aed"),
  net_profit_aed: firstPresent(given, "net_profit_aed", "net_development_profit_aed"),
});

/**
 * The three scenarios of a plot. Those that the House has worked out stand as they are, also when one is missing; else
 * they follow from what is underwritten.
 */
export function landScenarios(
  returns: ReplyRecord,
  cost: ReplyRecord,
  assessment: ReplyRecord,
): Record<ScenarioName, LandScenario> {
  // The returns section takes precedence over the assessment as a whole; the two are never merged.
  const given = coerceRecord(returns.scenarios) ?? coerceRecord(assessment.scenarios);
  const scenario = (name: ScenarioName): LandScenario => {
    // Without a scenarios record, each case may still be stated separately, as in upside_scenario,
    // and the cases that aren't are calculated one by one.
    const stated = coerceRecord(given ? given[name] : returns[`${name}_scenario`]);
    if (stated) return readScenario(stated);
    return given ? {} : computed[name](returns, cost);
  };
  return { downside: scenario("downside"), base: scenario("base"), upside: scenario("upside") };
}
