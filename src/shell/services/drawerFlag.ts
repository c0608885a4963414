import { useEffect } from "react";

/** Tells the styles, by an attribute of the root element, that a phone drawer lies over the page. */
export function setDrawerOpenFlag(open: boolean): void {
  const root = globalThis.document?.documentElement;
  if (open) root?.setAttribute("data-zq-drawer", "open");
  else root?.removeAttribute("data-zq-drawer");
}

/** Keeps the flag while the view is mounted. */
export function useDrawerOpenFlag(open: boolean): void {
  useEffect(() => {
    setDrawerOpenFlag(open);
    return () => setDrawerOpenFlag(false);
  }, [open]);
}
