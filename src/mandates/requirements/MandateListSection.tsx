/*
 * Reads a client's purchases and disposals separately, merges them into one sorted list and shows
 * the rows that pass a type filter and a state filter. The two loads are folded into a single
 * `Loaded` value, so that one view can show rows, an error and progress. The step that waits for a
 * confirmation is kept here for the whole list, not in the rows.
 */
import { memo, useMemo, useState } from "react";
import { useHouseRecords } from "../../session/loading/houseRecords";
import { LoadedView } from "../../session/loading/LoadedView";
import type { Loaded } from "../../session/loading/useLoaded";
import { counted } from "../../ui/formats/counted";
import { Part } from "../../ui/panels/Part";
import { SpacedLabel } from "../../ui/primitives/SpacedLabel";
import { WordButton } from "../../ui/primitives/WordButton";
import { MANDATE_LISTS } from "../records/recordedMandates";
import { type AskedStep, type MandateActs, MandateEntry } from "./MandateEntry";
import {
  type MandateListRow,
  mandateRows,
  passes,
  STATE_FILTERS,
  type StateFilter,
  type TypeFilter,
} from "./mandateRows";
import styles from "./requirements.module.css";

/** About a screen of them. */
const FIRST = 12;

interface MandateListSectionProps extends Omit<MandateActs, "ask"> {
  clientId: string;
}

/** All that the client has asked the House to buy and to sell. What is typed above doesn't draw it anew. */
export const MandateListSection = memo(function MandateListSection({
  clientId,
  open,
  reload,
}: MandateListSectionProps) {
  // An empty `clientId` turns into a null key, and `loaded` below then reports loading, whatever
  // the two hooks say.
  const purchases = useHouseRecords(MANDATE_LISTS.purchase, clientId || null, { anew: true });
  const disposals = useHouseRecords(MANDATE_LISTS.disposal, clientId || null, { anew: true });
  const [type, setType] = useState<TypeFilter>("all");
  const [state, setState] = useState<StateFilter>("all");
  // One id and step for the whole list: a row with another id gets null, so asking on a second row
  // takes the question away from the first.
  const [asked, ask] = useState<AskedStep | null>(null);
  // `ask` is a state setter, whose identity React keeps, so it needs no place among the
  // dependencies. The rows share this one object until `open` or `reload` changes.
  const acts = useMemo(() => ({ open, ask, reload }), [open, reload]);

  // An answer that is still undefined counts as an empty list in `mandateRows`. The filters are
  // applied later, so pressing one doesn't merge and sort again.
  const rows = useMemo(() => mandateRows(purchases.answer, disposals.answer), [purchases.answer, disposals.answer]);
  // What could be read of one list shows while the other is missing, which is said.
  const isAnyRead = purchases.answer !== undefined || disposals.answer !== undefined;
  // A total needs both lists. With 3 purchases read and the disposals missing, "Purchase" gets its
  // 3, while "All Mandates" gets no count rather than a total of 3 that may be too low.
  const isAllRead = purchases.answer !== undefined && disposals.answer !== undefined;
  // The counts come from the unfiltered lists, so they stay as they are when a state is chosen.
  const types: [TypeFilter, string, number?][] = [
    ["all", "All Mandates", isAllRead ? rows.length : undefined],
    ["purchase", "Purchase", purchases.answer?.length],
    ["disposal", "Disposal", disposals.answer?.length],
  ];
  // An error in either list is told, and loading lasts until neither is loading. Only a refusal of
  // both counts as not allowed, as one readable list is still worth showing. `answer` is undefined
  // until a list was read, which keeps "nothing read" apart from "nothing passes the filters".
  const loaded: Loaded<MandateListRow[]> = {
    ...purchases,
    answer: isAnyRead ? rows.filter(passes(type, state)) : undefined,
    error: (purchases.error || disposals.error) && "Not all of your mandates could be read.",
    loading: !clientId || purchases.loading || disposals.loading,
    notAllowed: purchases.notAllowed && disposals.notAllowed,
    reload,
  };

  return (
    <Part
      title="My Requirements · Purchase & Disposal Mandates"
      actions={<SpacedLabel>Click any mandate to inspect full dossier</SpacedLabel>}
    >
      <div className={styles.filters} data-testid="client-my-requirements-panel">
        <div>
          {types.map(([key, label, count]) => (
            <WordButton
              key={key}
              quiet
              aria-pressed={type === key}
              onClick={() => setType(key)}
              data-testid={`mandate-filter-${key}`}
            >
              {counted(label, count)}
            </WordButton>
          ))}
        </div>
        <div>
          {STATE_FILTERS.map(([key, label]) => (
            <WordButton
              key={key}
              quiet
              aria-pressed={state === key}
              onClick={() => setState(key)}
              data-testid={`mandate-status-filter-${key}`}
            >
              {label}
            </WordButton>
          ))}
        </div>
      </div>
      <LoadedView
        loaded={loaded}
        loadingText="Consulting the record…"
        // Said only of what was read.
        isEmpty={(shown) => shown.length === 0 && isAllRead}
        empty={`${rows.length > 0 ? "No mandates match the selected filter" : "No mandates yet"} — issue a Purchase or Disposal Mandate above or through Concierge chat.`}
      >
        {(shown) => (
          <ul className={styles.rows}>
            {shown.map((row, at) => (
              <MandateEntry
                key={row.id}
                {...row}
                first={at < FIRST}
                asked={asked?.id === row.id ? asked.step : null}
                acts={acts}
              />
            ))}
          </ul>
        )}
      </LoadedView>
    </Part>
  );
});
