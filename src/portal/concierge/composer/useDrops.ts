import { useEffect, useEffectEvent, useState } from "react";

/** Files and links. Words that are moved about on the page are the browser's matter. */
const isTaken = ({ dataTransfer }: DragEvent) =>
  dataTransfer?.types.some((type) => type === "Files" || type === "text/uri-list") ?? false;

/** A file box takes its own, and a dialog lies over the conversation. */
const isElsewhere = ({ defaultPrevented, target }: DragEvent) =>
  defaultPrevented || (target instanceof Element && target.closest("dialog") !== null);

/**
 * Takes the files and links that are dropped anywhere on the page, where the browser would open them in the
 * conversation's place. Answers whether some are held over it.
 */
export function useDrops(onDrop: (data: DataTransfer) => void): boolean {
  const [isHeld, setIsHeld] = useState(false);
  const take = useEffectEvent(onDrop);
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
