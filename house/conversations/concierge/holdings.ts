/*
 * Answers what members ask about homes they own: worth, rent, debts, instalments, building
 * progress and size. Small functions each turn one home's record into a sentence, and a table
 * pairs question patterns with them. aboutOwnHome runs that table for the homes the message is
 * about, while aboutHoldings and aboutWorth step aside as soon as there are such homes and speak
 * of the whole book. An undefined or empty result means there is nothing to say, so the next row
 * or fallback gets its turn.
 */
import { THING } from "../../../src/chat/intents/propertyWords";
import { clausesIn } from "../../../src/chat/intents/refusals";
import { wholeWords } from "../../../src/chat/intents/wholeWords";
import { formatHouseTime } from "../../../src/ui/formats/houseTime";
import { heldBy } from "../../holdings/book";
import {
  gainOn,
  isBeingBuilt,
  leasesOf,
  type ManagedProperty,
  nameOf,
  nextMilestone,
  offplanOf,
  unpaidOf,
  worthOf,
} from "../../holdings/managedProperties";
import { median, recentLeases, recentSales, sum } from "../../market/marketFigures";
import { findArea } from "../../places/areas";
import { type Holding, rentsOf } from "./bookCards";
import { placeNamedIn } from "./homeWords";
import { line, nextQuestions, replyText } from "./markup";
import { type OwnHome, speaksOfOwn, withoutNames } from "./ownHomes";
import { aboutPaper, quoted } from "./papers";
import { aed, asksFor, type Question, scopeFor } from "./question";
import type { Reply } from "./replyStream";

/** What a home of the member’s is worth by their book. */
export function standing(home: ManagedProperty): string {
  const { acquisition_price_aed: paid, current_valuation_aed: worth, construction_progress_pct: built } = home;
  // The 0 is never shown, since an unvalued home gets the other text. The sign is put into words:
  // -5 reads “5% below”, and no change reads “0% above”.
  const gain = worth === null ? 0 : gainOn(paid, worth);
  const value =
    worth === null
      ? "can’t be valued yet, for the register holds too little to compare it with"
      : `stands near ${aed(worth)}, ${Math.abs(gain)}% ${gain < 0 ? "below" : "above"} what you paid`;
  // Only null leaves out the progress; a home at 0 is told as “0% of it is built”.
  return `${nameOf(home)} ${value}${built === null ? "" : `; ${built}% of it is built`}.`;
}

const stillToPay = (home: ManagedProperty) => {
  const unpaid = sum(unpaidOf(home).map(({ amount_aed }) => amount_aed));
  // Begins with a space because it is appended straight to a finished sentence, and is empty when
  // nothing is unpaid.
  return unpaid > 0 ? ` In all ${aed(unpaid)} is still to be paid for it.` : "";
};

/** When a home was bought, and for what. */
const purchase = (home: ManagedProperty) =>
  `You bought ${nameOf(home)} on ${formatHouseTime(home.acquisition_date)} for ${aed(home.acquisition_price_aed)}.${stillToPay(home)}`;

/** What a bank has lent on a home. */
function debt(home: ManagedProperty): string {
  // The default stands in only where lender_name is undefined, not where it is null.
  const { debt_outstanding_aed: owed, lender_name: bank = "the bank" } = home.financing;
  return owed > 0
    ? `${aed(owed)} is still owed to ${bank} for ${nameOf(home)}.`
    : `No bank has lent on ${nameOf(home)}.`;
}

/** Who lives in a home, and what it brings beside others like it. */
export function tenancy(home: Holding): string {
  const { category, occupancy_status } = home;
  const { usual, cap } = rentsOf(home);
  if (category !== "completed") {
    // Percent with one decimal: a rent of 82,000 on a worth of 1,500,000 gives 54.67, rounded to
    // 55, so 5.5%.
    const share = usual && Math.round((usual / worthOf(home)) * 1000) / 10;
    return `${nameOf(home)} brings no rent yet.${usual ? ` A year’s rent of ${aed(usual)} would be ${share}% of what it is worth.` : ""}`;
  }
  const like = usual ? ` Homes of its size there rent for ${aed(usual)}.` : "";
  const leases = leasesOf(home).map(({ lease_expiry, annual_rent_aed, tenant_name }) => {
    const until = lease_expiry && ` until ${formatHouseTime(lease_expiry)}`;
    // Each piece brings its own leading space, since the last line writes “is let” directly before
    // the first one. Further leases follow after “, then”.
    return `${until} for ${aed(annual_rent_aed)} a year${tenant_name && ` to ${tenant_name}`}`;
  });
  if (leases.length === 0) {
    return `${nameOf(home)} ${occupancy_status === "owner_occupied" ? "is lived in by yourself" : "stands empty"}.${like}`;
  }
  // An allowed increase of 0 reads as “may not rise”. A missing cap would read the same, so the
  // last line checks cap again and says nothing about the rent's rise without one.
  const rise = cap?.allowableIncreasePct
    ? ` At its renewal the rent may rise by ${cap.allowableIncreasePct}%.`
    : " At its renewal the rent may not rise.";
  return `${nameOf(home)} is let${leases.join(", then")}.${like}${cap ? rise : ""}`;
}

/** What the member pays next for a home. */
export function payment(home: ManagedProperty): string {
  const next = nextMilestone(home);
  // No instalments on record is told apart from none left to pay: only the second allows the claim
  // that nothing more is due.
  if (home.milestones.length === 0) {
    return `Your book holds no instalments of ${nameOf(home)}; its purchase contract says what is due.`;
  }
  if (!next) return `Nothing more is due for ${nameOf(home)}.`;
  const verb = next.status === "overdue" ? "was" : "is";
  const due = next.due_date ? `on ${formatHouseTime(next.due_date)}` : "once the developer announces it";
  const account = `${home.escrow_bank} ${home.escrow_account}`;
  return `${next.milestone_name} at ${nameOf(home)} ${verb} due ${due}: ${aed(next.amount_aed)} to the escrow account ${account}.`;
}

/** What is due next for a home, and all that is still owed to its developer. */
const owed = (home: ManagedProperty) => payment(home) + stillToPay(home);

/**
 * Builds the card that aboutOwnHome sets below the sentence from standing. Its percentage comes
 * from the same gainOn call, so the two agree.
 */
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
  // An area that isn't found, or lacks a median price or rent, adds no line. That also keeps the
  // division below from meeting a zero price.
  const around = areas.flatMap((name) => {
    const area = findArea(name);
    if (!area) return [];
    const { median_price: price } = recentSales(scopeFor(area)).summary;
    const rent = median(recentLeases(scopeFor(area)).map(({ annual_rent }) => annual_rent));
    if (!price || !rent) return [];
    // Yearly rent as a share of the price, to one decimal: 100,000 on 2,000,000 gives 5%.
    const gross = Math.round((rent / price) * 1000) / 10;
    return `- Homes in ${name} sell at ${aed(price)} and rent for ${aed(rent)} a year in the median: ${gross}%.`;
  });
  const asked = areas.slice(0, 2).map((name) => `How did prices in ${name} move this year?`);
  return { text: replyText([held.map(standing).join(" "), around.join("\n")].join("\n\n"), nextQuestions(...asked)) };
}

/** How far a home is built, and when it is handed over. */
function progress(home: ManagedProperty): string | undefined {
  const { construction_progress_pct: built, anticipated_handover_date: day } = home;
  // For a home that isn't off plan this has no answer, which lets tellOf go on to later rows.
  if (home.category !== "off_plan") return undefined;
  const far = built === null ? "Nobody has verified yet how far it is." : `${built}% of it is built.`;
  return `${far}${day ? ` ${nameOf(home)} is handed over on ${formatHouseTime(day)}.` : ""}`;
}

const ABOUT_PAYMENTS = /\b(milestones?|escrow|install?ments?|payments?)\b/i;
const ABOUT_VALUE = /\b(valuations?|worth|progress|appreciated|depreciated|compare my (properties|homes|holdings))\b/i;
const ABOUT_OWN = /\b(next \w+ments?|my (next|off-?plan|holdings)|compare my|(i|we) (hold|own))\b/i;

/** What is being built for the member: its worth, and what they pay next. */
export function aboutHoldings({ words, own, store, speaker }: Question): Reply | undefined {
  const payments = ABOUT_PAYMENTS.test(words);
  // Two signs are needed: words for the member's own holdings, and a subject of payments or value.
  // “When is my next payment?” gives both, while “my holdings” alone gives neither subject and is
  // left unanswered here.
  if (own.length > 0 || !ABOUT_OWN.test(words) || !(payments || ABOUT_VALUE.test(words))) return undefined;
  // For payments, a home that is no longer being built still counts while it has a milestone to
  // come. Questions of value look at off-plan homes only.
  const held = payments
    ? heldBy(store, speaker.seat).filter((home) => isBeingBuilt(home) || nextMilestone(home))
    : offplanOf(store, speaker.seat);
  if (held.length === 0) return { text: "The House keeps no home for you that is still being built." };
  if (payments) {
    // Dates are compared as text, so “9” puts a home without a due date behind those whose date
    // begins with a year such as 2026.
    const due = (home: ManagedProperty) => nextMilestone(home)?.due_date || "9";
    // toSorted works on a copy and leaves held in its order.
    const [first] = held.toSorted((one, other) => due(one).localeCompare(due(other)));
    return { text: first ? payment(first) : "" };
  }
  // The Set names an area once, however many homes the member has there, and keeps the order of
  // first appearance.
  const areas = [...new Set(held.map(({ area }) => area))];
  if (/\b(compare|comps|yields?)\b/i.test(words)) return besideTheRegister(held, areas);
  return {
    text: replyText(
      held.map(standing).join(" "),
      nextQuestions(...areas.slice(0, 2).map((area) => `What do homes in ${area} rent for?`)),
    ),
  };
}

/** What asks for a home's worth. */
const WORTH = wholeWords`
  worth | price | how much is | since (i | we) | valued? | valuation | fetch | gain(ed)? | (get | bring) if (i | we) |
  (?<!\brent .*)get for (?!.*\b(year | month)) | (sell | sold | go)\b.* (for | get | bring)
`;

/** What members ask about a home of theirs: the book answers, else its paper of that kind. */
const answers: readonly (readonly [asked: RegExp, tell: (home: Holding) => string | undefined, paper?: string])[] = [
  [wholeWords`did (i | we) (pay | buy) | (when | what | how much).* (i | we) (paid | bought)`, purchase],
  [wholeWords`mortgaged? | loans? | debts? | bank`, debt],
  [
    wholeWords`install?ments? | payments? | milestones? | escrow | owe | overdue | due | missed | pay (for | next | on)`,
    (home) => (home.milestones.length > 0 || home.category === "off_plan" ? owed(home) : undefined),
  ],
  [WORTH, standing, "title_deed"],
  [
    wholeWords`
      rent(s | ed)? | leases? | tenants? | tenancy | contract | let | empty | vacant | liv(es? | ing) | in it | stay | leave |
      move out | (until | since) when | raise | put (it )?up | pays? | yield | bring | earn | get (?!(it | the) ) | money
    `,
    tenancy,
    "tenancy_contract",
  ],
  [
    wholeWords`built | building | progress | far | ready | complete[ds]? | finish(ed)? | done | on time | hand(ed)? ?over | keys | get`,
    progress,
  ],
  [
    wholeWords`big | bigger | size | feet | sq\w* | (bed)?rooms`,
    (home) =>
      `${nameOf(home)} has ${home.size_sqft.toLocaleString("en-US")} sq ft${home.bedrooms ? ` and ${home.bedrooms} bedrooms` : ""}.`,
    "title_deed",
  ],
];

const ORDERS = wholeWords`
  (open | show | find | where)\b.* (deed | contract | lease | mandate | papers?) | says? | who pays |
  (can | could | will | would) (you | some(one | body) | the house)(?!.* know\b)
`;
/** What a message asks; "AC is leaking, tenant called" asks for no lease. */
const askedIn = (words: string) =>
  clausesIn(words)
    .filter((clause) => asksFor(clause) && !ORDERS.test(clause))
    .join("");

/** "Opera Court 2406 rent" */
const briefIn = (words: string) => new RegExp(String.raw`\b(?:${NOUN})\b`, "i").exec(words)?.[0] ?? "";

/** The first answer that there is to what was asked. */
function tellOf({ held, papers }: OwnHome, asked: string): string {
  // Row order matters, because patterns overlap: “pay next” fits the instalments row before the
  // broader tenancy row. A row that fits but has nothing to tell doesn't end the search.
  for (const [words, tell, kind] of answers) {
    if (!words.test(asked)) continue;
    const paper = papers.find(({ doc_type }) => doc_type === kind);
    // Without a paper this reads “undefined”, but it is never used then, as read checks for the
    // paper first.
    const name = `“${paper?.title}”`;
    const read = paper && (kind === "title_deed" ? aboutPaper(paper, name).text : quoted(paper, name));
    // A home in the book is answered from the book alone. Its papers speak only where there is no
    // such record.
    const told = held ? tell(held) : read;
    if (told) return told;
  }
  return "";
}

/**
 * briefIn above uses this constant, which works because it is called only after the module has
 * loaded. Each noun has to fit a row in answers, since tellOf may be given the noun and nothing
 * else.
 */
const NOUN = "rent|value|worth|price|yield|lease|mortgage|size|handover|payments?|(?:next )?install?ments?";
const BESIDE_NAME = new RegExp(
  String.raw`^\W*(?:(?:s|and|the|what about|how about|tell me about|${THING})\W+)*(${NOUN})?(?: (?:date|now|today|please|the|of|from|for|in|at|${THING}))*\W*$`,
  "i",
);
/** What stands beside a home's name where little else does: "Opera Court rent", "worth of 703", "and the Vargas?" */
function besideName(home: OwnHome, words: string): string | undefined {
  const rest = withoutNames(home, words);
  const [all, noun = ""] = BESIDE_NAME.exec(rest) ?? [];
  // Three outcomes: undefined when no name was taken out or too much else is said, "" when the
  // name stands alone, otherwise the noun. “Opera Court rent” gives “rent”; “and the Vargas?”
  // gives "".
  return all === undefined || rest === words.toLowerCase() ? undefined : noun;
}

/** What the member asks about a home of theirs; who names another one and no more goes on with what they asked before. */
export function aboutOwnHome({ words, own, told }: Question): Reply | undefined {
  // Takes the last entry but one, the message before the present one; with a single entry it is
  // empty.
  const [before = ""] = told.slice(0, -1).slice(-1);
  const texts = own.flatMap((home) => {
    const noun = besideName(home, words);
    // After “Opera Court rent”, a bare “and the Vargas?” is answered about its rent. briefIn finds
    // the noun where askedIn draws no question from the earlier message.
    const goesOn = noun === "" && (tellOf(home, askedIn(before)) || tellOf(home, briefIn(before)));
    return (
      tellOf(home, noun || askedIn(words)) || goesOn || (noun === "" && home.held ? standing(home.held) : "") || []
    );
  });
  if (texts.length === 0) return undefined;
  const [only] = own.length === 1 ? own : [];
  // Comparing the texts shows whether the answer was the standing. The card is added only then,
  // and only for a single off-plan home.
  const built = only?.held?.category === "off_plan" && texts[0] === standing(only.held) ? only.held : undefined;
  return { text: replyText(texts.join("\n\n"), built && valuationLine(built)) };
}

/** What all of it is worth that the member owns, where they speak of none in particular. */
export function aboutWorth({ words, own, isPlaced, store, speaker: { seat } }: Question): Reply | undefined {
  if (own.length > 0 || isPlaced || !WORTH.test(words) || !speaksOfOwn(words)) return undefined;
  const isUnknown = placeNamedIn(words) !== "";
  if (isUnknown && !asksFor(words)) return undefined;
  // A name that placeNamedIn finds while the question isn't placed gets no figures from the book;
  // the reply asks for a title deed instead. Homes without a valuation are left out, so a member
  // who has only those gets the same invitation.
  const held = isUnknown ? [] : heldBy(store, seat).filter(({ current_valuation_aed: worth }) => worth !== null);
  if (held.length > 0) return { text: held.map(standing).join("\n\n") };
  return {
    text: replyText(
      "Gladly. Attach its title deed, and I will read from the register what it may be worth.",
      nextQuestions("What do homes in Dubai Marina cost?"),
    ),
  };
}
