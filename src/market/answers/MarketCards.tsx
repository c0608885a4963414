/*
 * Draws the answer to a market question as one card, or as a stack of cards when the payload holds
 * several questions. MarketCards chooses the card by kind and provider, and calls itself for each
 * of several items. The cards read loosely typed payloads through the asText, asList and asRecord
 * helpers, leave figures and their formats to marketFigures, and hand sales to SaleLines and press
 * reports to PubliclyReportedBlock. Registered figures and reported ones thus stay in separate
 * blocks, even within one card.
 */
import { Fragment } from "react";
import { asList, asRecord, asText, isRecord } from "../../session/requests/replyFields";
import { Card, CardSource } from "../../ui/panels/Card";
import { Fact, Facts } from "../../ui/records/Facts";
import { filtersOf, type MarketPayload } from "../data/marketRecords";
import styles from "./MarketCards.module.css";
import { MonthlyActivityTable } from "./MonthlyActivityTable";
import { dayOf, inCapitals, isRegisterEmpty, registerSource, registerStats, scopeLabel } from "./marketFigures";
import { PubliclyReportedBlock } from "./PubliclyReported";
import { SaleLines } from "./SaleLines";

/**
 * This label and the next stand in when the payload brings none of its own.
 */
const ADREC_SOURCE_LABEL = "Source: Abu Dhabi Real Estate Centre (ADREC) public market data";
const ADREC_SAMPLE_LABEL = "Sample of ADREC Recent Sales lines — not a complete or representative record";

/**
 * A kind that isn't listed here gets the title for sales, so a new kind about anything else needs
 * an entry.
 */
const REGISTER_TITLES: Readonly<Record<string, string>> = {
  comps_and_rents: "REGISTERED SALES & EJARI RENTS — DLD + EJARI",
  rents: "REGISTERED RENTS — EJARI CONTRACTS",
};

/**
 * The two sources name the same facts differently; these maps tell SaleLines which member to read
 * for each. In place the order counts: the first name with a text wins, so a project goes before
 * its area or district.
 */
const SALE = {
  day: "instance_date",
  place: ["project_en", "area_en"],
  layout: "rooms_en",
  plan: "is_offplan_en",
  price: "trans_value",
};
const SAMPLE = {
  day: "registration_date",
  place: ["project_name", "district"],
  layout: "property_layout",
  plan: "sale_application_type",
  price: "property_sale_price_aed",
};

/** A note on rooms without what it tells the model. */
const coverageNote = (payload: MarketPayload) =>
  asText(payload.room_coverage_caveat) ||
  asText(payload.room_coverage_note)
    .replace(/do not retry.*$/is, "")
    .trim();

/**
 * Shows the registers' figures with their source or, when nothing matched, a note in place of
 * both. The reported block comes in either case.
 */
function RegisterCard({ data }: { data: MarketPayload }) {
  // The area as the question put it goes before the one in the filters' area member.
  const { requested_area, area } = filtersOf(data);
  const place = inCapitals(requested_area) || inCapitals(area);
  // Only this kind asks both registers, so one can fail while the other answers. Empty texts are
  // filtered out before joining: a failure of the rents alone reads "EJARI RENTS UNAVAILABLE (HTTP
  // 503)" with no stray separator.
  const failures =
    data.kind === "comps_and_rents"
      ? [
          data.comps_error ? `DLD SALES UNAVAILABLE (${asText(data.comps_error)})` : "",
          data.rents_error ? `EJARI RENTS UNAVAILABLE (${asText(data.rents_error)})` : "",
        ].filter(Boolean)
      : [];
  // Decides two places below, the figures and the source line, which must agree: a source under a
  // card without figures would vouch for nothing.
  const isEmpty = isRegisterEmpty(data);
  const rooms = coverageNote(data);
  return (
    <Card title={REGISTER_TITLES[data.kind] ?? "REGISTERED SALES — DLD TRANSACTIONS"} subtitle={place}>
      {failures.length > 0 ? <p className={styles.partial}>PARTIAL REGISTER READ — {failures.join(" · ")}</p> : null}
      {isEmpty ? (
        <p className={styles.note}>
          {isRecord(data.public)
            ? "No matching registered records were found in the House's register. Publicly reported market benchmarks are shown below."
            : "No registered records matched — try the official area name."}
        </p>
      ) : (
        <>
          <Facts className={styles.figures}>
            {registerStats(data).map(({ label, value, leading, note }) => (
              <Fact key={label} label={label} figure leading={leading}>
                {value}
                {note ? <small className={styles.note}>{note}</small> : null}
              </Fact>
            ))}
          </Facts>
          {rooms ? <p className={styles.note}>{rooms}</p> : null}
          {data.kind !== "rents" && asList(data.recent).length > 0 ? (
            <SaleLines label="Latest transactions" sales={data.recent} names={SALE} />
          ) : null}
        </>
      )}
      <PubliclyReportedBlock record={data.public} />
      {isEmpty ? null : (
        <CardSource>
          {registerSource(data)
            .split(" · ")
            .map((part, at, { length }) => (
              <Fragment key={part}>
                <span className={styles.whole}>{at < length - 1 ? `${part} ·` : part}</span>{" "}
              </Fragment>
            ))}
        </CardSource>
      )}
    </Card>
  );
}

/** Abu Dhabi's centre publishes examples; nothing is worked out from them. */
function AbuDhabiSampleCard({ data }: { data: MarketPayload }) {
  // Either record may be absent: without sample lines the list and its warning are left out, and
  // without a day of reading the source line skips "PAGE READ".
  const sample = asRecord(data.sample);
  const read = dayOf(asRecord(data.freshness).collected_at);
  return (
    <Card title="ABU DHABI — NO VERIFIED FIGURES HELD" subtitle={scopeLabel(data)}>
      <p className={styles.text}>
        {asText(data.limitation) || "The House holds no verified Abu Dhabi figures for this request."}
      </p>
      {asList(sample.lines).length > 0 ? (
        <div className={styles.reported}>
          <h3 className={styles.label}>{inCapitals(sample.label) || ADREC_SAMPLE_LABEL.toUpperCase()}</h3>
          <SaleLines label="Examples of sales" sales={sample.lines} names={SAMPLE} />
          <p className={styles.note}>
            Dated examples only — ADREC's page does not return a complete set; these lines are never totalled, averaged
            or typical.
          </p>
        </div>
      ) : null}
      <PubliclyReportedBlock record={data.public} />
      <CardSource>
        <span className={styles.leading}>{asText(data.source_label) || ADREC_SOURCE_LABEL}</span>
        {[read && `PAGE READ ${read}`, asText(data.disclaimer)].map((told) => told && ` · ${told}`)}
      </CardSource>
    </Card>
  );
}

/**
 * Here the payload itself is the reported record, so it goes whole to the block, not its public
 * member. With only the emirate Sharjah given, the title begins with SHARJAH and the subtitle is
 * just MONTHLY.
 */
function PublicMarketCard({ data }: { data: MarketPayload }) {
  const area = inCapitals(data.area) || inCapitals(filtersOf(data).area);
  const about = [area, inCapitals(data.focus) || "MONTHLY"].filter(Boolean).join(" · ");
  return (
    <Card title={`${inCapitals(data.emirate) || "UAE"} — PUBLICLY REPORTED MARKET INTELLIGENCE`} subtitle={about}>
      <PubliclyReportedBlock record={data} />
    </Card>
  );
}

function UnavailableNotice({ data }: { data: MarketPayload }) {
  const filters = filtersOf(data);
  // Each name is looked up in the payload first and in its filters second, and the empty ones are
  // dropped: area "JVC" and rooms "2" without an emirate give "JVC · 2".
  const asked = ["area", "rooms", "emirate"].map((name) => asText(data[name]) || asText(filters[name])).filter(Boolean);
  return <p className={styles.partial}>REGISTERED MARKET DATA UNAVAILABLE — {asked.join(" · ") || "Requested area"}</p>;
}

/** What the registers and the press say of the market. It says as plainly what the House doesn't hold. */
export function MarketCards({ data }: { data: MarketPayload | null | undefined }) {
  if (!data) return null;
  const items = asList(data.items).filter(isRecord) as MarketPayload[];
  // Two or more items get a card each; otherwise the payload is drawn by its own kind further
  // down.
  if (items.length > 1) {
    // The reports for several questions come in one list beside the items and are matched to them
    // by position. An item that has its own public record keeps it.
    const reported = asList(asRecord(data.public).items);
    return (
      <div className={styles.cards}>
        {items.map((item, at) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: in the order asked
          <MarketCards key={at} data={item.public || !reported[at] ? item : { ...item, public: reported[at] }} />
        ))}
      </div>
    );
  }
  // The order of these checks matters. An error has no figures to draw, so it goes first. The
  // provider goes before the kind, because Abu Dhabi's examples can come as "comps" and would
  // otherwise land in RegisterCard, which presents registered figures. Any kind not named here
  // ends there too.
  if (data.kind === "error") return <UnavailableNotice data={data} />;
  if (data.provider === "ADREC_PUBLIC") return <AbuDhabiSampleCard data={data} />;
  if (data.kind === "public") return <PublicMarketCard data={data} />;
  return data.kind === "trend" ? <MonthlyActivityTable data={data} /> : <RegisterCard data={data} />;
}
