import { useEffect } from "react";
import { liveValue } from "../../shell/liveValue";

/** How many fields are on screen in which the member writes to somebody: the House's own line makes way for them. */
export const openComposers = liveValue(0);

export function useCountedComposer(): void {
  useEffect(() => {
    openComposers.set(openComposers.get() + 1);
    return () => openComposers.set(openComposers.get() - 1);
  }, []);
}
