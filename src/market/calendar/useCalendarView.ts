import { useCallback, useEffect, useRef, useState } from "react";
import { type CalendarViewName, effectiveView } from "../events/calendarViews";
import type { MarketCalendar } from "../events/useMarketCalendar";

/** What the calendar shows. The House remembers what the member chose last. */
export function useCalendarView({ state, payload, savePrefs }: MarketCalendar) {
  const prefs = payload?.prefs;
  const [chosen, setChosen] = useState<CalendarViewName>();
  /** Chosen before anybody knew what the rest of the preferences are. */
  const waiting = useRef<CalendarViewName>(undefined);
  const isKnown = prefs !== undefined;
  const chooseView = useCallback(
    (view: CalendarViewName) => {
      setChosen(view);
      if (isKnown) void savePrefs(() => ({ view }));
      else waiting.current = view;
    },
    [isKnown, savePrefs],
  );
  useEffect(() => {
    const view = waiting.current;
    if (!prefs || !view) return;
    waiting.current = undefined;
    if (prefs.view !== view) void savePrefs(() => ({ view }));
  }, [prefs, savePrefs]);
  return { view: effectiveView(chosen, prefs?.view, state), chooseView };
}
