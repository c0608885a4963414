import { useCallback, useLayoutEffect, useMemo, useRef, useState } from "react";
import { useLoaded } from "../../session/loading/useLoaded";
import type { MarketState } from "./calendarViews";
import { degradedFeeds } from "./feedWording";
import { loadMarketCalendar, type MarketReading, saveMarketPrefs, unsavedReading } from "./marketCalendarRequests";
import { type MarketCalendarPrefs, marketByDay } from "./marketEvents";

/** The market events of so many days from a day on, with the member's choice of what they follow. */
export function useMarketCalendar({ start = "", days = 45 }: { start?: string; days?: number }) {
  const { answer, error, loading, reload } = useLoaded(
    `market ${start} ${days}`,
    (signal) => loadMarketCalendar(start, days, signal),
    { keepsLast: true },
  );
  const [saving, setSaving] = useState(false);
  /** Stands until the calendar is read again, for whatever reason. */
  const [unsaved, setUnsaved] = useState<MarketReading>();
  if (unsaved && loading) setUnsaved(undefined);
  /** What was read or saved last: each save goes on top of it. */
  const prefs = useRef<MarketCalendarPrefs>(undefined);
  useLayoutEffect(() => {
    // A reading that began before a save is older than it.
    if (answer?.payload && !saving) prefs.current = answer.payload.prefs;
  }, [answer, saving]);
  // What was readable last still says what the member follows.
  const [payload, setPayload] = useState(answer?.payload);
  if (answer?.payload && answer.payload !== payload) setPayload(answer.payload);

  const saves = useRef<Promise<unknown>>(Promise.resolve());
  /** Changes what the member follows; one save after the other. Answers whether it was taken. */
  const savePrefs = useCallback(
    (change: (now: MarketCalendarPrefs) => Partial<MarketCalendarPrefs>): Promise<boolean> => {
      const save = saves.current.then(async () => {
        const now = prefs.current;
        if (!now) return false;
        setSaving(true);
        try {
          prefs.current = await saveMarketPrefs({ ...now, ...change(now) }, now);
          await reload();
          return true;
        } catch (failure) {
          setUnsaved(unsavedReading(failure));
          return false;
        } finally {
          setSaving(false);
        }
      });
      saves.current = save;
      return save;
    },
    [reload],
  );

  const read: MarketReading | undefined = error ? { state: "failed", detail: error } : answer;
  const { state, detail } = unsaved ?? read ?? { state: "loading", detail: "" };
  const shown: MarketState = loading ? "loading" : state;
  const events = shown === "ready" ? answer?.payload?.events : undefined;
  const byDay = useMemo(() => marketByDay(events), [events]);
  /** A feed couldn't be reached: a day may hold more than is shown. */
  const isPartial = shown === "ready" && degradedFeeds(payload).some(({ status }) => status === "unavailable");
  return { state: shown, payload, byDay, isPartial, detail, saving, reload, savePrefs };
}

export type MarketCalendar = ReturnType<typeof useMarketCalendar>;
