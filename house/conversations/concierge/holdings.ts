import { formatHouseTime } from "../../../src/ui/formats/houseTime";
import { heldBy } from "../../holdings/book";
import {
  gainOn,
  isBeingBuilt,
  type ManagedProperty,
  nameOf,
  nextMilestone,
  offplanOf,
} from "../../holdings/managedProperties";
import { median, recentLeases, recentSales } from "../../market/marketFigures";
import { findArea } from "../../places/areas";
import { line, nextQuestions, replyText } from "./markup";
import { aed, type Question, scopeFor } from "./question";
import type { Reply } from "./replyStream";

/** What a home of the member’s is worth by their book. */
export function standing(home: ManagedProperty): string {
  const { acquisition_price_aed: paid, current_valuation_aed: worth, construction_progress_pct: built } = home;
  const gain = worth === null ? 0 : gainOn(paid, worth);
  const value =
    worth === null
      ? "can’t be valued yet, for the register holds too little to compare it with"
      : `stands near ${aed(worth)}, ${Math.abs(gain)}% ${gain < 0 ? "below" : "above"} what you paid`;
  return `${nameOf(home)} ${value}${built === null ? "" : `; ${built}% of it is built`}.`;
}

/** What the member pays next for a home. */
export function payment(home: ManagedProperty): string {
  const next = nextMilestone(home);
  if (home.milestones.length === 0) {
    return `Your book holds no instalments of ${nameOf(home)}; its purchase contract says what is due.`;
  }
  if (!next) return `Nothing more is due for ${nameOf(home)}.`;
  const verb = next.status === "overdue" ? "was" : "is";
  const due = next.due_date ? `on ${formatHouseTime(next.due_date)}` : "once the developer announces it";
  const account = `${home.escrow_bank} ${home.escrow_account}`;
  return `${next.milestone_name} at ${nameOf(home)} ${verb} due ${due}: ${aed(next.amount_aed)} to the escrow account ${account}.`;
}

function valuationLine(home: ManagedProperty): string | undefined {
  const { acquisition_price_aed: paid, current_valuation_aed: worth, acquisition_date, valuation_date } = home;
  if (worth === null) return undefined;
  const next = nextMilestone(home);
  return line("OFFPLAN_VALUATION", {
    project: home.project_name,
    unit: home.unit_number,
    purchase_price: paid,
    current_valuation: worth,
    appreciation_pct: gainOn(paid, worth),
    trajectory: [
      { stage: `Purchase (${acquisition_date})`, value: paid },
      { stage: `Estimate (${valuation_date})`, value: worth },
    ],
    next_milestone: next && {
      name: next.milestone_name,
      due_date: next.due_date,
      amount_aed: next.amount_aed,
      escrow: `${home.escrow_bank} ${home.escrow_account}`,
    },
  });
}

/** What the member's homes are worth, and what others sell and rent for around them. */
function besideTheRegister(held: readonly ManagedProperty[], areas: readonly string[]): Reply {
  const around = areas.flatMap((name) => {
    const area = findArea(name);
    if (!area) return [];
    const { median_price: price } = recentSales(scopeFor(area)).summary;
    const rent = median(recentLeases(scopeFor(area)).map(({ annual_rent }) => annual_rent));
    if (!price || !rent) return [];
    const gross = Math.round((rent / price) * 1000) / 10;
    return `- Homes in ${name} sell at ${aed(price)} and rent for ${aed(rent)} a year in the median: ${gross}%.`;
  });
  const asked = areas.slice(0, 2).map((name) => `How did prices in ${name} move this year?`);
  return { text: replyText([held.map(standing).join(" "), around.join("\n")].join("\n\n"), nextQuestions(...asked)) };
}

const ABOUT_PAYMENTS = /\b(milestones?|escrow|install?ments?|payments?)\b/i;
const ABOUT_VALUE = /\b(valuations?|worth|progress|appreciated|depreciated|compare my (properties|homes|holdings))\b/i;
const ABOUT_OWN = /\b(next \w+ments?|my (next|off-?plan|holdings)|compare my|(i|we) (hold|own))\b/i;

/** What is being built for the member: its worth, and what they pay next. */
export function aboutHoldings({ words, store, speaker }: Question): Reply | undefined {
  const payments = ABOUT_PAYMENTS.test(words);
  if (!payments && !ABOUT_VALUE.test(words)) return undefined;
  const held = payments
    ? heldBy(store, speaker.seat).filter((home) => isBeingBuilt(home) || nextMilestone(home))
    : offplanOf(store, speaker.seat);
  const named = held.find(({ project_name }) => words.includes(project_name));
  if (!named && !ABOUT_OWN.test(words)) return undefined;
  if (named) return { text: payments ? payment(named) : replyText(standing(named), valuationLine(named)) };
  if (held.length === 0) return { text: "The House keeps no home for you that is still being built." };
  if (payments) {
    const due = (home: ManagedProperty) => nextMilestone(home)?.due_date || "9";
    const [first] = held.toSorted((one, other) => due(one).localeCompare(due(other)));
    return { text: first ? payment(first) : "" };
  }
  const areas = [...new Set(held.map(({ area }) => area))];
  if (/\b(compare|comps|yields?)\b/i.test(words)) return besideTheRegister(held, areas);
  return {
    text: replyText(
      held.map(standing).join(" "),
      nextQuestions(...areas.slice(0, 2).map((area) => `What do homes in ${area} rent for?`)),
    ),
  };
}
