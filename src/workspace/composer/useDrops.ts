import { type RefObject, useEffect, useEffectEvent, useState } from "react";

const isWrittenIn = (target: EventTarget | null) =>
  target instanceof Element && target.closest("input, textarea, [contenteditable]") !== null;

/** Files and links, and words that may hold links. Where one writes, words are the browser's matter. */
const isTaken = ({ dataTransfer, target }: DragEvent) =>
  dataTransfer?.types.some(
    (type) => type === "Files" || type === "text/uri-list" || (type === "text/plain" && !isWrittenIn(target)),
  ) ?? false;

/** A file box takes its own, and a dialog lies over the conversation. */
const isForOthers = ({ defaultPrevented, target }: DragEvent) =>
  defaultPrevented || (target instanceof Element && target.closest("dialog") !== null);

/**
 * Takes the files and links that are dropped anywhere on the page, where the browser would open them in the
 * conversation's place. Answers whether some are held over it. A composer that is covered, as `place` in it shows, leaves
 * them to the one that covers it.
 */
export function useDrops(onDrop: (data: DataTransfer) => void, place?: RefObject<Element | null>): boolean {
  const [isHeld, setIsHeld] = useState(false);
  const take = useEffectEvent(onDrop);
  const isElsewhere = useEffectEvent((event: DragEvent) => isForOthers(event) || !!place?.current?.closest("[inert]"));
  useEffect(() => {
    const listening = new AbortController();
    const { signal } = listening;
    const onHeld = (event: DragEvent) => {
      if (!isTaken(event)) return;
      setIsHeld(!isElsewhere(event));
      event.preventDefault();
    };
    const onLeft = ({ relatedTarget }: DragEvent) => {
      if (!relatedTarget) setIsHeld(false);
    };
    const onDropped = (event: DragEvent) => {
      setIsHeld(false);
      if (!event.dataTransfer || !isTaken(event)) return;
      if (!isElsewhere(event)) take(event.dataTransfer);
      event.preventDefault();
    };
    document.addEventListener("dragover", onHeld, { signal });
    document.addEventListener("dragleave", onLeft, { signal });
    document.addEventListener("drop", onDropped, { signal });
    return () => listening.abort();
  }, []);
  return isHeld;
}
