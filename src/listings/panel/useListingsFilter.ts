import { useState } from "react";
import { asList, isRecord, type ReplyRecord } from "../../session/replyFields";
import { useHouseEvent } from "../../shell/useHouseEvent";
import { listingsChatFilter } from "../../workspace/panels/listingsChatFilter";
import { forgetPanelFilter } from "../../workspace/panels/panelFilterEvents";

const hasCriteria = (filter: unknown): filter is ReplyRecord => isRecord(filter) && Object.keys(filter).length > 0;

const LISTS = ["areas", "matched_listing_ids", "refs"];
const VALUES = [
  "community",
  "bedrooms",
  "beds",
  "beds_min",
  "property_type",
  "unitType",
  "ref",
  "query",
  "budget_max",
  "maxPrice",
];

/** Whether a filter shows the member that the conversation has narrowed the list. */
export const isFilterShown = (filter: ReplyRecord | null): boolean =>
  filter !== null &&
  (LISTS.some((name) => asList(filter[name]).length > 0) || VALUES.some((name) => (filter[name] ?? "") !== ""));

/** Whether the conversation means a single home. */
export const namesOneListing = (filter: ReplyRecord | null): boolean =>
  Boolean(filter?.ref) || asList(filter?.refs).length === 1 || filter?.openSingleRef === true;

interface FilterInputs {
  /** What the panel was opened with; null drops whatever the conversation asked for before. */
  initialFilter?: ReplyRecord | null;
  /** Counts every opening of the panel. */
  seq: number;
  onFilter: (filter: ReplyRecord | null, clear: boolean) => void;
}

/** What the conversation narrows the listings to. It holds until it is cleared or the conversation asks for more. */
export function useListingsFilter({ initialFilter, seq, onFilter }: FilterInputs) {
  const [filter, setFilter] = useState<ReplyRecord | null>(() => {
    if (initialFilter === null) return null;
    if (hasCriteria(initialFilter)) return initialFilter;
    const kept = listingsChatFilter.last ?? globalThis.__zqLastPanelFilter;
    return hasCriteria(kept) ? kept : null;
  });
  const [taken, setTaken] = useState({ seq, text: JSON.stringify(initialFilter ?? {}) });

  // A new command brings its own filter, or none.
  if (taken.seq !== seq) {
    const text = JSON.stringify(initialFilter ?? {});
    setTaken({ seq, text });
    if (hasCriteria(initialFilter)) setFilter(initialFilter);
    else if (initialFilter === null) setFilter(null);
  }

  const take = (detail: unknown) => {
    const given = isRecord(detail) ? detail : {};
    const asked = isRecord(given.filters) ? given.filters : given;
    const next = given.clear !== true && hasCriteria(asked) ? asked : null;
    // The panel begins with the same when it is opened again.
    listingsChatFilter.last = next;
    if (!next) forgetPanelFilter();
    setFilter(next);
    onFilter(next, given.clear === true);
  };
  useHouseEvent("zq:listings-chat-filter", take);
  useHouseEvent("zq:panel-filter", take);

  return filter;
}
