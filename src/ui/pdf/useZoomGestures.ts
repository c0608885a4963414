import { type RefObject, useEffect, useEffectEvent, useRef } from "react";
import type { ZoomPoint } from "./useKeptPlace";
import { withinZoom } from "./zoom";

/** Two fingers on the page, or the wheel with Ctrl, which is also what a laptop makes of two fingers. */
export function useZoomGestures(
  view: RefObject<HTMLElement | null>,
  zoom: number,
  onZoom: (zoom: number, point: ZoomPoint) => void,
): void {
  const pinch = useRef<{ distance: number; zoom: number }>(null);

  const zoomAt = useEffectEvent((next: number, x: number, y: number) => {
    const { left = 0, top = 0 } = view.current?.getBoundingClientRect() ?? {};
    if (withinZoom(next) !== zoom) onZoom(withinZoom(next), { x: x - left, y: y - top });
  });
  const onWheel = useEffectEvent((event: WheelEvent) => {
    if (!event.ctrlKey) return;
    event.preventDefault();
    // A wheel counts in steps of a hundred, a touch pad in single ones.
    zoomAt(zoom * Math.exp(-Math.max(-25, Math.min(25, event.deltaY)) / 100), event.clientX, event.clientY);
  });
  const onTouch = useEffectEvent((event: TouchEvent) => {
    const [one, other] = event.touches;
    if (!one || !other) {
      pinch.current = null;
      return;
    }
    event.preventDefault();
    const distance = Math.hypot(one.clientX - other.clientX, one.clientY - other.clientY);
    pinch.current ??= { distance, zoom };
    const { current: start } = pinch;
    zoomAt(
      (start.zoom * distance) / start.distance,
      (one.clientX + other.clientX) / 2,
      (one.clientY + other.clientY) / 2,
    );
  });

  useEffect(() => {
    const element = view.current;
    if (!element) return;
    // React listens to these without a chance to hold the browser's own zoom back.
    const listening = new AbortController();
    const options = { passive: false, signal: listening.signal };
    element.addEventListener("wheel", onWheel, options);
    for (const name of ["touchstart", "touchmove", "touchend", "touchcancel"] as const) {
      element.addEventListener(name, onTouch, options);
    }
    return () => listening.abort();
  }, [view]);
}
