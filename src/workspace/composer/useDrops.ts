import { type RefObject, useEffect, useEffectEvent, useState } from "react";
import { isWrittenIn } from "../../shell/strayDrops";

/** Files and links, and words that may hold links. */
const isTaken = ({ dataTransfer, target }: DragEvent) =>
  dataTransfer?.types.some(
    (type) => type === "Files" || type === "text/uri-list" || (type === "text/plain" && !isWrittenIn(target)),
  ) ?? false;

/** A file box takes its own, a dialog lies over the conversation, and a covered composer leaves them to its cover. */
const isForOthers = ({ defaultPrevented, target }: DragEvent, composer: Element | null) =>
  defaultPrevented ||
  !(target instanceof Element) ||
  target.closest("dialog") !== null ||
  !composer ||
  composer.closest("[inert]") !== null ||
  target.closest("[data-takes-drops]") !== composer.closest("[data-takes-drops]");

/**
 * Takes the files and links that are dropped on the view around a composer, which `data-takes-drops` marks. Answers
 * whether some are held over it. What is dropped beside it is left to others.
 */
export function useDrops(onDrop: (data: DataTransfer) => void, composer: RefObject<Element | null>): boolean {
  const [isHeld, setIsHeld] = useState(false);
  const take = useEffectEvent(onDrop);
  const isOwn = useEffectEvent((event: DragEvent) => isTaken(event) && !isForOthers(event, composer.current));
  useEffect(() => {
    const listening = new AbortController();
    const { signal } = listening;
    const onHeld = (event: DragEvent) => {
      const isOver = isOwn(event);
      setIsHeld(isOver);
      if (isOver) event.preventDefault();
    };
    const onLeft = ({ relatedTarget }: DragEvent) => {
      if (!relatedTarget) setIsHeld(false);
    };
    const onDropped = (event: DragEvent) => {
      setIsHeld(false);
      if (!event.dataTransfer || !isOwn(event)) return;
      take(event.dataTransfer);
      event.preventDefault();
    };
    document.addEventListener("dragover", onHeld, { signal });
    document.addEventListener("dragleave", onLeft, { signal });
    document.addEventListener("drop", onDropped, { signal });
    return () => listening.abort();
  }, []);
  return isHeld;
}
