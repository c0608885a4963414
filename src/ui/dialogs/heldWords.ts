import { createContext, use, useEffect } from "react";

/** Hears whether the view on screen holds typed words. */
export const HeldWords = createContext<(holds: boolean) => void>(() => {});

/**
 * For a view of the panel that the member writes in: while it holds words that are nowhere else, the panel keeps it
 * waiting behind whatever is opened over it.
 */
export function useHoldsWords(holds: boolean): void {
  const tell = use(HeldWords);
  useEffect(() => tell(holds), [tell, holds]);
}
