/*
 * Draws a client's settled titles and the disposals sold through the House, with counts, a search
 * box, filters and a layout switch. Loaded rows, the search and the actions come in through props,
 * and a change of text, filter or layout goes back up to the caller, so the lists follow what the
 * caller passes down again. The search runs through a deferred copy into the two list filters, and
 * what remains is drawn by a title row or a disposal row, both built on one shared frame. What an
 * action on a sale has come to is looked up in the acts by the sale's id.
 */
import { type ReactNode, useDeferredValue, useMemo } from "react";
import { InventoryBadges } from "../../inventory/badges/InventoryBadges";
import { Outcome } from "../../session/actions/Outcome";
import type { Loaded } from "../../session/loading/useLoaded";
import type { ReplyRecord } from "../../session/requests/replyFields";
import { Choice } from "../../ui/fields/Choice";
import { TextField } from "../../ui/fields/Field";
import { useAnswerInSight } from "../../ui/focus/useAnswerInSight";
import { useFocusKept } from "../../ui/focus/useFocusKept";
import { formatDubaiDate, formatIsoDay } from "../../ui/formats/houseTime";
import { deviceAedText } from "../../ui/formats/moneyText";
import { type LayoutView, LayoutViewToggle } from "../../ui/lists/LayoutViewToggle";
import { Openable } from "../../ui/lists/Openable";
import { Part } from "../../ui/panels/Part";
import { ErrorStrip, NoticeStrip } from "../../ui/primitives/ErrorStrip";
import { FactLine, factLine } from "../../ui/primitives/FactLine";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { SpacedLabel } from "../../ui/primitives/SpacedLabel";
import { StatusChip } from "../../ui/primitives/StatusChip";
import { WordButton } from "../../ui/primitives/WordButton";
import { classNames } from "../../ui/styles/classNames";
import { PropertyHeroThumb } from "../../vault/media/PropertyHeroThumb";
import { KeyFigure, KeyFigures } from "../book/KeyFigures";
import { DisposalChip, DisposalWays } from "./HoldingParts";
import {
  type ClientDisposalRecord,
  disposalFigures,
  disposalTitle,
  HOLDING_FILTERS,
  type HoldingFilter,
  isPlot,
  plotLine,
  type SettledTitle,
  searchDisposals,
  searchTitles,
  titleCaption,
} from "./holdingRows";
import styles from "./panel.module.css";
import type { PortfolioActs } from "./portfolioActs";

/**
 * What the member is looking for, held by the caller. `text` and `filter` decide which rows
 * remain; `layout` changes only their look.
 */
export interface HoldingSearch {
  text: string;
  /**
   * Picks sections as well as rows: "titles" hides the disposals, either disposal filter hides the
   * titles, and "all" shows both.
   */
  filter: HoldingFilter;
  layout: LayoutView;
}

interface TitlesAndDisposalsProps {
  /**
   * Undefined is not the same as empty: undefined gives a dash in the key figures, an empty list
   * gives 0 and the text for having none.
   */
  titles?: readonly SettledTitle[];
  disposals?: readonly ClientDisposalRecord[];
  /**
   * Used for its loading state, error and reload only; the rows themselves come from `titles`.
   */
  rooms: Loaded<readonly ReplyRecord[]>;
  sales: Loaded<readonly ReplyRecord[]>;
  search: HoldingSearch;
  /**
   * Gets just the key that changed, such as `{ text: "marina" }`, so the caller has to merge it
   * into the search or the other two are lost.
   */
  onSearch: (changed: Partial<HoldingSearch>) => void;
  acts: PortfolioActs;
}

interface RowProps {
  id: string;
  name: string;
  /**
   * The id of a media node, not the address of an image.
   */
  picture: string;
  type: string;
  community: string;
  /**
   * Called both from the row itself and from its “View Details” button.
   */
  onOpen: () => void;
  /** What a sale that the member has just begun has come of: its row comes into sight. */
  begun?: object | null;
  /** Stands above the row. */
  news?: string;
  /** How the sale or title stands: the button that has changed that may be gone. */
  status?: string;
  /** Below the name. */
  children: ReactNode;
  /**
   * Buttons that stand before “View Details”: the offer to sell for a title, the sale's own ways
   * for a disposal.
   */
  ways: ReactNode;
}

function HoldingRow({ id, name, picture, type, community, onOpen, begun, news, status, children, ways }: RowProps) {
  // Goes on the list item, whose `tabIndex={-1}` lets a script focus it while the Tab key passes
  // it by.
  const place = useAnswerInSight<HTMLLIElement>(begun, true);
  // Goes on the openable part because the buttons that may vanish with a change of status sit
  // inside it.
  const row = useFocusKept<HTMLDivElement>(status);
  return (
    <li ref={place} tabIndex={-1}>
      {news ? <NoticeStrip>{news}</NoticeStrip> : null}
      <Openable ref={row} label={name} className={styles.row} onOpen={onOpen}>
        <PropertyHeroThumb
          whenNear
          nodeId={picture}
          propertyType={type}
          community={community}
          alt={name}
          width={76}
          height={56}
        />
        <div className={styles.body}>{children}</div>
        <div className={styles.ways}>
          {ways}
          <WordButton aria-label={`View Details of ${name}`} data-record={id} onClick={onOpen}>
            View Details
          </WordButton>
        </div>
      </Openable>
    </li>
  );
}

/**
 * A title is signed by the time it gets here, so its chips are fixed and it passes no `begun`,
 * `news` or `status`; the hooks of the shared row then get undefined.
 */
function TitleRow({ title, acts }: { title: SettledTitle; acts: PortfolioActs }) {
  const { id, unit_type, asset_class, community, updated, hero_media_node_id } = title;
  const name = titleCaption(title);
  // The picture's type is the first that isn't empty of unit type, asset class and "UNIT"; missing
  // texts are empty strings, hence `||` and not `??`. The sell button hands this title to
  // `acts.sell`, where the button at the head of the panel hands over nothing.
  return (
    <HoldingRow
      id={id}
      name={name}
      picture={hero_media_node_id}
      type={unit_type || asset_class || "UNIT"}
      community={community}
      onOpen={() => acts.open(id)}
      ways={
        <PortalButton small onClick={() => acts.sell(title)}>
          Sell through the House
        </PortalButton>
      }
    >
      <strong className={styles.name}>{name}</strong>
      <span className={styles.note}>
        <FactLine>{factLine([id, "signed", formatIsoDay(updated)])}</FactLine>
      </span>
      <div className={styles.line}>
        <InventoryBadges
          compact
          audience="client"
          item={{ stewardship_only: true, stewardship_label: "SETTLED TITLE" }}
        />
        <StatusChip plain tone="green">
          SIGNED
        </StatusChip>
      </div>
    </HoldingRow>
  );
}

/**
 * One sale, from the instruction to its end. Only the status "listed" drops the stewardship badge.
 * The lines of figures serve as their own React keys, which works because one begins with the
 * client's expectation and the other with the House's figure.
 */
function DisposalRow({ sale, acts }: { sale: ClientDisposalRecord; acts: PortfolioActs }) {
  const { id, status, title_deed_ref, created, asset_class, community, next_step, hero_media_node_id } = sale;
  const name = disposalTitle(sale);
  // Land gets "PLOT" as its type, a chip and a line of plot facts; for another asset `facts` stays
  // empty and no line is drawn.
  const isLand = isPlot(sale);
  const facts = isLand ? plotLine(sale) : "";
  const told = acts.told[id];
  // Used twice: it brings the row into sight, and it allows the notice above the row. The notice
  // also needs the sale to be withdrawable and still "submitted", since it points to a “Withdraw”
  // that must be there to press.
  const begun = acts.begun(id);
  // A price of 0 has become undefined when the row was read, so `??` can pass it over: no asking
  // price and an expectation of 5,000,000 gives 5,000,000.
  const asked = sale.asking_price_aed ?? sale.expectation_aed;
  // With neither price the notice just says “your instruction to sell.”
  const price = asked ? ` at ${deviceAedText(asked)}` : "";
  return (
    <HoldingRow
      id={id}
      name={name}
      picture={hero_media_node_id}
      type={isLand ? "PLOT" : asset_class}
      community={community}
      onOpen={() => acts.open(id)}
      begun={begun}
      news={
        begun && sale.withdrawable && status === "submitted"
          ? `The House has your instruction to sell${price}. “Withdraw” below takes it back.`
          : undefined
      }
      status={status}
      ways={<DisposalWays sale={sale} acts={acts} />}
    >
      <div className={styles.line}>
        <strong className={styles.name}>{name}</strong>
        {isLand ? <StatusChip tone="gold">LAND PLOT</StatusChip> : null}
      </div>
      <span className={styles.note}>
        <FactLine>{factLine([id, title_deed_ref && `title ${title_deed_ref}`, formatDubaiDate(created)])}</FactLine>
      </span>
      <div className={styles.line}>
        <InventoryBadges
          compact
          audience="client"
          item={status === "listed" ? {} : { stewardship_only: true, stewardship_label: "HOUSE STEWARDSHIP" }}
        />
        <DisposalChip sale={sale} />
      </div>
      {facts ? (
        <span className={styles.note}>
          <FactLine>{facts}</FactLine>
        </span>
      ) : null}
      {next_step ? <p>{next_step}</p> : null}
      {disposalFigures(sale).map((line) => (
        <p key={line} className={styles.figure}>
          {line}
        </p>
      ))}
      {told ? <Outcome told={told} /> : null}
    </HoldingRow>
  );
}

/** What the House has bought for the client, and what it sells. */
export function TitlesAndDisposals(props: TitlesAndDisposalsProps) {
  const { titles, disposals, rooms, sales, search, onSearch, acts } = props;
  // The search box shows `search.text` at once while the lists may lag behind on this copy, so
  // typing isn't held up by filtering. Sections and layout go by the live `search`.
  const wanted = useDeferredValue(search);
  // The `?? []` stays inside the memo: as a dependency, a fresh empty array would make it run on
  // each render.
  const shownTitles = useMemo(() => searchTitles(titles ?? [], wanted.text), [titles, wanted]);
  const shownSales = useMemo(() => searchDisposals(disposals ?? [], wanted.text, wanted.filter), [disposals, wanted]);
  // Counted over all disposals and not the found ones, so the figures stand still during a search.
  // Five sales with two active give 2 and 3; unread disposals give undefined twice.
  const [active, past] = [true, false].map((isActive) => disposals?.filter((sale) => sale.active === isActive).length);
  // Both 0 and undefined are shown dim, but 0 is written as 0 and undefined as a dash.
  const signable = disposals?.filter((sale) => sale.active && sale.signable).length;
  // An undefined count leaves the filter's label bare, while 0 is written out, as in “PAST
  // DISPOSALS · 0”. “ALL” waits for the titles and takes unread disposals as 0: 3 titles and 2
  // disposals give 5.
  const counts: Record<HoldingFilter, number | undefined> = {
    all: titles && titles.length + (disposals?.length ?? 0),
    titles: titles?.length,
    active_disposals: active,
    past_disposals: past,
  };
  // True only when rows already on screen are being read again. During a first read the sections
  // say so themselves and the button stays enabled.
  const isBusy = (rooms.loading && titles !== undefined) || (sales.loading && disposals !== undefined);
  const rows = classNames(styles.rows, search.layout === "cards" && styles.cards);
  // Each section has its own error and retry, while “REFRESH” reloads both. When no row is left,
  // the full list tells why: an empty one means the client has none, a filled one that the search
  // matched none, an undefined one that it is still being read or couldn't be.
  return (
    <>
      <Part
        title="Portfolio · assets under the House's stewardship"
        actions={
          <PortalButton primary small onClick={() => acts.sell()}>
            Sell through the House
          </PortalButton>
        }
      >
        <KeyFigures className={styles.counts}>
          <KeyFigure label="SETTLED TITLES">{titles?.length ?? "—"}</KeyFigure>
          <KeyFigure label="ACTIVE DISPOSALS">{active ?? "—"}</KeyFigure>
          <KeyFigure label="MANDATES TO SIGN" tone={signable ? "green" : "dim"}>
            {signable ?? "—"}
          </KeyFigure>
          <KeyFigure label="PAST DISPOSALS">{past ?? "—"}</KeyFigure>
        </KeyFigures>
        <div className={styles.tools}>
          <TextField
            label="Search portfolio"
            labelHidden
            placeholder="Search community, building, unit, plot, title deed, ref..."
            autoComplete="off"
            value={search.text}
            onChange={({ target }) => onSearch({ text: target.value })}
          />
          <LayoutViewToggle mode={search.layout} onChange={(layout) => onSearch({ layout })} />
          <WordButton
            quiet
            sign="again"
            longest="REFRESHING…"
            disabled={isBusy}
            onClick={() => void Promise.all([rooms.reload(), sales.reload()])}
          >
            {isBusy ? "REFRESHING…" : "REFRESH"}
          </WordButton>
        </div>
        <Choice
          wraps
          label="Show"
          choices={HOLDING_FILTERS.map(({ id, label }) => ({
            id,
            label: counts[id] === undefined ? label : `${label} · ${counts[id]}`,
          }))}
          chosen={search.filter}
          onChoose={(filter) => onSearch({ filter })}
        />
      </Part>
      {search.filter === "all" || search.filter === "titles" ? (
        <Part title="Settled titles">
          <ErrorStrip onRetry={() => void rooms.reload()}>{rooms.error}</ErrorStrip>
          {shownTitles.length > 0 ? (
            <ul className={rows}>
              {shownTitles.map((title) => (
                <TitleRow key={title.id} title={title} acts={acts} />
              ))}
            </ul>
          ) : titles ? (
            <p className={styles.note}>
              {titles.length === 0
                ? "No settled titles yet — a signed acquisition appears here the moment the ceremony completes."
                : "No settled titles match your current search."}
            </p>
          ) : rooms.loading ? (
            <SpacedLabel>Reading your titles…</SpacedLabel>
          ) : null}
          <p className={styles.note}>
            Signed does not mean funded, contracted or closed — completion is recorded by the Desk.
          </p>
        </Part>
      ) : null}
      {search.filter === "titles" ? null : (
        <Part title="Disposals through the House">
          <ErrorStrip onRetry={() => void sales.reload()}>
            {sales.error && "Your disposals could not be read right now — try again in a moment."}
          </ErrorStrip>
          {shownSales.length > 0 ? (
            <ul className={rows}>
              {shownSales.map((sale) => (
                <DisposalRow key={sale.id} sale={sale} acts={acts} />
              ))}
            </ul>
          ) : disposals ? (
            <p className={styles.note}>
              {disposals.length === 0
                ? "No asset offered for sale yet. Sell through the House: name the asset and its title deed; the House verifies the title, issues its figure from registered trades and sends you a disposal mandate to sign. Zorv Qent is the only point of contact for buyers."
                : "No disposals match the active filter."}
            </p>
          ) : sales.loading ? (
            <SpacedLabel>Reading your disposals…</SpacedLabel>
          ) : null}
        </Part>
      )}
    </>
  );
}
