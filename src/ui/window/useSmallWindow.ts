import { useState } from "react";
import { useHouseEvent } from "../../shell/useHouseEvent";
import "../../shell/viewport/viewportCalibration";
import { isEditableElementFocused } from "../../shell/viewport/viewportProbe";
import { useNarrowWindow } from "./useNarrowWindow";

const measure = () => ({
  width: window.innerWidth,
  isLow: document.documentElement.hasAttribute("data-zq-low"),
});

/**
 * Whether the window is too small for two things beside each other, as a phone's is, upright or on its side. A keyboard
 * makes none of it: that comes and goes, and leaves the width.
 */
export function useSmallWindow(): boolean {
  const isNarrow = useNarrowWindow();
  const [{ width, isLow }, setMeasured] = useState(measure);
  useHouseEvent("zq:viewport-calibrated", () => {
    if (window.innerWidth !== width || !isEditableElementFocused()) setMeasured(measure());
  });
  return isNarrow || isLow;
}
