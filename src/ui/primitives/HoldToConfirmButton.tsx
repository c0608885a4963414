import { type CSSProperties, type KeyboardEvent, useEffect, useRef, useState } from "react";
import styles from "./HoldToConfirmButton.module.css";

const TICK_MS = 55;
const PER_TICK = 4;
const WHOLE = 100;
/** From here on the words stand on gold. */
const HALF = 50;

interface HoldToConfirmButtonProps {
  children: string;
  onConfirm: () => void;
}

/** For what can't be taken back: it happens once the button was held for a moment, by finger, mouse or key. */
export function HoldToConfirmButton({ children, onConfirm }: HoldToConfirmButtonProps) {
  const [progress, setProgress] = useState(0);
  const timer = useRef<ReturnType<typeof setInterval>>(undefined);
  const release = () => {
    clearInterval(timer.current);
    timer.current = undefined;
    setProgress(0);
  };
  useEffect(() => {
    const stop = () => {
      clearInterval(timer.current);
      timer.current = undefined;
      setProgress(0);
    };
    window.addEventListener("blur", stop);
    document.addEventListener("visibilitychange", stop);
    return () => {
      stop();
      window.removeEventListener("blur", stop);
      document.removeEventListener("visibilitychange", stop);
    };
  }, []);

  const hold = () => {
    if (timer.current) return;
    let held = 0;
    timer.current = setInterval(() => {
      if (held >= WHOLE) {
        release();
        onConfirm();
        return;
      }
      held += PER_TICK;
      setProgress(held);
    }, TICK_MS);
  };
  const onKeyDown = (event: KeyboardEvent) => {
    if (event.key !== " " && event.key !== "Enter") return;
    event.preventDefault();
    // A key that stays down repeats itself.
    if (!event.repeat) hold();
  };
  return (
    <button
      type="button"
      className={styles.button}
      data-covered={progress > HALF || undefined}
      style={{ "--held": `${progress}%` } as CSSProperties}
      onPointerDown={({ button }) => {
        if (button === 0) hold();
      }}
      onPointerUp={release}
      onPointerLeave={release}
      onPointerCancel={release}
      onContextMenu={(event) => event.preventDefault()}
      onKeyDown={onKeyDown}
      onKeyUp={release}
      onBlur={release}
    >
      {progress > 0 ? "HOLD…" : children}
    </button>
  );
}
