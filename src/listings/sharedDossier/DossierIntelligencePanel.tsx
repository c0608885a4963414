/*
 * Lays out a property's intelligence record as a strip about its origin followed by cards, leaving
 * out the parts that the record has nothing for. The helpers of intelligenceCards turn the record
 * into card data, and the components here only draw it. The strip can ask for fresh intelligence:
 * through the host when that brings its own refresh, else by a request whose result goes up
 * through onIntelRefreshed. Nothing here keeps the intelligence, so the new figures appear once
 * the host passes them back in as intel.
 */
import { useEffect, useState } from "react";
import { ForecastCard } from "../../market/forecast/ForecastCard";
import { HouseRefusal } from "../../session/requests/askHouse";
import { asList, asRecord, asText, isRecord, type ReplyRecord } from "../../session/requests/replyFields";
import { getStoredToken } from "../../session/sessionStore";
import type { AreaUnit } from "../../ui/formats/areaPrices";
import { InventoryChip } from "../../ui/primitives/InventoryChip";
import { WordButton } from "../../ui/primitives/WordButton";
import { useSingleAction } from "../../ui/timing/useSingleAction";
import { displayListingValue } from "../intel/displayListingValue";
import { IntelMetricCard } from "../intel/IntelMetricCard";
import type { InstitutionalIntel } from "../intel/institutionalIntel";
import { ListingBlock } from "../ListingBlock";
import styles from "./DossierIntelligencePanel.module.css";
import { requestIntelligence } from "./dossierRequests";
import { assetCards, constructionOf, type EvidenceCard, marketCards } from "./intelligenceCards";

interface DossierIntelligencePanelProps {
  intel?: InstitutionalIntel | null;
  /** The dossier is still fetching it. */
  loading?: boolean;
  listingRef?: string;
  /** The member's seat, as the host names it. */
  audience?: string;
  areaUnit?: AreaUnit;
  /** Refreshes in place of the panel's own request. */
  onRefreshIntel?: () => unknown;
  onIntelRefreshed?: (intel: InstitutionalIntel) => void;
}

/**
 * How long a notice of the strip stays, in milliseconds: 3 seconds.
 */
const NOTICE_MS = 3000;

/** What the House knows of a property, a card for each kind of evidence that there is. */
export function DossierIntelligencePanel({
  intel,
  loading = false,
  areaUnit = "sqft",
  ...refresh
}: DossierIntelligencePanelProps) {
  // Only a first load takes the panel's place. While intel is there, a later load leaves the cards
  // and the strip standing.
  if (loading && !intel) {
    return (
      <ListingBlock heading="QENT INTELLIGENCE">
        <p className={styles.note}>Hydrating DLD comparable valuation and Ejari rental intelligence...</p>
      </ListingBlock>
    );
  }
  const known = asRecord(intel);
  // The empty fallback makes a missing summary falsy, which drops its whole block below.
  const summary = displayListingValue(known.ai_intelligence_summary, "");
  const construction = constructionOf(known);
  // The nested matrix goes first. The one at the top level counts only where the nested one is
  // null or undefined, and whatever isn't a record is left out further down.
  const matrix = asRecord(known.investment_intelligence).advisory_matrix ?? known.advisory_matrix;
  return (
    <div className={styles.panel}>
      <ProvenanceStrip intel={known} {...refresh} />
      {summary ? (
        <ListingBlock heading="EXECUTIVE INTELLIGENCE BRIEF">
          <p className={styles.summary}>{summary}</p>
        </ListingBlock>
      ) : null}
      {assetCards(known, areaUnit).map((card) => (
        <FigureCard key={card.heading} {...card} />
      ))}
      {construction ? <ConstructionCard {...construction} /> : null}
      {marketCards(known).map((card) => (
        <FigureCard key={card.heading} {...card} />
      ))}
      {isRecord(matrix) ? <AdvisoryMatrix matrix={matrix} /> : null}
      {isRecord(known.forecast) ? (
        <ListingBlock heading="CAPITAL APPRECIATION TRAJECTORY">
          <ForecastCard payload={known.forecast} />
        </ListingBlock>
      ) : null}
    </div>
  );
}

/**
 * The panel's own props, except that the intelligence must be there: the panel passes on the
 * record that it has already read, never null.
 */
type ProvenanceStripProps = Omit<DossierIntelligencePanelProps, "intel" | "loading" | "areaUnit"> & {
  intel: InstitutionalIntel;
};

function ProvenanceStrip(props: ProvenanceStripProps) {
  const { intel, listingRef = "", audience = "broker", onRefreshIntel, onIntelRefreshed } = props;
  const [notice, setNotice] = useState("");
  const [run, refreshing] = useSingleAction();

  // The countdown waits until the refresh is over, so a notice set during it still gets its full
  // time. The cleanup stops the old timer when the notice changes or the strip goes, or else it
  // could wipe a newer notice too early.
  useEffect(() => {
    if (!notice || refreshing) return;
    const timer = setTimeout(() => setNotice(""), NOTICE_MS);
    return () => clearTimeout(timer);
  }, [notice, refreshing]);

  // The host's refresh takes the place of the request here and sets no notice on success. Without
  // it, a request is made only with a stored token; with neither, the press ends quietly. The old
  // notice is cleared first, so the same words appearing again count as a change and start a new
  // countdown.
  const refreshDossierIntelligence = async () => {
    if (!listingRef) return;
    setNotice("");
    try {
      if (onRefreshIntel) await onRefreshIntel();
      else if (getStoredToken()) {
        const refreshed = await requestIntelligence(listingRef, audience);
        if (refreshed) onIntelRefreshed?.(refreshed);
        setNotice("Intelligence updated");
      }
    } catch (failure) {
      // What the House refuses stays as it is. Whoever refreshes in its place may fail in any way.
      const isRefused = !onRefreshIntel && failure instanceof HouseRefusal && failure.status;
      // A refusal with a status, such as 403, adds no notice when the request was the strip's own.
      // A refusal without one, another kind of failure, or whatever the host's refresh throws
      // shows "Refresh pending". The failure goes no further than this.
      if (!isRefused) setNotice("Refresh pending");
    }
  };

  const stage = asText(intel.materialisation_stage);
  // Sixteen characters keep an ISO time to the minute: "2027-05-01T09:30:00Z" becomes
  // "2027-05-01T09:30".
  return (
    <div className={styles.strip}>
      <InventoryChip tone="gold">{asText(intel.registry_source) || "DLD / EJARI REGISTERED"}</InventoryChip>
      {stage ? <InventoryChip>{stage.toUpperCase()}</InventoryChip> : null}
      <span className={styles.freshness}>FRESHNESS: {asText(intel.computed_at).slice(0, 16) || "LIVE INDEX"}</span>
      <span role="status" className={styles.notice}>
        {notice}
      </span>
      {listingRef ? (
        <WordButton longest="REFRESH INTEL" disabled={refreshing} onClick={() => run(refreshDossierIntelligence)}>
          {refreshing ? "REFRESHING…" : "REFRESH INTEL"}
        </WordButton>
      ) : null}
    </div>
  );
}

/**
 * Labels serve as keys, so two figures of one card mustn't share one. The same holds for the
 * headings of the cards in the panel's lists.
 */
function FigureCard({ heading, badge, figures, note }: EvidenceCard) {
  return (
    <ListingBlock
      heading={heading}
      right={badge ? <InventoryChip tone={badge.isVerified ? "green" : "amber"}>{badge.label}</InventoryChip> : null}
    >
      <dl className={styles.figures}>
        {figures.map((figure) => (
          <IntelMetricCard key={figure.label} {...figure} />
        ))}
      </dl>
      {note ? <p className={styles.note}>{note}</p> : null}
    </ListingBlock>
  );
}

function ConstructionCard({
  percent,
  handover,
  escrow,
  risk,
  isLowRisk,
}: NonNullable<ReturnType<typeof constructionOf>>) {
  // Only the bar is held between 0 and 100; the words give the figure as it came. With 104 the
  // text says 104% and the bar is full.
  return (
    <ListingBlock heading="CONSTRUCTION & RERA ESCROW AUDIT">
      <div className={styles.progress}>
        <span>RERA AUDITED PROGRESS: {percent}%</span>
        <span>HANDOVER: {handover}</span>
        <progress max={100} value={Math.min(100, Math.max(0, percent))} aria-label="RERA audited progress" />
      </div>
      {escrow || risk ? (
        <div className={styles.chips}>
          {escrow ? <InventoryChip tone="gold">ESCROW: {escrow}</InventoryChip> : null}
          {risk ? <InventoryChip tone={isLowRisk ? "green" : "amber"}>DELIVERY RISK: {risk}</InventoryChip> : null}
        </div>
      ) : null}
    </ListingBlock>
  );
}

/**
 * Heading and member of the matrix, in the order of the columns. "as const" keeps the names as
 * literals and each entry a pair.
 */
const COLUMNS = [
  ["◆ KEY STRENGTHS", "strengths"],
  ["⚠ RISK VULNERABILITIES", "risks"],
  ["★ VALUE-ADD OPPORTUNITIES", "opportunities"],
] as const;

function AdvisoryMatrix({ matrix }: { matrix: ReplyRecord }) {
  return (
    <ListingBlock heading="INSTITUTIONAL ADVISORY MATRIX">
      <div className={styles.matrix}>
        {COLUMNS.map(([heading, name]) => {
          // Points that come to no text are dropped here, so they leave no empty bullets.
          const points = asList(matrix[name])
            .map((point) => displayListingValue(point, ""))
            .filter(Boolean);
          // The text of a point is its key, so repeated points are merged first. A column without
          // points keeps its heading.
          return (
            <section key={name}>
              <h4>{heading}</h4>
              <ul>
                {[...new Set(points)].map((point) => (
                  <li key={point}>· {point}</li>
                ))}
              </ul>
            </section>
          );
        })}
      </div>
    </ListingBlock>
  );
}
