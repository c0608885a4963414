// biome-ignore-all lint/suspicious/noArrayIndexKey: a contract's parts never move, and two can be alike
import type { ReactNode } from "react";
import { themeColours } from "../../ui/styles/themeColours";
import { type ZorvTheme, zorvTheme } from "../../ui/styles/zorvTheme";
import { SideScroll } from "../../ui/tables/SideScroll";
import type {
  ContractClause,
  ContractParty,
  ContractRecord,
  ContractSchedule,
  ContractTableRows,
} from "./contractRecords";
import styles from "./contracts.module.css";
import { PendingText } from "./PendingText";

const capitals = (text?: string | null) => text?.toUpperCase();

/** A, B … Z, AA, AB … */
function letter(position: number): string {
  const before = position < 26 ? "" : letter(Math.floor(position / 26) - 1);
  return before + String.fromCharCode(65 + (position % 26));
}

function Table({ rows, cell = (text) => text }: { rows: ContractTableRows; cell?: (text: string) => ReactNode }) {
  const [header = [], ...body] = rows;
  return (
    <SideScroll aria-label="Table" className={styles.wide}>
      <table>
        <thead>
          <tr>
            {header.map((text, column) => (
              <th key={column} scope="col">
                {cell(text)}
              </th>
            ))}
          </tr>
        </thead>
        <tbody>
          {body.map((row, position) => (
            <tr key={position}>
              {row.map((text, column) => (
                <td key={column}>{cell(text)}</td>
              ))}
            </tr>
          ))}
        </tbody>
      </table>
    </SideScroll>
  );
}

function Party({ party }: { party: ContractParty }) {
  return (
    <>
      <p>
        <strong>{capitals(party.role)}</strong> — <PendingText>{party.name}</PendingText>
      </p>
      {party.details?.length ? (
        <table className={styles.details}>
          <tbody>
            {party.details.map(([label, value], position) => (
              <tr key={position}>
                <th scope="row">{label}</th>
                <td>
                  <PendingText>{value}</PendingText>
                </td>
              </tr>
            ))}
          </tbody>
        </table>
      ) : null}
    </>
  );
}

function Clause({ clause }: { clause: ContractClause }) {
  return (
    <section data-testid="contract-clause">
      <h4>
        {clause.num}. {capitals(clause.heading)}
      </h4>
      {clause.paras?.map((paragraph, position) =>
        paragraph.rows?.length ? (
          <Table key={position} rows={paragraph.rows} />
        ) : (
          <p key={position}>
            {paragraph.num}
            {"\u00a0\u00a0"}
            <PendingText>{paragraph.text}</PendingText>
          </p>
        ),
      )}
    </section>
  );
}

function Schedule({ schedule }: { schedule: ContractSchedule }) {
  return (
    <section>
      <h3>{capitals(schedule.title)}</h3>
      {schedule.intro ? <p>{schedule.intro}</p> : null}
      {schedule.rows?.length ? <Table rows={schedule.rows} cell={(text) => <PendingText>{text}</PendingText>} /> : null}
      {schedule.notes?.map((note, position) => (
        <p key={position}>
          <em>{note}</em>
        </p>
      ))}
    </section>
  );
}

interface ContractViewProps {
  contract: ContractRecord;
  theme?: ZorvTheme;
  /** A CSS length. */
  maxHeight?: string | number;
}

/** A whole contract, in a sheet that scrolls on its own. */
export function ContractView({ contract, theme = zorvTheme, maxHeight = "52vh" }: ContractViewProps) {
  const { title, effective_date_text, parties, recitals, clauses, schedules } = contract.content ?? {};
  const effective = effective_date_text ? ` · Effective: ${effective_date_text}` : "";
  return (
    <article
      data-testid="contract-view"
      aria-label={title || contract.title}
      className={styles.sheet}
      style={{ ...themeColours(theme), maxHeight }}
      // biome-ignore lint/a11y/noNoninteractiveTabindex: the arrow keys scroll the text once it has the focus
      tabIndex={0}
    >
      <h2>{capitals(title || contract.title)}</h2>
      <p data-testid="contract-meta" className={styles.meta}>
        Reference {contract.reference} · Version {contract.version}
        {effective}
      </p>
      <h3>THE PARTIES</h3>
      {parties?.map((party, position) => (
        <Party key={position} party={party} />
      ))}
      {recitals?.length ? <h3>BACKGROUND</h3> : null}
      {recitals?.map((recital, position) => (
        <p key={position}>
          {letter(position)}. <PendingText>{recital}</PendingText>
        </p>
      ))}
      <h3>TERMS</h3>
      {clauses?.map((clause, position) => (
        <Clause key={position} clause={clause} />
      ))}
      {schedules?.map((schedule, position) => (
        <Schedule key={position} schedule={schedule} />
      ))}
    </article>
  );
}
