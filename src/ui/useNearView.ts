import { type RefObject, useEffect, useState } from "react";

/** Whether an element has come near the visible part of the page; it stays so. */
export function useNearView(element: RefObject<Element | null>, margin = "400px"): boolean {
  const [isNear, setNear] = useState(false);
  useEffect(() => {
    const watched = element.current;
    if (!watched || isNear) return;
    const observer = new IntersectionObserver(
      (entries) => {
        if (entries.some(({ isIntersecting }) => isIntersecting)) setNear(true);
      },
      { rootMargin: margin },
    );
    observer.observe(watched);
    return () => observer.disconnect();
  }, [element, isNear, margin]);
  return isNear;
}
