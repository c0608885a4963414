import { type RefObject, useEffect, useState } from "react";

const NEAR = "400px";

/**
 * Whether an element has come near the visible part of the page, or of the list that it lies in; it stays so. Nothing is
 * watched once nobody needs to know.
 */
export function useNearView(element: RefObject<Element | null>, isNeeded = true): boolean {
  const [isNear, setNear] = useState(false);
  const isWatched = isNeeded && !isNear;
  useEffect(() => {
    const watched = element.current;
    if (!watched || !isWatched) return;
    const observer = new IntersectionObserver(
      (entries) => {
        if (entries.some(({ isIntersecting }) => isIntersecting)) setNear(true);
      },
      { rootMargin: NEAR, scrollMargin: NEAR },
    );
    observer.observe(watched);
    return () => observer.disconnect();
  }, [element, isWatched]);
  return isNear;
}
