import { useState } from "react";
import { useHouseEvent } from "../../shell/useHouseEvent";
import "../../shell/viewport/viewportCalibration";
import { isEditableElementFocused } from "../../shell/viewport/viewportProbe";

const measure = () => ({
  width: window.innerWidth,
  isLow: document.documentElement.hasAttribute("data-zq-low"),
});

/** Whether the window is too low for two things beside each other, by itself: a keyboard, which leaves its width, comes and goes. */
export function useLowWindow(): boolean {
  const [{ width, isLow }, setMeasured] = useState(measure);
  useHouseEvent("zq:viewport-calibrated", () => {
    if (window.innerWidth !== width || !isEditableElementFocused()) setMeasured(measure());
  });
  return isLow;
}
