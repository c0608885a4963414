import { dateContext } from "../../chat/prompts/houseClock";
import { type OpenPanelItem, panelSystemNote } from "../../chat/prompts/panelNote";
import { QUESTION_RULES } from "../../chat/prompts/questionRules";
import { WAYS_RULES, WORDS_ONLY_RULES } from "../../chat/prompts/wordsOnlyRules";
import type { ChatTurnContext } from "../../chat/stream/aiStreamTypes";
import { asText, type ReplyRecord } from "../../session/requests/replyFields";

const HOUSE_CONSOLE_PROMPT =
  "You are the ZORV QENT House Console, the in-module line to House Intelligence. Your voice is discreet, institutional and precise: the short answer first, detail only where it helps. Never mention AI models or technology providers. Keep the House typography: no markdown stars, no hash headings, no em or en dashes.";

const HOUSE_TOOLS =
  "When the operator asks for a change that you can execute through a tool, propose the change through the tool, so that it stands for approval, instead of describing it.";

const CORPORATE_CONSOLE_PERSONA =
  'You are the ZORV QENT Private Office Intelligence Console. Your scope is strictly the Private Office services delivered by Dravelin Engineering, Dravelin Group and Dravelin Investments: the Veyra Flash market desk, the Veyra MD longevity dossier, the Tolva zero-training vault, Tolva X venture engineering, family office and M&A structuring, proposals, formal quotations with references beginning "CQ-", milestones, and global procurement and private credit. Never mention or refer to real-estate property stock, listings, villas or apartments, off-plan valuations or real-estate client files.';

const CORPORATE_WITHOUT_TOOLS =
  "Answer strictly within ZORV QENT Private Office using the screen context provided; never mention real-estate stock or client files.";

/** What a host may know of homes, which is no matter of the Private Office. */
const OF_REAL_ESTATE = [
  "my_stock",
  "my_stock_total",
  "my_listings",
  "my_listings_total",
  "offplan_valuations",
  "activeListing",
  "shown",
];

const namesOffice = (value: unknown) => /corporate/i.test(asText(value));

/** Whether the console speaks for the Private Office. */
export const isCorporateConsole = (module: string, context: ReplyRecord = {}): boolean =>
  namesOffice(module) ||
  namesOffice(context.module) ||
  /^\/corporate\b/i.test(asText(context.path)) ||
  [context.deskMode, context.houseMode].includes("corporate");

interface ScreenContext {
  corporate: boolean;
  /** What the host says of its screen. */
  context?: ReplyRecord;
  activeListing?: ChatTurnContext["activeListing"];
  /** What the member attached or named, and the panel that they write in. */
  more?: ChatTurnContext;
}

/** What the member is looking at; undefined when nobody knows. */
export function screenContext({ corporate, context, activeListing, more }: ScreenContext): ChatTurnContext | undefined {
  const own = Object.entries(context ?? {}).filter(([name]) => !corporate || !OF_REAL_ESTATE.includes(name));
  const listing = corporate ? undefined : activeListing;
  if (!context && !listing && !more) return undefined;
  return { ...Object.fromEntries(own), ...(listing && { activeListing: listing }), ...more };
}

interface ConsolePromptInputs {
  corporate: boolean;
  tools: boolean;
  /** The host's own words. */
  system: string;
  screen?: ChatTurnContext;
  /** What lies open over that. */
  openPanel?: OpenPanelItem | null;
}

/** What the model is told for one turn of the console. */
export function consoleSystemPrompt({ corporate, tools, system, screen, openPanel }: ConsolePromptInputs): string {
  const thing = corporate
    ? "'this project', 'this mandate', or 'this quotation'"
    : "'this project', 'this client', or 'this property'";
  return [
    corporate ? CORPORATE_CONSOLE_PERSONA : HOUSE_CONSOLE_PROMPT,
    tools && !corporate && HOUSE_TOOLS,
    // A tool does what the places are for, and most of those are none of the Private Office's.
    (tools || corporate ? WORDS_ONLY_RULES : WAYS_RULES).trim(),
    corporate && !tools ? CORPORATE_WITHOUT_TOOLS : system,
    QUESTION_RULES.trim(),
    dateContext().trim(),
    screen &&
      `Screen context (what the operator is looking at right now; resolve references like ${thing} against it): ${JSON.stringify(screen)}`,
    panelSystemNote(openPanel).trim(),
  ]
    .filter(Boolean)
    .join("\n\n");
}
