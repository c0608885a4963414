/*
 * Sorts briefs and service slugs into one of three divisions and picks the platforms that suit a
 * project. Both work by searching text for words: the chosen fields of a brief are joined into one
 * string, which is then tested against the patterns below. The order of the tests decides wherever
 * a text matches several patterns, so moving a line can change the outcome. A slug that matches no
 * division falls back to its service label.
 */
import type { CorporateBrief } from "../../chat/corporatePrompts/corporateBrief";
import { plainText } from "../../chat/directives/payloadFields";
import { wholeWords } from "../../chat/intents/wholeWords";
import { asList, isRecord, type ReplyRecord } from "../../session/requests/replyFields";
import { isEllipsis } from "./briefValues";
import { formatCorporateServiceLabel } from "./corporateServices";

export const CORPORATE_DIVISIONS = ["Dravelin Group", "Dravelin Engineering", "Dravelin Investments"] as const;

/**
 * The slug patterns are not anchored, so a part of a slug is enough: "global_procurement_credit"
 * counts as the Group's because it contains "procurement".
 */
const INVESTMENT_SLUG = /investment/;
const ENGINEERING_SLUG = /dravelin_engineering|dravelin_ai|ai_systems|white_label|flagship_core/;
const GROUP_SLUG =
  /dravelin_global|dravelin_group|sourcing|procurement|establishment|infrastructure|market_entry|residency/;

const INVESTMENT_WORDS = wholeWords`
  investment mandate | co-invest | private credit | capital rais\w* | investor | data room | eoi | equity tranche |
  asset-backed | dravelin_investments | investment_project
`;
const ENGINEERING_WORDS = wholeWords`
  ai | artificial intelligence | software | platform | automation | rag | llm | agent | machine learning |
  white-label | whitelabel | merant | tolva | ordel | erp | crm | portal | saas | data pipeline | engineering
`;
/** Goods are the Group's, also when they are traded with the help of software. */
const GOODS_WORDS = wholeWords`
  beef | cattle | meat | grain | sugar | oil | commodity | incoterm | halal | cif | fob | tonnes | metric ton
`;

/**
 * This list is separate from the goods above and only decides about platforms. Copper, for
 * instance, stands here alone, so a word added to one list has no effect on the other.
 */
const PHYSICAL_PROCUREMENT_WORDS = wholeWords`
  beef | cattle | poultry | meat | sugar | wheat | grain | copper | gold bullion | fuel | diesel | urea | fertilizer |
  cement | timber | halal | incoterm | cif | fob | ddp | metric ton | tonnes | container | commodity | supplier sourcing
`;
const SOFTWARE_WORDS = wholeWords`software | ai platform | portal | analytics system | erp | automation`;

/** Each platform with the word that names it and the business it is made for. */
const PLATFORMS = [
  {
    platform: "ORDEL AI",
    name: "ordel",
    field: wholeWords`
      ordel | ledger | accountanc\w* | bookkeeping | treasury | financial market | capital market |
      portfolio analytics | trading | quant | wealth | fund admin | multi-currency finance | financial intelligence
    `,
  },
  {
    platform: "MERANT AI",
    name: "merant",
    field: wholeWords`
      merant | health | clinical | medical | hospital | patient | pharma | biotech | diagnostic | hipaa | fhir | hl7 |
      life science | medtech
    `,
  },
  {
    platform: "TOLVA AI",
    name: "tolva",
    field: wholeWords`
      tolva | ai | artificial intelligence | software | platform | automation | agent | rag | workflow | document |
      erp | crm | saas | white-label | whitelabel | portal | engineering | data
    `,
  },
];

/** Fields of a brief as one text to search for words. */
function wordsOf(brief: ReplyRecord, fields: (keyof CorporateBrief | "category")[]): string {
  // Lists are spread into their entries, so that each service or requirement becomes text of its
  // own before all are joined with spaces.
  const texts = fields.flatMap((field) => (Array.isArray(brief[field]) ? asList(brief[field]) : [brief[field]]));
  return texts.map(plainText).join(" ").trim();
}

/** The division that a brief belongs to; none while nothing is known of it. */
export function divisionOfBrief(brief: ReplyRecord): CorporateBrief["division"] {
  // A division that the brief names wins over its words: "DRAVELIN AI" with the objective "Import
  // beef" stays with Engineering. A name that fits none of the three falls through to the words.
  const named = plainText(brief.division).toLowerCase();
  if (named.includes("dravelin investments")) return "Dravelin Investments";
  if (/dravelin (engineering|ai)/.test(named)) return "Dravelin Engineering";
  if (/dravelin (group|global)/.test(named)) return "Dravelin Group";

  const words = wordsOf(brief, ["category", "business_type", "objective", "title", "services", "platforms"]);
  if (!words || words.toLowerCase() === "untitled mandate") return "";
  // Investment words are tested first, so "Capital raising for an AI platform" goes to Investments
  // although it also speaks of AI. After that the Group takes goods and whatever matches nothing:
  // "A portal for grain" and "Maintain a fleet" both end there.
  if (INVESTMENT_WORDS.test(words)) return "Dravelin Investments";
  return ENGINEERING_WORDS.test(words) && !GOODS_WORDS.test(words) ? "Dravelin Engineering" : "Dravelin Group";
}

/** The division of a brief or of a service's slug; a service that belongs to none gives its label. */
export function resolveCorporateDivision(briefOrService: unknown): string {
  if (isRecord(briefOrService)) return divisionOfBrief(briefOrService);
  const slug = plainText(briefOrService).trim().toLowerCase();
  if (INVESTMENT_SLUG.test(slug)) return "Dravelin Investments";
  if (ENGINEERING_SLUG.test(slug)) return "Dravelin Engineering";
  if (GROUP_SLUG.test(slug)) return "Dravelin Group";
  return formatCorporateServiceLabel(briefOrService);
}

/** The platforms of a list that suit the project, told by its brief or a text. */
export function filterCorporatePlatforms(platforms: unknown, project: unknown = ""): string[] {
  // The brief's own platforms are not among these fields, so a platform that is named only there
  // doesn't count as suiting the project.
  const words = isRecord(project)
    ? wordsOf(project, ["title", "business_type", "objective", "services", "confirmed_requirements"])
    : plainText(project);
  // Goods without software need no platform at all. Without this early return, "Beef with data on
  // each herd" would suit TOLVA AI through the word "data".
  if (PHYSICAL_PROCUREMENT_WORDS.test(words) && !SOFTWARE_WORDS.test(words)) return [];

  const suited = PLATFORMS.filter(({ field }) => field.test(words));
  const found = asList(platforms).flatMap((entry) => {
    const name = plainText(entry).toLowerCase();
    if (isEllipsis(name) || name.includes("flagship_core")) return [];
    // An entry only has to contain the platform's name, and the full name is returned: "Tolva" and
    // "TOLVA AI" both give "TOLVA AI", which the set below reduces to one.
    return suited.filter((platform) => name.includes(platform.name)).map(({ platform }) => platform);
  });
  return [...new Set(found)];
}
