/*
 * Shows cards meant for another member in a read-only form. Each is reduced to its title, its
 * subtitle and its readable fields, without buttons; a confirmed card is marked so, while one in
 * any other state says who has to decide.
 */
import { asRecord } from "../../../session/requests/replyFields";
import { Card, CardSource } from "../../../ui/panels/Card";
import { CardFields } from "../../../workspace/cards/CardFields";
import { fieldLabel, shownCardFields, stripCardMarkers } from "../../../workspace/cards/cardText";
import type { InlineCard } from "../../../workspace/cards/inlineCard";
import { fieldsOfCard } from "../../../workspace/cards/normalizeInlineCard";

interface OthersCardsProps {
  /** "" where the conversation doesn't tell. */
  name: string;
  cards: readonly InlineCard[];
}

/** What the House proposed to another member, whatever it was: the reader can do nothing with it. */
export function OthersCards({ name, cards }: OthersCardsProps) {
  return cards.map((card) => {
    const isDone = card.status === "confirmed";
    // Where both have a field, the one from fieldsOfCard replaces the prefill's, as it is spread
    // later.
    const fields = shownCardFields({ ...asRecord(card.prefill), ...fieldsOfCard(card) });
    return (
      <Card
        key={card.seq}
        as="article"
        title={stripCardMarkers(card.title) || "Zorv Qent Action"}
        subtitle={stripCardMarkers(card.subtitle)}
        tone="dim"
        state={isDone && "CONFIRMED"}
      >
        <CardFields fields={fields.map(([field, text]) => [field, fieldLabel(field), text])} />
        {isDone ? null : (
          <CardSource>
            {name
              ? `This is for ${name} to decide.`
              : "The conversation doesn't tell whom this is for. To go on with it, ask the House again."}
          </CardSource>
        )}
      </Card>
    );
  });
}
