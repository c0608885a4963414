/*
 * Lists the deals still open to negotiation beside the thread of the chosen one, where offers are
 * sent and terms locked. Deals and clients come from the book, and the chosen id picks one out of
 * the live list on each render. What is typed is kept per deal id in `NegotiationDesk`, above the
 * keyed `Negotiation`, so it outlasts a change of thread. Sending and locking go through the deal
 * actions, and the result returns as a changed deal.
 */
import { type FormEvent, useState } from "react";
import { TextField } from "../../../ui/fields/Field";
import { FigureField } from "../../../ui/fields/FigureField";
import { deviceAedText } from "../../../ui/formats/moneyText";
import { Part } from "../../../ui/panels/Part";
import { AedValue } from "../../../ui/primitives/AedValue";
import { PortalButton } from "../../../ui/primitives/PortalButton";
import { StatusChip } from "../../../ui/primitives/StatusChip";
import { MasterDetailBookShell } from "../../../workspace/registerBook/MasterDetailBookShell";
import type { DeskDeal } from "../bookRecords";
import type { DeskBook } from "../deskBook";
import { useBook, useWritten } from "../useBook";
import { acceptTerms, sendOffer } from "./dealActions";
import styles from "./deals.module.css";
import { tierOf } from "./deskDeals";

/**
 * A deal that moves to a state outside this list leaves the screen; if it was the chosen one, the
 * selection falls back to none.
 */
const LIVE: readonly DeskDeal["state"][] = ["requested", "quoting", "quote_confirmed", "in_execution"];
/**
 * Goes on record with an offer whose rationale is empty or just spaces.
 */
const USUAL_REASON = "Position supported by valuation";

/**
 * Needs nothing but the offers, and a deal that has none yet may leave them undefined: the default
 * turns that into an empty list, which shows the waiting text.
 */
export function OfferLedger({ offers = [] }: Pick<DeskDeal, "offers">) {
  if (offers.length === 0) {
    return <p className={styles.quiet}>No offers yet. The Desk opens the thread once sourcing is confirmed.</p>;
  }
  return (
    <ol className={styles.offers}>
      {offers.map(({ dir, amount, note }, at) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: offers are only ever added, and two may be alike
        <li key={at}>
          <span className={styles.label}>{dir === "out" ? "QENT →" : "← SELLER"}</span>
          <AedValue v={amount} />
          <span>{note}</span>
        </li>
      ))}
    </ol>
  );
}

interface Offer {
  /**
   * Kept as the field's text and turned into a number only on sending, so an empty field stays
   * distinct from 0.
   */
  amount: string;
  reason: string;
}

/**
 * Serves both as the value for a deal where nothing was typed and as the reset after sending. It
 * is shared between deals, so it must not be changed in place; typing spreads it into a new
 * object.
 */
const NOTHING_TYPED: Offer = { amount: "", reason: "" };

/** Where the House comes to terms with the sellers. */
export function NegotiationDesk({ book }: { book: DeskBook }) {
  const deals = useBook(book, (record) => record.deals);
  const clients = useBook(book, (record) => record.clients);
  // Holds just the id. The deal itself is looked up among the live ones on each render, so the
  // thread shows its current offers and not those from the moment it was chosen.
  const [chosenId, choose] = useState<string | null>(null);
  // What is typed belongs to its deal.
  const [typed, setTyped] = useWritten<Readonly<Record<string, Offer>>>(book, "offers", {});
  const live = deals.filter(({ state }) => LIVE.includes(state));
  const deal = live.find(({ id }) => id === chosenId);
  return (
    <MasterDetailBookShell
      title="Live negotiations"
      items={live.map((each) => {
        const isAutonomous = tierOf(each, clients) === "A";
        const count = each.offers?.length ?? 0;
        return {
          id: each.id,
          name: each.asset.title,
          ref: each.id,
          subtitle: `${count} exchanges${each.agreedAmount ? " · TERMS AGREED" : ""}`,
          badge: isAutonomous ? "TIER A · AUTONOMOUS" : "TIER B · HUMAN-LED",
          badgeTone: isAutonomous ? "green" : "amber",
        };
      })}
      selectedId={deal?.id ?? null}
      onSelectItem={choose}
      backLabel="← Live negotiations"
      emptyMessage="No live threads."
      emptySelectionMessage="Select a thread. Tier A runs autonomously under the client ceiling; Tier B is prepared by the engine and closed by a human. Binding commitments never leave without approval."
      renderDossier={() =>
        deal && (
          <Negotiation
            key={deal.id}
            book={book}
            deal={deal}
            tier={tierOf(deal, clients)}
            offer={typed[deal.id] ?? NOTHING_TYPED}
            onType={(offer) => setTyped((now) => ({ ...now, [deal.id]: offer }))}
          />
        )
      }
    />
  );
}

interface NegotiationProps {
  book: DeskBook;
  deal: DeskDeal;
  /**
   * Changes only the wording of the send button here; both tiers send through the same action.
   */
  tier: "A" | "B";
  offer: Offer;
  onType: (offer: Offer) => void;
}

function Negotiation({ book, deal, tier, offer, onType }: NegotiationProps) {
  // A set `agreedAmount` replaces the whole form with a note, so neither a new offer nor a second
  // locking can start from this thread.
  const { id, offers, agreedAmount } = deal;
  // The newest offer, whichever side made it, or undefined when there is none, which hides the
  // lock button. After 900,000 out and 950,000 in, locking takes 950,000; after a further 920,000
  // out, it takes 920,000.
  const last = offers?.at(-1);
  const send = (event: FormEvent) => {
    // Without this the browser would submit the form itself and load the page anew, and the book
    // with it.
    event.preventDefault();
    // `Number("")` is 0, so an empty field would otherwise go out as an offer of nothing. The
    // disabled button covers the same case; this holds for a submit that comes by another way.
    if (!offer.amount) return;
    // `Number` reads plain digits and gives NaN for text with separators such as "1,200", so the
    // field has to hand over bare figures.
    sendOffer(book, id, Number(offer.amount), offer.reason.trim() || USUAL_REASON);
    // Clears this deal's entry alone; what was typed for other deals stays.
    onType(NOTHING_TYPED);
  };
  return (
    <Part
      title={`Thread · ${id}`}
      actions={
        agreedAmount ? (
          <StatusChip tone="green">AGREED · {deviceAedText(agreedAmount)}</StatusChip>
        ) : (
          <StatusChip tone="amber">OPEN</StatusChip>
        )
      }
    >
      <OfferLedger offers={offers} />
      {agreedAmount ? (
        <p className={styles.quiet}>Terms locked. The Quote Desk builds the client's all-in figure from this base.</p>
      ) : (
        <form className={styles.stack} onSubmit={send}>
          <FigureField
            label="Offer amount · AED"
            value={offer.amount}
            onChange={({ target }) => onType({ ...offer, amount: target.value })}
          />
          <TextField
            label="Rationale — logged to the ledger"
            value={offer.reason}
            onChange={({ target }) => onType({ ...offer, reason: target.value })}
          />
          <div className={styles.acts}>
            <PortalButton primary type="submit" disabled={!offer.amount}>
              {tier === "A" ? "Send offer · autonomous" : "Send offer · human approval logged"}
            </PortalButton>
            {last ? (
              <PortalButton onClick={() => acceptTerms(book, id, last.amount)}>
                Lock terms at last position
              </PortalButton>
            ) : null}
          </div>
          <p className={styles.quiet}>
            Seller replies land in the thread. Locked terms flow straight to the Quote Desk as the acquisition base.
          </p>
        </form>
      )}
    </Part>
  );
}
