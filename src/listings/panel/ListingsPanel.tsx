import { useLayoutEffect, useMemo, useRef, useState } from "react";
import { isHouseRole } from "../../session/houseRoles";
import { asRecord, asText, type ReplyRecord } from "../../session/replyFields";
import { raise } from "../../shell/houseEvents";
import { useHouseEvent } from "../../shell/useHouseEvent";
import { ErrorStrip } from "../../ui/ErrorStrip";
import { useFocusKept } from "../../ui/focus/useFocusKept";
import { LazyPart } from "../../ui/LazyPart";
import { lazyView } from "../../ui/lazyView";
import { SignButton, WordButton } from "../../ui/primitives/WordButton";
import { Tabs } from "../../ui/Tabs";
import { useSettled } from "../../ui/useSettled";
import { listingsChatFilter } from "../../workspace/panels/listingsChatFilter";
import { forgetPanelFilter } from "../../workspace/panels/panelFilterEvents";
import { publishActivePropertyContext } from "../activeProperty";
import { partnerBuyerPathsClosed } from "../buyerPaths";
import { ListingSection } from "../ListingSection";
import {
  isDossierSection,
  isListingAction,
  type ListingActionKey,
  type ListingDossierSection,
} from "../listingCommands";
import type { ListingRecord } from "../listingRecord";
import { LISTINGS_PAGE_SIZES, listingsBaseForRole } from "../listingRoutes";
import { isBuyer } from "../listingSeats";
import { LISTINGS_REPRESENTATION_NOTE } from "../listingTexts";
import { AddListing } from "./AddListing";
import { ListingComparisonMatrix } from "./ListingComparisonMatrix";
import { type ListingActs, ListingCard, ListingRow } from "./ListingEntry";
import { ListingsControls, type ListingsFace } from "./ListingsControls";
import { ListingsPager } from "./ListingsPager";
import styles from "./ListingsPanel.module.css";
import { readListingsUrlState, writeListingsUrlState } from "./listingsAddress";
import { MarketViewTable } from "./MarketViewTable";
import { NoListings } from "./NoListings";
import { narrowListings } from "./narrowListings";
import { requirementMatchScore } from "./requirementMatchScore";
import { isFilterShown, namesOneListing, useListingsFilter } from "./useListingsFilter";
import { useListingsPage } from "./useListingsPage";
import { useListPlace } from "./useListPlace";
import { useMemberLists } from "./useMemberLists";
import { useRequirementFiling } from "./useRequirementFiling";

const ListingDetailDossier = lazyView(
  async () => (await import("../dossier/ListingDetailDossier")).ListingDetailDossier,
);

const TYPING_MS = 300;

interface Opened {
  ref: string;
  section?: ListingDossierSection;
  action?: ListingActionKey;
}

interface ListingsPanelProps {
  /** The seat that looks; it decides what is asked for and offered. */
  role?: string;
  buyerPathsClosed?: boolean;
  /** What the panel is opened with; null drops whatever the conversation asked for before. */
  initialFilter?: ReplyRecord | null;
  /** A listing to open at once. */
  initialEntityId?: string | null;
  initialQuery?: string;
  /** Counts every asking for the panel: the same listing asked for again opens again. */
  seq?: number;
}

/** The House's listings as one seat sees them: to search, shortlist and compare, and to open one of them. */
export function ListingsPanel(props: ListingsPanelProps) {
  const { role = "broker", initialFilter, initialEntityId, initialQuery = "", seq = 0 } = props;
  const base = listingsBaseForRole(role);
  const buyerPathsClosed =
    Boolean(props.buyerPathsClosed) || (["broker", "developer"].includes(role) && partnerBuyerPathsClosed());

  const [first] = useState(readListingsUrlState);
  const [search, setSearch] = useState({
    text: initialQuery || first.text,
    beds: first.beds,
    tenure: first.tenure,
    pageSize: first.pageSize,
  });
  const { text, beds, tenure, pageSize } = search;
  /** What a command has put into the search. It goes with the next one, unlike the member's own words. */
  const [given, setGiven] = useState(initialQuery);
  const searchFor = (query: string) => {
    setGiven(query);
    setSearch((now) => ({ ...now, text: query || (now.text === given ? "" : now.text) }));
  };
  const [savedOnly, setSavedOnly] = useState(false);
  const [face, setFace] = useState<ListingsFace>("list");
  const [tab, setTab] = useState<"listings" | "market">("listings");
  const [matrixShown, setMatrixShown] = useState(false);
  const [notice, setNotice] = useState("");
  const [opened, setOpened] = useState<Opened | null>(initialEntityId ? { ref: initialEntityId } : null);
  const lists = useMemberLists();

  const filter = useListingsFilter({
    initialFilter,
    seq,
    onFilter: (filter, clear) => {
      if (clear) setSearch((now) => ({ ...now, text: "", beds: "", tenure: "" }));
      else if (filter) searchFor("");
      if (!filter) setOpened(null);
    },
  });
  const filing = useRequirementFiling(filter, role);

  const [asked, setAsked] = useState(seq);
  if (asked !== seq) {
    setAsked(seq);
    setNotice("");
    searchFor(initialQuery);
    setOpened(initialEntityId ? { ref: initialEntityId } : null);
  }

  const bulk = filter !== null || savedOnly;
  const settled = useSettled(text.trim(), TYPING_MS);
  // Another search begins on its first page; the address may begin on another one.
  const searched = JSON.stringify([base, bulk, settled, beds, tenure, pageSize]);
  const [paged, setPaged] = useState({ searched, page: first.page });
  if (paged.searched !== searched) setPaged({ searched, page: 1 });
  const { page } = paged;

  const { listings, interests, seen } = useListingsPage({
    base,
    bulk,
    shortlist: savedOnly ? lists.saved : null,
    page,
    pageSize,
    text: settled,
    beds,
    tenure,
    hasInterests: !isHouseRole(role),
  });
  const { answer, loading, error } = listings;
  const rows = answer?.rows;

  const matches = useMemo(
    () =>
      filter && rows
        ? rows
            .map((listing) => ({ listing, score: requirementMatchScore(listing, filter) }))
            .filter(({ score }) => score > 0)
            .sort((one, other) => other.score - one.score)
            .map(({ listing }) => listing)
        : [],
    [rows, filter],
  );
  const { saved, compared } = lists;
  const visible = useMemo(
    () => narrowListings(rows ?? [], { filter, text, beds, tenure, refs: savedOnly ? saved : null }),
    [rows, filter, text, beds, tenure, savedOnly, saved],
  );
  const count = bulk ? visible.length : (answer?.total ?? visible.length);
  const current = answer ? Math.min(page, Math.max(1, Math.ceil(count / pageSize))) : page;
  const shown = bulk ? visible.slice((current - 1) * pageSize, current * pageSize) : visible;

  useLayoutEffect(() => {
    writeListingsUrlState({ text, beds, tenure, page: current, pageSize });
  }, [text, beds, tenure, current, pageSize]);

  // A filter that names one listing opens it, once.
  const [openedFor, setOpenedFor] = useState<ReplyRecord | null>(null);
  const best = namesOneListing(filter) ? matches[0] : undefined;
  if (best && openedFor !== filter) {
    setOpenedFor(filter);
    setOpened({ ref: best.ref });
  }

  const { scroller, keepPlace, turnPages } = useListPlace(opened?.ref, answer);
  const open = (wish: Opened) => {
    if (!opened) keepPlace();
    setOpened(wish);
  };

  const back = () => {
    setOpened(null);
    publishActivePropertyContext(null);
  };

  const clear = () => {
    listingsChatFilter.last = null;
    forgetPanelFilter();
    setSavedOnly(false);
    setNotice("");
    publishActivePropertyContext(null);
    // Heard here too: it empties the search and closes what is open.
    raise("zq:panel-filter", { id: "zqlistings", clear: true, replace: true, filters: {} });
    raise("zq:clear-active-context");
    void listings.reload();
    void interests.reload();
  };

  useHouseEvent("zq:clear-active-context", () => setNotice(""));
  useHouseEvent("zq:entity-resolved", (detail) => {
    if (detail.kind !== "property") return;
    const query = asText(detail.query);
    const match = asRecord(detail.match);
    const ref = asText(match.ref) || asText(match.id);
    if (detail.status === "single" && ref) {
      setNotice("");
      open({ ref });
    } else if (detail.status === "multiple") {
      setNotice("");
      setOpened(null);
      if (query) searchFor(query);
    } else if (detail.status === "none" && query) {
      setOpened(null);
      setNotice(`No authorised listing matches '${query}' in Qent Inventory.`);
    }
  });
  useHouseEvent("zq:listings-detail-command", ({ section, action }) => {
    const wish = section || action || "";
    if (wish === "compare") setMatrixShown(true);
    // An open listing hears these itself, and begins with them while its view is still on the way.
    const ref = opened?.ref ?? (matches[0] ?? visible[0])?.ref;
    if (!ref) return;
    if (isDossierSection(wish)) open({ ...opened, ref, section: wish });
    if (isListingAction(wish)) {
      open({ ...opened, ref, action: wish, ...(wish === "request_documents" && { section: "floor_plans" }) });
    }
  });

  const toggleCompared = (ref: string) => {
    if (lists.toggleCompared(ref).length > 0) setMatrixShown(true);
  };

  const matrix =
    matrixShown && compared.length > 0 ? (
      <ListingComparisonMatrix
        rows={seen}
        compareRefs={compared}
        onRemove={toggleCompared}
        onClear={() => {
          lists.clearCompared();
          setMatrixShown(false);
        }}
        onOpenRef={(ref) => open({ ref })}
      />
    ) : null;

  const actsNow: ListingActs = {
    open: (ref, action) => open({ ref, action }),
    toggleSaved: lists.toggleSaved,
    toggleCompared,
  };
  // The entries keep theirs, so that only those in which something has changed draw again.
  const latest = useRef(actsNow);
  useLayoutEffect(() => {
    latest.current = actsNow;
  });
  const [acts] = useState<ListingActs>(() => ({
    open: (ref, action) => latest.current.open(ref, action),
    toggleSaved: (ref) => latest.current.toggleSaved(ref),
    toggleCompared: (ref) => latest.current.toggleCompared(ref),
  }));
  const entry = (listing: ListingRecord) => ({
    base,
    listing,
    interest: interests.answer?.get(listing.ref),
    saved: saved.includes(listing.ref),
    compared: compared.includes(listing.ref),
    acts,
  });

  // Nothing on this page has the words just typed, but the House hasn't been asked for them yet.
  const isTyping = !bulk && visible.length === 0 && settled !== text.trim();
  const hasFilter = Boolean(text.trim() || beds || tenure || savedOnly || isFilterShown(filter));
  // What the member has just cleared or taken off a list had the button that they pressed.
  const panel = useFocusKept<HTMLDivElement>(`${hasFilter} ${savedOnly && saved.length} ${compared.length}`);
  const lockedTo = (asText(filter?.community) || asText(filter?.query)).toUpperCase();

  const list = (
    <ListingSection
      label={answer || error ? `ZORV QENT LISTINGS · ${error ? 0 : count}` : "ZORV QENT LISTINGS"}
      right={
        <>
          <AddListing role={role} />
          <WordButton disabled={loading} onClick={clear}>
            Refresh
          </WordButton>
        </>
      }
    >
      <div className={styles.list}>
        {isFilterShown(filter) ? (
          <div className={styles.lock}>
            <span>FILTERED BY LINE SEARCH{lockedTo ? ` · ${lockedTo}` : ""}</span>
            <WordButton sign="close" onClick={clear}>
              Clear search lock / Show all
            </WordButton>
          </div>
        ) : null}
        <ListingsControls
          text={text}
          beds={beds}
          tenure={tenure}
          onSearch={(changed) => {
            setNotice("");
            setSearch((now) => ({ ...now, ...changed }));
          }}
          savedCount={saved.length}
          savedOnly={savedOnly}
          onSavedOnly={setSavedOnly}
          comparedCount={compared.length}
          matrixShown={matrixShown}
          onMatrix={setMatrixShown}
          face={face}
          onFace={setFace}
        />
        <div className={styles.market}>
          {opened ? null : matrix}
          <div className={styles.results}>
            <ErrorStrip onRetry={() => void listings.reload()}>{error}</ErrorStrip>
            {error || visible.length > 0 ? null : (
              <NoListings isOnTheWay={!answer || isTyping} hasFilter={hasFilter} onClear={clear} />
            )}
            {answer && !error && visible.length > 0 ? (
              <>
                <ul className={face === "list" ? styles.rows : styles.cards}>
                  {shown.map((listing) =>
                    face === "list" ? (
                      <ListingRow key={listing.ref} {...entry(listing)} />
                    ) : (
                      <ListingCard key={listing.ref} {...entry(listing)} mayBuy={isBuyer(role)} />
                    ),
                  )}
                </ul>
                <ListingsPager
                  page={current}
                  pageSize={pageSize}
                  total={count}
                  truncated={answer.truncated}
                  pageSizes={LISTINGS_PAGE_SIZES}
                  onPageChange={(next) => turnPages(() => setPaged({ searched, page: next }))}
                  onPageSizeChange={(size) => turnPages(() => setSearch((now) => ({ ...now, pageSize: size })))}
                  label="listings"
                />
              </>
            ) : null}
          </div>
        </div>
      </div>
    </ListingSection>
  );

  return (
    <div ref={panel} tabIndex={-1} className={styles.panel}>
      <div ref={scroller} tabIndex={-1} hidden={opened !== null} className={styles.face}>
        <p className={styles.note}>{LISTINGS_REPRESENTATION_NOTE}</p>
        <div role="status" className={notice ? styles.notice : undefined}>
          {notice ? (
            <>
              <span>{notice}</span>
              <SignButton sign="close" label="Dismiss" onClick={() => setNotice("")} />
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
            {tab === "market" ? <MarketViewTable /> : list}
          </Tabs>
        ) : (
          list
        )}
      </div>
      {opened ? (
        <div className={styles.face}>
          <div className={styles.matrix}>{matrix}</div>
          <LazyPart>
            <ListingDetailDossier
              base={base}
              role={role}
              refId={opened.ref}
              initialSummary={rows?.find(({ ref }) => ref === opened.ref) ?? seen.get(opened.ref)}
              initialSection={opened.section}
              initialAction={opened.action}
              savedRefs={saved}
              onToggleSave={lists.toggleSaved}
              onSave={lists.save}
              compareRefs={compared}
              onToggleCompare={toggleCompared}
              onCompare={(ref) => {
                lists.compare(ref);
                setMatrixShown(true);
              }}
              myInterest={interests.answer?.get(opened.ref) ?? null}
              onInterestChange={() => void interests.reload()}
              buyerPathsClosed={buyerPathsClosed}
              onBack={back}
              matchedRows={filter ? matches : undefined}
              onSelectMatch={(ref) => setOpened({ ref })}
              chatFilter={filter}
              onClearFilter={clear}
              reqFilingState={filing.step}
              onFileRequirement={() => void filing.file()}
            />
          </LazyPart>
        </div>
      ) : null}
    </div>
  );
}
