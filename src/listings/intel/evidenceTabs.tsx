/*
 * Draws the evidence of a home as tabs: surroundings, valuation, yield, sensitivity scenarios and
 * attached papers. Each component gets its section ready from its caller, takes the lists out of
 * it with evidenceRecords or evidenceList, and hands the rows to the cell functions for a
 * FigureTable. Whether a valuation or yield may be seen was settled earlier, in valuationShown and
 * yieldShown; the tabs only follow that answer. No component here holds state, so even the folding
 * of the excluded sales belongs to the caller.
 */
import { asNumber, asRecord, asText, type ReplyRecord } from "../../session/requests/replyFields";
import { FactLine, factLine } from "../../ui/primitives/FactLine";
import { StatusChip } from "../../ui/primitives/StatusChip";
import { WordButton } from "../../ui/primitives/WordButton";
import { FigureTable } from "../../ui/tables/FigureTable";
import { ListingBlock } from "../ListingBlock";
import { formatAedAmount } from "../listingFormats";
import type { ListingRecord } from "../listingRecord";
import { displayListingValue } from "./displayListingValue";
import {
  COMPARABLE_HEADINGS,
  comparableCells,
  dossierPapers,
  EXCLUDED_HEADINGS,
  evidenceList,
  evidenceRecords,
  excludedCells,
  grouped,
  LEASE_HEADINGS,
  leaseCells,
  PLACE_GROUPS,
  placesNote,
  placeWords,
  SCENARIO_HEADINGS,
  scenarioCells,
  type ValuationShown,
  type YieldShown,
} from "./evidenceRows";
import { IntelMetricCard } from "./IntelMetricCard";
import type { InstitutionalIntel } from "./institutionalIntel";
import styles from "./PropertyIntelligenceDossier.module.css";

/**
 * For the headings in capitals. Only 1 goes without the letter, so 0 reads "COMPARABLES" too.
 */
const plural = (count: number) => (count === 1 ? "" : "S");

/** What lies around a home. */
export function NearbyTab({ location, listing }: { location: ReplyRecord; listing?: ListingRecord }) {
  // The name that the location was matched to goes first, then the listing's own building and
  // community. With ||, an empty text falls through to the next one as a missing one does.
  const place = asText(location.matched_name) || listing?.building || listing?.community || "Pending Index";
  // An empty id leaves out the brackets as well.
  const placeId = asText(location.place_id);
  // Read as a record before its status is looked at, since the reply may carry no beach_access.
  const beach = asRecord(location.beach_access);
  // A verified attribute shows the note that came with it, and "unverified" is said openly. Any
  // other status, or a verified one with an empty note, adds nothing to the line, not even the dot
  // before it.
  const beachNote =
    beach.status === "verified_project_attribute"
      ? asText(beach.note)
      : beach.status === "unverified"
        ? "Beach Access: Unverified (requires title/project documentation)"
        : "";
  return (
    <>
      <p className={styles.note}>
        RESOLVED LOCATION: {place}
        {placeId ? ` (${placeId})` : ""}
        {beachNote ? ` · ${beachNote}` : ""}
      </p>
      <p className={styles.note}>
        Source: {asText(location.attribution) || "Map places index"} · Straight-Line Aerial Radius
      </p>
      <div className={styles.groups}>
        {PLACE_GROUPS.map((group) => {
          // evidenceList is used here rather than evidenceRecords, because a place may be only a
          // name. evidenceRecords would drop such rows before placeWords could wrap them, and the
          // count below would be too low.
          const places = evidenceList(location, ...group.names);
          // A note that isn't empty replaces the list, so placesNote alone decides which of the
          // two is drawn. It gets the count after null rows are gone.
          const note = placesNote(location, group, places.length);
          return (
            <ListingBlock key={group.key} heading={group.title}>
              {note ? (
                <p className={styles.note}>{note}</p>
              ) : (
                <ul className={styles.places}>
                  {places.map(placeWords).map(({ name, kind, about }, at) => (
                    // biome-ignore lint/suspicious/noArrayIndexKey: two places may have one name, and none ever moves
                    <li key={at}>
                      <strong>{name}</strong>
                      <span className={styles.note}>
                        <FactLine>{factLine([kind, about])}</FactLine>
                      </span>
                    </li>
                  ))}
                </ul>
              )}
            </ListingBlock>
          );
        })}
      </div>
    </>
  );
}

/**
 * The caller keeps excludedOpen and must pass the new value back for the block to open or close.
 */
interface ValuationTabProps {
  /**
   * The finished answer of valuationShown, not the raw section; the raw one is still within reach
   * as shown.given.
   */
  shown: ValuationShown;
  /**
   * Folds only the table. The heading with its number of records and the button stay in view while
   * it is false.
   */
  excludedOpen: boolean;
  /**
   * Gets the state that is wanted next, not the present one: a click while the block is open calls
   * it with false.
   */
  onToggleExcluded: (open: boolean) => void;
}

/** The registered sales behind a valuation, and those that it leaves out. */
export function ValuationTab({ shown, excludedOpen, onToggleExcluded }: ValuationTabProps) {
  // A null value turns the valuation card to the withheld text with its reason, and holds back the
  // weighted rate even if one was sent. The median has a check of its own. The band needs no check
  // against value here, as valuationShown has already made it null.
  const { value, comparables, weighted_psf_aed: weighted, median_raw_psf_aed: median } = shown;
  // These rows aren't among the members that valuationOf types, so they come from the raw section.
  // Their number is used in the confidence card and the block's heading, and at 0 the whole block
  // is left out, button included.
  const excluded = evidenceRecords(shown.given, "excluded_or_historical_records");
  return (
    <>
      <dl className={styles.metrics}>
        <IntelMetricCard
          label="Listing Ask Price"
          value={formatAedAmount(shown.ask_price_aed)}
          sub={shown.ask_psf_aed === undefined ? "" : `AED ${grouped(shown.ask_psf_aed)}/sqft`}
        />
        <IntelMetricCard
          label="HOUSE Comparable Valuation"
          accent="gold"
          value={value === null ? shown.withheld : formatAedAmount(value)}
          sub={
            value === null
              ? shown.why
              : `Similarity-Weighted (${shown.selected_tier ?? "same_building"} · ${shown.level})`
          }
        />
        <IntelMetricCard
          label="Weighted vs Median PSF"
          value={value !== null && weighted ? `AED ${grouped(weighted)}/sqft` : "Withheld (< 3 Comps)"}
          sub={
            median === undefined
              ? "Requires >= 3 qualifying spot sales"
              : `Unweighted Median PSF: AED ${grouped(median)}/sqft`
          }
        />
        <IntelMetricCard
          label="Confidence Band"
          value={shown.band ?? "Point Estimate Withheld"}
          sub={`Evidence Status: ${shown.evidence_status ?? "no_dld_records"} (${shown.count} qualifying / ${excluded.length} excluded)`}
        />
      </dl>
      <ListingBlock
        heading={`VERIFIED DLD REFERENCE TRANSACTIONS (${comparables.length} QUALIFYING SPOT SALE COMPARABLE${plural(comparables.length)})`}
      >
        {comparables.length > 0 ? (
          <FigureTable
            label="Qualifying sales"
            headings={COMPARABLE_HEADINGS}
            rows={comparables.map(comparableCells)}
          />
        ) : (
          <p className={styles.note}>
            No qualifying DLD spot Sale comparables within size tolerance (±20%/±25%) and 365-day window.
          </p>
        )}
      </ListingBlock>
      {excluded.length > 0 ? (
        <ListingBlock
          className={styles.folding}
          heading={`EXCLUDED / HISTORICAL BUILDING REGISTRATIONS (${excluded.length} RECORD${plural(excluded.length)} NOT USED AS SPOT VALUATION COMPS)`}
          right={
            <WordButton aria-expanded={excludedOpen} onClick={() => onToggleExcluded(!excludedOpen)}>
              {excludedOpen ? "HIDE ▲" : "SHOW ▼"}
            </WordButton>
          }
        >
          {excludedOpen ? (
            <FigureTable
              label="Excluded registrations"
              headings={EXCLUDED_HEADINGS}
              rows={excluded.map(excludedCells)}
            />
          ) : null}
        </ListingBlock>
      ) : null}
    </>
  );
}

/** The registered leases behind a yield. */
export function YieldTab({ shown }: { shown: YieldShown }) {
  // gross is printed only where isShown is true, which guarantees that it is defined. The net
  // yield and the service charge have no such guarantee, so the cards check them one by one and
  // put words in their place.
  const { gross_yield_pct: gross, net_yield_pct: net, service_charge_psf_aed: charge } = shown;
  // The leases don't depend on isShown: where the yield is withheld, their table can still stand
  // below the note that explains why. The second name is read only when the first is missing or
  // null.
  const leases = evidenceRecords(shown.given, "ejari_comparables", "ejari_comps");
  return (
    <>
      {shown.isShown ? (
        <dl className={styles.metrics}>
          <IntelMetricCard
            label="Verified Gross Yield"
            accent="green"
            value={`${gross}%`}
            sub={`Matched Ejari Contracts: ${shown.contracts_matched ?? 0}`}
          />
          <IntelMetricCard
            label="Net Rental Yield"
            accent="gold"
            value={net === undefined ? "Pending Verified SC" : `${net}%`}
            sub={
              net === undefined || charge === undefined
                ? "Requires verified RERA service charge"
                : `After AED ${charge}/sqft service charge`
            }
          />
          <IntelMetricCard
            label="Median Verified Annual Rent"
            value={formatAedAmount(shown.estimated_annual_rent_aed)}
            sub={
              shown.net_annual_income_aed === undefined
                ? "Gross annual Ejari median"
                : `Net Income: ${formatAedAmount(shown.net_annual_income_aed)}/yr`
            }
          />
        </dl>
      ) : (
        <ListingBlock heading="Insufficient Verified Rental Evidence">
          <p className={styles.note}>
            {shown.why ??
              "DLD Ejari open data has fewer than 3 bedroom/size-verified rental contracts for this building/unit cohort."}
          </p>
        </ListingBlock>
      )}
      {leases.length > 0 ? (
        <ListingBlock heading="VERIFIED DLD EJARI LEASE COMPARABLES">
          <FigureTable label="Comparable leases" headings={LEASE_HEADINGS} rows={leases.map(leaseCells)} />
        </ListingBlock>
      ) : null}
    </>
  );
}

/**
 * Only these statuses let plot, FAR, GFA and GDV be printed. With any other, the reason that was
 * sent is shown, or the standing sentence when there is none.
 */
const VERIFIED_LAND = ["verified_parameters", "verified_land_params"];

/**
 * Drawn by SensitivityTab only when there is a land record, so land is never null here.
 */
function LandFeasibility({ land }: { land: ReplyRecord }) {
  // An empty status becomes one that isn't in VERIFIED_LAND, so figures that come without a status
  // are held back. The heading then ends in "INSUFFICIENT_EVIDENCE".
  const status = asText(land.status) || "insufficient_evidence";
  // grouped takes a number, so a size that can't be read is written as 0 here, where the table
  // cells would write "—".
  const size = (value: unknown) => grouped(asNumber(value) ?? 0);
  return (
    <ListingBlock heading={`LAND & DEVELOPMENT FEASIBILITY STATUS: ${status.toUpperCase()}`}>
      <p className={styles.note}>
        {VERIFIED_LAND.includes(status)
          ? `Plot: ${size(land.plot_size_sqft)} sqft · FAR: ${displayListingValue(land.far)} · Buildable GFA: ${size(land.buildable_gfa_sqft)} sqft · Est. GDV: ${formatAedAmount(land.estimated_gdv_aed)}`
          : asText(land.insufficient_evidence_reason) ||
            "Plot FAR / GFA or verified comparable PSF not supplied; heuristic FAR/GDV fabrication is disabled."}
      </p>
    </ListingBlock>
  );
}

/** What a home would be worth at rates that nobody promises. */
export function SensitivityTab({ forecast, land }: { forecast: ReplyRecord; land: ReplyRecord | null }) {
  // The table appears only with at least one scenario, while the headline and base basis are drawn
  // either way and have words of their own for a missing text.
  const scenarios = evidenceRecords(forecast, "scenarios");
  // Kept apart so that an empty one leaves no blank paragraph.
  const disclaimer = asText(forecast.disclaimer);
  return (
    <>
      <ListingBlock
        heading={asText(forecast.headline) || "Illustrative Capital Sensitivity Scenarios (Not a Forecast)"}
      >
        <p className={styles.note}>
          Base Basis: {asText(forecast.base_basis_label) || "Unverified Seller Asking Price"}
        </p>
        {disclaimer ? <p className={styles.note}>{disclaimer}</p> : null}
      </ListingBlock>
      {land ? <LandFeasibility land={land} /> : null}
      {scenarios.length > 0 ? (
        <FigureTable label="Illustrative scenarios" headings={SCENARIO_HEADINGS} rows={scenarios.map(scenarioCells)} />
      ) : null}
    </>
  );
}

/** The papers that come with a home's dossier. */
export function AttachmentRows({ intel }: { intel: InstitutionalIntel }) {
  // dossierPapers has already turned role and scope into texts, so only emptiness is left to
  // handle: a paper without either reads "ROLE: DOCUMENT · SCOPE: DOSSIER". The heading is drawn
  // whether or not there are papers.
  return (
    <ListingBlock heading="ATTACHED DOSSIER PACKS & INSTITUTIONAL SCHEDULES">
      <ul className={styles.places}>
        {dossierPapers(intel).map(({ name, role, scope }, at) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: two papers may have one name, and none ever moves
          <li key={at}>
            <strong>{name}</strong>
            <span className={styles.note}>
              ROLE: {(role || "document").toUpperCase()} · SCOPE: {(scope || "dossier").toUpperCase()}
            </span>
            <StatusChip tone="dim">INCLUDED IN HOUSE DOSSIER</StatusChip>
          </li>
        ))}
      </ul>
    </ListingBlock>
  );
}
