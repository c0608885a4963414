import { isFollowUpTurn } from "../../../chat/intents/memberTurn";
import { hasExplicitPanelIntent } from "../../../chat/intents/panelIntent";
import { isAnswerTurn } from "../../../chat/questions/questionAnswers";
import type { UiDirective } from "../../../chat/stream/aiStreamTypes";
import { findLinks } from "../../../vault/filing/filingIntent";
import type { ChatCapabilities, HandleResult } from "../../../workspace/capabilities/chatCapabilities";
import { WORKFLOW_NOT_AVAILABLE } from "../../../workspace/capabilities/matching/capabilityResolution";
import { isVideoCallRequest } from "../../../workspace/capabilities/matching/chatTextPatterns";
import { directivePayload } from "../../../workspace/capabilities/uiDirectives";
import type { InlineCard } from "../../../workspace/cards/inlineCard";
import { setListingsChatFilter } from "../../../workspace/panels/listingsChatFilter";
import type { Turn } from "./runTurn";
import { turnOptions } from "./turnInput";

/** What the House's capabilities make of a message; null when the concierge should answer it. */
export async function askCapabilities(
  { input, contents, capabilities }: Pick<Turn, "input" | "contents" | "capabilities">,
  signal: AbortSignal,
): Promise<HandleResult | null> {
  const { text } = input;
  const bringsFolder = contents.attachments.some(({ kind, name }) => kind === "folder" || /\.zip$/i.test(name));
  const isForConcierge =
    isAnswerTurn(text) ||
    isFollowUpTurn(turnOptions(input)) ||
    bringsFolder ||
    findLinks(text).length > 0 ||
    // Nobody would ring yet.
    isVideoCallRequest(text);
  if (isForConcierge) return null;
  const result = await capabilities.handle(text, { signal });
  // The concierge knows more than the workflows that are open to the member, and what was overtaken needs an answer too.
  return result.handled && !result.stale && result.message !== WORKFLOW_NOT_AVAILABLE ? result : null;
}

/** Follows what the House directs while its reply arrives; answers the card that it placed. */
export function followStreamed(
  directive: UiDirective,
  input: Turn["input"],
  capabilities: Pick<ChatCapabilities, "applyUiDirective">,
): InlineCard | undefined {
  if (directive.type === "open_panel") {
    const isQuestion = input.text.trimEnd().endsWith("?") && !hasExplicitPanelIntent(input.text);
    if (directivePayload(directive).clear === true) setListingsChatFilter(null);
    else if (isFollowUpTurn(turnOptions(input)) || isQuestion) return undefined;
  }
  return capabilities.applyUiDirective(directive);
}
