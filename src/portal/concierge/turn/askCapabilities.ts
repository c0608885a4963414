import { sumsAYear } from "../../../chat/intents/aedAmounts";
import { extractChatRequirement } from "../../../chat/intents/chatRequirement";
import { ordersReview } from "../../../chat/intents/dossierCommands";
import { hasExplicitPanelIntent } from "../../../chat/intents/panelIntent";
import { HOME, HOMES } from "../../../chat/intents/propertyWords";
import { wholeWords } from "../../../chat/intents/wholeWords";
import type { UiDirective } from "../../../chat/stream/aiStreamTypes";
import { namesStandingMandate } from "../../../mandates/drafts/mandateIntent";
import { findLinks } from "../../../vault/filing/filingIntent";
import type { HandleResult } from "../../../workspace/capabilities/chatCapabilities";
import { matchChatCapability, wantsWords } from "../../../workspace/capabilities/matching/capabilityMatcher";
import { WORKFLOW_NOT_AVAILABLE } from "../../../workspace/capabilities/matching/capabilityResolution";
import { isVideoCallRequest } from "../../../workspace/capabilities/matching/chatTextPatterns";
import { directivePayload } from "../../../workspace/capabilities/uiDirectives";
import { isListingsPanelKey } from "../../../workspace/panels/listingPanelKeys";
import { conversationSearch, setListingsChatFilter } from "../../../workspace/panels/listingsChatFilter";
import { dispatchPanelFilter } from "../../../workspace/panels/panelFilterEvents";
import { openNamedPlace } from "../../navigation/namedPlace";
import { isOpenAt } from "../../state/terminalStore";
import type { Turn } from "./conciergeTurn";

/** "A house with a garden and a pool": no requirement has room for that, and a search that goes on would only narrow. */
const DESCRIBES_HOME = wholeWords`(${HOME} | ${HOMES}) with`;

/** "I need a villa by the beach", "any villas under 5m". What says nothing of the home that is wanted is for the list. */
const saysWhichHome = (text: string) =>
  Boolean(matchChatCapability(text)?.isPropertyLookup) &&
  // "A flat for 120k a year" is no wish to buy.
  sumsAYear(text).length === 0 &&
  (extractChatRequirement(text) !== null || (DESCRIBES_HOME.test(text) && !conversationSearch()));

type AskedTurn = Pick<Turn, "store" | "input" | "flags" | "contents" | "capabilities" | "reply" | "isOffice">;

/** What the House's capabilities make of a message; null when the concierge should answer it. */
export async function askCapabilities({
  store,
  input: { text },
  flags,
  contents,
  capabilities,
  reply: signal,
  isOffice,
}: AskedTurn): Promise<HandleResult | null> {
  const bringsFolder = contents.attachments.some(({ kind, name }) => kind === "folder" || /\.zip$/i.test(name));
  if (flags.isAnswer || (flags.isFollowUp && !flags.asksForPanel)) return null;
  const opened = openNamedPlace(text, capabilities, ({ desk }) => isOpenAt(desk, store.get()));
  if (opened) return opened;
  const { open, context } = store.get().concierge.panel;
  const isForHome = open && isListingsPanelKey(context?.key) && context?.activeProperty && ordersReview(text);
  const isForConcierge =
    (wantsWords(text) && !isVideoCallRequest(text) && !isForHome) ||
    // The conversation answers these with a card.
    flags.mandate !== null ||
    (flags.sells && !flags.asksForPanel) ||
    namesStandingMandate(text) ||
    bringsFolder ||
    (!isOffice && saysWhichHome(text)) ||
    findLinks(text).length > 0;
  if (isForConcierge) return null;
  const result = await capabilities.handle(text, { signal });
  // The concierge knows more than the workflows that are open to the member, and what was overtaken needs an answer too.
  return result.handled && !result.stale && result.message !== WORKFLOW_NOT_AVAILABLE ? result : null;
}

/** Follows what the House directs while its reply arrives. */
export function followStreamed(
  directive: UiDirective,
  { input: { text }, flags, capabilities }: Pick<Turn, "input" | "flags" | "capabilities">,
): void {
  if (directive.type === "open_panel") {
    const isQuestion = text.trimEnd().endsWith("?") && !hasExplicitPanelIntent(text);
    if (directivePayload(directive).clear === true) {
      setListingsChatFilter(null);
      dispatchPanelFilter({ clear: true, replace: true, filters: {} });
    } else if ((flags.isFollowUp && !flags.asksForPanel) || isQuestion) return;
  }
  capabilities.applyUiDirective(directive);
}
