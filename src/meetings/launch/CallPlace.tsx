import { useEffect, useSyncExternalStore } from "react";
import { addSignOutTask } from "../../session/signOutTasks";
import { LazyPart } from "../../ui/lazy/LazyPart";
import { lazyView } from "../../ui/lazy/lazyView";
import { closeCall, openCall } from "./openCall";

const CallLayer = lazyView(async () => (await import("./CallLayer")).CallLayer);

/** Where a page has its one call, beside everything that may come and go. Its code comes with the first. */
export function CallPlace() {
  const isOpen = useSyncExternalStore(openCall.subscribe, () => openCall.get() !== undefined);
  // The browser may ask the member before the page goes: the call ends all the same.
  useEffect(() => addSignOutTask(closeCall), []);
  return isOpen ? (
    <LazyPart>
      <CallLayer />
    </LazyPart>
  ) : null;
}
