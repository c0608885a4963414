import { createContext, type RefObject, useLayoutEffect, useState } from "react";
import { useNarrowWindow } from "../../../ui/window/useNarrowWindow";

/** Beside an open panel the conversation may get as narrow as a phone. */
const NARROW_BELOW = 420;

/** The conversation has a phone's header and composer, for it is as narrow as one, whatever the window is. */
export const NarrowConversation = createContext(false);

export function useNarrowConversation(conversation: RefObject<HTMLElement | null>): boolean {
  const isPhone = useNarrowWindow();
  const [isNarrow, setNarrow] = useState(false);
  useLayoutEffect(() => {
    const element = conversation.current;
    if (!element) return;
    const measure = () => {
      // It has no width while something else stands in its place.
      if (element.clientWidth) setNarrow(element.clientWidth < NARROW_BELOW);
    };
    measure();
    const sizes = new ResizeObserver(measure);
    sizes.observe(element);
    return () => sizes.disconnect();
  }, [conversation]);
  return isPhone || isNarrow;
}
