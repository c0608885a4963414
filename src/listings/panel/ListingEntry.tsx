/*
 * Draws one listing either as a row or as a card, both from nearly the same props. The outer
 * component of each is memoised and renders the list item alone; the content goes in when
 * useDrawnInTime says so, which spares a long list from drawing everything at once. Opening,
 * saving and comparing go out through one shared set of acts with the listing's reference, while
 * attaching to the chat takes the whole record and calls attachPropertyToChat directly. Saved and
 * compared come in as booleans, so the caller owns that state and has to pass it back changed
 * before a button reads differently.
 */
import { memo, useRef } from "react";
import { Openable } from "../../ui/lists/Openable";
import { useDrawnInTime } from "../../ui/lists/useDrawnInTime";
import { FactLine, factLine } from "../../ui/primitives/FactLine";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { StatusChip } from "../../ui/primitives/StatusChip";
import { SignButton, WordButton } from "../../ui/primitives/WordButton";
import { ListingInterestStatus } from "../actions/ListingInterestStatus";
import type { ListingInterest } from "../actions/listingInterest";
import { attachPropertyToChat } from "../activeProperty";
import { availabilityLabel, isListingAvailable } from "../listingAvailability";
import { formatAedAmount, formatListingPsf, listingLocationLine } from "../listingFormats";
import { type ListingRecord, listingTitle } from "../listingRecord";
import { LISTING_BADGE_LABEL } from "../listingTexts";
import { ListingThumbnail } from "../media/ListingThumbnail";
import styles from "./ListingEntry.module.css";
import { listingSpecLine } from "./listingSpecLine";

/** What can be done with a listing, by its reference: the same for all, so that a change of one draws that one alone. */
export interface ListingActs {
  /** Opens the listing, perhaps with one of its requests begun. */
  open: (ref: string, action?: "buy_property") => void;
  /**
   * isWanted is the state that should hold afterwards, not a request to toggle. The buttons pass
   * the opposite of what they show, so a press does what it reads even if the stored list has
   * changed elsewhere.
   */
  save: (ref: string, isWanted: boolean) => void;
  /**
   * As with save, true asks for the listing to be in the comparison and false for it to be out.
   */
  compare: (ref: string, isWanted: boolean) => void;
}

/**
 * Row and card are memoised with React's shallow comparison, so listing, interest and acts should
 * keep their identity between renders. A fresh acts object on every render would redraw all the
 * entries.
 */
interface ListingEntryProps {
  base: string;
  listing: ListingRecord;
  /** How the member stands towards it. */
  interest?: ListingInterest;
  saved: boolean;
  compared: boolean;
  acts: ListingActs;
  /** It is among the first, which are seen when the list opens. */
  first: boolean;
}

/**
 * Row and card both spread this into ListingThumbnail, so their pictures differ by cardMode alone.
 * The title falls back to the building when it is missing or empty.
 */
const thumbnailOf = (base: string, listing: ListingRecord) => ({
  base,
  refId: listing.ref,
  title: listing.title || listing.building,
  community: listing.community,
  unitType: listing.unit_type,
  mediaCount: listing.media_count,
});

/**
 * The availability and inventory chips appear for exceptions: an available listing that isn't the
 * member's own has just the label line and whatever ListingInterestStatus makes of the interest,
 * which may be undefined.
 */
function Badges({ listing, interest }: { listing: ListingRecord; interest?: ListingInterest }) {
  return (
    <>
      <span className={styles.label} title="Published & marketed by Zorv Qent — single point of contact">
        <FactLine>{factLine([LISTING_BADGE_LABEL.toUpperCase(), "MARKETED BY ZORV QENT", listing.ref])}</FactLine>
      </span>
      {isListingAvailable(listing) ? null : <StatusChip tone="amber">{availabilityLabel(listing)}</StatusChip>}
      {listing.own ? <StatusChip tone="green">YOUR INVENTORY</StatusChip> : null}
      <ListingInterestStatus interest={interest} />
    </>
  );
}

/**
 * Names what a press will do, as the accessible name of the row's button. It changes with the
 * state, and the panel's tests rely on that to find the next home that isn't saved yet.
 */
const savedLabel = (saved: boolean) => (saved ? "Remove property from saved shortlist" : "Save property to shortlist");
const comparedLabel = (compared: boolean) =>
  compared ? "Remove property from comparison" : "Add property to side-by-side comparison";
const CHAT_HINT = "Continue conversation in The Qent Chat with this property attached";

/** A listing as a line of the list. */
export const ListingRow = memo(function ListingRow(props: ListingEntryProps) {
  // The list item is rendered even while it is empty, so that the hook has an element to go by and
  // the entry keeps its place and its data-ref in the list.
  const frame = useRef<HTMLLIElement>(null);
  const isDrawn = useDrawnInTime(frame, props.first);
  return (
    <li ref={frame} className={styles.row} data-ref={props.listing.ref}>
      {isDrawn ? <RowContent {...props} /> : null}
    </li>
  );
});

/**
 * Kept apart from ListingRow so that title, price and facts aren't worked out before the row is to
 * be drawn. The row's buttons are children of Openable, whereas the card puts its own in a foot
 * outside it.
 */
function RowContent(props: ListingEntryProps) {
  const { base, listing, interest, saved, compared, acts } = props;
  const { ref } = listing;
  const title = listingTitle(listing);
  return (
    <Openable label={title} className={styles.rowBody} onOpen={() => acts.open(ref)}>
      <ListingThumbnail {...thumbnailOf(base, listing)} />
      <strong className={styles.title}>{title}</strong>
      <span className={styles.price}>{formatAedAmount(listing.price)}</span>
      <span className={styles.note}>
        <FactLine>{listingLocationLine(listing, title)}</FactLine>
      </span>
      <span className={styles.psf}>{formatListingPsf(listing.price, listing.size_sqft)}</span>
      <span className={styles.spec}>
        <span className={styles.label}>
          <FactLine>{listingSpecLine(listing)}</FactLine>
        </span>
        <Badges listing={listing} interest={interest} />
      </span>
      <span className={styles.acts}>
        <SignButton
          sign="star"
          className={styles.sign}
          aria-label={savedLabel(saved)}
          label={saved ? "Saved to shortlist" : "Save property to shortlist"}
          aria-pressed={saved}
          onClick={() => acts.save(ref, !saved)}
        />
        <SignButton
          sign="swap"
          className={styles.sign}
          aria-label={comparedLabel(compared)}
          label={compared ? "Compared" : "Add property to side-by-side comparison"}
          aria-pressed={compared}
          onClick={() => acts.compare(ref, !compared)}
        />
        <SignButton
          sign="chat"
          aria-label="Message The Qent with property"
          label={CHAT_HINT}
          onClick={() => attachPropertyToChat(listing)}
        />
        <WordButton className={styles.details} onClick={() => acts.open(ref)}>
          View Details
        </WordButton>
      </span>
    </Openable>
  );
}

interface ListingCardProps extends ListingEntryProps {
  /**
   * ListingsList derives this from the member's role. The Buy button also needs the listing to be
   * available, so a home under offer has none even for a buyer.
   */
  mayBuy: boolean;
}

/** A listing as a card, for looking rather than reading. */
export const ListingCard = memo(function ListingCard(props: ListingCardProps) {
  // Works as in ListingRow. The list is mounted anew when its face changes, so the cards start
  // empty again apart from those that are drawn at once.
  const frame = useRef<HTMLLIElement>(null);
  const isDrawn = useDrawnInTime(frame, props.first);
  return (
    <li ref={frame} className={styles.card} data-ref={props.listing.ref}>
      {isDrawn ? <CardContent {...props} /> : null}
    </li>
  );
});

/**
 * Viewing and buying both go through acts.open; the second argument "buy_property" is what begins
 * the purchase request. Saved and compared are carried by data-on and the button's words here,
 * where the row uses aria-pressed.
 */
function CardContent(props: ListingCardProps) {
  const { base, listing, interest, saved, compared, acts, mayBuy } = props;
  const { ref } = listing;
  const title = listingTitle(listing);
  return (
    <>
      <Openable label={title} className={styles.cardBody} onOpen={() => acts.open(ref)}>
        <ListingThumbnail {...thumbnailOf(base, listing)} cardMode />
        <strong className={styles.title}>{title}</strong>
        <span className={styles.note}>
          <FactLine>{listingLocationLine(listing, title)}</FactLine>
        </span>
        <span className={styles.ask}>
          <span className={styles.price}>{formatAedAmount(listing.price)}</span>
          <span className={styles.psf}>{formatListingPsf(listing.price, listing.size_sqft)}</span>
        </span>
        <span className={styles.label}>
          <FactLine>{listingSpecLine(listing)}</FactLine>
        </span>
        <Badges listing={listing} interest={interest} />
      </Openable>
      <div className={styles.foot}>
        <PortalButton small full onClick={() => acts.open(ref)}>
          View Property
        </PortalButton>
        {mayBuy && isListingAvailable(listing) ? (
          <PortalButton
            small
            full
            title="Send Zorv Qent a purchase request for this property"
            onClick={() => acts.open(ref, "buy_property")}
          >
            Buy Property
          </PortalButton>
        ) : null}
        <div className={styles.words}>
          <WordButton sign="chat" title={CHAT_HINT} onClick={() => attachPropertyToChat(listing)}>
            Message Qent
          </WordButton>
          <WordButton
            sign="star"
            className={styles.sign}
            title="Save property to shortlist"
            data-on={saved}
            onClick={() => acts.save(ref, !saved)}
          >
            {saved ? "Saved" : "Save"}
          </WordButton>
          <WordButton
            sign="swap"
            title="Add property to side-by-side comparison"
            data-on={compared}
            onClick={() => acts.compare(ref, !compared)}
          >
            {compared ? "Compared" : "Compare"}
          </WordButton>
        </div>
      </div>
    </>
  );
}
