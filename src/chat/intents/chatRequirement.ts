import { UNIT, unitFactor } from "../../ui/formats/writtenAmounts";
import type { PropertyDossierQuery } from "../directives/propertyDossierQuery";
import {
  type AmountRange,
  amountRanges,
  amountsIn,
  borrowedUnit,
  isOtherFigure,
  isWrittenOut,
  NUMBER,
  parseAedAmount,
  plainNumber,
} from "./aedAmounts";
import { isCorporateServicesPrompt } from "./corporateServicesPrompt";
import { extractPanelFilters } from "./listingFilters";
import { isListingImportRequest } from "./listingImportRequest";
import { isMarketEvidenceOnlyPrompt } from "./marketEvidencePrompt";
import {
  DECISION_QUESTION_PATTERN,
  isFollowUpTurn,
  isQuestion,
  NEGATED_INTENT_PATTERN,
  type TurnOptions,
} from "./memberTurn";
import { buyPhrase, HOMES_TO_BUY, isInventoryQuestion } from "./panelIntent";
import { AREA_ALIASES, bedroomCount, NAMED_IN_FULL, OFF_PLAN, placesNamed } from "./propertyWords";
import { phrases, wholeWords } from "./wholeWords";

/** What a member looks for, as their own words say. */
export interface ChatRequirement extends PropertyDossierQuery {
  budget_min: number | null;
  /** The first area, or empty. */
  location: string;
  community: string;
  /** The member's text. */
  draft_source: string;
}

const SHORTEST_REQUIREMENT = 8;

export const FIND_COMMAND_PATTERN = wholeWords`find me | show me | shortlist | match me | search for`;

const ONE_DIGIT_BEDROOMS = String.raw`\d[\s-]*(br|bed|beds|bedroom|bedrooms)`;
const WANTED = phrases`
  (apartment | villa | penthouse | townhouse | mansion | plot | parcel | property | residence | unit)${NAMED_IN_FULL} |
  ${OFF_PLAN} | ready | ${ONE_DIGIT_BEDROOMS}
`;
const SHOWN = phrases`
  villas? | apartments? | penthouses? | townhouses? | mansions? | plots? | land | parcels? | units? | listings? |
  properties | options
`;

export const ACQUISITION_REQUEST_PATTERN = wholeWords`
  find me | looking for | (search|searching) for | looking to (buy|acquire|invest|rent|lease) |
  (want|need|seeking|would like) to (buy|acquire|invest|rent|source|find) |
  (want|need|seeking|would like) (a|an) (${WANTED}) | (i'd|i would) like to (acquire|buy|source|find) |
  ${buyPhrase(`${HOMES_TO_BUY}|${ONE_DIGIT_BEDROOMS}`)} | shortlist | match( me)? |
  show me\b[^]{0,60}\b(${SHOWN})
`;

/** A brief with a line for each point, as other desks write it. */
function isStructuredBrief(text: string): boolean {
  return /\blocation\s*:/i.test(text) && /\b(?:property|budget)\s*:/i.test(text);
}

/**
 * Whole AED, or null. Stricter than parseAedAmount on purpose: "between 2 and 3" may mean anything, so that a small
 * number needs a unit here.
 */
function budgetAmount(number: string, unit: string, otherUnit = ""): number | null {
  const isClear = unit || borrowedUnit(number, otherUnit) || plainNumber(number) >= 10_000;
  return isClear ? parseAedAmount(number, unit, otherUnit) : null;
}

/** Two numbers are a budget only when something says so; thousands alone are as often a rent, a fee or an income. */
function isBudgetRange({ lead, hasCurrency, low, lowUnit, high, highUnit }: AmountRange): boolean {
  const isNamed = hasCurrency || lead === "budget" || lead === "from";
  const isInMillions = [lowUnit, highUnit].some((unit) => (unitFactor(unit) ?? 0) >= 100_000);
  return isNamed || isInMillions || isWrittenOut(low) || high.includes(",");
}

const SUM = new RegExp(String.raw`(?<currency>aed\s*)?${NUMBER}(?<unit>${UNIT})?`, "gi");

/** The first amount in millions, lakhs or the like, else in AED, else the limit: "900k" alone may be anything. */
function singleBudget(text: string): number | null {
  const sums = [...text.matchAll(SUM)].filter((match) => !isOtherFigure(text, match));
  const inMillions = sums.filter(({ groups }) => (unitFactor(groups?.unit ?? "") ?? 0) >= 100_000);
  const named = sums.filter(({ groups }) => groups?.currency);
  const limit = extractPanelFilters(text).max_price_aed;
  const sum = [...inMillions, ...named].flatMap(([written]) => amountsIn(written)).find((each) => each >= 100_000);
  return sum ?? amountsIn(text).find((each) => each >= 100_000 && each === limit) ?? null;
}

function budgetIn(text: string): Pick<ChatRequirement, "budget_min" | "budget_max"> {
  for (const range of amountRanges(text).filter(isBudgetRange)) {
    const low = budgetAmount(range.low, range.lowUnit, range.highUnit);
    const high = budgetAmount(range.high, range.highUnit, range.lowUnit);
    if (low !== null && high !== null) return { budget_min: Math.min(low, high), budget_max: Math.max(low, high) };
  }
  return { budget_min: null, budget_max: singleBudget(text) };
}

const BEDROOMS_PATTERN = wholeWords`
  (\d+ | one | two | three | four | five | six | seven | eight)[\s-]*(br | b/r | bed | beds | bedroom | bedrooms)
`;

const PROPERTY_TYPES = [
  [wholeWords`land | plot | plots | parcel`, "land"],
  [wholeWords`penthouse`, "penthouse"],
  [wholeWords`townhouse`, "townhouse"],
  [wholeWords`villa | mansion`, "villa"],
  [wholeWords`commercial | office | retail`, "commercial"],
  [wholeWords`apartment | flat | residence | unit`, "apartment"],
] as const;

const OFF_PLAN_PATTERN = wholeWords`${OFF_PLAN}`;
const UNDER_CONSTRUCTION_PATTERN = wholeWords`under construction`;
const READY_PATTERN = wholeWords`ready`;
const COMPLETED_PATTERN = wholeWords`completed`;

function tenureIn(text: string): ChatRequirement["tenure"] {
  const isOffPlan = OFF_PLAN_PATTERN.test(text);
  const isReady = READY_PATTERN.test(text);
  if ((isOffPlan || UNDER_CONSTRUCTION_PATTERN.test(text)) && !isReady) return "offplan";
  return (isReady || COMPLETED_PATTERN.test(text)) && !isOffPlan ? "ready" : "either";
}

/** Whether the member's own words can hold a requirement at all. */
function asksForProperty(text: string, options: TurnOptions): boolean {
  if (text.length < SHORTEST_REQUIREMENT) return false;
  if (isListingImportRequest(text) || isCorporateServicesPrompt(text)) return false;
  // A follow-up chip is the House's text, even where it may open a panel.
  if (options.fromFollowup || isFollowUpTurn(options)) return false;
  if (NEGATED_INTENT_PATTERN.test(text) || DECISION_QUESTION_PATTERN.test(text)) return false;
  if (!options.explicitPanel && isMarketEvidenceOnlyPrompt(text)) return false;
  if (isInventoryQuestion(text)) return true;
  if (isQuestion(text) && !FIND_COMMAND_PATTERN.test(text)) return false;
  return ACQUISITION_REQUEST_PATTERN.test(text) || isStructuredBrief(text);
}

/** The property requirement that the member's own words express, or null. */
export function extractChatRequirement(text?: string | null, options?: TurnOptions | null): ChatRequirement | null {
  const message = (text ?? "").trim();
  return asksForProperty(message, options ?? {}) ? requirementNamedIn(message) : null;
}

/** The same for words of which it is known already that they ask for a property. */
export function requirementNamedIn(message: string): ChatRequirement | null {
  const areas = placesNamed(message, AREA_ALIASES);
  const [area = ""] = areas;
  const budget = budgetIn(message);
  const beds_min = bedroomCount(message, BEDROOMS_PATTERN) ?? null;
  const property_type = PROPERTY_TYPES.find(([pattern]) => pattern.test(message))?.[1] ?? null;
  if (!area && budget.budget_max === null && beds_min === null && !property_type) return null;

  return {
    areas,
    location: area,
    community: area,
    ...budget,
    beds_min,
    property_type,
    tenure: tenureIn(message),
    query: area || property_type || "",
    draft_source: message,
    auto_submit: area !== "" || budget.budget_max !== null,
    autoOpenTopMatch: true,
  };
}
