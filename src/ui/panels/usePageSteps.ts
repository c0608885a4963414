import { type RefObject, useEffectEvent, useLayoutEffect } from "react";
import { takeStep } from "../../shell/pageSteps";

/**
 * For what covers the page or takes another view's place: so many times the browser's way back, and a phone's, leads a
 * step back in it instead of out of the page. Steps that are taken back otherwise are none any more.
 */
export function usePageSteps(place: RefObject<Element | null>, count: number, back: () => void): void {
  const onBack = useEffectEvent(back);
  useLayoutEffect(() => {
    const element = place.current;
    if (!element) return;
    const takeBack = Array.from({ length: count }, () => takeStep({ place: element, back: () => onBack() }));
    return () => {
      for (const each of takeBack) each();
    };
  }, [place, count]);
}
