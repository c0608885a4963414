/*
 * Lists a client's mandates for reading only. One load passes through `LoadedView`, and its raw
 * records go through `readMandate` just before they are drawn, so the markup deals with plain
 * fields. The one action, filing a requirement, is left to the caller.
 */
import type { ClientProfile } from "../../session/clientProfile";
import { useHouseRecords } from "../../session/loading/houseRecords";
import { LoadedView } from "../../session/loading/LoadedView";
import { groupedFigure } from "../../ui/formats/moneyText";
import { PanelHead } from "../../ui/panels/PanelHead";
import { FactLine, factLine } from "../../ui/primitives/FactLine";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { StatusChip } from "../../ui/primitives/StatusChip";
import { humanizeStatus } from "../../ui/records/statusLabels";
import { clientMandates, readMandate } from "../records/clientLists";
import styles from "./requirements.module.css";

/**
 * Without `onFile` the heading has no button, though the text for an empty list still speaks of
 * filing a requirement.
 */
interface MandatesListProps {
  client: Pick<ClientProfile, "id">;
  /** Leads to where a mandate is written. */
  onFile?: () => void;
}

/** What the House sources for a client, as its own book has it. */
export function MandatesList({ client, onFile }: MandatesListProps) {
  const loaded = useHouseRecords(clientMandates, client.id, { anew: true });
  // Only the wording of an error is replaced. A falsy error stays falsy, so the view isn't told of
  // a failure that didn't happen, and the other members of the load pass through as they are.
  const mandates = { ...loaded, error: loaded.error && "Your mandates could not be read. Please retry." };
  // A sparse record still makes a row: without a brief the id becomes the title and is repeated
  // among the facts, a budget of 0 adds no price, and a missing state is shown as "unknown".
  return (
    <section aria-label="Mandates on the House book" className={styles.workspace}>
      <PanelHead title="Mandates" note="on the House book — live from the Desk">
        {onFile ? (
          <PortalButton small primary onClick={onFile}>
            File a requirement →
          </PortalButton>
        ) : null}
      </PanelHead>
      <div className={styles.book}>
        <LoadedView
          loaded={mandates}
          loadingText="Reading your mandates…"
          empty="Nothing on the book yet — file a requirement and the House sources against it."
        >
          {(rows) => (
            <ul className={styles.rows}>
              {rows.map(readMandate).map(({ id, brief, budget, state }) => (
                <li key={id} className={styles.row}>
                  <div className={styles.words}>
                    <strong>{brief || id}</strong>
                    <p className={styles.facts}>
                      <FactLine>{factLine([id, budget > 0 && `to AED ${groupedFigure(budget)}`])}</FactLine>
                    </p>
                  </div>
                  <StatusChip>{humanizeStatus(state || "unknown")}</StatusChip>
                </li>
              ))}
            </ul>
          )}
        </LoadedView>
      </div>
    </section>
  );
}
