/*
 * Holds the dossier's tabs that mostly show facts: valuation, rent, financing and commute. They
 * draw from the property that the dossier has loaded and show a dash for what isn't known yet. The
 * overview can also start a change, through the state handed to it or through onDispose. The
 * commute is loaded by a hook apart from its tab, so the dossier can hold the answer while other
 * tabs are open.
 */
import { useState } from "react";
import { type Loaded, useLoaded } from "../../session/loading/useLoaded";
import { asList, asRecord, asText, firstGiven, isGiven, type ReplyRecord } from "../../session/requests/replyFields";
import { ConfirmBox } from "../../ui/dialogs/ConfirmBox";
import { deviceFigure, formatPortfolioAed, formatPortfolioPercent } from "../../ui/formats/moneyText";
import { Part } from "../../ui/panels/Part";
import { ErrorStrip } from "../../ui/primitives/ErrorStrip";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { WordButton } from "../../ui/primitives/WordButton";
import { Fact, Facts } from "../../ui/records/Facts";
import { FigureTable } from "../../ui/tables/FigureTable";
import type { ManagedProperty } from "../book/managedPropertyRecords";
import { debtOf, known, loanToValueOf, rentOf, worthOf } from "../book/propertyFigures";
import { clientRealEstateApi } from "../book/realEstateApi";
import styles from "./dossier.module.css";
import type { ManagedPropertyState } from "./useManagedProperty";

/** What the register says it is worth, and how far the building has come. */
export function OverviewTab({ state, onDispose }: { state: ManagedPropertyState; onDispose: () => void }) {
  // Whether the question about the transition is open; the change itself starts with its Confirm
  // button.
  const [isAsking, setAsking] = useState(false);
  const { property } = state;
  // Undefined while the property is loading or its worth isn't known, which is different from a
  // worth of 0.
  const value = property && worthOf(property);
  const size = property?.size_sqft;
  // Writes a share of the worth. The && passes undefined and 0 on as they are, so that known can
  // tell a missing worth from none. A worth of 1,000,000 gives a band from 950,000 to 1,050,000.
  const money = (share: number) => known(value && value * share, formatPortfolioAed);
  return (
    <>
      <Part title="DUBAI LAND DEPARTMENT LIVE VALUATION BENCHMARK">
        <Facts className={styles.pairs}>
          <Fact label="VALUATION" figure leading>
            {money(1)}
          </Fact>
          <Fact label="RATE PER SQ FT" figure>
            {size && value !== undefined ? `AED ${deviceFigure(value / size)} / sq ft` : "—"}
          </Fact>
        </Facts>
        <p className={styles.note}>
          80% Confidence Band: {money(0.95)} – {money(1.05)}
        </p>
      </Part>
      {property?.category === "off_plan" ? (
        <Part
          title="OFF-PLAN ESCROW & HANDOVER STATUS"
          actions={
            <WordButton disabled={state.busy} onClick={() => setAsking(true)}>
              Transition to Completed →
            </WordButton>
          }
        >
          {isAsking ? (
            <ConfirmBox
              confirmLabel="Confirm"
              onCancel={() => setAsking(false)}
              onConfirm={() => {
                // The question closes whatever comes of the change, so a failed transition has to
                // be asked for again with the button above.
                setAsking(false);
                state.transitionToCompleted();
              }}
            >
              Confirm transition of this off-plan asset to Completed status? This enables Ejari tenancy management and
              occupancy tracking.
            </ConfirmBox>
          ) : null}
          <Facts className={styles.pairs}>
            <Fact label="Developer">{property.developer_name || "—"}</Fact>
            <Fact label="Escrow Bank">{property.escrow_bank || "—"}</Fact>
            <Fact label="Escrow Account">{property.escrow_account || "—"}</Fact>
            <Fact label="Anticipated Handover">{property.anticipated_handover_date || "—"}</Fact>
          </Facts>
        </Part>
      ) : null}
      <Part>
        <div>
          <PortalButton disabled={state.busy} onClick={onDispose}>
            Instruct Confidential House Disposal
          </PortalButton>
        </div>
      </Part>
    </>
  );
}

/** The rent that comes in. What is due soon stands in the asset book, with all other dues. */
export function CashflowsTab({ property }: { property?: ManagedProperty }) {
  // A rent of 0 is shown as a dash, like one that isn't known.
  const rent = property && rentOf(property);
  return (
    <Part title="RENT & CHEQUES">
      <Facts>
        <Fact label="ANNUAL CONTRACT RENT" figure>
          {rent ? formatPortfolioAed(rent) : "—"}
        </Fact>
      </Facts>
      <p className={styles.note}>Cheques due within 90 days stand in the asset book, among its obligations.</p>
    </Part>
  );
}

/**
 * In percent, and still within bounds itself: 65 stays gold, 65.1 turns red.
 */
const HIGH_LTV = 65;

/**
 * Tells a home that isn't loaded from one without a loan: the first has a dash for its lender, the
 * second "Unleveraged / Cash". An interest rate of 0 is shown as a dash.
 */
export function FinancingTab({ property }: { property?: ManagedProperty }) {
  // Undefined until it can be worked out; the colour below then takes it as 0 and stays gold.
  const ltv = property && loanToValueOf(property);
  const rate = property?.financing?.interest_rate_pct;
  return (
    <Part title="DEBT COVENANTS & LEVERAGE METRICS">
      <Facts className={styles.pairs}>
        <Fact label="LOAN OUTSTANDING" figure>
          {property ? formatPortfolioAed(debtOf(property)) : "—"}
        </Fact>
        <Fact label="LOAN-TO-VALUE (LTV)" figure>
          <span className={(ltv ?? 0) > HIGH_LTV ? styles.red : styles.gold}>{known(ltv, formatPortfolioPercent)}</span>
        </Fact>
        <Fact label="LENDER INSTITUTION">
          {property ? property.financing?.lender_name || "Unleveraged / Cash" : "—"}
        </Fact>
        <Fact label="INTEREST RATE" figure>
          {rate ? `${rate}%` : "—"}
        </Fact>
      </Facts>
    </Part>
  );
}

/**
 * Said both when loading fails without better words and when the answer has no destinations.
 */
const UNAVAILABLE = "Connectivity index unavailable for this property location.";

/**
 * Makes one row of the table, so its order must match the headings: destination, drive, transit. A
 * drive of 25 minutes over 18 km becomes "25 mins (18 km)". A distance without a drive time is
 * left out, and a missing time leaves its cell empty.
 */
function wayOf(given: unknown) {
  const way = asRecord(given);
  const minutes = (value: unknown) => (isGiven(value) ? `${value} mins` : "");
  const drive = minutes(firstGiven(way, "drive_time_minutes", "drive_mins"));
  return [
    asText(way.destination),
    drive && isGiven(way.distance_km) ? `${drive} (${way.distance_km} km)` : drive,
    minutes(firstGiven(way, "transit_minutes", "transit_mins")),
  ];
}

/**
 * The second name is read when the first is absent or null; an empty list of destinations stays
 * empty and isn't replaced by travel_times.
 */
const waysOf = (reply: ReplyRecord) => asList(reply.destinations ?? reply.travel_times);

/** How long the ways are from there, once somebody wants to know. */
export const useConnectivity = (id: string, isAsked: boolean) =>
  useLoaded(isAsked ? id : null, (signal) => clientRealEstateApi.fetchConnectivity(id, signal), {
    otherwise: UNAVAILABLE,
  });

export function ConnectivityTab({ answer, loading, error, reload }: Loaded<ReplyRecord>) {
  // Empty as long as there is no answer. That is why loading and error are checked first below:
  // otherwise a slow or failed request would read as a place without connectivity.
  const ways = waysOf(answer ?? {});
  return (
    <Part title="GEO-COMMUTE & HUB CONNECTIVITY">
      {loading ? (
        <p role="status" className={styles.note}>
          Calculating drive and transit times...
        </p>
      ) : error ? (
        <ErrorStrip onRetry={() => void reload()}>{error}</ErrorStrip>
      ) : ways.length > 0 ? (
        <FigureTable label="Ways" headings={["DESTINATION", "DRIVE", "TRANSIT"]} rows={ways.map(wayOf)} />
      ) : (
        <p className={styles.note}>{UNAVAILABLE}</p>
      )}
    </Part>
  );
}
