import { failureText } from "../../session/requests/replyFailure";
import { asRecord, asText, firstId, firstText, isRecord, type ReplyRecord } from "../../session/requests/replyFields";
import { cardExecutionBody, confirmationTime, executeCard } from "./cardExecution";
import type { ConfirmResult, InlineCard } from "./inlineCard";
import {
  dedupKeyOf,
  deskOfOperation,
  fieldsOfCard,
  normalizeInlineCard,
  pruneMissingFields,
  withFields,
} from "./normalizeInlineCard";
import { cardRepeated, mergedCard, withCard } from "./repeatedCard";

export interface InlineCardHost {
  apiBase: string;
  token: string;
  conversationId: string;
  /** The cards that the conversation shows, as they stand by now; without it those that came since it was entered. */
  shownCards?: () => readonly InlineCard[];
  /** Hears of every changed card. */
  onInlineCard?: (card: InlineCard, change: { updatedInPlace: boolean }) => void;
}

/** A card's `seq`, `id`, `dedup_key` or `operation_id`. */
export type InlineCardKey = string | number;

/** What the House named the record that an execution made. */
function referenceIn(reply: ReplyRecord): string {
  return (
    firstId(reply, "mandate_ref", "requirement_id", "disposal_id", "entity_id", "ref") ||
    firstId(asRecord(reply.record), "mandate_ref", "id") ||
    firstId(asRecord(reply.domain_result), "mandate_ref", "id")
  );
}

/** What an execution sends, from the card, the values given with it, and the open conversation. */
function executionOf(card: ReplyRecord, args: ReplyRecord, conversationId: string) {
  const capability =
    firstText(card, "capability_id", "operation_id", "tool_name") ||
    asText(args.capability_id) ||
    "client.mandate.create";
  const thread = firstId(card, "thread_id") || firstId(args, "thread_id") || conversationId;
  return {
    capability,
    operation: asText(card.operation_id) || capability,
    args,
    thread,
    dedupKey: asText(card.dedup_key) || asText(args.dedup_key) || dedupKeyOf(capability, thread),
    targetDesk:
      asText(card.target_desk) || asText(args.target_desk) || deskOfOperation(capability) || "real_estate_desk",
    entityId: firstId(card, "entity_id") || firstId(args, "entity_id"),
  };
}

/** No other card ever has it: what the House records for one, it doesn't record for another. */
function ownKeyOf({ capability_id, thread_id = "", seq }: InlineCard): string | undefined {
  const kind = dedupKeyOf(capability_id, thread_id);
  return kind && `${kind}::${seq}`;
}

/** The action cards of one conversation. `host` is asked anew whenever something of it is needed. */
export function createInlineCardStore(host: () => InlineCardHost) {
  let cards: readonly InlineCard[] = [];
  /** Another one for every conversation. */
  let conversation = {};
  const listeners = new Set<() => void>();

  const put = (next: readonly InlineCard[]) => {
    cards = next;
    for (const listener of listeners) listener();
  };
  const replace = (old: InlineCard, card: InlineCard) => put(cards.map((each) => (each === old ? card : each)));
  const tell = (card: InlineCard, updatedInPlace: boolean) => host().onInlineCard?.(card, { updatedInPlace });
  const find = (key: InlineCardKey) =>
    cards.find((card) => [card.seq, card.id, card.dedup_key, card.operation_id].includes(key));

  /** Adds a card, or brings the one that it repeats up to date. */
  function upsertInlineCard(source: unknown, kind?: string): InlineCard {
    const { conversationId, shownCards } = host();
    const next = normalizeInlineCard(source, kind, conversationId);
    const old = cardRepeated(shownCards?.() ?? cards, next);
    const card = old ? mergedCard(old, next) : { ...next, dedup_key: next.dedup_key ?? ownKeyOf(next) };
    put(withCard(cards, card));
    tell(card, Boolean(old));
    return card;
  }

  /** Puts the member's values into a card; null when there is no such card. */
  function updateInlineCardFields(key: InlineCardKey, patch: unknown): InlineCard | null {
    const old = find(key);
    if (!old || !isRecord(patch)) return null;
    const fields = { ...fieldsOfCard(old), ...patch };
    const card = { ...old, ...withFields(fields), missing_fields: pruneMissingFields(old.missing_fields, fields) };
    replace(old, card);
    tell(card, true);
    return card;
  }

  /** Has the House execute a card. Never fails: the result says how it ended, and a failed card can be tried again. */
  async function confirmOperation(cardOrKey: InlineCard | InlineCardKey, fields?: object): Promise<ConfirmResult> {
    const given = typeof cardOrKey === "object" ? cardOrKey : find(cardOrKey);
    const { apiBase, token, conversationId } = host();
    const args = { ...fieldsOfCard(given ?? {}), ...asRecord(fields) };
    const execution = executionOf(given ?? {}, args, conversationId);

    const begunIn = conversation;
    const isMeant = ({ seq, id, dedup_key }: InlineCard) =>
      seq === given?.seq || (id && id === given?.id) || (dedup_key && dedup_key === execution.dedupKey);
    const update = (change: Partial<InlineCard>) => {
      // The cards of a conversation that was left must not turn up in the next one.
      if (conversation !== begunIn) return;
      const changed = (card: InlineCard): InlineCard => ({ ...card, ...withFields(args), ...change });
      put(cards.map((card) => (isMeant(card) ? changed(card) : card)));
      const card = cards.find(isMeant) ?? (given && changed(given));
      if (card) tell(card, true);
    };

    update({ status: "processing", error: undefined });
    try {
      if (!apiBase) throw new Error("Action requires an active workspace connection.");
      const reply = await executeCard(cardExecutionBody(execution), {
        apiBase,
        token,
        otherwise: (status) => `Request submission failed (${status})`,
      });
      const reference = referenceIn(reply) || execution.entityId;
      const desk =
        firstText(reply, "target_desk") || asText(asRecord(reply.record).target_desk) || execution.targetDesk;
      update({
        status: "confirmed",
        retry_ready: false,
        error: undefined,
        target_desk: desk,
        confirmed_at: confirmationTime(),
        ...(reference && { entity_id: reference, ref: reference }),
      });
      const record = isRecord(reply.record) ? reply.record : reply;
      return { ok: true, status: "confirmed", entity_id: reference, ref: reference, target_desk: desk, record, args };
    } catch (failure) {
      const error = failureText(failure, "Could not submit request. Your details are preserved.");
      update({ status: "error", retry_ready: true, error });
      return { ok: false, status: "error", retry_ready: true, error, args };
    }
  }

  return {
    /** In the order in which they came. */
    inlineCards: () => cards,
    subscribe(listener: () => void) {
      listeners.add(listener);
      return () => {
        listeners.delete(listener);
      };
    },
    upsertInlineCard,
    updateInlineCardFields,
    confirmOperation,
    dismissInlineCard: (seq: number) => put(cards.filter((card) => card.seq !== seq)),
    /** Forgets all cards, for another conversation. */
    clear() {
      conversation = {};
      put([]);
    },
  };
}
