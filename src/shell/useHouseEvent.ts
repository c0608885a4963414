import { useEffect, useEffectEvent } from "react";
import { type HouseEventName, type HouseEvents, hear } from "./houseEvents";

/** Listens to a window event while the view is mounted; the listener always sees the view's newest values. */
export function useHouseEvent<Name extends HouseEventName>(
  name: Name,
  listener: (detail: HouseEvents[Name]) => void,
): void {
  const onEvent = useEffectEvent(listener);
  useEffect(() => hear(name, (detail) => onEvent(detail)), [name]);
}
