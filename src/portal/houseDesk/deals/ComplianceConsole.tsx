/*
 * Shows the clients whose KYC is under review and lets the officer verify or escalate each of
 * them. The queue is worked out on every render from two lists in the book, the clients and the
 * ids already escalated. The buttons don't touch any local state: they call the deal actions with
 * the book and the client's id, and the screen follows when the book's lists change.
 */
import { KeyFigure, KeyFigures } from "../../../portfolio/book/KeyFigures";
import { DiamondList } from "../../../ui/lists/DiamondList";
import { Part } from "../../../ui/panels/Part";
import { PortalButton } from "../../../ui/primitives/PortalButton";
import { SpacedLabel } from "../../../ui/primitives/SpacedLabel";
import { StatusChip } from "../../../ui/primitives/StatusChip";
import type { DeskBook } from "../deskBook";
import { useBook } from "../useBook";
import { escalateClient, verifyClient } from "./dealActions";
import styles from "./deals.module.css";

/**
 * These rows are constants, shown alike under each client in the queue and not read from the
 * client's record. `as const` keeps every row a fixed triple of literals, so label, result and
 * tone keep their own types when taken apart. The label is also the React key and has to stay
 * distinct.
 */
const SCREENING = [
  ["Sanctions (UN · UAE local · OFAC/EU/UK)", "CLEAR", "green"],
  ["PEP status", "NOT A PEP", "green"],
  ["Adverse media", "1 LOW-RELEVANCE ITEM", "amber"],
  ["Source of funds", "BANK LETTER RECEIVED", "green"],
] as const;

const STANDING_RULES = [
  "Settlement by bank transfer — the AED 55,000 cash DPMSR trip-wire is designed out, not monitored around.",
  "Real estate: CDD on BOTH buyer and seller; REAR assessment on every closing; source-of-funds file per flip (the pattern draws scrutiny — the file answers it).",
  "STR filing and EDD sign-off are MLRO decisions. The engine prepares; it never files.",
  "5-year record retention on every screening, decision, and rationale — the ledger is the audit trail.",
];

/** Whom the House's reporting officer has to look at. */
export function ComplianceConsole({ book }: { book: DeskBook }) {
  // Each selector returns one list of the book as it stands; the filtering happens below, outside
  // the selector.
  const clients = useBook(book, (record) => record.clients);
  // Escalation is held apart from `kyc`, so a client can be under review and escalated at once.
  // Such a row shows the red chip beside the amber one and its escalate button is disabled, while
  // the sign-off can still be pressed.
  const escalated = useBook(book, (record) => record.escalated);
  // Only the exact text "REVIEW" counts. Of three clients with `kyc` "REVIEW", null and "review",
  // the first alone is queued.
  const queue = clients.filter(({ kyc }) => kyc === "REVIEW");
  return (
    <>
      <p className={styles.heading}>
        <SpacedLabel>Compliance · MLRO console · goAML-aligned</SpacedLabel>
      </p>
      <Part>
        <KeyFigures className={styles.figures}>
          <KeyFigure label="Screenings run · 30d">212</KeyFigure>
          <KeyFigure label="STR / DPMSR filed">0</KeyFigure>
          <KeyFigure label="Cash ≥ AED 55k trip-wires">0 · bank transfer enforced</KeyFigure>
        </KeyFigures>
      </Part>
      <Part title="KYC review queue">
        {queue.length === 0 ? <p className={styles.quiet}>Queue clear. All principals verified.</p> : null}
        {queue.map(({ id, name }) => (
          <section key={id} aria-label={name} className={styles.review}>
            <p className={styles.line}>
              <span className={styles.id}>{id}</span>
              <span className={styles.name}>{name}</span>
              {escalated.includes(id) ? <StatusChip tone="red">WITH THE MLRO</StatusChip> : null}
              <StatusChip tone="amber">REVIEW</StatusChip>
            </p>
            <dl className={styles.screening}>
              {SCREENING.map(([label, result, tone]) => (
                <div key={label}>
                  <dt>{label}</dt>
                  <dd>
                    <StatusChip plain tone={tone}>
                      {result}
                    </StatusChip>
                  </dd>
                </div>
              ))}
            </dl>
            <div className={styles.acts}>
              <PortalButton small onClick={() => verifyClient(book, id)}>
                MLRO sign-off · verify
              </PortalButton>
              <PortalButton small danger disabled={escalated.includes(id)} onClick={() => escalateClient(book, id)}>
                Escalate · file STR
              </PortalButton>
            </div>
          </section>
        ))}
      </Part>
      <Part title="Standing rules · enforced in software">
        <DiamondList items={STANDING_RULES} />
      </Part>
    </>
  );
}
