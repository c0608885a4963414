/*
 * Works out what building on a plot would cost and bring, from the form's fields, the papers on
 * file and recent sales nearby. Areas come first, then the price per square foot and the value of
 * all sales, then the costs. That order is needed because marketing is a share of the sales value.
 * The result is laid out in sections for reading, and nothing is stored here.
 */
import { formatAedAmount } from "../../src/listings/listingFormats";
import { asNumber, asText, type ReplyRecord } from "../../src/session/requests/replyFields";
import { recentSales } from "../market/marketFigures";
import { findArea } from "../places/areas";
import { isoNow } from "../store";

/** A paper that the House has of a plot. */
export interface LandPaper {
  /**
   * Counts towards the checklist only if it is one of the keys of NEEDED; the paper is listed
   * among the sources either way.
   */
  category: string;
  name: string;
}

/** The papers that an approval rests on. */
const NEEDED = {
  title_deed: "Title deed",
  affection_plan: "Affection plan",
  construction_permit: "Construction permit",
  cost_schedule: "Cost schedule",
};
/** What of a building can be sold, and of its plot's price the register keeps. */
const EFFICIENCY = 0.85;
/**
 * A share of the land's price, counted as a cost and taken out again where the land's residual
 * value is worked out.
 */
const REGISTRATION = 0.04;
/**
 * In AED, for each square foot of the buildable area.
 */
const CONNECTION_PER_SQFT = 25;
/**
 * The rate for a year; costsOf scales it by the months.
 */
const INTEREST = 0.06;
const SELLING = 0.03;
/** What a developer wants to keep of all that is sold. */
const WANTED_MARGIN = 0.15;
/**
 * How far the stated buildable area may stray from size times ratio before it is flagged: 195,000
 * against 180,000 is 8.3 percent off, and is.
 */
const TOLERANCE = 0.08;

/**
 * Rounded to one decimal, so 1 of 3 gives 33.3. A whole of zero gives undefined instead of a
 * division by zero.
 */
const percent = (part: number, whole: number) => (whole ? Math.round((part / whole) * 1000) / 10 : undefined);

function costsOf(plot: ReplyRecord, price: number, gfa: number, gdv: number) {
  // The usual figure steps in only where asNumber gives null or undefined; a zero is kept as
  // stated.
  const figure = (name: string, usual: number) => asNumber(plot[name]) ?? usual;
  const perSqft = figure("construction_cost_per_sqft_aed", 650);
  const [fees, reserve] = [figure("professional_fees_pct", 8), figure("contingency_pct", 7)];
  const months = figure("timeline_months", 30);
  const hard = gfa * perSqft;
  const parts = {
    land_acquisition_price_aed: price,
    registration_fee_aed: price * REGISTRATION,
    hard_construction_cost_aed: hard,
    professional_fees_aed: (hard * fees) / 100,
    authority_noc_utility_aed: gfa * CONNECTION_PER_SQFT,
    contingency_aed: (hard * reserve) / 100,
    // Half of it is borrowed, all the while.
    financing_carry_aed: ((price + hard) / 2) * INTEREST * (months / 12),
    sales_marketing_aed: gdv * SELLING,
  };
  // Each part is rounded before the sum is taken, so the total is exactly what the lines shown add
  // up to.
  const whole = Object.entries(parts).map(([name, amount]) => [name, Math.round(amount)] as const);
  return {
    ...(Object.fromEntries(whole) as typeof parts),
    total_development_cost_aed: whole.reduce((total, [, amount]) => total + amount, 0),
    construction_cost_per_sqft_aed: perSqft,
    professional_fees_pct: fees,
    contingency_pct: reserve,
    timeline_months: months,
  };
}

/**
 * What building on a plot would cost and bring, by what is said of it and the register's sales around it. Undefined
 * where its size, what may be built there or its price isn't known.
 */
export function assessLand(plot: ReplyRecord, papers: readonly LandPaper[], isApproved = false): object | undefined {
  const [size = 0, far = 0, price = 0] = [plot.plot_size_sqft, plot.far, plot.ask_price].map(asNumber);
  // A missing or zero area is worked out from the ratio: 15,400 times 1.2 gives 18,480.
  const gfa = asNumber(plot.gfa_sqft) || Math.round(size * far);
  // Written as a negation so that NaN is turned away too.
  if (!(size > 0 && gfa > 0 && price > 0)) return undefined;

  const area = findArea(asText(plot.community));
  const known = area && recentSales({ area, known: true, emirate: area.emirate, usage: "Residential" });
  const stated = asNumber(plot.target_sale_psf_aed);
  // The price stated for the plot comes first, then the average of the sales around it. Zero
  // stands for unknown, and leaves out every figure that rests on it.
  const exit = stated || known?.summary.avg_price_per_sqft || 0;
  // 195,000 buildable square feet leave 165,750 to sell.
  const sellable = Math.round(gfa * EFFICIENCY);
  const gdv = Math.round(sellable * exit);
  const cost = costsOf(plot, price, gfa, gdv);
  const total = cost.total_development_cost_aed;
  const profit = gdv - total;
  // All costs but the land and its registration. The residual value takes these and the wanted
  // margin from the sales, then divides by 1.04, as the registration fee comes on top of whatever
  // the land costs. The interest in it is still that on the asking price.
  const building = total - price - cost.registration_fee_aed;
  const sales = (known?.sales ?? []).slice(0, 3).map(({ project, date, value, size_sqft }) => ({
    project,
    source: "DLD",
    psf_aed: Math.round(value / size_sqft),
    date,
  }));

  const has = (category: string) => papers.some((paper) => paper.category === category);
  const needed = Object.entries(NEEDED);
  const expiry = asText(plot.permit_expiry);
  // Dates written year first compare correctly as text. A permit that ends today still holds, and
  // one without a date doesn't count as expired.
  const hasExpired = expiry !== "" && expiry < isoNow().slice(0, 10);
  // The names of those that hold go out as they are written here. Asking for a ratio above zero
  // first keeps the mismatch from dividing by zero.
  const flags = {
    FAR_GFA_MISMATCH: far > 0 && Math.abs(gfa - size * far) / (size * far) > TOLERANCE,
    PERMIT_EXPIRED: hasExpired,
    MISSING_PERMIT_DOCUMENT: !has("construction_permit") || !has("affection_plan"),
    NO_AUTHORITATIVE_COMPS: sales.length === 0,
  };
  // The plot's own fields are spread first, so that the figures worked out here win over any sent
  // under the same name.
  return {
    legal_and_planning: {
      ...plot,
      plot_area_sqft: size,
      buildable_gfa_sqft: gfa,
      permit_status: hasExpired ? "Expired" : plot.permit_no ? "Active" : "Not issued yet",
      evidence_checklist: Object.fromEntries(needed.map(([category]) => [category, has(category)])),
    },
    cost_and_timeline: cost,
    market_and_returns: {
      sellable_area_sqft: sellable,
      efficiency_pct: EFFICIENCY * 100,
      break_even_psf_aed: Math.round(total / sellable),
      achievable_rental_yield_pct: area && area.rentYield * 100,
      comparable_transactions: sales,
      // What nobody can tell the price of brings no loss either.
      ...(exit > 0 && {
        target_sale_psf_aed: exit,
        gdv_aed: gdv,
        net_development_profit_aed: profit,
        margin_on_gdv_pct: percent(profit, gdv),
        roi_on_cost_pct: percent(profit, total),
        residual_land_value_aed: Math.round((gdv * (1 - WANTED_MARGIN) - building) / (1 + REGISTRATION)),
        yield_on_cost_pct: area && percent(gdv * area.rentYield, total),
      }),
    },
    epistemic_audit: {
      verified_facts: needed.flatMap(([category, field]) =>
        papers
          .filter((paper) => paper.category === category)
          .map(({ name }) => ({ field, value: "On file", evidence_doc: name })),
      ),
      stated_assumptions: [
        ...(exit > 0
          ? [
              {
                field: "Exit price",
                value: `${formatAedAmount(exit)} a square foot`,
                basis: stated ? "As it was stated for this plot" : "What homes around it have sold for",
              },
            ]
          : []),
        {
          field: "Construction",
          value: `${formatAedAmount(cost.construction_cost_per_sqft_aed)} a square foot`,
          basis: has("cost_schedule") ? "The cost schedule on file" : "No cost schedule yet",
        },
      ],
      missing_information: [
        ...(exit > 0 ? [] : [{ field: "Exit price" }]),
        ...needed.filter(([category]) => !has(category)).map(([, field]) => ({ field })),
      ],
      sources: [...papers.map(({ name }) => name), "DLD, demonstration figures"],
      calculation_inputs: {
        plot_size_sqft: size,
        gfa_sqft: gfa,
        ask_price: price,
        target_sale_psf_aed: exit || undefined,
      },
    },
    approval_gate: {
      approved_for_distribution: isApproved,
      conflicts_and_flags: Object.entries(flags).flatMap(([flag, holds]) => (holds ? flag : [])),
    },
  };
}
