import { useLayoutEffect, useState } from "react";

/** An element's size in whole pixels, as it changes; nothing while it isn't on the page. */
export function useElementSize<Measured extends Element>() {
  const [element, setElement] = useState<Measured | null>(null);
  const [size, setSize] = useState({ width: 0, height: 0 });
  useLayoutEffect(() => {
    if (!element) return;
    const measure = () => {
      const { clientWidth: width, clientHeight: height } = element;
      setSize((known) => (known.width === width && known.height === height ? known : { width, height }));
    };
    measure();
    const observer = new ResizeObserver(measure);
    observer.observe(element);
    return () => observer.disconnect();
  }, [element]);
  return [setElement, size, element] as const;
}
