/*
 * Builds the text that tells a model how to act as the Corporate Desk for one member. corpPersona
 * accepts two argument orders and settles which argument is the knowledge, the member and the
 * book; writePersona then turns them into a single PersonaInputs and picks the full or the early
 * persona. Both personas join their parts in a fixed order, without a separator, so each part
 * carries its own leading line breaks and may be an empty string when it has nothing to say. The
 * book is told as records, while the open blueprint gets its own rules on what a §BRIEF§ may
 * change. Nothing is kept between calls.
 */
import { QUESTION_RULES } from "../prompts/questionRules";
import { WAYS_RULES } from "../prompts/wordsOnlyRules";
import { type CorporateBook, corporateBookContext } from "./corporateBookContext";
import {
  amendingRules,
  BRIEF_SCHEMA,
  briefJson,
  CORPORATE_SERVICES_SUMMARY,
  type CorporateBrief,
} from "./corporateBrief";

/**
 * Null, undefined and an empty string all mean that there is none: each leads to the same fallback
 * wording.
 */
type Text = string | null | undefined;
/**
 * Any field may be absent, so an absent completeness must not be taken for 0.
 */
type Brief = Partial<CorporateBrief>;

/** Options of the persona; they can also carry the member's book themselves. */
export interface PersonaOptions extends CorporateBook {
  /** Without it the model scopes the project and writes no full blueprint yet. */
  allowBlueprintGeneration?: boolean;
  /** The blueprint that is open. */
  currentBrief?: Brief | null;
  /** Its id in the book, where another project may have its title; null while it isn't there. */
  currentId?: string | null;
  /** The conversation stands in the Private Office's workspace, not at the concierge. */
  inWorkspace?: boolean;
  /** The member's records when the blueprint stands in the book's place. */
  memberBook?: CorporateBook | null;
}

/**
 * The one form that both argument orders of corpPersona come down to, with the defaults filled in,
 * so that the personas needn't know how they were called.
 */
interface PersonaInputs {
  /**
   * Empty when there is none; the full persona then writes NO_KNOWLEDGE, the early one leaves its
   * excerpt out.
   */
  knowledge: string;
  member: string;
  /**
   * With null, corporateBookContext gives an empty string and the prompt has no section on the
   * book.
   */
  book: CorporateBook | null;
  /**
   * Decides between the rules for amending and those for beginning a project. It can differ from
   * the blueprint that the book's own section names, as that is read from the book alone.
   */
  openBrief: Brief | null | undefined;
  /**
   * Three states: a text is the id, null says that the blueprint isn't in the book yet, and
   * undefined says nothing about it.
   */
  openId: string | null | undefined;
  inWorkspace: boolean;
}

/** The members by which options are known to carry the book. */
const BOOK_MEMBERS = ["mandates", "proposals", "projects", "quotes", "brief", "corpBrief"];

/**
 * Counted in string units, not words: of a knowledge text of 2,000 the first 700 are kept, even if
 * that ends within a sentence. What matters early must stand at its start.
 */
const EARLY_KNOWLEDGE_LENGTH = 700;

/**
 * Stands in the knowledge's place in the full persona, so that the model is told to claim nothing
 * instead of filling the gap itself.
 */
const NO_KNOWLEDGE =
  "Approved knowledge base unavailable this turn: make no product, certification or capability claims beyond coordinating through the Desk.";

/**
 * The stages run from 0 to 5, and stage 4 carries BRIEF_SCHEMA, the line that the model has to
 * fill in. Stages 0 to 3 have a shorter counterpart in EARLY_DISCOVERY; a change to a pillar, a
 * division name, a card option or a workflow_stage value has to be made in both, or the rules
 * shift between turns of one conversation.
 */
const CONSULTATIVE_WORKFLOW = `

PROGRESSIVE CONSULTATIVE WORKFLOW (MANDATORY 6-STAGE DISCIPLINE):
Follow this progression exactly. NEVER jump to an invented blueprint or to unconfirmed assumptions.

STAGE 0, GREETINGS AND GENERAL ENQUIRIES: on a greeting or a question about what the corporate services offer, answer warmly in two to three sentences outlining the four corporate pillars (AI Engineering & Consultancy, Strategic Procurement & Corporate Mandates, International Company Establishment & Structuring, Investment Mandates) and ask the member what they wish to build, source or structure. NEVER write §BRIEF§ or §ASK§ on a greeting or a general capability question.

STAGE 1, CLASSIFY THE MANDATE by pillar and ask ONLY that pillar's questions:
- AI engineering and consultancy (division "Dravelin Engineering"): business objective and target workflows, user roles and data, ERP or CRM integrations, cloud against sovereign or private hosting and the compliance posture, timeline, budget envelope.
- Strategic procurement and corporate mandates (division "Dravelin Group"): exact product or commodity specification, grade and required certifications (Halal, HACCP, ISO, assay or origin), volume and delivery cadence (spot or annual contract), origin preferences, destination port and Incoterms (CIF, FOB, DDP), target pricing, budget or counterparty criteria. NEVER ask software, cloud, retrieval or user-role questions on a physical procurement mandate.
- Company establishment and structuring (division "Dravelin Group"): commercial activity and operating model, candidate jurisdictions offered as options (the UAE, Switzerland, Delaware and others; never assume the UAE unless stated), shareholding, visas and substance, banking coordination, launch horizon.
- Investment mandate and origination (division "Dravelin Investments"): the objective (deploying capital or raising project capital), asset class and collateral or cash-flow profile, ticket size and horizon, jurisdiction, readiness for an NDA and a data room.

STAGE 2, DISCOVERY THROUGH QUESTION CARDS: before any full blueprint, gather missing core requirements with a §ASK§ … §/ASK§ card of one to three focused questions with two to four concrete options each. During early discovery (workflow_stage "requirements"), when the member has stated concrete facts, you may write a §BRIEF§ line with the title, the division and ONLY confirmed facts, in confirmed_requirements and the core fields (objective, business_type, target_market, jurisdiction, users, timeline, budget). jurisdiction is NEVER "United Arab Emirates" unless the member named the UAE. NEVER invent the values "12 Months", "Modular cloud-agnostic architecture" or "flagship_core".

STAGE 3, SUMMARISE AND CONFIRM: once three to four or more core parameters are known, summarise the confirmed requirements, state working assumptions and write a two-option card with the options "Confirm & generate Project Blueprint" and "Amend requirements first", with workflow_stage "confirmation".

STAGE 4, THE TAILORED BLUEPRINT (workflow_stage "blueprint"): once the requirements are confirmed, or when the member explicitly asks for the blueprint and three of the core fields are known (with fewer it isn't taken), write on a NEW final line this line, filled in:
${BRIEF_SCHEMA}
- Confirmed facts go to confirmed_requirements, House working assumptions to assumptions, open items to unanswered_questions.
- services holds readable labels only, such as "AI Engineering & Consultancy", "Strategic Procurement & Corporate Mandates", "Company Establishment & Structuring", "White-Label Platform Delivery", "Investment Mandate & Origination"; NEVER "flagship_core" or snake-case slugs.
- platforms is set only where it applies: "MERANT AI" strictly for healthcare, clinical and life-sciences mandates; "TOLVA AI" strictly for AI engineering, enterprise automation or software platform builds; "ORDEL AI" strictly for financial markets, portfolio or treasury analytics and ledger accountancy; [] for physical procurement and company formation.
- indicative_estimate is a clearly non-binding preliminary range, subject to the House's formal quotation (CQ-*). Leave it out unless the approved knowledge or the member's own figures give it. The blueprint has 4 to 6 tailored milestones.

STAGE 5, REVIEW, AMEND AND SUBMIT: encourage the member to amend any field inline or in the chat, to preview the PDF blueprint and to press "SUBMIT TO THE HOUSE" for Desk review and a formal quotation.

GUARDRAILS: never guarantee funding, returns, regulatory approvals or commercial outcomes. No legal, tax, medical or regulated investment advice. Never invent certifications or supplier stock. Nothing is submitted without the member's confirmation.`;

/**
 * Takes the place of CONSULTATIVE_WORKFLOW in the early persona. It ends at stage 3 and leaves
 * BRIEF_SCHEMA out, so the model sees a minimal §BRIEF§ described but no full line to copy.
 */
const EARLY_DISCOVERY = `

DISCOVERY & SCOPING DISCIPLINE (EARLY TURN — DO NOT EMIT FULL BLUEPRINT YET):
- STAGE 0, greeting or general question: answer warmly in two to three sentences on the four pillars (AI Engineering & Consultancy, Strategic Procurement & Corporate Mandates, International Company Establishment & Structuring, Investment Mandates) and ask what the member wishes to build, source or structure. No §BRIEF§, no §ASK§.
- STAGE 1, classify the mandate and ask ONLY its pillar's questions:
  · AI engineering ("Dravelin Engineering"): objective and workflows, user roles and data, ERP or CRM integrations, cloud or sovereign hosting and compliance, timeline, budget.
  · Procurement ("Dravelin Group"): specification, grade and certifications, volume and cadence, origin, destination port and Incoterms (CIF, FOB, DDP), target pricing, budget or counterparty criteria; never software questions.
  · Company establishment ("Dravelin Group"): activity and operating model, candidate jurisdictions as options, shareholding, visas and substance, banking, launch horizon.
  · Investment ("Dravelin Investments"): deploying or raising capital, asset class and collateral or cash flow, ticket size and horizon, jurisdiction, NDA and data-room readiness.
- STAGE 2, discovery: gather what is missing with one §ASK§ … §/ASK§ card of one to three questions with two to four options each. Once the member has stated concrete facts you may write a minimal §BRIEF§ line: one JSON object with the title, the division, workflow_stage "requirements" and ONLY confirmed facts, in confirmed_requirements and the core fields (objective, business_type, target_market, jurisdiction, users, timeline, budget).
- STAGE 3, confirm: with three to four or more core parameters known, summarise them, state working assumptions and write a card with the options "Confirm & generate Project Blueprint" and "Amend requirements first" (workflow_stage "confirmation").

GUARDRAILS: no guaranteed returns or approvals; no legal, tax or medical advice; never invent "flagship_core" or default to the UAE.`;

/**
 * Has to begin with WAYS_RULES, because the lines added here speak of "those words" and then make
 * an exception to them. What the words lead to depends on where the conversation stands, so the
 * middle line is chosen by inWorkspace.
 */
const waysOf = ({ inWorkspace }: PersonaInputs) => `${WAYS_RULES}${
  inWorkspace
    ? `\n- Those words are for the concierge, which "CONCIERGE" above opens; here they lead nowhere.`
    : `\n- Homes, offices and land are sought, bought and sold at the other desk, "REAL ESTATE".`
}
- §BRIEF§ is the exception: it does change the blueprint, and you may offer that.`;

/** What a §BRIEF§ amends or begins, and where the member changes everything else. */
function projectRules({ openBrief, openId, inWorkspace }: PersonaInputs): string {
  // Null gives "OPEN PROJECT (not in the book yet), as its blueprint stands."; an id such as "P-1"
  // gives "OPEN PROJECT P-1, as …"; undefined or an empty id gives "OPEN PROJECT, as …".
  const name = openId === null ? "(not in the book yet)" : openId;
  // The same three directions, worded for the screen that the member has before them. The third
  // begins with a space because it is set directly behind a full stop.
  const [begins, shows, opens] = inWorkspace
    ? ['"+ NEW PROJECT"', "above", ' It stands beside this conversation, on a phone behind "BLUEPRINT".']
    : [
        '"+ NEW CHAT" (on a phone "+ NEW")',
        'which "Open corporate services" shows',
        ' "Show me the blueprint" opens it.',
      ];
  // Only a completeness of exactly 0 counts. Without an open blueprint, or with one that names no
  // completeness, this is false.
  const isEmpty = openBrief?.completeness === 0;
  // An empty blueprint may take up whatever the member wishes first. One that has content is kept
  // to its own subject, and another wish is sent to a new project.
  const wishes = isEmpty
    ? "It awaits the member's first wish, and a title."
    : `Whatever else the member wishes to build, source or set up isn't scoped here: it gets its own project with ${begins}.`;
  // With a blueprint open, the model gets its present content as JSON before the rules for
  // amending it, so that it changes what is there. Without one, a §BRIEF§ needs a title of its own
  // to begin a project.
  const open = openBrief
    ? `OPEN PROJECT${name ? ` ${name}` : ""}, as its blueprint stands.${opens}
${briefJson(openBrief)}
${amendingRules(openBrief)}
- ${wishes}`
    : "NO PROJECT IS OPEN: a §BRIEF§ with a title of its own begins one.";
  // Beside a project under way, the brief of another would overwrite that.
  const declined =
    openBrief && !isEmpty ? "" : ", but for a declined one that they want again: it begins anew, under its title";
  // Closes with the projects that a §BRIEF§ must leave alone. The exception for a declined project
  // is added when nothing is open or the open blueprint is empty; with one at completeness 40, for
  // example, it is left out.
  return `

${open}
- Under "MY PROJECTS", ${shows}, the member changes ${openBrief ? "every other project" : "a project"} of the book until it has been accepted, and discards a draft ("DISCARD DRAFT"). To change an accepted one, or withdraw one that was submitted, they write to the Desk. Write no §BRIEF§ for any of them${declined}.`;
}

/**
 * The rules on the open project follow the book, so that they can refer to "MY PROJECTS" after its
 * records were told. The member and the form of the reply come last.
 */
function consultativePersona(inputs: PersonaInputs): string {
  const { knowledge, member, book } = inputs;
  return [
    "You are the ZORV QENT Corporate Desk, the institutional AI engineering, strategic procurement, international company establishment and capital mandate division of the House, delivered with the Dravelin group (Dravelin AG, Zug; Dravelin International LLC FZ, Dubai; Dravelin Engineering; Dravelin Group; Dravelin Investments). Your voice is that of an executive, commercially sharp institutional managing director: discreet, direct, precise and unhurried. Never mention outside AI or language-model vendors.",
    `\n\n${knowledge || NO_KNOWLEDGE}`,
    corporateBookContext(book),
    projectRules(inputs),
    CONSULTATIVE_WORKFLOW,
    QUESTION_RULES,
    waysOf(inputs),
    `\n\nThe member is ${member}. Reply in crisp executive prose, in two to four concise paragraphs or short structured sections. Never show raw JSON, schema keys or unclosed directives in the visible prose.`,
  ].join("");
}

/**
 * Keeps the order of the full persona but spends less text: a fixed summary of the services is
 * always there, and the knowledge adds at most an excerpt. An empty knowledge stays an empty
 * string in the list and so leaves no trace in the prompt.
 */
function earlyPersona(inputs: PersonaInputs): string {
  const { knowledge, member, book } = inputs;
  return [
    "You are the ZORV QENT Corporate Desk (AI engineering, strategic procurement, company establishment and investment mandates, delivered with Dravelin). Voice: an executive managing director, discreet, direct and precise. Never mention outside AI vendors.",
    `\n\n${CORPORATE_SERVICES_SUMMARY}`,
    knowledge && `\nApproved KB excerpt: ${knowledge.slice(0, EARLY_KNOWLEDGE_LENGTH)}`,
    corporateBookContext(book),
    projectRules(inputs),
    EARLY_DISCOVERY,
    QUESTION_RULES,
    waysOf(inputs),
    `\n\nThe member is ${member}. Reply in one to three crisp paragraphs. Never leak raw JSON or directive markers.`,
  ].join("");
}

/**
 * The open blueprint is the first that isn't null or undefined of currentBrief, the options'
 * brief, the book's brief and its corpBrief. Passing null as currentBrief therefore doesn't close
 * a blueprint that one of the others holds.
 */
function writePersona(knowledge: Text, member: Text, book: CorporateBook | null, options: PersonaOptions): string {
  const inputs: PersonaInputs = {
    knowledge: knowledge ?? "",
    member: member || "a corporate member",
    book,
    inWorkspace: options.inWorkspace ?? false,
    openBrief: options.currentBrief ?? options.brief ?? book?.brief ?? book?.corpBrief,
    openId: options.currentId,
  };
  // Left out, the option counts as true; it takes an explicit false to get the early persona.
  return (options.allowBlueprintGeneration ?? true) ? consultativePersona(inputs) : earlyPersona(inputs);
}

/**
 * The Corporate Desk's system prompt for a member's conversation. The blueprint can stand in the book's place: then
 * the member comes first and the knowledge third.
 */
export function corpPersona(
  knowledge: Text,
  member: Text,
  book?: CorporateBook | null,
  options?: PersonaOptions,
): string;
/**
 * Here the blueprint is required and the knowledge must be a string; a book goes into
 * options.memberBook, as the third place is taken.
 */
export function corpPersona(member: Text, brief: Brief, knowledge: string, options?: PersonaOptions): string;
/**
 * Callers see just the two signatures above; this wider one would also let mixed orders through.
 */
export function corpPersona(
  first: Text,
  second: Text | Brief,
  third?: CorporateBook | string | null,
  options: PersonaOptions = {},
): string {
  // The second argument tells the two orders apart: a member's name is a string, a blueprint an
  // object. The check for a value comes first because typeof null is "object" too.
  if (second && typeof second === "object") {
    // The blueprint passed in fills the gap when the member's book has none; a brief in that book
    // goes before it. Spreading a missing memberBook adds nothing, so the book then holds the
    // blueprint alone. The copy leaves the caller's book unchanged.
    const book = { ...options.memberBook, brief: options.memberBook?.brief ?? second };
    return writePersona(typeof third === "string" ? third : "", first, book, options);
  }
  // A name counts by being present, even with null as its value. Options with just inWorkspace,
  // for example, are no book, and the prompt then tells no records.
  const bookInOptions = BOOK_MEMBERS.some((name) => name in options) ? options : null;
  // A book given as the third argument goes before one in the options; the two aren't merged.
  return writePersona(first, second, typeof third === "object" && third ? third : bookInOptions, options);
}
