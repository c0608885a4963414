import { useLayoutEffect, useMemo, useState } from "react";
import type { HomeWish } from "../../chat/intents/homeWish";
import { isHouseRole } from "../../session/houseRoles";
import type { ReplyRecord } from "../../session/requests/replyFields";
import { useSettled } from "../../ui/timing/useSettled";
import { keptListingsFilter } from "../../workspace/panels/listingsChatFilter";
import { type ListedHomes, tellListedHomes } from "../listedHomes";
import { writeListingsUrlState } from "./listingsAddress";
import { narrowListings } from "./narrowListings";
import { requirementMatchScore } from "./requirementMatchScore";
import { useListingsPage } from "./useListingsPage";
import type { ListingsSearch } from "./useListingsSearch";
import type { MemberLists } from "./useMemberLists";

const TYPING_MS = 300;

interface Asked {
  base: string;
  role: string;
  /** What the conversation asks for, as it stands and as it is read. */
  filter: ReplyRecord | null;
  wish: HomeWish | null;
  search: ListingsSearch;
  firstPage: number;
  lists: MemberLists;
}

/** The wish that the page in the address was turned for. */
let pagedFor = "";

/** The listings that pass what the conversation and the member ask for, a page at a time. */
export function useFoundListings({ base, role, filter, wish, search, firstPage, lists }: Asked) {
  const { text, beds = "", tenure = "", pageSize, savedOnly } = search;
  const { saved, compared, matrixShown } = lists;
  const bulk = filter !== null || savedOnly;
  const settled = useSettled(text.trim(), TYPING_MS);
  // Another search begins on its first page; the address may begin on another one, but tells it of no later wish.
  const searched = JSON.stringify([base, bulk, settled, beds, tenure, pageSize]);
  const [paged, setPaged] = useState({ searched, page: filter && JSON.stringify(filter) !== pagedFor ? 1 : firstPage });
  if (paged.searched !== searched) setPaged({ searched, page: 1 });
  const { page } = paged;

  const { listings, interests, seen } = useListingsPage({
    base,
    bulk,
    shortlist: savedOnly ? saved : null,
    compared: matrixShown ? compared : [],
    page,
    pageSize,
    text: settled,
    beds,
    tenure,
    hasInterests: !isHouseRole(role),
  });
  const { answer } = listings;
  const { rows, total } = answer ?? {};

  const homesFor = (wanted: ReplyRecord | null) =>
    narrowListings(rows ?? [], { filter: wanted, text: "", beds: "", tenure: "", refs: null });
  const findsSame = (one: ReplyRecord | null, other: ReplyRecord | null) =>
    String(homesFor(one).map(({ ref }) => ref)) === String(homesFor(other).map(({ ref }) => ref));
  // So does another wish, unless it finds the same homes: a reply often only words it anew.
  const [wished, setWished] = useState({ filter, count: 0 });
  if (rows && wished.filter !== filter) {
    const isSame = findsSame(wished.filter, filter);
    setWished({ filter, count: wished.count + (isSame ? 0 : 1) });
    if (!isSame) setPaged({ searched, page: 1 });
  }

  const matches = useMemo(
    () =>
      (wish && rows ? rows : [])
        .map((listing) => ({ listing, score: requirementMatchScore(listing, wish) }))
        .filter(({ score }) => score > 0)
        .sort((one, other) => other.score - one.score)
        .map(({ listing }) => listing),
    [rows, wish],
  );
  const visible = useMemo(() => {
    const typed = { filter, text, beds, tenure, refs: savedOnly ? saved : null };
    // The House knows more of a home than its row says: what it has looked for isn't looked for again.
    const searched = total !== undefined && { text: settled === text.trim() ? "" : text, beds: "", tenure: "" };
    return narrowListings(rows ?? [], { ...typed, ...searched });
  }, [rows, total, settled, filter, text, beds, tenure, savedOnly, saved]);
  const count = total ?? visible.length;
  const current = answer ? Math.min(page, Math.max(1, Math.ceil(count / pageSize))) : page;

  const shown = total === undefined ? visible.slice((current - 1) * pageSize, current * pageSize) : visible;

  useLayoutEffect(() => {
    pagedFor = JSON.stringify(filter);
    writeListingsUrlState({ text, beds, tenure, page: current, pageSize });
  }, [filter, text, beds, tenure, current, pageSize]);

  const hasAll = answer && (total ?? 0) <= answer.rows.length;
  const isWhole = hasAll && !answer.truncated;
  const typed = [text.trim(), beds && `${beds} BR`, tenure, savedOnly ? "saved" : ""].filter(Boolean);
  /** What the list will show for another wish, where the homes that it has read tell. */
  const shownFor = (next: ReplyRecord | null): ListedHomes | null => {
    // Of the member's own search some goes with another wish, and some stays.
    if (!hasAll || typed.length > 0) return null;
    const homes = homesFor(next);
    const at = next && bulk && findsSame(filter, next) ? current : 1;
    const onPage = homes.slice((at - 1) * pageSize, at * pageSize);
    return { homes: onPage, count: homes.length, all: isWhole ? homes : [] };
  };
  useLayoutEffect(() => {
    const drawnFor = keptListingsFilter();
    tellListedHomes(() => {
      const now = keptListingsFilter();
      if (now !== drawnFor) return shownFor(now);
      return answer ? { homes: shown, count, all: isWhole ? visible : [], typed } : null;
    });
  });

  return {
    listings,
    interests,
    /** Every listing seen so far, by its reference. */
    seen,
    /** Those that fit the wish, the best first. */
    matches,
    /** Those that pass everything, and the part of them on this page. */
    visible,
    shown,
    count,
    page: current,
    /** Counts the wishes that found other homes than the one before. */
    wishes: wished.count,
    turnTo: (next: number) => setPaged({ searched, page: next }),
    /** Nothing on this page has the words just typed, but the House hasn't been asked for them yet. */
    isTyping: !bulk && visible.length === 0 && settled !== text.trim(),
  };
}

export type FoundListings = ReturnType<typeof useFoundListings>;
