/*
 * Lists the deals that still lack a figure and opens the chosen one as an editable cost stack,
 * which the desk can issue or decline. QuoteDesk reads deals and clients from the book and holds
 * the choice; QuoteBuilder holds the typed figures until they are issued. Both outcomes go through
 * an action that changes the deal's state in the book, so the deal stops matching the queue's
 * filter and its builder closes with it.
 */
import { useRef, useState } from "react";
import { ConfirmBox } from "../../../ui/dialogs/ConfirmBox";
import { FigureField } from "../../../ui/fields/FigureField";
import { isReadable } from "../../../ui/fields/isReadable";
import { deviceAedText } from "../../../ui/formats/moneyText";
import { Part } from "../../../ui/panels/Part";
import { PortalButton } from "../../../ui/primitives/PortalButton";
import { StatusChip } from "../../../ui/primitives/StatusChip";
import { MasterDetailBookShell } from "../../../workspace/registerBook/MasterDetailBookShell";
import type { DeskDeal } from "../bookRecords";
import type { DeskBook } from "../deskBook";
import { isOffplanClass } from "../seedStore";
import { useBook } from "../useBook";
import { confirmQuote, declineSourcing } from "./dealActions";
import styles from "./deals.module.css";
import { awaitsQuote, type CostLine, dealState, settlementCostLines } from "./deskDeals";

/** What the House asks for an asset until terms are agreed with its seller. */
function baseOf({ agreedAmount, cls }: DeskDeal): number {
  // An agreed amount of 0 counts as none, so the class decides. A land deal without terms starts
  // at 276_500, which the fixed fees and the 4% bring to 310_060.
  if (agreedAmount) return agreedAmount;
  if (cls === "property") return 8_500_000;
  return isOffplanClass(cls) ? 495_000 : 276_500;
}

/** Where a client's request gets the House's figure. */
export function QuoteDesk({ book }: { book: DeskBook }) {
  const deals = useBook(book, (record) => record.deals);
  const clients = useBook(book, (record) => record.clients);
  // The counter goes up with each choice and is the builder's key. Choosing the same request twice
  // therefore mounts a new builder, and half-edited figures are dropped.
  const [chosen, setChosen] = useState({ id: "", times: 0 });
  const queue = deals.filter(awaitsQuote);
  // Looked up in the queue and not kept in state: once the deal is issued or declined this is
  // undefined, and the selection clears without a reset.
  const deal = queue.find(({ id }) => id === chosen.id);
  return (
    <MasterDetailBookShell
      title="Request queue"
      items={queue.map(({ id, asset, clientId, cls, state }) => ({
        id,
        name: asset.title,
        ref: id,
        subtitle: `${clients.find((client) => client.id === clientId)?.name ?? clientId} · ${cls}`,
        badge: dealState(state).label,
        badgeTone: "amber",
      }))}
      selectedId={deal?.id ?? null}
      // Chosen again, a request begins anew.
      onSelectItem={(id) => setChosen(({ times }) => ({ id: id ?? "", times: times + 1 }))}
      backLabel="← Request queue"
      emptyMessage="Queue clear. Client requests land here."
      emptySelectionMessage="Select a request. The Structure Engine assembles the cost stack for its asset class — properties carry no delivery line; cars carry import & registration."
      renderDossier={() => deal && <QuoteBuilder key={chosen.times} book={book} deal={deal} />}
    />
  );
}

function QuoteBuilder({ book, deal }: { book: DeskBook; deal: DeskDeal }) {
  // Worked out once per mount. If terms are agreed while the builder is open, the figures being
  // edited stay as they are until the request is chosen again.
  const [stack] = useState(() => settlementCostLines(deal.cls, baseOf(deal)));
  // As texts: what is half typed, or can't be read, is no figure yet.
  const [typed, setTyped] = useState<readonly string[]>(() => stack.map(([, aed]) => String(aed)));
  const [isDeclining, setDeclining] = useState(false);
  const fields = useRef<HTMLDivElement>(null);
  // Labels come from the stack and amounts from the text at the same index, so both arrays must
  // keep their order. An emptied field counts as 0, while text that Number can't parse makes the
  // total NaN.
  const lines = stack.map(([label], at): CostLine => [label, Number(typed[at])]);
  const total = lines.reduce((sum, [, aed]) => sum + aed, 0);
  // Typed text may give NaN or a misleading 0, so the rendered fields are checked before anything
  // is written. If they fail, the book stays untouched and the builder stays open.
  const issue = () => {
    if (fields.current && isReadable(fields.current)) confirmQuote(book, deal.id, lines, total);
  };
  return (
    <Part
      title={`Quote builder · ${deal.id}`}
      actions={<StatusChip tone="dim">{deal.structure || "STRUCTURE AUTO"}</StatusChip>}
    >
      <p className={styles.label}>Cost stack · {deal.cls} · editable before confirmation</p>
      <div ref={fields} className={styles.stack}>
        {stack.map(([label], at) => (
          <FigureField
            key={label}
            label={label}
            value={typed[at]}
            onChange={({ target }) => setTyped(typed.with(at, target.value))}
          />
        ))}
      </div>
      <p className={styles.total}>
        <span>All-in total · fixed on confirmation</span>
        <strong>{deviceAedText(total)}</strong>
      </p>
      <div className={styles.acts}>
        <PortalButton primary onClick={issue}>
          Confirm & issue to client
        </PortalButton>
        <PortalButton onClick={() => setDeclining(true)}>Decline sourcing</PortalButton>
      </div>
      {isDeclining ? (
        <ConfirmBox
          danger
          confirmLabel="Decline sourcing"
          onConfirm={() => declineSourcing(book, deal.id)}
          onCancel={() => setDeclining(false)}
        >
          The House won't source {deal.asset.title}. The request leaves the queue for good.
        </ConfirmBox>
      ) : null}
      <p className={styles.quiet}>
        Once issued, the figure is fixed. Any change requires re-issue and client re-acceptance.
      </p>
    </Part>
  );
}
