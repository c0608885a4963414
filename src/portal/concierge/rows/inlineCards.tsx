/*
 * Draws the cards that came with one reply and carries what the member does with them back into
 * the conversation. For each card the first fitting rule gives a view and a React key, and the
 * action card steps in where no rule fits. The views translate their card's callbacks into two
 * kinds of effect: `onChange` alters the card among the messages, while the actions from
 * `ThreadActionsContext` reach further, to panels, the book or the record of decisions. Since the
 * search stops at the first match, the order of the rules decides between two that both fit.
 */
import { type ComponentType, use } from "react";
import { ChatDisposalListingCard } from "../../../mandates/cards/ChatDisposalListingCard";
import { InteractiveMandateCard } from "../../../mandates/cards/InteractiveMandateCard";
import { isListingIntake, type ListingIntakeCard } from "../../../mandates/drafts/listingIntake";
import { isMandateCard } from "../../../mandates/drafts/mandateCard";
import type { MandateType } from "../../../mandates/records/mandateRecords";
import { HoldVsDisposeCard } from "../../../portfolio/chatCards/HoldVsDisposeCard";
import { ObligationsCard } from "../../../portfolio/chatCards/ObligationsCard";
import { PortfolioBriefCard } from "../../../portfolio/chatCards/PortfolioBriefCard";
import { isBookOperation, PortfolioOperationCard } from "../../../portfolio/chatCards/PortfolioOperationCard";
import type { WorkspaceTab } from "../../../portfolio/workspace/workspaceTabs";
import { firstId } from "../../../session/requests/replyFields";
import { raise } from "../../../shell/houseEvents";
import { ActionCard } from "../../../workspace/cards/ActionCard";
import type { InlineCard } from "../../../workspace/cards/inlineCard";
import type { AnswerPartProps } from "../../../workspace/conversation/answerPart";
import { ThreadActionsContext } from "../../../workspace/conversation/threadActions";
import type { PanelWish } from "../../../workspace/splitView/panelCommand";
import { changeCard } from "../state/inlineCardPlacing";

/**
 * The views share these props, so `InlineCards` can draw whichever one a rule names. Each takes
 * from them what its card needs.
 */
interface InlineCardProps {
  card: InlineCard;
  /** The newest of its conversation. */
  newest: boolean;
  /** Changes the card, and any other that stands for the same. */
  onChange: (changes: Partial<InlineCard>) => void;
  /**
   * Takes no argument, as the handler already knows the card and the reply it belongs to.
   */
  onDismiss: () => void;
}

/**
 * A reference leads to the requirements panel of that entity, whichever the type; without one, the
 * type picks the form to fill in. So "disposal" with "M-7" gives the key "requirements" and the
 * entity "M-7", while "disposal" with null gives "disposal_mandate". An empty reference counts as
 * none.
 */
function panelOf(type: MandateType, reference: string | null): PanelWish {
  // `as const` keeps "custom" a literal type through the spreads below; as a plain string it
  // couldn't tell one kind of `PanelWish` from another.
  const wish = { type: "custom", mandate_mode: type } as const;
  if (reference) return { ...wish, key: "requirements", title: "My Requirements", entity_id: reference };
  return type === "disposal"
    ? { ...wish, key: "disposal_mandate", title: "Sell / Dispose of an Asset" }
    : { ...wish, key: "purchase_mandate", title: "Purchase an Asset" };
}

function MandateCardPart({ card, onChange, onDismiss }: InlineCardProps) {
  const { client, convId, openPanel, onConfirmCard } = use(ThreadActionsContext);
  return (
    <InteractiveMandateCard
      card={card}
      client={client}
      activeConversationId={convId}
      onOpenPanel={(type, reference) => openPanel(panelOf(type, reference))}
      onDismiss={onDismiss}
      onConfirmed={(record, type) => {
        const id = firstId(record, "id");
        // One id fills three fields, so a reader finds the recorded mandate under whichever of
        // them it looks at.
        const outcome = { status: "confirmed", entity_id: id, ref: id, mandate_ref: id } as const;
        onChange(outcome);
        // Gets the whole card with the outcome laid over it, since the receiver has to recognise
        // the card by its other fields. `onChange` needs the changed fields alone.
        onConfirmCard({ ...card, ...outcome });
        raise("zq:mandates-updated", { record, mandate_type: type });
        // A disposal raises both events, a purchase just the one above. This one carries the bare
        // record, not an object around it.
        if (type === "disposal") raise("zq:disposals-updated", record);
      }}
    />
  );
}

/**
 * The cast rests on `isListingIntake`, which the rule for this view has already checked. Under
 * another rule it would be unfounded.
 */
function ListingCardPart({ card, onChange }: InlineCardProps) {
  const { client, openPanel, openSellDraft } = use(ThreadActionsContext);
  return (
    <ChatDisposalListingCard
      card={card as ListingIntakeCard}
      client={client}
      openSellDraft={openSellDraft}
      onDisposalSubmitted={(record) => {
        const id = firstId(record, "id");
        onChange({ status: "confirmed", entity_id: id, ref: id });
      }}
      onInspect={(reference) => openPanel(panelOf("disposal", reference))}
    />
  );
}

/** Where a card of the book leads: to the tab that its button names. */
function useWayIntoBook(tab: WorkspaceTab): (() => void) | undefined {
  const { openBook } = use(ThreadActionsContext);
  // Where the book can't be opened, `openBook` is undefined and is passed on as such, so the card
  // gets no handler at all instead of one that does nothing.
  return openBook && (() => openBook(tab));
}

const BriefPart = ({ card }: InlineCardProps) => (
  <PortfolioBriefCard card={card} onOpenWorkspace={useWayIntoBook("overview")} />
);
const ObligationsPart = ({ card }: InlineCardProps) => (
  <ObligationsCard card={card} onOpenWorkspace={useWayIntoBook("tenancy")} />
);
function HoldVsDisposePart({ card }: InlineCardProps) {
  const { openBook } = use(ThreadActionsContext);
  // Handed over as it is, so the card itself supplies the tab and the record to open.
  return <HoldVsDisposeCard card={card} onInitiateDisposal={openBook} />;
}

function BookOperationPart({ card, onChange, onDismiss }: InlineCardProps) {
  const { onConfirmCard } = use(ThreadActionsContext);
  return (
    <PortfolioOperationCard
      card={card}
      onDismiss={onDismiss}
      onConfirm={() => {
        // This card's confirmation brings no id back, so the status is all that changes.
        onChange({ status: "confirmed" });
        onConfirmCard({ ...card, status: "confirmed" });
      }}
    />
  );
}

function ActionCardPart({ card, newest, onChange, onDismiss }: InlineCardProps) {
  const { onFollowUp, onConfirmCard } = use(ThreadActionsContext);
  return (
    <ActionCard
      card={card}
      newest={newest}
      onSendPrompt={onFollowUp}
      onConfirm={(done) => {
        // `done` serves twice: as the changes to the card in the thread and as the card whose
        // decision is kept.
        onChange(done);
        onConfirmCard(done);
      }}
      onDismiss={onDismiss}
    />
  );
}

interface InlineCardRule {
  fits: (card: InlineCard) => boolean;
  /** Another key is another card, with nothing of what was typed into the last. */
  keyOf: (card: InlineCard) => string | number | undefined;
  View: ComponentType<InlineCardProps>;
}

/**
 * Stands apart from the list of rules and is applied when the search finds nothing, so a card of
 * an unknown type still gets a view.
 */
const ANY_OTHER: InlineCardRule = { fits: () => true, keyOf: ({ seq }) => seq, View: ActionCardPart };

const ofType = (type: string, View: InlineCardRule["View"]): InlineCardRule => ({
  fits: ({ card_type }) => card_type === type,
  keyOf: ({ seq }) => seq,
  View,
});

/** Which view shows a card that the House proposes: the first that fits. */
const inlineCardRules: readonly InlineCardRule[] = [
  { fits: isListingIntake, keyOf: ({ dedup_key }) => dedup_key, View: ListingCardPart },
  ofType("re_portfolio_brief", BriefPart),
  ofType("re_obligations_card", ObligationsPart),
  ofType("re_hold_vs_dispose_card", HoldVsDisposePart),
  { fits: isBookOperation, keyOf: ({ dedup_key, seq }) => dedup_key || seq, View: BookOperationPart },
  { fits: isMandateCard, keyOf: ({ dedup_key, seq }) => dedup_key || seq, View: MandateCardPart },
];

/** What the House proposes with a reply, for the member to confirm. */
export function InlineCards({ messages, message: { localId, inlineCards = [] }, newest }: AnswerPartProps) {
  const { onDismissCard } = use(ThreadActionsContext);
  // The keys given out so far in this reply, because React needs them distinct among siblings. If
  // the cards at 0 and 1 both have the key "sale", they become "sale" and "sale 1".
  const keys = new Set<string | number>();
  return inlineCards.map((card, at) => {
    const { keyOf, View } = inlineCardRules.find(({ fits }) => fits(card)) ?? ANY_OTHER;
    // A card without a key of its own goes by its place in the reply.
    const named = keyOf(card) ?? at;
    const key = keys.has(named) ? `${named} ${at}` : named;
    keys.add(key);
    // A card counts as the newest only if its reply is the newest and it stands last there: of
    // three cards, the one at 2.
    return (
      <View
        key={key}
        card={card}
        newest={newest && at === inlineCards.length - 1}
        onChange={(changes) => changeCard(messages, card, changes)}
        onDismiss={() => {
          // Reads the reply from `messages` at the time of the click, not from the props of this
          // drawing, so that changes made to the other cards since then aren't undone.
          const left = messages.get(localId)?.inlineCards?.filter(({ seq }) => seq !== card.seq);
          // The card leaves the reply before `onDismissCard` runs. `cardDismissed` stays behind as
          // the trace that there was one, even if the list is now empty.
          messages.patch(localId, { inlineCards: left, cardDismissed: true });
          onDismissCard(card);
        }}
      />
    );
  });
}
