/*
 * Draws one opened row as a list of fields, with inputs for the editable ones, and below them the
 * save button, the save's error, suggestions and notes where the table offers them. The sheet
 * keeps no draft itself: a keystroke goes out through onChange and comes back in opened.draft,
 * which is shown before the row's own value. Suggestions are asked of the table's owner by a
 * separate component that drops answers arriving too late.
 */
import { useEffect, useEffectEvent, useState } from "react";
import { LazyPart } from "../../../ui/lazy/LazyPart";
import { lazyView } from "../../../ui/lazy/lazyView";
import { PanelHead } from "../../../ui/panels/PanelHead";
import { ErrorStrip } from "../../../ui/primitives/ErrorStrip";
import { FactLine, factLine } from "../../../ui/primitives/FactLine";
import { PortalButton } from "../../../ui/primitives/PortalButton";
import { SpacedLabel } from "../../../ui/primitives/SpacedLabel";
import { formatCardFieldValue } from "../../cards/cardText";
import { shownFields, valueText } from "../panelContext";
import type { PanelSuggestions, PanelTable } from "./panelTable";
import styles from "./TableMode.module.css";
import type { TableRowSelection } from "./tableRows";
import type { RowSaveState } from "./useRowSaves";

/**
 * Imported dynamically, so the notes code isn't loaded along with the sheet.
 */
const NotesPanel = lazyView(async () => (await import("../../../vault/notes/NotesPanel")).NotesPanel);

interface TableRowDetailProps {
  table: PanelTable;
  opened: TableRowSelection;
  /**
   * The inputs are disabled while saving, so the draft can't move away from what was sent; a
   * confirmed save then sets it to null.
   */
  save: RowSaveState;
  onBack: () => void;
  /**
   * The value is the input's text, also for a field that holds a number.
   */
  onChange: (field: string, value: string) => void;
  onSave: () => void;
}

/** One row as a sheet, with what its table adds: changes, suggestions, notes. */
export function TableRowDetail({ table, opened, save, onBack, onChange, onSave }: TableRowDetailProps) {
  // The draft is null until the first change. A field emptied by the member is "" in it and stays
  // empty on screen, since only a missing entry falls back to the row.
  const { row, draft } = opened;
  // With no editable fields there are neither inputs nor a save button.
  const editable = table.editable ?? [];
  return (
    <>
      <PanelHead
        title={`${table.title ?? ""} — Detail`}
        back={{ label: `BACK TO ${table.title || "the table"}`.toUpperCase(), onClick: onBack }}
      />
      <dl className={styles.fields}>
        {shownFields(row).map(([name, value]) => (
          <div key={name}>
            <dt>
              <SpacedLabel>{name}</SpacedLabel>
            </dt>
            <dd>
              {editable.includes(name) ? (
                <input
                  aria-label={name}
                  className={styles.input}
                  value={draft?.[name] ?? valueText(value)}
                  disabled={save.saving}
                  onChange={({ target }) => onChange(name, target.value)}
                />
              ) : (
                formatCardFieldValue(name, value) || "—"
              )}
            </dd>
          </div>
        ))}
      </dl>
      {editable.length > 0 ? (
        <PortalButton
          primary
          disabled={save.saving || !table.onRowSave || Object.keys(draft ?? {}).length === 0}
          onClick={onSave}
        >
          {save.saving ? "SAVING…" : "SAVE CHANGES"}
        </PortalButton>
      ) : null}
      <ErrorStrip>{save.error}</ErrorStrip>
      {table.suggest ? <Suggestions table={table} row={row} /> : null}
      {table.notesLink ? (
        <section className={styles.notes}>
          <SpacedLabel>NOTES ON THIS RECORD</SpacedLabel>
          <LazyPart>
            <NotesPanel compact link={table.notesLink(row)} />
          </LazyPart>
        </section>
      ) : null}
    </>
  );
}

function Suggestions({ table, row }: { table: PanelTable; row: TableRowSelection["row"] }) {
  // Null means that the answer is still awaited; an empty list means that there is nothing to
  // propose.
  const [found, setFound] = useState<PanelSuggestions | null>(null);
  // An effect event reads the latest row and table. It gets isCurrent as a function because the
  // answer has to be checked after the await, not when the request starts.
  const suggest = useEffectEvent(async (isCurrent: () => boolean) => {
    const none: PanelSuggestions = { suggestions: [] };
    // Takes the former row's suggestions off the screen before the new ones are asked for.
    setFound(null);
    // Calling suggest inside then turns an error thrown at once into a rejection, so the catch
    // covers that as well as a failed promise.
    const given = await Promise.resolve()
      .then(() => table.suggest?.(row))
      .catch(() => none);
    // An owner may answer null or undefined. Stored as it is, that would leave the waiting text up
    // for good.
    if (isCurrent()) setFound(given ?? none);
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: another row or table has other suggestions
  useEffect(() => {
    // Each run has its own flag, which the cleanup lowers when the row or table changes or the
    // sheet closes. Typing keeps the same row object and asks nothing anew; a confirmed save
    // replaces row and table, and so asks again.
    let isCurrent = true;
    void suggest(() => isCurrent);
    return () => {
      isCurrent = false;
    };
  }, [row, table]);

  return (
    <section className={styles.suggestions}>
      <SpacedLabel>AI PROPERTY SUGGESTIONS</SpacedLabel>
      {found === null ? <p role="status">Matching the shelf against this profile…</p> : null}
      {found?.needs_info?.length ? <p>Better matches need: {found.needs_info.join(", ")}.</p> : null}
      {found && !found.suggestions?.length ? <p>Nothing on the shelf clears the bar for this profile yet.</p> : null}
      {found?.suggestions?.map(({ product_id, title, confidence, cls, status, price, why }) => (
        <article key={product_id}>
          <h3>
            {title} <span className={styles.figure}>{confidence ?? 0}%</span>
          </h3>
          <p>
            <FactLine>{factLine([cls, status, price ? `AED ${price.toLocaleString("en-US")}` : ""])}</FactLine>
          </p>
          {why?.length ? <p>Why: {why.join("; ")}.</p> : null}
        </article>
      ))}
    </section>
  );
}
