import { useCallback, useLayoutEffect, useMemo, useRef, useState } from "react";
import { HouseRefusal } from "../../session/askHouse";
import { failureText } from "../../session/replyFailure";
import { useLoaded } from "../../session/useLoaded";
import type { MarketState } from "./calendarViews";
import { loadMarketCalendar, saveMarketPrefs } from "./marketCalendarRequests";
import { type MarketCalendarPrefs, marketByDay } from "./marketEvents";

const UNSAVED = "the change could not be saved";

/** The market events of so many days from a day on, with the member's choice of what they follow. */
export function useMarketCalendar({ start = "", days = 45 }: { start?: string; days?: number }) {
  const { answer, loading, reload } = useLoaded(
    `market ${start} ${days}`,
    (signal) => loadMarketCalendar(start, days, signal),
    { keepsLast: true },
  );
  const [refusal, setRefusal] = useState<{ state: MarketState; detail: string }>();
  const [saving, setSaving] = useState(false);
  /** What was read or saved last: each save goes on top of it. */
  const prefs = useRef<MarketCalendarPrefs>(undefined);
  useLayoutEffect(() => {
    // A reading that began before a save is older than it.
    if (answer?.payload && !saving) prefs.current = answer.payload.prefs;
  }, [answer, saving]);
  // What was readable last still says what the member follows.
  const [payload, setPayload] = useState(answer?.payload);
  if (answer?.payload && answer.payload !== payload) setPayload(answer.payload);

  const saves = useRef<Promise<void>>(Promise.resolve());
  const readAgain = useCallback(async () => {
    setRefusal(undefined);
    await reload();
  }, [reload]);

  /** Changes what the member follows; one save after the other. Answers whether it was taken. */
  const savePrefs = useCallback(
    (change: (now: MarketCalendarPrefs) => Partial<MarketCalendarPrefs>): Promise<boolean> => {
      const save = saves.current.then(async () => {
        const now = prefs.current;
        if (!now) return false;
        setSaving(true);
        try {
          prefs.current = await saveMarketPrefs({ ...now, ...change(now) });
          await readAgain();
          return true;
        } catch (failure) {
          const isGone = failure instanceof HouseRefusal && failure.status === 404;
          setRefusal({ state: isGone ? "off" : "failed", detail: failureText(failure, UNSAVED) });
          return false;
        } finally {
          setSaving(false);
        }
      });
      saves.current = save.then(() => {});
      return save;
    },
    [readAgain],
  );

  const state: MarketState = refusal?.state ?? (loading || !answer ? "loading" : answer.state);
  const events = state === "ready" ? answer?.payload?.events : undefined;
  const byDay = useMemo(() => marketByDay(events), [events]);
  return {
    state,
    payload,
    byDay,
    detail: refusal?.detail ?? answer?.detail ?? "",
    saving,
    reload: readAgain,
    savePrefs,
  };
}

export type MarketCalendar = ReturnType<typeof useMarketCalendar>;
