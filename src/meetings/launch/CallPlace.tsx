import { useSyncExternalStore } from "react";
import { isSeatBlocked } from "../../session/seatSwitchGuard";
import { useHouseEvent } from "../../shell/useHouseEvent";
import { LazyPart } from "../../ui/lazy/LazyPart";
import { lazyView } from "../../ui/lazy/lazyView";
import { afterOpenCall, closeCall, openCall } from "./openCall";

const CallLayer = lazyView(async () => (await import("./CallLayer")).CallLayer);

/** Where a page has its one call, beside everything that may come and go. Its code comes with the first. */
export function CallPlace() {
  const isOpen = useSyncExternalStore(openCall.subscribe, () => openCall.get() !== undefined);
  // Whoever comes next is neither heard nor seen as the member. In a page that another window has locked they may still
  // have a session to save with: an EXIT has ended it, another sign-in hasn't.
  useHouseEvent("zorv:member-left", () => {
    if (isSeatBlocked()) afterOpenCall(closeCall);
    else closeCall();
  });
  return isOpen ? (
    <LazyPart>
      <CallLayer />
    </LazyPart>
  ) : null;
}
