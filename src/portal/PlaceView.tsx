/*
 * Draws a place by calling its own show function, with the client, the ways onward and a draft
 * callback added to whatever the caller asked.
 */
import { useCallback } from "react";
import { useWayTo } from "./navigation/useWayTo";
import type { Place, PlaceInputs } from "./places";
import { useClientProfile } from "./state/useClientProfile";
import { useTerminalStore } from "./state/useTerminal";

/** A place of the terminal, for the client whose terminal it is. */
export function PlaceView({
  place,
  ...asked
}: { place: Place } & Omit<PlaceInputs, "client" | "wayTo" | "onDraftTaken">) {
  const client = useClientProfile();
  const wayTo = useWayTo();
  const store = useTerminalStore();
  // Only the draft goes; the rest of the request stays, and a null request stays null.
  const onDraftTaken = useCallback(
    () => store.change(({ viewRequest }) => ({ viewRequest: viewRequest && { ...viewRequest, draft: undefined } })),
    [store],
  );
  return place.show({ ...asked, client, wayTo, onDraftTaken });
}
