import { useEffect, useState, useSyncExternalStore } from "react";
import { followCorporateBooks } from "../../../corporate/books/corporateBooks";
import type { BlueprintRecord } from "../../../corporate/drafts/blueprintStore";
import { hear } from "../../../shell/houseEvents";
import { useHouseEvent } from "../../../shell/useHouseEvent";
import {
  type BlueprintDesk,
  type BlueprintSurroundings,
  followDraftUpdate,
  openBlueprintDesk,
  readPrivateOffice,
} from "./savedBlueprint";

/**
 * The project that the concierge keeps beside the conversation while the member is at the Private Office. It lives as
 * long as the view; `surroundings` are taken as they are at first.
 */
export function useCorporateBlueprint(isAtPrivateOffice: boolean, surroundings: BlueprintSurroundings): BlueprintDesk {
  const [desk] = useState(() => openBlueprintDesk(surroundings));
  useEffect(() => {
    if (!isAtPrivateOffice) return;
    let stop = new AbortController();
    const read = () => {
      stop.abort();
      stop = new AbortController();
      void readPrivateOffice(desk, stop.signal);
    };
    read();
    const stopHearing = hear("zq:session-restored", read);
    const stopFollowing = followCorporateBooks();
    return () => {
      stopFollowing();
      stopHearing();
      stop.abort();
    };
  }, [desk, isAtPrivateOffice]);
  useHouseEvent("zq:corporate-draft-updated", (update) => followDraftUpdate(desk, update));
  return desk;
}

/** One narrow piece of it, for the view that shows it: a value that lies in the record, or a plain one. */
export const useBlueprint = <Value>({ store }: BlueprintDesk, select: (record: BlueprintRecord) => Value): Value =>
  useSyncExternalStore(store.subscribe, () => select(store.get()));
