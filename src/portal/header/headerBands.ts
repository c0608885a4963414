import { useSyncExternalStore } from "react";

/** What the header has room for, from the narrowest to the widest. */
type HeaderBand = "narrow" | "medium" | "wide" | "full";

interface HeaderContents {
  /** The terminal adds controls of its own. */
  hasSlot: boolean;
  /** The member may choose between the House's desks. */
  hasHouses: boolean;
}

interface HeaderLayout {
  band: HeaderBand;
  /** In pixels, without what the window keeps free above it. */
  height: number;
  /** Whether these stand in the line; the slot's controls are in the menu otherwise. */
  shows: { slot: boolean; call: boolean; desk: boolean; context: boolean; user: boolean };
}

function bandOf(width: number, { hasSlot, hasHouses }: HeaderContents): HeaderBand {
  if (width < 860) return "narrow";
  if (width < (hasSlot ? 1180 : 1080)) return "medium";
  return width < (hasSlot && hasHouses ? 1440 : 1360) ? "wide" : "full";
}

function headerLayout(width: number, contents: HeaderContents): HeaderLayout {
  const { hasSlot, hasHouses } = contents;
  const band = bandOf(width, contents);
  const isFull = band === "full";
  const isCrowded = hasHouses && hasSlot;
  return {
    band,
    // The houses have a line of their own where it is narrow.
    height: band === "narrow" ? (hasHouses ? 82 : 46) : 48,
    shows: {
      slot: hasSlot && (isFull || (band === "wide" && width >= (hasHouses ? 1280 : 1220))),
      // The Private Office's header is full there.
      call: isFull && (!isCrowded || width >= 1700),
      desk: width >= (isCrowded ? 1700 : 1540),
      context: isFull && width >= (isCrowded ? 1600 : 1440),
      user: width >= (isCrowded ? 1840 : hasHouses || hasSlot ? 1720 : 1520),
    },
  };
}

function onResize(changed: () => void): () => void {
  window.addEventListener("resize", changed);
  return () => window.removeEventListener("resize", changed);
}

export function useHeaderLayout(contents: HeaderContents): HeaderLayout {
  const width = useSyncExternalStore(onResize, () => window.innerWidth || 1440);
  return headerLayout(width, contents);
}
