import type { CorporateBrief } from "../../chat/corporatePrompts/corporateBrief";
import { withoutRefusals } from "../../chat/intents/refusals";
import { wholeWords } from "../../chat/intents/wholeWords";
import { ANSWER_OPEN } from "../../chat/questions/markerBlocks";

export const CHANGE_VERBS = wholeWords`
  change | update | set | amend | revise | replace | edit | modify | adjust | make the | switch the | override
`;

/** The words by which a member's message speaks of a field. */
export const BRIEF_FIELD_CHANGE_PATTERNS: Readonly<Partial<Record<keyof CorporateBrief, RegExp>>> = {
  title: wholeWords`title | name | rename | heading`,
  division: wholeWords`division | dravelin | pillar | practice`,
  business_type: wholeWords`business ?type | entity type | sector | industry`,
  objective: wholeWords`objective | goal | purpose | mandate summary`,
  scope: wholeWords`scope | in-scope | boundaries`,
  jurisdiction: wholeWords`
    jurisdiction | country | domicile | uae | dubai | difc | adgm | switzerland | delaware
  `,
  target_market: wholeWords`target ?market | geography | region | market`,
  users: wholeWords`users | stakeholders | counterpart | team`,
  stage: wholeWords`stage | maturity | readiness`,
  timeline: wholeWords`timeline | schedule | deadline | horizon | weeks | months`,
  budget: wholeWords`budget | envelope | ticket | capex | pricing | spend`,
  services: wholeWords`services | capabilities | workstreams`,
  deliverables: wholeWords`deliverables | outputs | handover`,
  confirmed_requirements: wholeWords`requirements | specs | specifications`,
  assumptions: wholeWords`assumptions`,
  unanswered_questions: wholeWords`open questions | unanswered | clarifications`,
  architecture: wholeWords`architecture | delivery model | technical approach`,
  recommendation: wholeWords`recommendation | advisory note`,
  feasibility_risks: wholeWords`feasibility | risks | risk`,
  obstacles: wholeWords`obstacles | constraints | blockers | dependencies`,
  indicative_estimate: wholeWords`estimate | commercial | fee | cost | quote`,
  milestones: wholeWords`milestones | phases | roadmap | plan`,
};

/** Whether a message asks to change a field, so that a reply may overwrite what the member typed there. */
export function asksToChangeBriefField(message: string, field: string): boolean {
  // "Please don't change the budget"
  const text = withoutRefusals(message);
  if (!CHANGE_VERBS.test(text)) return false;
  const words = new Map<string, RegExp>(Object.entries(BRIEF_FIELD_CHANGE_PATTERNS)).get(field);
  return words ? words.test(text) : text.toLowerCase().includes(field);
}

const NEW_PROJECT =
  /^(?:please\s+)?(?:(?:start|create|open|begin|launch)\s+)?(?:a\s+)?new\s+(?:corporate\s+)?(?:project|mandate|blueprint|workspace)\b/i;
const CLEAR_PROJECT = /^(?:reset|clear)\s+(?:this\s+)?(?:project|mandate|draft|workspace)\b/i;
/** A longer message says more than that the member wants to begin anew. */
const MAX_NEW_PROJECT_LENGTH = 90;

/** Whether a message only asks for a fresh project. */
export function isExplicitNewProjectIntent(text: string): boolean {
  const request = text.trim();
  return request.length <= MAX_NEW_PROJECT_LENGTH && (NEW_PROJECT.test(request) || CLEAR_PROJECT.test(request));
}

const NOTHING_MORE = /^[\s.,!]*(?:(?:please|now|thanks|thank you)[\s.,!]*)*$/i;
/** What follows "new project" where that begins one: "New project-management software" doesn't. */
const ITS_FIRST_WORDS =
  /^(?:\s+please)?(?:\s*[\n:;,.("“«–—]|\s+-|\s+(?:about|called|for|in|named|that|to|which|with)\b)/i;

/**
 * How a message begins a fresh project: "alone" when it says no more than that, "described" when it goes on with what
 * the project is. Any other one, such as "Reset this project's budget", is about the project that is open.
 */
export function newProjectIn(text: string): "alone" | "described" | null {
  const request = text.trim();
  const besides = request.replace(NEW_PROJECT, "").replace(CLEAR_PROJECT, "");
  if (besides === request) return null;
  if (NOTHING_MORE.test(besides)) return "alone";
  return NEW_PROJECT.test(request) && ITS_FIRST_WORDS.test(besides) ? "described" : null;
}

const GREETING =
  /^(?:hi|hello|hey|good morning|good afternoon|good evening|greetings|salaam|salam|marhaba|hola|bonjour|how are you|thanks|thank you|ok|okay|got it|understood)(?: (?:there|team|house|zorv qent|desk))?$/;
const PROJECT_WORDS = wholeWords`
  build | develop | source | sourcing | procure | procurement | import | export | supply | supplier | buy | purchase |
  incorporat\w* | establish | set up | setup | form a company | subsidiary | holding | branch | free zone | invest |
  capital | mandate for | we need | i need | i want to | we want to | looking to | looking for | project | platform |
  portal | system | automate | tonnes | metric ton | aed | usd | eur | chf | gbp
`;
const QUESTION_OPENING = /^(?:what|who|how|can you|tell me|explain)\b/;
const HOUSE_WORDS = wholeWords`
  zorv qent | corporate | dravelin | services | offer | do you do | help with | capabilities | work | divisions
`;
const MAX_GENERAL_WORDS = 16;

/** Whether a message says nothing of a project: no brief is taken from the reply to a greeting or a general question. */
export function isGreetingOrGeneralCorporateTurn(text: string): boolean {
  if (text.includes(ANSWER_OPEN) || /^\s*my answers:/i.test(text)) return false;
  const words = text
    .toLowerCase()
    .replace(/[!?.,;:()"'~—–\-`\s]+/g, " ")
    .trim();
  if (!words || GREETING.test(words)) return true;
  return (
    !PROJECT_WORDS.test(words) &&
    words.split(" ").length <= MAX_GENERAL_WORDS &&
    QUESTION_OPENING.test(words) &&
    HOUSE_WORDS.test(words)
  );
}
