import { useEffect, useEffectEvent, useMemo, useRef, useState } from "react";
import { type HomeWish, readHomeWish } from "../../chat/intents/homeWish";
import { isRecord, type ReplyRecord } from "../../session/requests/replyFields";
import { useHouseEvent } from "../../shell/useHouseEvent";
import { allHomesAsked, keptListingsFilter } from "../../workspace/panels/listingsChatFilter";
import { bringListingsFilterBack, returnToListingsFilter } from "../../workspace/panels/panelFilterEvents";
import { searchWith } from "../../workspace/panels/searchGoingOn";
import type { ListingsSearch } from "./useListingsSearch";

const hasCriteria = (filter: unknown): filter is ReplyRecord => isRecord(filter) && Object.keys(filter).length > 0;

/** Whether a wish shows the member that the conversation has narrowed the list. */
export const isWishShown = (wish: HomeWish | null): boolean =>
  wish !== null &&
  (Boolean(wish.community || wish.type || wish.ref || wish.query || wish.priceLeast || wish.priceMost) ||
    wish.beds !== undefined ||
    wish.refs.length > 0 ||
    wish.foundIds !== undefined);

/** What the conversation asks for, but for what the member has chosen in the list instead. */
function withoutChosen(filter: ReplyRecord | null, chosen: Partial<ListingsSearch>): ReplyRecord | null {
  const { beds, readiness } = readHomeWish(filter);
  const hasBeds = beds !== undefined && chosen.beds !== undefined;
  const hasStage = readiness !== "" && chosen.tenure !== undefined;
  if (!filter || !(hasBeds || hasStage)) return filter;
  // What the House had found for all of it says nothing of the rest.
  return {
    ...searchWith(filter, null),
    ...(hasBeds && { beds_min: null }),
    ...(hasStage && { tenure: "either", status: "" }),
  };
}

/** The choices in the list that hold no longer, for the conversation asks for other bedrooms, or for another tenure. */
export function choicesDropped(wish: HomeWish | null, before: HomeWish | null): Partial<ListingsSearch> {
  // A search keeps the words that it began with.
  const isNew = wish?.source !== before?.source;
  return {
    ...(wish?.beds !== undefined && (isNew || wish.beds !== before?.beds) && { beds: undefined }),
    ...(wish?.readiness && (isNew || wish.readiness !== before?.readiness) && { tenure: undefined }),
  };
}

interface FilterInputs {
  /** What the panel was opened with; null drops whatever the conversation asked for before. */
  initialFilter?: ReplyRecord | null;
  /** Counts every opening of the panel. */
  seq: number;
  /** What the member has chosen in the list. */
  search: ListingsSearch;
  /** The conversation asks for something else, or for everything again. */
  onFilter: (filter: ReplyRecord | null) => void;
  /** The member's own search goes, too. */
  onClear: () => void;
}

/** What the conversation narrows the listings to. It holds until it is cleared or the conversation asks for more. */
export function useListingsFilter({ initialFilter, seq, search, onFilter, onClear }: FilterInputs) {
  const [filter, setFilter] = useState<ReplyRecord | null>(() => {
    if (initialFilter === null) return null;
    return hasCriteria(initialFilter) ? initialFilter : keptListingsFilter();
  });
  const [taken, setTaken] = useState(seq);
  // A new command brings its own filter, or none; so does an earlier one that the member goes back to.
  if (taken !== seq) {
    setTaken(seq);
    if (hasCriteria(initialFilter)) setFilter(initialFilter);
    else if (initialFilter === null || seq < taken) setFilter(null);
  }

  useHouseEvent("zq:listings-chat-filter", (detail) => {
    const next = detail?.clear !== true && hasCriteria(detail) ? detail : null;
    setFilter(next);
    onFilter(next);
    if (detail?.clear === true) onClear();
    allHomesAsked.set(false);
  });

  const heard = useRef(seq);
  const hearSeq = useEffectEvent(() => {
    if (seq < heard.current) returnToListingsFilter(filter);
    heard.current = seq;
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: once for each command
  useEffect(() => hearSeq(), [seq]);

  /** What was in force when another panel took this one's place. */
  const left = useRef<ReplyRecord | null | undefined>(undefined);
  const resume = useEffectEvent(() => {
    if (allHomesAsked.get()) onClear();
    allHomesAsked.set(false);
    bringListingsFilterBack();
    const now = keptListingsFilter();
    if (left.current !== undefined && left.current !== now) setFilter(now);
  });
  useEffect(() => {
    resume();
    return () => {
      left.current = keptListingsFilter();
    };
  }, []);

  const wish = useMemo(() => filter && readHomeWish(filter), [filter]);
  const { beds, tenure } = search;
  const rest = useMemo(() => withoutChosen(filter, { beds, tenure }), [filter, beds, tenure]);
  const restWish = useMemo(() => rest && readHomeWish(rest), [rest]);
  return { filter, wish, rest, restWish };
}
