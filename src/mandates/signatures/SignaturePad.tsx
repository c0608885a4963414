import { type PointerEvent, type RefObject, useRef } from "react";
import { PORTAL_THEME } from "../../ui/styles/palette";
import styles from "./signatures.module.css";

interface SignaturePadProps {
  /** Its owner clears it and reads what was drawn. */
  surface: RefObject<HTMLCanvasElement | null>;
  /** A stroke has begun. */
  onInk: () => void;
}

/** Where a signature is drawn, with the mouse, a pen or a finger. The picture holds the ink alone. */
export function SignaturePad({ surface, onInk }: SignaturePadProps) {
  const drawing = useRef(false);

  const draw = (event: PointerEvent<HTMLCanvasElement>, begins: boolean) => {
    const { currentTarget: canvas, clientX, clientY } = event;
    const pen = canvas.getContext("2d");
    if (!pen) return;
    const { left, top, width, height } = canvas.getBoundingClientRect();
    const scale = canvas.height / height;
    const x = (clientX - left) * scale;
    const y = (clientY - top) * scale;
    if (begins) {
      // Where it becomes narrower, it is lower from now on: so all that was drawn stays in sight.
      canvas.style.aspectRatio = `${width} / ${height}`;
      Object.assign(pen, { strokeStyle: PORTAL_THEME.goldHi, lineWidth: 4, lineCap: "round", lineJoin: "round" });
      pen.beginPath();
      pen.moveTo(x, y);
    }
    // A tap leaves a dot.
    pen.lineTo(begins ? x + 0.01 : x, y);
    pen.stroke();
    // Ink that runs over the edge isn't seen, nor is it signed.
    pen.clearRect(width * scale, 0, canvas.width, canvas.height);
  };
  const end = () => {
    drawing.current = false;
  };

  return (
    <canvas
      ref={surface}
      width={900}
      height={240}
      aria-label="Draw your signature here"
      role="img"
      className={styles.pad}
      onPointerDown={(event) => {
        event.preventDefault();
        event.currentTarget.setPointerCapture(event.pointerId);
        drawing.current = true;
        draw(event, true);
        onInk();
      }}
      onPointerMove={(event) => {
        if (drawing.current) draw(event, false);
      }}
      onPointerUp={end}
      onPointerLeave={end}
      onPointerCancel={end}
    />
  );
}
