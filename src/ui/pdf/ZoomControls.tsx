/*
 * Draws the buttons that change a zoom held by the caller: each press reports a new value through
 * `onZoom`, and the display follows only when `zoom` comes back changed. The step buttons are
 * disabled at the limits, and the one for fitting is there only while the zoom isn't the usual
 * one.
 */
import { SignButton, WordButton } from "../primitives/WordButton";
import styles from "./ZoomControls.module.css";
import { withinZoom, ZOOM } from "./zoom";

interface ZoomControlsProps {
  zoom: number;
  onZoom: (zoom: number) => void;
  /** They stand among the choices of a menu. */
  inMenu?: boolean;
}

export function ZoomControls({ zoom, onZoom, inMenu = false }: ZoomControlsProps) {
  const role = inMenu ? "menuitem" : undefined;
  // A zoom just below `ZOOM.most` leaves its button enabled though a full step would pass the
  // limit, so the sum goes through `withinZoom`.
  const zoomBy = (step: number) => onZoom(withinZoom(zoom + step));
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset would bring a frame
    <div role="group" aria-label="Document zoom controls" className={styles.zoom}>
      <SignButton
        role={role}
        sign="minus"
        label="Zoom out"
        disabled={zoom <= ZOOM.least}
        onClick={() => zoomBy(-ZOOM.step)}
      />
      <WordButton
        role={role}
        longest="100%"
        aria-label="Current zoom level"
        title="Click to reset zoom to 100%"
        onClick={() => onZoom(ZOOM.usual)}
      >
        {zoom}%
      </WordButton>
      <SignButton
        role={role}
        sign="plus"
        label="Zoom in"
        disabled={zoom >= ZOOM.most}
        onClick={() => zoomBy(ZOOM.step)}
      />
      {zoom === ZOOM.usual ? null : (
        <WordButton role={role} aria-label="Reset zoom to fit" onClick={() => onZoom(ZOOM.usual)}>
          FIT
        </WordButton>
      )}
    </div>
  );
}
