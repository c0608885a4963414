/*
 * Lays out the listings with what narrows them: the conversation's filter line, the controls, an
 * optional comparison, and then an error, an empty notice or the entries with their pager. The
 * data comes in ready through found; this code decides which of those states to show and joins
 * each listing with the member's interest, saved and compared marks. A turn of the page goes
 * through turnPages, which also sees to it that the keyboard focus can return to the pager once
 * the next answer is drawn.
 */
import { type ReactNode, useLayoutEffect, useRef } from "react";
import type { HomeWish } from "../../chat/intents/homeWish";
import { isToRent } from "../../chat/intents/listingMatches";
import { isFocusLost } from "../../ui/focus/isFocusLost";
import { ErrorStrip } from "../../ui/primitives/ErrorStrip";
import { WordButton } from "../../ui/primitives/WordButton";
import { ListingSection } from "../ListingSection";
import { formatAedAmount } from "../listingFormats";
import type { ListingRecord } from "../listingRecord";
import { LISTINGS_PAGE_SIZES } from "../listingRoutes";
import { isBuyer } from "../listingSeats";
import { SAVED_HERE_TEXT } from "../listingTexts";
import { AddListing } from "./AddListing";
import { type ListingActs, ListingCard, ListingRow } from "./ListingEntry";
import { ListingsControls, type ListingsFace } from "./ListingsControls";
import { ListingsPager } from "./ListingsPager";
import styles from "./ListingsPanel.module.css";
import { NoListings } from "./NoListings";
import type { FoundListings } from "./useFoundListings";
import { isWishShown } from "./useListingsFilter";
import type { ListingsSearch } from "./useListingsSearch";
import type { MemberLists } from "./useMemberLists";

/** As many as a large window shows when the list opens. */
const FIRST_SEEN = 10;

/** All that the conversation narrows the list by, as the list's own choices call it. */
function criteriaOf(wish: HomeWish | null): string[] {
  if (!wish) return [];
  // The order of the criteria is the order in the line. Areas win over the free query. Beds are
  // tested against undefined because 0 means a studio, whereas a price of 0 sets no limit and is
  // dropped.
  const { areas, query, beds, priceMost, priceLeast, type, readiness } = wish;
  const criteria = [
    areas.join(", ") || query,
    beds === undefined ? "" : beds === 0 ? "studio" : `${beds} BR`,
    priceMost ? `≤ ${formatAedAmount(priceMost)}` : "",
    priceLeast ? `≥ ${formatAedAmount(priceLeast)}` : "",
    type,
    readiness === "offplan" ? "off-plan" : readiness,
    isToRent(wish) ? "to rent" : "",
  ];
  // Upper case comes before the Set so that equal words in different spelling fall together: 0
  // beds with the type "Studio" gives STUDIO once.
  return [...new Set(criteria.filter(Boolean).map((each) => each.toUpperCase()))];
}

interface ListingsListProps {
  base: string;
  role: string;
  wish: HomeWish | null;
  search: ListingsSearch;
  onSearch: (changed: Partial<ListingsSearch>) => void;
  /** Something that can be cleared narrows the list. */
  hasFilter: boolean;
  onClear: () => void;
  found: FoundListings;
  lists: MemberLists;
  acts: ListingActs;
  face: ListingsFace;
  onFace: (face: ListingsFace) => void;
  /** The member turns to another page. */
  onTurn: () => void;
  /** The comparison, while it stands beside the list. */
  matrix: ReactNode;
}

/** The House's listings, with all that narrows them. */
export function ListingsList(props: ListingsListProps) {
  const { base, role, wish, search, onSearch, hasFilter, onClear, found, lists, acts, face, onFace, onTurn, matrix } =
    props;
  // visible decides whether there is anything to show, shown is what gets drawn, and count goes
  // into the label and to the pager as its total. With an error, neither the entries nor the empty
  // notice appear, and the label leaves the count out.
  const { listings, interests, visible, shown, count } = found;
  const { answer, loading, error } = listings;
  const { results, keepFocus } = usePagerFocus(answer);
  // A new page and a new page size both come through here. The focus mark has to be set within the
  // same press, before the effect in usePagerFocus meets the next answer; otherwise that answer
  // would pass without giving the focus back.
  const turnPages = (turn: () => void) => {
    turn();
    keepFocus();
    onTurn();
  };
  // The interests may have no answer yet; the entry is then drawn without one. The position counts
  // within the page, so each page has its own first ten.
  const entry = (listing: ListingRecord, at: number) => ({
    base,
    listing,
    interest: interests.answer?.get(listing.ref),
    saved: lists.saved.includes(listing.ref),
    compared: lists.compared.includes(listing.ref),
    acts,
    first: at < FIRST_SEEN,
  });

  return (
    <ListingSection
      label={answer && !error ? `ZORV QENT LISTINGS · ${count}` : "ZORV QENT LISTINGS"}
      right={
        <>
          <AddListing role={role} />
          <WordButton disabled={loading} onClick={onClear}>
            Refresh
          </WordButton>
        </>
      }
    >
      <div className={styles.list}>
        {isWishShown(wish) ? (
          <div className={styles.lock}>
            <span>{["FILTERED BY LINE SEARCH", ...criteriaOf(wish)].join(" · ")}</span>
            <WordButton sign="close" onClick={onClear}>
              Clear search lock / Show all
            </WordButton>
          </div>
        ) : null}
        <ListingsControls wish={wish} search={search} onSearch={onSearch} lists={lists} face={face} onFace={onFace} />
        <div className={styles.market}>
          {matrix}
          <div ref={results} className={styles.results}>
            {search.savedOnly ? <p className={styles.note}>{SAVED_HERE_TEXT}</p> : null}
            <ErrorStrip onRetry={() => void listings.reload()}>{error}</ErrorStrip>
            {error || visible.length > 0 ? null : (
              <NoListings isOnTheWay={!answer || found.isTyping} hasFilter={hasFilter} onClear={onClear} />
            )}
            {answer && !error && visible.length > 0 ? (
              <>
                <ul key={face} className={face === "list" ? styles.rows : styles.cards}>
                  {shown.map((listing, at) =>
                    face === "list" ? (
                      <ListingRow key={listing.ref} {...entry(listing, at)} />
                    ) : (
                      <ListingCard key={listing.ref} {...entry(listing, at)} mayBuy={isBuyer(role)} />
                    ),
                  )}
                </ul>
                <ListingsPager
                  page={found.page}
                  pageSize={search.pageSize}
                  total={count}
                  truncated={answer.truncated}
                  pageSizes={LISTINGS_PAGE_SIZES}
                  onPageChange={(next) => turnPages(() => found.turnTo(next))}
                  onPageSizeChange={(pageSize) => turnPages(() => onSearch({ pageSize }))}
                  label="listings"
                />
              </>
            ) : null}
          </div>
        </div>
      </div>
    </ListingSection>
  );
}

/** The pager goes while another page loads, and takes the focus up again when it is back. */
function usePagerFocus(answer: unknown) {
  // Belongs on the container of the results, which stays mounted while the pager inside it goes
  // and comes back.
  const results = useRef<HTMLDivElement>(null);
  // A ref rather than state, because marking a turn needs no render of its own.
  const isTurning = useRef(false);
  // A layout effect runs when the new pager is already in the document but before the browser
  // paints, so the focus is back without a visible gap.
  useLayoutEffect(() => {
    // The answer can be empty while the next page loads. The mark must outlast that, so it is
    // cleared only once an answer is there. Answers that follow no turn, such as the first one,
    // leave the focus alone.
    if (!isTurning.current || !answer) return;
    isTurning.current = false;
    // ListingsPager sets aria-current on the button of the page it shows.
    const current = results.current?.querySelector<HTMLElement>("[aria-current='page']");
    // If the member has moved the focus elsewhere in the meantime, it isn't taken from them.
    // preventScroll keeps the list from jumping to the pager.
    if (isFocusLost()) current?.focus({ preventScroll: true });
  }, [answer]);
  const keepFocus = () => {
    isTurning.current = true;
  };
  return { results, keepFocus };
}
