/*
 * Shows the clearance steps of the deals under way and lets them be cleared strictly in order.
 * `GatesBoard` picks the deals that have gates and are not settled, and gives each one a
 * `GateRail`. The rail works out which gate is current and reports its index, which the board
 * passes to `clearGate` with the deal's id; the changed deal then comes back through the book and
 * moves the rail on.
 */
import { useFocusKept } from "../../../ui/focus/useFocusKept";
import { Part } from "../../../ui/panels/Part";
import { DiamondGlyph } from "../../../ui/primitives/DiamondGlyph";
import { PortalButton } from "../../../ui/primitives/PortalButton";
import { SpacedLabel } from "../../../ui/primitives/SpacedLabel";
import { StatusChip } from "../../../ui/primitives/StatusChip";
import { PORTAL_THEME } from "../../../ui/styles/palette";
import type { DeskDeal } from "../bookRecords";
import type { DeskBook } from "../deskBook";
import { useBook } from "../useBook";
import { clearGate } from "./dealActions";
import styles from "./deals.module.css";
import { dealState } from "./deskDeals";

interface GateRailProps {
  gates: NonNullable<DeskDeal["gates"]>;
  /**
   * The index is the gate's position in `gates`, so the list must be passed in the order in which
   * the deal holds it.
   */
  onClear: (index: number) => void;
  /**
   * When false, the current gate shows PENDING in place of its button.
   */
  canClear: boolean;
}

/** What must be cleared before a deal settles, one after the other. */
export function GateRail({ gates, onClear, canClear }: GateRailProps) {
  // With gates cleared, open, open this is 1: the first shows CLEAR, the second offers the button
  // and the third is HELD. When all are cleared it is -1, which matches no position, and no button
  // is left.
  const current = gates.findIndex(({ cleared }) => !cleared);
  // Clearing a gate removes the very button that was pressed. `current` changes at that moment,
  // which tells the hook to keep focus in the list; `tabIndex={-1}` makes the list able to take
  // it.
  const rail = useFocusKept<HTMLOListElement>(current);
  return (
    <ol ref={rail} tabIndex={-1} className={styles.gates}>
      {gates.map(({ name, cleared, by }, at) => (
        <li key={name} data-held={(!cleared && at !== current) || undefined}>
          <DiamondGlyph
            color={cleared ? PORTAL_THEME.green : at === current ? PORTAL_THEME.amber : PORTAL_THEME.line}
          />
          <span className={styles.name}>
            {name}
            {cleared ? <small>Cleared · {by}</small> : null}
          </span>
          {cleared ? (
            <StatusChip tone="green">CLEAR</StatusChip>
          ) : at !== current ? (
            <StatusChip tone="dim">HELD</StatusChip>
          ) : canClear ? (
            <PortalButton small aria-label={`Clear gate: ${name}`} onClick={() => onClear(at)}>
              Clear gate
            </PortalButton>
          ) : (
            <StatusChip tone="amber">PENDING</StatusChip>
          )}
        </li>
      ))}
    </ol>
  );
}

/** The deals under way, with what holds each of them. */
export function GatesBoard({ book }: { book: DeskBook }) {
  const deals = useBook(book, (record) => record.deals);
  // Null gates drop out here, so the `gates ?? []` further down only satisfies the type. A deal
  // whose gates are all cleared stays on the board until its state is "settled".
  const live = deals.filter(({ gates, state }) => gates && state !== "settled");
  return (
    <>
      <p className={styles.heading}>
        <SpacedLabel>Execution & compliance gates · dual control, on the record</SpacedLabel>
      </p>
      {live.length === 0 ? (
        <p className={styles.quiet}>No live gate rails. Gates open when a client accepts a quote.</p>
      ) : null}
      {live.map(({ id, asset, state, structure, cls, gates }) => (
        <Part
          key={id}
          title={`${id} · ${asset.title}`}
          actions={<StatusChip tone={dealState(state).tone}>{dealState(state).label}</StatusChip>}
        >
          <p className={styles.label}>{structure}</p>
          <GateRail gates={gates ?? []} canClear onClear={(index) => clearGate(book, id, index)} />
          {cls === "property" ? (
            <p className={styles.rule}>
              RULE · Leg 1 must not begin until buyer funds are escrowed AND the Leg-2 NOC is in hand.
            </p>
          ) : null}
        </Part>
      ))}
    </>
  );
}
