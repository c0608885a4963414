import { type RefObject, useEffect, useState } from "react";

const NEAR = "400px";

/** What is watched, and whom it concerns. */
const watched = new Map<Element, () => void>();
/** One for the page: a long list would have hundreds. */
let observer: IntersectionObserver | undefined;

function forget(element: Element): void {
  watched.delete(element);
  observer?.unobserve(element);
}

function watch(element: Element, onNear: () => void): void {
  observer ??= new IntersectionObserver(
    (entries) => {
      for (const { target, isIntersecting } of entries) if (isIntersecting) watched.get(target)?.();
    },
    { rootMargin: NEAR, scrollMargin: NEAR },
  );
  watched.set(element, onNear);
  observer.observe(element);
}

/**
 * Whether an element has come near the visible part of the page, or of the list that it lies in; it stays so. It isn't
 * watched once nobody needs to know.
 */
export function useNearView(element: RefObject<Element | null>, isNeeded = true): boolean {
  const [isNear, setNear] = useState(false);
  const isWatched = isNeeded && !isNear;
  useEffect(() => {
    const frame = element.current;
    if (!frame || !isWatched) return;
    watch(frame, () => setNear(true));
    return () => forget(frame);
  }, [element, isWatched]);
  return isNear;
}
