import { themeColours } from "../../ui/styles/themeColours";
import { type ZorvTheme, zorvTheme } from "../../ui/styles/zorvTheme";
import { ContractButton } from "./ContractButton";
import type { ContractRecord } from "./contractRecords";
import styles from "./contracts.module.css";

interface ContractListProps {
  /** None while they are loading. */
  rows?: readonly ContractRecord[] | null;
  openDoc: (nodeId: string, download: boolean) => void;
  theme?: ZorvTheme;
  empty?: string;
}

function FilingState({ state }: { state?: string }) {
  if (state === "filed") return <span className={styles.filed}>saved</span>;
  return <span className={styles.pending}>{state === "not_started" ? "—" : "filing pending"}</span>;
}

/** A member's contracts, and whether each is filed. */
export function ContractList({ rows, openDoc, theme = zorvTheme, empty = "No contracts yet." }: ContractListProps) {
  if (!rows?.length) {
    return (
      <div className={styles.list} style={themeColours(theme)}>
        <p>{rows ? empty : "Loading…"}</p>
      </div>
    );
  }
  return (
    <div className={styles.list} style={themeColours(theme)}>
      <table data-testid="contract-list">
        <thead>
          <tr>
            {["Reference", "Agreement", "Version", "Status", "Filing"].map((column) => (
              <th key={column} scope="col">
                {column}
              </th>
            ))}
            <td />
          </tr>
        </thead>
        <tbody>
          {rows.map((contract) => {
            const document = contract.documents?.[0];
            return (
              <tr key={contract.id}>
                <td>{contract.reference}</td>
                <td>{contract.title}</td>
                <td>{contract.version}</td>
                <td>
                  {contract.status === "pending_countersignature" ? "pending counter-signature" : contract.status}
                </td>
                <td>
                  <FilingState state={contract.filing_status} />
                </td>
                <td>
                  {document ? (
                    <div className={styles.documentButtons}>
                      <ContractButton small theme={theme} onClick={() => openDoc(document.node_id, false)}>
                        Preview
                      </ContractButton>
                      <ContractButton small theme={theme} onClick={() => openDoc(document.node_id, true)}>
                        Download
                      </ContractButton>
                    </div>
                  ) : null}
                </td>
              </tr>
            );
          })}
        </tbody>
      </table>
    </div>
  );
}
