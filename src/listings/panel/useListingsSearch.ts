import { useState } from "react";
import { readListingsUrlState } from "./listingsAddress";

export interface ListingsSearch {
  text: string;
  /** "" for any, "0" for a studio; undefined leaves it to the conversation. */
  beds?: string;
  /** "", "ready" or "offplan"; undefined leaves it to the conversation. */
  tenure?: string;
  pageSize: number;
  /** Only the member's shortlist. */
  savedOnly: boolean;
}

/** The member's own search. It begins as the page's address has it, or with the words that open the panel. */
export function useListingsSearch(asked: string, seq: number) {
  const [{ page: firstPage, ...first }] = useState(readListingsUrlState);
  const [search, setSearch] = useState<ListingsSearch>({
    ...first,
    beds: first.beds || undefined,
    tenure: first.tenure || undefined,
    savedOnly: false,
  });
  /** What a command has put into the search. It goes with the next one, unlike the member's own words. */
  const [given, setGiven] = useState({ words: "", seq: -1 });

  const change = (changed: Partial<ListingsSearch>) => setSearch((now) => ({ ...now, ...changed }));
  const clear = () => change({ text: "", beds: undefined, tenure: undefined, savedOnly: false });
  const searchFor = (words: string) => {
    setGiven({ words, seq });
    if (words) clear();
    setSearch((now) => ({ ...now, text: words || (now.text === given.words ? "" : now.text) }));
  };
  if (given.seq !== seq) searchFor(asked);

  return { search, firstPage, change, searchFor, clear };
}
