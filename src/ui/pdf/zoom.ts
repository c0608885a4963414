import { commandKey, type KeyPress } from "../../shell/commandKey";

/** How far a document is enlarged, in per cent. */
export const ZOOM = { least: 50, usual: 100, most: 300, step: 25 };

export const withinZoom = (zoom: number) => Math.min(ZOOM.most, Math.max(ZOOM.least, Math.round(zoom)));

/** What a key makes of the zoom, as it would of the browser's own; nothing when it means something else. */
export function zoomByKey(press: KeyPress, zoom: number) {
  const key = commandKey(press);
  if (key === "=" || key === "+") return withinZoom(zoom + ZOOM.step);
  if (key === "-" || key === "_") return withinZoom(zoom - ZOOM.step);
  return key === "0" ? ZOOM.usual : undefined;
}
