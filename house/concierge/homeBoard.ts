import { searchDocuments } from "../records/documents";
import { gainOn, type ManagedProperty, nextMilestone, offplanOf } from "../records/managedProperties";
import { mandatesOf } from "../records/mandates";
import { median, recentLeases, recentSales } from "../records/marketFigures";
import { findArea } from "../seed/areas";
import { line, nextQuestions, replyText } from "./markup";
import { aboutPaper } from "./namedRecords";
import { aed, list, type Paper, type Question, scopeFor } from "./question";
import type { Reply } from "./replyStream";

const nameOf = ({ project_name, unit_number }: ManagedProperty) => `${project_name} ${unit_number}`;

function standing(home: ManagedProperty): string {
  const { acquisition_price_aed: paid, current_valuation_aed: worth, construction_progress_pct: built } = home;
  const gain = worth === null ? 0 : gainOn(paid, worth);
  const value =
    worth === null
      ? "can’t be valued yet, for too few homes have been sold there"
      : `stands near ${aed(worth)}, ${Math.abs(gain)}% ${gain < 0 ? "below" : "above"} what you paid`;
  return `${nameOf(home)} ${value}${built === null ? "" : `; ${built}% of it is built`}.`;
}

function payment(home: ManagedProperty): string {
  const next = nextMilestone(home);
  if (!next) return `Nothing more is due for ${nameOf(home)}.`;
  const due = next.due_date ? `on ${next.due_date}` : "once the developer announces it";
  const account = `${home.escrow_bank} ${home.escrow_account}`;
  return `${next.milestone_name} at ${nameOf(home)} is due ${due}: ${aed(next.amount_aed)} to the escrow account ${account}.`;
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

const ABOUT_PAYMENTS = /\b(milestones?|escrow|instal?ments?)\b/i;
const ABOUT_VALUE = /\b(valuations?|worth|progress|appreciated|depreciated)\b/i;
const ABOUT_OWN = /\b(my (next|off-?plan|properties|holdings)|(i|we) (hold|own))\b/i;

/** What is being built for the member: its worth, and what they pay next. */
export function aboutHoldings({ words, store, speaker }: Question): Reply | undefined {
  const payments = ABOUT_PAYMENTS.test(words);
  if (!payments && !ABOUT_VALUE.test(words) && !/\bmy properties\b/i.test(words)) return undefined;
  const held = offplanOf(store, speaker.seat);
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

/** What a document says beside its title: its entries one by one, then its sentences. */
function termsOf({ title, words }: Paper): string {
  const lines = words.split("\n").filter((each) => each && !each.startsWith(title));
  const isEntry = (each: string) => /^[^:.]{2,40}: \S/.test(each);
  const entries = lines.filter(isEntry).map((entry) => `- ${entry}`);
  const prose = lines.filter((each) => !isEntry(each)).join(" ");
  return [entries.slice(0, 10).join("\n"), prose.length > 400 ? `${prose.slice(0, 400)}…` : prose]
    .filter(Boolean)
    .join("\n\n");
}

/** A document that the member asks for by its title, by its kind or as their latest. */
export function aboutAskedPaper({ words, store, speaker }: Question): Reply | undefined {
  const [, title] = /^open "(.+?)" and tell me\b/i.exec(words) ?? [];
  const isContract = /^what does my (acquisition|purchase) (contract|agreement) say\b/i.test(words);
  if (!title && !isContract && !/^open my latest document\b/i.test(words)) return undefined;
  const query = title ?? (isContract ? "purchase_agreement" : "");
  const [paper] = searchDocuments(store, speaker.seat, query, { limit: 1 });
  if (!paper) {
    return {
      text: isContract
        ? "Your Vault holds no purchase agreement yet. Attach it here, and I will read it."
        : "That document is no longer in your Vault.",
    };
  }
  const open = line("OPEN", { query: paper.title });
  const name = `“${paper.title}”`;
  if (paper.doc_type === "title_deed") return { text: replyText(aboutPaper(paper, name).text, open) };
  const terms = termsOf(paper);
  return { text: replyText(terms ? `${name} says:\n\n${terms}` : `${name} lies in your Vault; open it there.`, open) };
}

const steps = {
  draft: "It waits for you to submit it.",
  submitted: "The Desk reads it next and then begins to look.",
  active: "The Desk is looking, and shows you what fits as soon as it is there.",
  fulfilled: "It is fulfilled; nothing more is to be done.",
};

/** Mandates that a message names by their references. */
export function aboutNamedMandate({ words, store, speaker }: Question): Reply | undefined {
  const named = mandatesOf(store, speaker.seat).filter(({ id }) => words.includes(id));
  if (named.length === 0) return undefined;
  return { text: list(named.map(({ id, brief, status }) => `${id}, “${brief}”: ${steps[status]}`)) };
}
