/*
 * Shows how well founded a land assessment is, from the lists that auditOf draws out of it. Facts
 * and assumptions keep their headings even when empty and then show a sentence instead, while
 * missing items, sources and inputs disappear when there are none. Entries may be plain values or
 * records, so VerifiedFact and StatedAssumption check the shape first and pick the best field by
 * preference. Entries and Chips lay out the results.
 */
import type { ReactNode } from "react";
import { firstGiven, isRecord } from "../../session/requests/replyFields";
import styles from "./LandOpportunityDossier.module.css";
import { LandChip, LandPart } from "./LandPart";
import { type AssessedLand, auditOf } from "./landAssessment";
import { displayValue } from "./looseValues";

/** What of the assessment is proven, and what is only assumed. */
export function LandAuditTab({ land }: { land: AssessedLand }) {
  // A missing item that is a record is shown by its field or else its message; anything else, or a
  // record with neither, goes to displayValue whole.
  const { facts, assumptions, missing, sources, inputs } = auditOf(land);
  const known = Object.entries(inputs);
  return (
    <>
      <LandPart heading={`VERIFIED FACTS (${facts.length})`} tone="green">
        {facts.length > 0 ? (
          <Entries items={facts} show={(fact) => <VerifiedFact fact={fact} />} />
        ) : (
          <p>No document-verified facts recorded yet.</p>
        )}
      </LandPart>
      <LandPart heading={`STATED ASSUMPTIONS / BENCHMARK INPUTS (${assumptions.length})`} tone="amber">
        {assumptions.length > 0 ? (
          <Entries items={assumptions} show={(assumption) => <StatedAssumption assumption={assumption} />} />
        ) : (
          <p>All active inputs are backed by primary documents.</p>
        )}
      </LandPart>
      {missing.length > 0 ? (
        <LandPart heading="MISSING INFORMATION / REQUIRED FOR FINAL SIGN-OFF" tone="red">
          <Entries
            items={missing}
            show={(item) => `• ${displayValue((isRecord(item) && firstGiven(item, "field", "message")) || item)}`}
          />
        </LandPart>
      ) : null}
      {sources.length > 0 ? (
        <LandPart heading={`EVIDENCE SOURCES (${sources.length})`}>
          <Chips texts={sources.map((source) => displayValue(source))} />
        </LandPart>
      ) : null}
      {known.length > 0 ? (
        <LandPart heading="CALCULATION INPUTS AUDIT">
          <Chips texts={known.map(([name, value]) => `${name}: ${displayValue(value)}`)} />
        </LandPart>
      ) : null}
    </>
  );
}

/**
 * The record { field: "Plot", source: "DLD", evidence_doc: "deed.pdf" } has no value or detail, so
 * it reads "Plot: Verified" with "Source: DLD · deed.pdf" after it.
 */
function VerifiedFact({ fact }: { fact: unknown }) {
  if (!isRecord(fact)) return displayValue(fact);
  // The empty fallback lets filter drop an absent origin, so no stray separator is left and the
  // source line vanishes when both are absent.
  const origins = [fact.source, fact.evidence_doc].map((origin) => displayValue(origin, "")).filter(Boolean);
  return (
    <>
      <strong>{displayValue(firstGiven(fact, "field", "label"), "Fact")}:</strong>{" "}
      {displayValue(firstGiven(fact, "value", "detail"), "Verified")}
      {origins.length > 0 ? <small>Source: {origins.join(" · ")}</small> : null}
    </>
  );
}

/**
 * The assumption field can serve as name or as value. In { field: "Exit price", assumption: "AED
 * 2,400" } the field takes the name, so the assumption becomes the value; with no name or value
 * field at all, the whole record is shown as the value.
 */
function StatedAssumption({ assumption }: { assumption: unknown }) {
  if (!isRecord(assumption)) return displayValue(assumption);
  const basis = displayValue(assumption.basis, "");
  return (
    <>
      <strong>{displayValue(firstGiven(assumption, "field", "assumption", "label"), "Assumption")}:</strong>{" "}
      {displayValue(firstGiven(assumption, "value", "detail", "assumption") ?? assumption)}
      {basis ? <small>Basis: {basis}</small> : null}
    </>
  );
}

/**
 * The caller's show decides how an item looks, so one list serves facts, assumptions and missing
 * items alike.
 */
const Entries = ({ items, show }: { items: readonly unknown[]; show: (item: unknown) => ReactNode }) => (
  <ul className={styles.entries}>
    {items.map((item, at) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: two entries may read the same, and none moves
      <li key={at}>{show(item)}</li>
    ))}
  </ul>
);

const Chips = ({ texts }: { texts: readonly string[] }) => (
  <div className={styles.chips}>
    {texts.map((text, at) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: two may read the same, and none moves
      <LandChip key={at}>{text}</LandChip>
    ))}
  </div>
);
