import type { Place, PlaceInputs } from "./places";
import { useClientProfile } from "./state/useClientProfile";
import { useWayTo } from "./useWayTo";

/** A place of the terminal, for the client whose terminal it is. */
export function PlaceView({ place, ...asked }: { place: Place } & Omit<PlaceInputs, "client" | "wayTo">) {
  const client = useClientProfile();
  const wayTo = useWayTo();
  return place.show({ ...asked, client, wayTo });
}
