import styles from "./glyphs.module.css";

/** Three buildings on a line of ground: a home without a photograph. */
export function BuildingsDrawing({ floors = 3 }: { floors?: number }) {
  const strokes = Array.from({ length: floors }, (_, at) => `M33 ${12 + at * 6}h6`).join("");
  return (
    <svg aria-hidden="true" className={styles.sign} viewBox="0 0 72 36" width="56" height="28">
      <path d={`M8 34h56M14 34V20h12v14M28 34V6h16v28M46 34V14h12v20${strokes}`} />
    </svg>
  );
}
