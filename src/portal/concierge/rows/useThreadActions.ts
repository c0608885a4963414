/*
 * Supplies the parts of the concierge's messages with what they may do and with the state they
 * depend on, gathered from the terminal's store and the desk. Messages go out through
 * `sendPressed`, whose result tells whether one was taken. Decisions on cards come together in
 * `decide`, which hands them to `keepDecision` for the conversation they were made in. Handlers
 * that must know the present state ask the store when called, as the memoized values date from the
 * last drawing.
 */
import { useMemo } from "react";
import { returnReferences } from "../../../chat/composer/useContextChips";
import { answerToText } from "../../../chat/questions/questionAnswers";
import { isMandateCard } from "../../../mandates/drafts/mandateCard";
import { getMandateDraft, upsertMandateDraft } from "../../../mandates/drafts/mandateDraftStore";
import { changeKeptText } from "../../../session/keptText/useKeptText";
import { confirmationTime } from "../../../workspace/cards/cardExecution";
import type { InlineCard } from "../../../workspace/cards/inlineCard";
import type { ThreadActions } from "../../../workspace/conversation/threadActions";
import { terminalHasView } from "../../../workspace/panels/pageViews";
import { goto } from "../../navigation/viewRouting";
import { changeConcierge, currentThread, modeInForce, type TerminalStore } from "../../state/terminalStore";
import { useClientProfile } from "../../state/useClientProfile";
import { useTerminal } from "../../state/useTerminal";
import { CONCIERGE_DRAFT } from "../composer/conciergeDraft";
import type { ConciergeDesk } from "../conciergeDesk";
import { keepDecision } from "../state/decidedCard";
import { showPanel } from "../state/openPanelRequests";
import { isOpening } from "../state/threadHistory";
import { toTurnInput } from "../turn/turnInput";

/** What the parts of the concierge's messages can do. */
export function useThreadActions(
  store: TerminalStore,
  { sendPressed, focusComposer, beginMessage, workflows: { capabilities } }: ConciergeDesk,
): ThreadActions {
  const client = useClientProfile();
  const busy = useTerminal(({ concierge }) => concierge.running !== null);
  const panelKind = useTerminal(({ concierge }) => concierge.panel.kind);
  const allowUnsure = useTerminal(modeInForce) === "corporate";
  const thread = useTerminal(currentThread);
  // A thread that has no id from the House yet goes by its own; with no thread at all this is
  // empty.
  const convId = thread?.convId || thread?.id || "";
  return useMemo<ThreadActions>(() => {
    // `outcome` holds the fields to lay over the card, or null for a dismissal. `convId` is the
    // one these actions were made for, so a late confirmation still lands in its own conversation
    // after the member has moved on.
    const decide = (card: InlineCard, outcome: Partial<InlineCard> | null) => {
      // By the time that the House has carried it out, the member may be in another conversation.
      const decidedIn = store.get().threads.find((each) => each.convId === convId);
      // Not awaited: the card's view goes on without waiting for the decision to be stored.
      if (decidedIn) void keepDecision(store, decidedIn, card, outcome);
    };
    return {
      client,
      convId,
      busy,
      allowUnsure,
      panelKind,
      onFollowUp: (question) => void sendPressed(toTurnInput(question, "followup")),
      onWrite: (words, references) => {
        if (references) returnReferences(CONCIERGE_DRAFT, references);
        // Leaves the home view before the message is begun, so that the words appear in the
        // conversation.
        changeConcierge(store, { home: false });
        beginMessage(words);
      },
      onAskAgain: (question, references) => {
        if (references) returnReferences(CONCIERGE_DRAFT, references);
        // A reply that broke off has put its question back into the composer.
        if (sendPressed(toTurnInput(question))) {
          // Clears the composer only if it still holds exactly this question. A draft "Why?" equal
          // to the question becomes empty; "Why? And when?" is the member's own text by now and
          // stays.
          changeKeptText(CONCIERGE_DRAFT, (written) => (written === question ? "" : written));
        }
      },
      // Custom panels belong to the workflows' capabilities; other wishes go through the
      // terminal's own state.
      openPanel: (wish) => (wish.type === "custom" ? capabilities.openPanel(wish) : showPanel(store, wish)),
      openSellDraft: terminalHasView("portfolio") ? (draft) => void goto(store, "portfolio", { draft }) : undefined,
      openBook: terminalHasView("portfolio")
        ? (tab, home) => void goto(store, "portfolio", { tab, record: home })
        : undefined,
      // A recorded mandate has its state in the draft that every view of it shares, and in the House's list.
      onConfirmCard: (card) => decide(card, isMandateCard(card) ? { confirmed_at: confirmationTime() } : card),
      onDismissCard: (card) => {
        capabilities.dropTaskOf(card);
        const draft = getMandateDraft(card.dedup_key ?? "");
        // A card may have no mandate draft. Where there is one, it is marked too, as other views
        // of the mandate read their state from it.
        if (draft) upsertMandateDraft(draft.dedup_key, { status: "dismissed" });
        decide(card, null);
        focusComposer();
      },
      onAnswer: async ({ request, rid }, answers) => {
        // A running reply is checked first, to give it a message of its own. After that, a
        // conversation still opening and a message not taken share the other one.
        if (store.get().concierge.running) throw new Error("Wait for the current reply to finish, then continue.");
        if (isOpening(store.get()) || !sendPressed(toTurnInput(answerToText(request, answers, rid)))) {
          throw new Error("Opening your conversation with the House. Try again in a moment.");
        }
      },
    };
  }, [store, client, convId, busy, allowUnsure, panelKind, sendPressed, focusComposer, beginMessage, capabilities]);
}
