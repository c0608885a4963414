/*
 * Offers a short form for selling a home from papers in the chat, and turns into a confirmation
 * once the sale has a reference. The reference comes from the card itself or from the client's
 * recorded sales, which `saleOfListing` matches to the card. Submitting doesn't set it: the form
 * gives way when the card or the list brings one. The entry is kept under the card's key until the
 * House accepts it, and the full form can take it over at any time before that.
 */
import { Outcome } from "../../session/actions/Outcome";
import { useAction } from "../../session/actions/useAction";
import type { ClientProfile } from "../../session/clientProfile";
import { useKeptEntry } from "../../session/keptText/useKeptEntry";
import { useHouseRecords } from "../../session/loading/houseRecords";
import { firstId, type ReplyRecord } from "../../session/requests/replyFields";
import { TextField } from "../../ui/fields/Field";
import { FigureField } from "../../ui/fields/FigureField";
import { whenReadable } from "../../ui/fields/isReadable";
import { Card } from "../../ui/panels/Card";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { WordButton } from "../../ui/primitives/WordButton";
import { pageHasPanel } from "../../workspace/panels/pageViews";
import { type SellDraft, salesPlace, submitDisposal } from "../disposal/disposalIntake";
import {
  type ListingIntakeCard,
  listingEntry,
  listingKey,
  listingPapers,
  saleOfListing,
} from "../drafts/listingIntake";
import { touchMandate } from "../drafts/mandateDraftStore";
import { clientDisposals } from "../records/clientLists";
import { mandateDocuments } from "../records/mandateDocuments";
import { isWithdrawn } from "../records/recordedMandates";
import { papersAlong } from "../sales/homeNames";
import styles from "./InteractiveMandateCard.module.css";
import { useCardInSight } from "./useCardInSight";

interface ChatDisposalListingCardProps {
  card: ListingIntakeCard;
  /**
   * The id is both the key for reading the client's sales and the address of the new one.
   */
  client: Pick<ClientProfile, "id">;
  /** Goes on in the full form with what stands here. */
  openSellDraft?: (draft: SellDraft) => void;
  /**
   * Called with the House's reply after an accepted submission, and not after a refusal.
   */
  onDisposalSubmitted: (recorded: ReplyRecord) => void;
  /** Leads to the dossier of the recorded sale. */
  onInspect: (reference: string) => void;
}

/**
 * Drops thousands commas and outer spaces, so "4,500,000 " becomes "4500000"; an empty text stays
 * empty.
 */
const figure = (text: string) => text.replaceAll(",", "").trim();

/** The quick way to sell a home whose papers were just filed: four facts, and it is with the House. */
export function ChatDisposalListingCard({ card, client, ...host }: ChatDisposalListingCardProps) {
  // The prefill gives the starting values, while the key ties what is typed to this listing.
  const { entry, field, clear } = useKeptEntry(listingKey(card), listingEntry(card.prefill));
  const { run, busy, told } = useAction();
  const all = mandateDocuments(card.docs);
  // Depends on the entry, so the choice of papers is made anew as the member types. These are the
  // papers that are sent and matched with recorded sales; the full form gets `all` instead.
  const docs = papersAlong(all, entry);
  // Stands in for a missing deed number when the form is checked.
  const papers = listingPapers({ ...card, docs });
  // An empty id becomes undefined, so the spreads below add no `deed_node_id` at all instead of a
  // blank one.
  const deed = card.deed_node_id || undefined;

  const { answer: sales } = useHouseRecords(clientDisposals, client.id || null);
  // A reference on the card wins. Otherwise the list is searched: a card with papers d1 and d2
  // takes the id of a row that holds both, say DP-9. While neither gives one, the form is shown.
  const reference = firstId(card, "entity_id", "ref") || saleOfListing(sales, { ...card, docs })?.id;
  // Judged by the list, so a card that was once confirmed stops promising a valuation when its
  // sale is withdrawn.
  const isOver = isWithdrawn("disposal", sales, reference);
  const place = useCardInSight(reference, Boolean(reference));
  const submitted = isOver ? "Property Listing" : "✓ Property Listing Submitted to the House";
  // The missing reference is asked about first, so a draft is gold whatever the list says.
  const tone = !reference ? "gold" : isOver ? "dim" : "green";

  const submit = () =>
    run(async () => {
      // Checked in the order the member would mend them, and before the request, so nothing is
      // sent and the entry stays.
      if (!entry.community.trim()) throw new Error("Please provide the property community / location.");
      // Either proof will do: a deed number typed in, or at least one fitting paper.
      if (!entry.title_deed_ref.trim() && papers.length === 0) {
        throw new Error("Please provide a Title Deed reference number or attach a deed document.");
      }
      // The figures come after the spread entry so that their plain digits replace the typed text.
      // The full set of paper ids goes along, which is also what lets the list be matched to this
      // card later.
      const body = {
        ...entry,
        expectation_aed: figure(entry.expectation_aed),
        size_sqft: figure(entry.size_sqft),
        beds: figure(entry.beds),
        doc_node_ids: docs.map(({ id }) => id),
        ...(deed && { deed_node_id: deed }),
      };
      const otherwise = (status: number) => `The disposal could not be submitted (${status}).`;
      // Throws when the House refuses, and also before posting when the home's deed is on record
      // for sale already. Either way the three steps below are skipped and the typed text remains.
      const recorded = await submitDisposal(client.id, body, otherwise);
      clear();
      // Comes before the host is told, because the host may have the list read again at once, and
      // the reference that arrives swaps the form for the much shorter confirmation.
      place.sent();
      host.onDisposalSubmitted(recorded);
      // No words of success are returned, since the confirmation itself tells it.
      return undefined;
    }, "The disposal could not be submitted.");

  return (
    <div ref={place.ref} tabIndex={-1} className={styles.place}>
      <Card
        as="article"
        title={reference ? submitted : "Property Listing & Disposal Draft"}
        tone={tone}
        edge={tone}
        state={
          isOver ? "WITHDRAWN" : !reference && docs.length > 0 ? `${docs.length} document/photo(s) attached` : null
        }
        data-testid="client-chat-listing-card"
        data-dedup-key={card.dedup_key}
      >
        {reference ? (
          <>
            <p className={styles.lead}>
              Disposal reference <strong className={styles.reference}>{reference}</strong> has been logged with the
              House Deal Desk.
            </p>
            {isOver ? null : (
              <p className={styles.note}>
                Our Private Client advisory will issue formal valuation figures and draft the mandate agreement. Track
                status anytime under {salesPlace()}.
              </p>
            )}
            {pageHasPanel("requirements") ? (
              <div>
                <WordButton onClick={() => host.onInspect(reference)}>Inspect in My Requirements →</WordButton>
              </div>
            ) : null}
          </>
        ) : (
          <form
            className={styles.form}
            noValidate
            // What is said next is about this home.
            onChange={() => touchMandate("disposal", card.thread_id ?? "", card.dedup_key)}
            onSubmit={whenReadable(submit)}
          >
            <div className={styles.fields}>
              <TextField
                label="Community / Area *"
                placeholder="e.g. Dubai Marina"
                data-testid="client-listing-community"
                {...field("community")}
              />
              <TextField
                label="Building / Project"
                placeholder="e.g. Marina Gate 1"
                data-testid="client-listing-building"
                {...field("building")}
              />
              <FigureField
                label="Price Expectation (AED)"
                placeholder="e.g. 4,500,000"
                data-testid="client-listing-price"
                {...field("expectation_aed")}
              />
              <TextField
                label="Title Deed No. / Ref"
                placeholder="e.g. 12345/2024"
                data-testid="client-listing-deed"
                {...field("title_deed_ref")}
              />
            </div>
            <Outcome told={told} />
            <footer className={styles.actions}>
              <PortalButton primary small type="submit" disabled={busy} data-testid="submit-client-listing-btn">
                {busy ? "Submitting…" : "Submit Property Listing to the House"}
              </PortalButton>
              {host.openSellDraft ? (
                <WordButton
                  disabled={busy}
                  data-testid="open-full-sell-form"
                  onClick={() => host.openSellDraft?.({ ...entry, docs: all, ...(deed && { deed_node_id: deed }) })}
                >
                  Open Full Form
                </WordButton>
              ) : null}
            </footer>
          </form>
        )}
      </Card>
    </div>
  );
}
