import { useEffect, useState } from "react";
import { whenIdle } from "../../shell/whenIdle";

/** True once nothing else waits: what nobody sees at first is read from then on. */
export function useOnceIdle(): boolean {
  const [isIdle, setIsIdle] = useState(false);
  useEffect(() => void whenIdle().then(() => setIsIdle(true)), []);
  return isIdle;
}
