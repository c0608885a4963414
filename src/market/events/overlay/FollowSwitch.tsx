/*
 * A pressed or unpressed button that saves one change to the member's choice, closed while a save
 * runs or before any choice has been read.
 */
import type { ComponentProps } from "react";
import { WordButton } from "../../../ui/primitives/WordButton";
import type { MarketCalendar } from "../useMarketCalendar";

interface FollowSwitchProps extends ComponentProps<typeof WordButton> {
  market: MarketCalendar;
  isOn: boolean;
  /**
   * A function and not a finished value, so that it works on the preferences as they are when its
   * save starts.
   */
  change: Parameters<MarketCalendar["savePrefs"]>[0];
}

/** Changes one thing of what the member follows. */
export function FollowSwitch({ market, isOn, change, ...button }: FollowSwitchProps) {
  const isClosed = market.saving || !market.payload?.prefs;
  return (
    <WordButton {...button} aria-pressed={isOn} disabled={isClosed} onClick={() => void market.savePrefs(change)} />
  );
}
