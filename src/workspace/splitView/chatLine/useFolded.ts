import { type RefObject, useEffect, useState } from "react";
import { hear } from "../../../shell/houseEvents";
import "../../../shell/viewport/viewportCalibration";
import { isEditableElementFocused } from "../../../shell/viewport/viewportProbe";
import { isNarrowWindow } from "../../../ui/window/useNarrowWindow";

/** A press that ends the writing lands before anything moves under the finger. */
const SETTLE_MS = 300;

const isSmallWindow = () => isNarrowWindow() || document.documentElement.hasAttribute("data-zq-low");

/** Whether a line to write in makes room, for the member is writing elsewhere and a keyboard leaves room for one field. */
export function useFolded(line: RefObject<Element | null>): boolean {
  const [isFolded, setFolded] = useState(false);
  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    const look = () => {
      clearTimeout(timer);
      const isElsewhere = isEditableElementFocused() && !line.current?.contains(document.activeElement);
      if (isElsewhere) setFolded(isSmallWindow());
      else timer = setTimeout(() => setFolded(false), SETTLE_MS);
    };
    look();
    const stopHearing = hear("zq:viewport-calibrated", look);
    document.addEventListener("focusin", look);
    document.addEventListener("focusout", look);
    return () => {
      clearTimeout(timer);
      stopHearing();
      document.removeEventListener("focusin", look);
      document.removeEventListener("focusout", look);
    };
  }, [line]);
  return isFolded;
}
