export const COMPACT_WIDTH_PX = 720;

/** Matches a window that is as small as a phone's, upright or on its side. */
export const COMPACT_VIEWPORT_QUERY = "(max-width: 719px), (max-height: 419px) and (max-width: 999px)";

/** A phone on its side, by the size of the window or of a place in it. */
export const isLandscapePhone = (width: number, height: number) =>
  width > height && height > 0 && height < 420 && width < 1000;

export const isCompactViewport = (width: number, height = 0) =>
  (width > 0 && width < COMPACT_WIDTH_PX) || isLandscapePhone(width, height);
