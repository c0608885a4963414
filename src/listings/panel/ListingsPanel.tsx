import { useLayoutEffect, useMemo, useRef, useState } from "react";
import type { HomeWish } from "../../chat/intents/homeWish";
import type { ReplyRecord } from "../../session/requests/replyFields";
import { raise } from "../../shell/houseEvents";
import { useFocusKept } from "../../ui/focus/useFocusKept";
import { LazyPart } from "../../ui/lazy/LazyPart";
import { lazyView } from "../../ui/lazy/lazyView";
import { useOpenedRecord } from "../../ui/lists/useOpenedRecord";
import { Tabs } from "../../ui/panels/Tabs";
import { SignButton } from "../../ui/primitives/WordButton";
import { dispatchPanelFilter } from "../../workspace/panels/panelFilterEvents";
import { publishActivePropertyContext } from "../activeProperty";
import { partnerBuyerPathsClosed } from "../buyerPaths";
import { listingsBaseForRole } from "../listingRoutes";
import { LISTINGS_REPRESENTATION_NOTE } from "../listingTexts";
import { ListingComparisonMatrix } from "./ListingComparisonMatrix";
import type { ListingActs } from "./ListingEntry";
import type { ListingsFace } from "./ListingsControls";
import { ListingsList } from "./ListingsList";
import styles from "./ListingsPanel.module.css";
import { MarketViewTable } from "./MarketViewTable";
import { useFoundListings } from "./useFoundListings";
import { type OpenedListing, useListingCommands } from "./useListingCommands";
import { choicesDropped, isWishShown, useListingsFilter } from "./useListingsFilter";
import { useListingsSearch } from "./useListingsSearch";
import { useMemberLists } from "./useMemberLists";
import { type FiledRequirements, useRequirementFiling } from "./useRequirementFiling";

const ListingDetailDossier = lazyView(
  async () => (await import("../dossier/ListingDetailDossier")).ListingDetailDossier,
);

interface ListingsPanelProps extends FiledRequirements {
  /** The seat that looks; it decides what is asked for and offered. */
  role?: string;
  buyerPathsClosed?: boolean;
  /** What the panel is opened with; null drops whatever the conversation asked for before. */
  initialFilter?: ReplyRecord | null;
  /** A listing to open at once. */
  initialEntityId?: string | null;
  initialQuery?: string;
  /** What the House has found for the name of a home that the panel is opened for. */
  resolvedEntity?: ReplyRecord;
  /** Counts every asking for the panel: the same listing asked for again opens again. */
  seq?: number;
}

/** The House's listings as one seat sees them: to search, shortlist and compare, and to open one of them. */
export function ListingsPanel(props: ListingsPanelProps) {
  const { role = "broker", initialFilter, initialEntityId, initialQuery = "", resolvedEntity, seq = 0 } = props;
  const base = listingsBaseForRole(role);
  const buyerPathsClosed =
    Boolean(props.buyerPathsClosed) || (["broker", "developer"].includes(role) && partnerBuyerPathsClosed());
  const [face, setFace] = useState<ListingsFace>("list");
  const [tab, setTab] = useState<"listings" | "market">("listings");

  const asked = initialEntityId ? { id: initialEntityId } : null;
  const { opened, open, close, back, list, record } = useOpenedRecord<OpenedListing>({
    asked,
    seq,
    onBack: () => publishActivePropertyContext(null),
  });
  const { search, firstPage, change, searchFor, clear: clearSearch } = useListingsSearch(initialQuery, seq);
  const { filter, wish, rest, restWish } = useListingsFilter({
    initialFilter,
    seq,
    search,
    onFilter: (next) => {
      if (next) searchFor("");
      else close();
    },
    onClear: clearSearch,
  });
  const lists = useMemberLists();
  /** Where the comparison begins: above an open home, else near the top of the list. */
  const aboveHome = useRef<HTMLDivElement>(null);
  const top = useRef<HTMLDivElement>(null);
  const { saved, compared } = lists;
  const found = useFoundListings({ base, role, filter: rest, wish, search, firstPage, lists });
  const { listings, interests, seen, matches, visible } = found;
  const [heard, setHeard] = useState<HomeWish | null>(null);
  // A search of the member's own gives way to a wish of which it would leave nothing.
  const [heeded, setHeeded] = useState<ReplyRecord | null>(null);
  if (wish !== heard) {
    setHeard(wish);
    change(choicesDropped(wish, heard));
  } else if (filter !== heeded && listings.answer) {
    setHeeded(filter);
    if (filter && visible.length === 0) clearSearch();
  }
  const filing = useRequirementFiling(wish, role, props);
  const { notice, dismiss } = useListingCommands({
    seq,
    resolved: resolvedEntity,
    opened,
    first: (matches[0] ?? visible[0])?.ref,
    only: found.count === 1 ? visible[0]?.ref : undefined,
    open,
    close,
    searchFor,
    compare: () => {
      lists.setMatrixShown(true);
      (aboveHome.current ?? top.current)?.scrollIntoView({ block: "start" });
    },
  });

  // Another wish is read from its top, after the list has gone back to where it stood before a home was open.
  const begun = useRef(found.wishes);
  useLayoutEffect(() => {
    if (opened || begun.current === found.wishes) return;
    begun.current = found.wishes;
    requestAnimationFrame(() => top.current?.scrollIntoView({ block: "nearest" }));
  }, [opened, found.wishes]);

  // A wish for a single home opens it, once; one from before gives way to the home that the panel is opened for.
  const [openedFor, setOpenedFor] = useState(asked && wish);
  const best = matches[0]?.ref;
  const meant = wish?.ref || (wish && (wish.refs.length === 1 || wish.opensBest) && best);
  if (meant && openedFor !== wish) {
    setOpenedFor(wish);
    open({ id: meant });
  }

  const clear = () => {
    dismiss();
    publishActivePropertyContext(null);
    // Heard here too: it empties the search and closes what is open.
    dispatchPanelFilter({ id: "zqlistings", clear: true, replace: true });
    raise("zq:clear-active-context");
    void listings.reload();
    void interests.reload();
  };

  const { save, compare } = lists;
  const acts = useMemo<ListingActs>(
    () => ({ open: (id, action) => open({ id, action }), save, compare }),
    [open, save, compare],
  );
  const matrix = lists.matrixShown ? (
    <ListingComparisonMatrix
      rows={seen}
      compareRefs={compared}
      onRemove={(ref) => compare(ref, false)}
      onClear={lists.clearCompared}
      onOpenRef={acts.open}
    />
  ) : null;

  const { text, beds, tenure, savedOnly } = search;
  const hasFilter = Boolean(text.trim() || beds || tenure || savedOnly || isWishShown(restWish) || restWish?.purpose);
  // What the member has just cleared or taken off a list had the button that they pressed.
  const panel = useFocusKept<HTMLDivElement>(`${hasFilter} ${savedOnly && saved.length} ${compared.length}`);

  const homes = (
    <ListingsList
      base={base}
      role={role}
      wish={restWish}
      search={search}
      onSearch={(changed) => {
        dismiss();
        change(changed);
      }}
      hasFilter={hasFilter}
      onClear={clear}
      found={found}
      lists={lists}
      acts={acts}
      face={face}
      onFace={setFace}
      onTurn={() => top.current?.scrollIntoView({ block: "nearest" })}
      matrix={opened ? null : matrix}
    />
  );

  return (
    <div ref={panel} tabIndex={-1} className={styles.panel}>
      <div ref={list} className={styles.face}>
        <div ref={top} />
        <p className={styles.note}>{LISTINGS_REPRESENTATION_NOTE}</p>
        <div role="status" className={notice ? styles.notice : undefined}>
          {notice ? (
            <>
              <span>{notice}</span>
              <SignButton sign="close" label="Dismiss" onClick={dismiss} />
            </>
          ) : null}
        </div>
        {role === "developer" ? (
          <Tabs
            label="Listings and market"
            tabs={[
              { id: "listings", label: "Listings" },
              { id: "market", label: "Market view" },
            ]}
            selected={tab}
            onSelect={setTab}
          >
            {tab === "market" ? <MarketViewTable /> : homes}
          </Tabs>
        ) : (
          homes
        )}
      </div>
      {opened ? (
        <div ref={record} className={styles.face}>
          <div ref={aboveHome} className={styles.matrix}>
            {matrix}
          </div>
          <LazyPart>
            <ListingDetailDossier
              base={base}
              role={role}
              refId={opened.id}
              initialSummary={listings.answer?.rows.find(({ ref }) => ref === opened.id) ?? seen.get(opened.id)}
              initialSection={opened.section}
              initialAction={opened.action}
              savedRefs={saved}
              onToggleSave={(ref) => save(ref, !saved.includes(ref))}
              onSave={save}
              compareRefs={compared}
              onToggleCompare={(ref) => compare(ref, !compared.includes(ref))}
              onCompare={compare}
              myInterest={interests.answer?.get(opened.id) ?? null}
              onInterestChange={interests.reload}
              buyerPathsClosed={buyerPathsClosed}
              onBack={back}
              wish={wish}
              matchedRows={wish ? matches : undefined}
              onSelectMatch={(id) => open({ id })}
              onClearFilter={clear}
              reqFilingState={filing.step}
              onFileRequirement={filing.file}
            />
          </LazyPart>
        </div>
      ) : null}
    </div>
  );
}
