import { type RefObject, useEffect } from "react";

/** Where not all of a row fits, the chosen one and its neighbours are in sight, whoever chose it. */
export function useChosenInSight(row: RefObject<Element | null>, chosenId: string | undefined): void {
  useEffect(() => {
    if (chosenId === undefined) return;
    const chosen = row.current?.querySelector('[aria-selected="true"], [aria-current="true"]');
    const place = row.current?.getBoundingClientRect();
    const { x = 0, width = 0 } = chosen?.getBoundingClientRect() ?? {};
    if (chosen && place) row.current?.scrollBy({ left: x + width / 2 - place.x - place.width / 2 });
  }, [row, chosenId]);
}
