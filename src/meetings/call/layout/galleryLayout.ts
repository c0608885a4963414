/** Between the tiles of a call. */
export const TILE_GAP_PX = 8;

/** How many tiles a page of the gallery holds. */
export const galleryPageSize = (isCompact: boolean) => (isCompact ? 6 : 9);

interface GalleryGrid {
  cols: number;
  rows: number;
  /** A tile's size. */
  w: number;
  h: number;
}

/** The grid that shows a number of tiles largest in an area; among equals the one with the fewest columns. */
export function fitGalleryGrid(tiles: number, width: number, height: number, aspect: number): GalleryGrid {
  let best = { cols: 1, rows: tiles, w: 0, h: 0 };
  for (let cols = 1; cols <= tiles; cols += 1) {
    const rows = Math.ceil(tiles / cols);
    const cellWidth = (width - (cols - 1) * TILE_GAP_PX) / cols;
    const cellHeight = (height - (rows - 1) * TILE_GAP_PX) / rows;
    const w = Math.min(cellWidth, cellHeight * aspect);
    if (w > 0 && w > best.w) best = { cols, rows, w, h: w / aspect };
  }
  return { ...best, w: Math.floor(best.w), h: Math.floor(best.h) };
}
