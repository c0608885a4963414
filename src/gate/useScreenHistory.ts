import { useEffect, useEffectEvent } from "react";
import { asRecord, asText } from "../session/requests/replyFields";
import { type GateScreen, isGateScreen } from "./gateAddress";

const screenOfEntry = () => asText(asRecord(history.state).gateScreen);

/** Lets the browser's way back, and a phone's, lead through the gate's screens instead of out of the gate. */
export function useScreenHistory(screen: GateScreen, go: (screen: GateScreen) => void): void {
  const enterHistory = useEffectEvent(() => history.replaceState({ gateScreen: screen }, ""));
  const onMove = useEffectEvent(() => {
    const entered = screenOfEntry();
    if (isGateScreen(entered)) go(entered);
  });
  useEffect(() => {
    enterHistory();
    window.addEventListener("popstate", onMove);
    return () => window.removeEventListener("popstate", onMove);
  }, []);

  useEffect(() => {
    const left = screenOfEntry();
    if (left === screen) return;
    // Nobody wants to come back to a House that couldn't be reached.
    const passing = left === "unreachable" || screen === "unreachable";
    history[passing ? "replaceState" : "pushState"]({ gateScreen: screen }, "");
  }, [screen]);
}
