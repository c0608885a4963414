import { useState } from "react";
import { readListingsUrlState } from "./listingsAddress";

export interface ListingsSearch {
  text: string;
  /** "" for any, "0" for a studio. */
  beds: string;
  /** "", "ready" or "offplan". */
  tenure: string;
  pageSize: number;
  /** Only the member's shortlist. */
  savedOnly: boolean;
}

const NOTHING = { text: "", beds: "", tenure: "", savedOnly: false };

/** The member's own search. It begins as the page's address has it, or with the words that open the panel. */
export function useListingsSearch(asked: string, seq: number) {
  const [{ page: firstPage, ...first }] = useState(readListingsUrlState);
  const [search, setSearch] = useState({ ...NOTHING, ...first, ...(asked && { ...NOTHING, text: asked }) });
  /** What a command has put into the search. It goes with the next one, unlike the member's own words. */
  const [given, setGiven] = useState({ words: asked, seq });

  const change = (changed: Partial<ListingsSearch>) => setSearch((now) => ({ ...now, ...changed }));
  const searchFor = (words: string) => {
    setGiven({ words, seq });
    if (words) change({ ...NOTHING, text: words });
    else if (search.text === given.words) change({ text: "" });
  };
  if (given.seq !== seq) searchFor(asked);

  const clear = () => change(NOTHING);
  return { search, firstPage, change, searchFor, clear };
}
