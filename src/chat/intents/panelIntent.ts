import { isCorporateServicesPrompt } from "./corporateServicesPrompt";
import { asksForStock, FIGURES_PATTERN } from "./inventoryQuestions";
import { isListingImportRequest } from "./listingImportRequest";
import { isMarketEvidenceOnlyPrompt } from "./marketEvidencePrompt";
import {
  DECISION_QUESTION_PATTERN,
  isFollowUpTurn,
  isQuestion,
  NEGATED_INTENT_PATTERN,
  type TurnOptions,
} from "./memberTurn";
import { phrases, wholeWords } from "./wholeWords";

export const HOMES_TO_BUY = "apartment|villa|penthouse|townhouse|mansion|plot|parcel|land|property|residence|unit";

/** "Buy a quiet family villa", but not "buy now or wait for a villa". */
export function buyPhrase(objects: string): string {
  return phrases`
    (buy|acquire) ((a|an|some|the) )?((?!(or|and|whether|wait|hold|now)\b)\S+ ){0,6}(${objects})
  `;
}

export const BUY_OBJECT_PATTERN = wholeWords`${buyPhrase(HOMES_TO_BUY)}`;

const FILING_PHRASES = phrases`
  (book|schedule|request|arrange) a viewing | (submit|make) (a|an) offer | raise a (support )?ticket |
  file a (referral|mandate|requirement)
`;

/** What makes a question a command all the same: "Can you show me my offers?" */
const COMMAND_IN_QUESTION_PATTERN = wholeWords`
  open (my|the|a|an|this|that|our) | show (me|my|the|all|only|our) | view (my|the|our|all) | list (my|the|all|our) |
  filter (my|the|this|by) | (export|download) (this|my|the) | (go|switch) to (my|the) | take me to | pull up |
  find me | shortlist | match me | search for | ${FILING_PHRASES}
`;

const COMMAND_PATTERN = wholeWords`
  open | show | view | list | browse | display | filter | export | download | pull up | go to | switch to |
  take me to | narrow it | find me | search for | shortlist | match me | ${FILING_PHRASES}
`;

const LISTINGS_PANELS = ["zqlistings", "zorv_listings", "inventory", "listings", "stock", "residences"];

/** Whether the member asks if the House has properties of a kind; prices and pictures may be asked for too. */
export function isInventoryQuestion(text?: string | null): boolean {
  return Boolean(text) && !FIGURES_PATTERN.test(text ?? "") && asksForStock(text ?? "");
}

/** Whether the member explicitly asks to open, show or filter a panel; only then may a reply open one. */
export function hasExplicitPanelIntent(text?: string | null, optionsOrPanel?: TurnOptions | string | null): boolean {
  const options = typeof optionsOrPanel === "string" ? { panelId: optionsOrPanel } : (optionsOrPanel ?? {});
  const { explicitPanel, matchCount, unmetDemand, deskMode }: TurnOptions = options;
  const message = (text ?? "").trim();
  if (!message || isListingImportRequest(message)) return false;

  if (matchCount === 0 || unmetDemand || isFollowUpTurn(options)) return false;
  if (NEGATED_INTENT_PATTERN.test(message) || DECISION_QUESTION_PATTERN.test(message)) return false;
  if (explicitPanel) return true;
  if (isMarketEvidenceOnlyPrompt(message)) return false;
  if (deskMode !== "corporate" && isCorporateServicesPrompt(message)) return false;

  const panel = (options.panelId || options.targetKey || "").toLowerCase();
  if (isInventoryQuestion(message) && (!panel || LISTINGS_PANELS.includes(panel))) return true;
  if (isQuestion(message)) return COMMAND_IN_QUESTION_PATTERN.test(message);
  return BUY_OBJECT_PATTERN.test(message) || COMMAND_PATTERN.test(message);
}
