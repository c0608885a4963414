import { type KeyboardEvent, type ReactNode, useEffect, useRef, useSyncExternalStore } from "react";
import { useAbovePage } from "../../ui/dialogs/abovePage";
import { onTopDialog, topDialog } from "../../ui/dialogs/openDialogs";
import { useCoversPage } from "../../ui/dialogs/useCoversPage";
import { goOnWriting } from "../../ui/focus/goOnWriting";
import { isFocusLost } from "../../ui/focus/isFocusLost";
import { lastFocusPath } from "../../ui/focus/lastFocus";
import { usePageSteps } from "../../ui/panels/usePageSteps";
import { useCompactViewport } from "../../ui/window/useCompactViewport";
import styles from "./CallShell.module.css";
import { isCallSmall } from "./openCall";
import { useClearCorner } from "./useClearCorner";

/**
 * The place of the page's one call: over everything, or in a corner beside what the member does. It is one element that
 * only changes its style, for a frame that moved in the page would load anew.
 */
export function CallShell({ label, children }: { label: string; children: ReactNode }) {
  const isSmall = useSyncExternalStore(isCallSmall.subscribe, isCallSmall.get);
  const isCompact = useCompactViewport();
  const layer = useRef<HTMLDivElement>(null);
  const shell = useRef<HTMLElement>(null);
  useClearCorner(shell, isSmall);
  useAbovePage(layer, isSmall);

  /** Where the focus was before it came into the call. */
  const cameFrom = useRef<readonly EventTarget[]>([]);
  const onFocus = () => {
    const path = lastFocusPath();
    if (layer.current && !path.includes(layer.current)) cameFrom.current = path;
  };
  useCoversPage(layer, !isSmall);
  usePageSteps(layer, isSmall ? 0 : 1, () => isCallSmall.set(true));
  useEffect(
    () => () => {
      if (isSmall && layer.current) return;
      // Once the call gives the page free, the member goes on where they were, or as near to it as can be.
      for (const place of [...cameFrom.current, layer.current]) {
        if (!isFocusLost(layer.current)) return;
        if (!(place instanceof HTMLElement) || place.contains(document.body)) continue;
        if (place instanceof HTMLInputElement || place instanceof HTMLTextAreaElement)
          goOnWriting(place, undefined, Boolean(place.value));
        else place.focus({ preventScroll: true });
      }
    },
    [isSmall],
  );

  // What opens a dialog wants an answer: the call gives way until it has one, and stays at hand in the dialog's own line.
  useEffect(() => {
    const giveWay = () => {
      if (!isSmall && topDialog()) isCallSmall.set(true);
    };
    giveWay();
    return onTopDialog(giveWay);
  }, [isSmall]);

  const onKeyDown = (event: KeyboardEvent) => {
    if (event.key !== "Escape" || event.defaultPrevented || isSmall) return;
    event.preventDefault();
    isCallSmall.set(true);
  };
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: Escape puts the whole call into its corner
    <div
      ref={layer}
      popover="manual"
      tabIndex={-1}
      className={styles.layer}
      data-minimized={isSmall ? "1" : "0"}
      onFocus={onFocus}
      onKeyDown={onKeyDown}
    >
      <section
        ref={shell}
        aria-label={label}
        className={styles.shell}
        data-testid="call-shell"
        data-phone={isCompact ? "1" : "0"}
        data-minimized={isSmall ? "1" : "0"}
      >
        {children}
      </section>
    </div>
  );
}
