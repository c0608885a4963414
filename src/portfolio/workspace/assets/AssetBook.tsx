/*
 * Draws the whole book of holdings: the class composition, the dues of the next 90 days, and a
 * searchable list with one card for each asset. The filter is state of the list alone, so
 * composition and dues cover the book whatever is searched for. Each change goes into the filter,
 * reaches the list through a deferred copy, and becomes a map from each fitting asset to its
 * place. That map decides which cards are hidden and which are drawn at once. Until the assets are
 * read they are undefined, which is kept apart from an empty book throughout.
 */
import { useDeferredValue, useMemo, useState } from "react";
import { firstId } from "../../../session/requests/replyFields";
import { Choice } from "../../../ui/fields/Choice";
import { SelectField, TextField } from "../../../ui/fields/Field";
import { portfolioMoney } from "../../../ui/formats/moneyText";
import { Part } from "../../../ui/panels/Part";
import { PortalButton } from "../../../ui/primitives/PortalButton";
import { WordButton } from "../../../ui/primitives/WordButton";
import { NextStep } from "../../../ui/records/NextStep";
import { classNames } from "../../../ui/styles/classNames";
import type { BookActs, BookView } from "../bookView";
import { AssetCard } from "./AssetCard";
import { ANY_ASSET, ASSET_CLASSES, type AssetFilter, compositionOf, entitiesOf, filterAssets } from "./assetFilter";
import styles from "./assets.module.css";

interface AssetBookProps {
  view: BookView;
  acts: BookActs;
}

/** More than a screen holds. */
const SEEN_AT_ONCE = 8;

/**
 * Writes the class shares as text and as bars, then offers settled purchases. The bars grow by
 * count, not by rounded share, so their widths stay exact where percentages don't: one asset of
 * each class reads 33% three times, while the bars are equal thirds. The concierge button is there
 * only when the acts carry that optional function.
 */
function Composition({ view, acts }: AssetBookProps) {
  const { assets } = view;
  // Unread assets count as an empty list, so the three labels are there from the start. Their
  // counts would all be zero, which is why the text below looks at the assets themselves and
  // writes a dash instead of "0".
  const parts = compositionOf(assets ?? []);
  const { askConcierge } = acts;
  return (
    <Part
      title="PORTFOLIO ASSET COMPOSITION"
      actions={
        <>
          <WordButton onClick={acts.addProperty}>+ Add Property</WordButton>
          <WordButton onClick={acts.importCsv}>Import CSV</WordButton>
          {askConcierge ? (
            <WordButton
              sign="spark"
              onClick={() =>
                askConcierge(
                  "Summarize my Real Estate Intelligence portfolio, live DLD valuations, and upcoming 90-day obligations.",
                )
              }
            >
              Ask Concierge
            </WordButton>
          ) : null}
        </>
      }
    >
      <p className={styles.note}>
        {parts.map(({ label, tone, count, share }, at) => (
          <span key={label}>
            {at > 0 ? " • " : ""}
            <span className={styles[tone]}>{assets ? `${count} ${label} (${share}%)` : `— ${label}`}</span>
          </span>
        ))}
      </p>
      <div className={styles.bars}>
        {parts.map(({ label, tone, count, share }) => (
          <i
            key={label}
            title={`${label === "Land Plots" ? "Land" : label}: ${share}%`}
            className={styles[tone]}
            style={{ flexGrow: count }}
          />
        ))}
      </div>
      <SettledRooms view={view} acts={acts} />
    </Part>
  );
}

/**
 * Offers one settled purchase at a time: the text counts them all, but the button promotes the
 * first in the list. With three settled it says 3 and passes on the id of the first. With none it
 * draws nothing.
 */
function SettledRooms({ view: { settled }, acts }: AssetBookProps) {
  const first = settled[0];
  if (!first) return null;
  return (
    <NextStep
      action={
        <PortalButton primary onClick={() => acts.promote(firstId(first, "id"))}>
          Promote to Managed Portfolio →
        </PortalButton>
      }
    >
      Settled House Acquisition Ready for Management
      <p className={styles.note}>
        You have {settled.length} settled Deal Room(s). 1-Click promote directly into your managed portfolio.
      </p>
    </NextStep>
  );
}

/**
 * Two kinds have a colour of their own; whatever else the summary names falls through to gold, so
 * a new kind needs no change here to be shown.
 */
const toneOf = (kind: string) => (kind === "inflow" ? styles.green : kind === "outflow" ? styles.red : styles.gold);

/**
 * Lists the dues in the order in which the summary gives them, without sorting. The sign comes
 * from the kind, not from the amount: an inflow gets "+", any other kind "-". An amount of zero or
 * less is left out, so an entry that is only a date, such as an expiry, shows no money.
 */
function Obligations({ view: { summary, currency } }: Pick<AssetBookProps, "view">) {
  // An empty list has two causes, told apart below by the summary: once it is read, nothing is
  // due; before that, a dash stands there, so that nobody takes waiting for having no obligations.
  const dues = summary?.upcoming_90d ?? [];
  return (
    <Part title="UPCOMING 90-DAY CASH COMMITMENTS & OBLIGATIONS">
      {dues.length > 0 ? (
        <ul className={styles.dues}>
          {dues.map(({ due_date, kind, title, amount_aed }, at) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: two may fall due alike, and none moves
            <li key={at}>
              <span className={styles.day}>{due_date}</span>
              <span className={classNames(styles.kindOf, toneOf(kind))}>{kind}</span>
              <span className={styles.what} title={title}>
                {title}
              </span>
              {amount_aed > 0 ? (
                <span className={classNames(styles.amount, kind === "inflow" && styles.green)}>
                  {kind === "inflow" ? "+" : "-"}
                  {portfolioMoney(amount_aed, currency)}
                </span>
              ) : null}
            </li>
          ))}
        </ul>
      ) : summary ? (
        <p className={styles.note}>
          No scheduled installments, rent cheques, or lease expiries within the next 90 days.
        </p>
      ) : (
        <p className={styles.note}>—</p>
      )}
    </Part>
  );
}

/** All holdings: what they are, what falls due, and each one's card. */
export function AssetBook({ view, acts }: AssetBookProps) {
  const { assets, unread, currency } = view;
  // This is what the fields show. The list goes by the deferred copy and may lag behind it for a
  // moment, so the fields must keep reading this one or typing would lag as well.
  const [filter, setFilter] = useState<AssetFilter>(ANY_ASSET);
  // Merges into the newest state rather than the one of this render, so two changes made in quick
  // succession both survive. Choosing "land" while "marina" is typed keeps the search and the
  // entity.
  const change = (changed: Partial<AssetFilter>) => setFilter((now) => ({ ...now, ...changed }));
  // What is typed shows at once; five hundred cards follow a moment later.
  const wanted = useDeferredValue(filter);
  // In their order; each with its place among those that fit.
  const places = useMemo(
    () => new Map(filterAssets(assets ?? [], wanted).map((asset, at) => [asset, at])),
    [assets, wanted],
  );
  // Taken from all assets, not from those that fit, so the choices don't vanish as the filter
  // narrows. Archived holdings count too: an entity with nothing else is still offered, but finds
  // something only under the archived class.
  const entities = useMemo(() => entitiesOf(assets ?? []), [assets]);
  // The list runs over every asset and looks each up in the map by object identity, which works
  // because filtering hands back the same objects. Places 0 to 7 are drawn at once; an asset that
  // doesn't fit has no place, counts as 8 and so isn't. When nothing fits, the message tells three
  // cases apart: an empty book, a filter without matches, and assets not read yet.
  return (
    <>
      <Composition view={view} acts={acts} />
      <Obligations view={view} />
      <Part>
        <div className={styles.finder}>
          <Choice
            wraps
            label="Asset class"
            choices={ASSET_CLASSES}
            chosen={filter.kind}
            onChoose={(kind) => change({ kind })}
          />
          {entities.length > 0 ? (
            <SelectField
              label="Entity"
              labelHidden
              options={[
                { value: "all", label: "All SPVs & Entities" },
                ...entities.map((value) => ({ value, label: value })),
              ]}
              value={filter.entity}
              onChange={({ target }) => change({ entity: target.value })}
            />
          ) : null}
          <TextField
            label="Search assets"
            labelHidden
            placeholder="Search assets..."
            autoComplete="off"
            enterKeyHint="search"
            value={filter.search}
            onChange={({ target }) => change({ search: target.value })}
          />
        </div>
        {/* What a search leaves out stays drawn: hundreds of cards that come back at a key would hold up the next. */}
        <ul className={styles.assets}>
          {assets?.map((property) => (
            <AssetCard
              key={property.id}
              property={property}
              currency={currency}
              acts={acts}
              hidden={!places.has(property)}
              first={(places.get(property) ?? SEEN_AT_ONCE) < SEEN_AT_ONCE}
            />
          ))}
        </ul>
        {places.size > 0 ? null : (
          <p className={styles.note} role="status">
            {assets?.length === 0
              ? "Your book holds no property yet. Add one, or import your portfolio as a CSV file."
              : assets
                ? "No properties found matching your filter criteria."
                : unread}
          </p>
        )}
      </Part>
    </>
  );
}
