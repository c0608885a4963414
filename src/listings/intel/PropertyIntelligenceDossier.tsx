/*
 * Shows the evidence on a home as status chips, four headline cards and a set of tabs.
 * valuationShown and yieldShown first decide what may be shown, and the cards and tabs share their
 * results, so a figure withheld above is withheld below too. The selected tab and the fold of the
 * excluded records are held here, because only the selected tab's content is mounted. The listing
 * itself is optional and serves the nearby tab and the galleries.
 */
import { useState } from "react";
import { asRecord, asText } from "../../session/requests/replyFields";
import { Tabs } from "../../ui/panels/Tabs";
import { StatusChip } from "../../ui/primitives/StatusChip";
import { ListingBlock } from "../ListingBlock";
import { formatAedAmount } from "../listingFormats";
import type { ListingRecord } from "../listingRecord";
import { ListingMediaGallery } from "../media/ListingMediaGallery";
import { displayListingValue } from "./displayListingValue";
import { evidenceRecords, grouped, valuationShown, yieldShown } from "./evidenceRows";
import { AttachmentRows, NearbyTab, SensitivityTab, ValuationTab, YieldTab } from "./evidenceTabs";
import { IntelMetricCard } from "./IntelMetricCard";
import { type InstitutionalIntel, locationOf } from "./institutionalIntel";
import styles from "./PropertyIntelligenceDossier.module.css";

/**
 * The ids make up TabId, and each needs its own branch in the panel below. An id without one still
 * compiles but opens an empty panel.
 */
const TABS = [
  { id: "nearby", label: "Location & Nearby Amenities" },
  { id: "valuation", label: "DLD Evidence & Valuation" },
  { id: "roi", label: "Rental Yield & Ejari" },
  { id: "forecast", label: "Illustrative Capital Sensitivity" },
  { id: "attachments", label: "Floor Plans & Dossier Pack" },
] as const;
type TabId = (typeof TABS)[number]["id"];

/**
 * Keyed by asset_mode. Any other mode, or none, is headed "READY PROPERTY". The lookup goes
 * through Object.hasOwn because a mode such as "constructor" would otherwise find an inherited
 * member of the object.
 */
const ASSETS: Readonly<Record<string, string>> = {
  land: "LAND / DEVELOPMENT PLOT",
  off_plan: "OFF-PLAN DEVELOPMENT",
};

interface PropertyIntelligenceDossierProps {
  intel: InstitutionalIntel | undefined;
  /** The home that it is about. */
  d?: ListingRecord;
  /** The galleries stand around it already. */
  hideMedia?: boolean;
}

/** What the House knows of a home. What its evidence doesn't carry is said to be missing, never filled in. */
export function PropertyIntelligenceDossier({ intel, d, hideMedia = false }: PropertyIntelligenceDossierProps) {
  const [tab, setTab] = useState<TabId>("nearby");
  // Kept here and not in ValuationTab, which unmounts when another tab is chosen and would come
  // back unfolded.
  const [excludedOpen, setExcludedOpen] = useState(true);
  // An empty record counts as no evidence, so no block is drawn. This return has to stay below the
  // hooks, which React needs to run in the same order on every render.
  if (!intel || Object.keys(intel).length === 0) return null;

  // Besides the heading, the mode decides whether the sensitivity tab gets land_intelligence: it
  // is passed for "land" alone, and null otherwise.
  const mode = asText(intel.asset_mode);
  const valuation = valuationShown(intel);
  // A null value means that the estimate is withheld; the chip and the card then both show
  // valuation.withheld. The test is for null, so a value of 0 would count as an estimate. Weighted
  // and median PSF appear only beside a shown value, and a missing median repeats the weighted
  // figure. Without them the note counts the comparables, such as "2 qualifying spot sale comp(s)
  // of 3 required".
  const { value, level, weighted_psf_aed: weighted, median_raw_psf_aed: median } = valuation;
  // isShown governs the whole rental card. A gross yield of 6.5 with a net of 5 reads "6.5% Gross
  // · 5% Net", and the net part drops out when undefined. Without an estimated rent the note falls
  // back to rent.why.
  const rent = yieldShown(intel);
  const forecast = asRecord(intel.forecast);
  // Independent of the valuation: records can be verified while the estimate is still withheld for
  // want of comparables.
  const isVerified = valuation.evidence_status === "verified_dld_records";
  // With the empty fallback a missing summary leaves no paragraph, where the default would print a
  // lone dash.
  const summary = displayListingValue(intel.ai_intelligence_summary, "");
  return (
    <ListingBlock
      heading={`ZORV QENT INSTITUTIONAL INTELLIGENCE DOSSIER · ${(Object.hasOwn(ASSETS, mode) && ASSETS[mode]) || "READY PROPERTY"}`}
    >
      <div className={styles.badges}>
        <StatusChip tone={isVerified ? "green" : "dim"}>
          EVIDENCE: {isVerified ? "VERIFIED DLD RECORDS" : "NO DLD RECORDS"}
        </StatusChip>
        <StatusChip tone={value === null ? "dim" : "green"}>
          {value === null
            ? valuation.withheld
            : `${valuation.positioning_label ?? "MODEL ESTIMATE"} · ${level} CONFIDENCE`}
        </StatusChip>
      </div>
      {summary ? <p className={styles.summary}>{summary}</p> : null}
      <dl className={styles.metrics}>
        <IntelMetricCard
          label="HOUSE Comparable Valuation"
          accent="gold"
          value={value === null ? valuation.withheld : formatAedAmount(value)}
          sub={valuation.band ? `Band: ${valuation.band} (${level})` : valuation.why}
        />
        <IntelMetricCard
          label="Ask vs Comparable PSF"
          value={valuation.ask_psf_aed === undefined ? "—" : `AED ${grouped(valuation.ask_psf_aed)}/sqft`}
          sub={
            value !== null && weighted
              ? `Weighted PSF: AED ${grouped(weighted)}/sqft · Median: AED ${grouped(median ?? weighted)}/sqft`
              : `${valuation.count} qualifying spot sale comp(s) of ${valuation.least} required`
          }
        />
        <IntelMetricCard
          label="Rental Return (ROI)"
          accent={rent.isShown ? "green" : "muted"}
          value={
            rent.isShown
              ? `${rent.gross_yield_pct}% Gross${rent.net_yield_pct === undefined ? "" : ` · ${rent.net_yield_pct}% Net`}`
              : "Insufficient Verified Rental Evidence"
          }
          sub={
            rent.isShown && rent.estimated_annual_rent_aed
              ? `Est. Rent: ${formatAedAmount(rent.estimated_annual_rent_aed)}/yr (${rent.contracts_matched ?? 0} Ejari Comps)`
              : rent.why
          }
        />
        <IntelMetricCard
          label="Illustrative Capital Sensitivity"
          accent="gold"
          value={
            evidenceRecords(forecast, "scenarios").length > 0
              ? "3% / 5% / 7% p.a. Scenarios"
              : "Illustrative Scenarios Only"
          }
          sub={asText(forecast.base_basis_label) || "Illustrative Capital Sensitivity Scenarios (Not a Forecast)"}
        />
      </dl>
      <Tabs label="Evidence" tabs={TABS} selected={tab} onSelect={setTab}>
        <div className={styles.tab}>
          {tab === "nearby" ? <NearbyTab location={locationOf(intel).given} listing={d} /> : null}
          {tab === "valuation" ? (
            <ValuationTab shown={valuation} excludedOpen={excludedOpen} onToggleExcluded={setExcludedOpen} />
          ) : null}
          {tab === "roi" ? <YieldTab shown={rent} /> : null}
          {tab === "forecast" ? (
            <SensitivityTab forecast={forecast} land={mode === "land" ? asRecord(intel.land_intelligence) : null} />
          ) : null}
          {tab === "attachments" ? (
            <>
              {d && !hideMedia ? (
                <>
                  <ListingBlock heading="ARCHITECTURAL FLOOR PLANS & LAYOUTS">
                    <ListingMediaGallery d={d} filterRole="floor_plan" />
                  </ListingBlock>
                  <ListingBlock heading="PROPERTY PHOTOGRAPHY GALLERY">
                    <ListingMediaGallery d={d} filterRole="photo" />
                  </ListingBlock>
                </>
              ) : null}
              <AttachmentRows intel={intel} />
            </>
          ) : null}
        </div>
      </Tabs>
    </ListingBlock>
  );
}
