import { useSyncExternalStore } from "react";
import { LazyPart } from "../../ui/LazyPart";
import { lazyView } from "../../ui/lazyView";
import { openCall } from "./openCall";

const CallLayer = lazyView(async () => (await import("./CallLayer")).CallLayer);

/** Where a page has its one call, beside everything that may come and go. Its code comes with the first. */
export function CallPlace() {
  const isOpen = useSyncExternalStore(openCall.subscribe, () => openCall.get() !== undefined);
  return isOpen ? (
    <LazyPart>
      <CallLayer />
    </LazyPart>
  ) : null;
}
