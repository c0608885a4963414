/*
 * Turns a call's tiles and the size of its area into a rectangle for each tile id, along with who
 * has the stage, how many tiles lack room and which page is shown. A gallery of two or more tiles
 * gets equal cells in pages; otherwise one tile takes the stage and the rest become a small
 * picture or a strip, or are hidden. Where tiles may lack room, the map starts with hidden entries
 * and the placed ones are spread over them, so that order matters. Nothing is kept between calls:
 * an outdated page or pin is corrected anew each time.
 */
import { isCompactViewport, isLandscapePhone } from "../../../ui/window/compactViewport";
import { LOCAL_SCREEN_ID } from "../callRecords";
import { fitGalleryGrid, galleryPageSize, TILE_GAP_PX } from "./galleryLayout";
import { PIP_MARGIN_PX, pipRect, type StageCorner } from "./stageBox";

/** Somebody in the call, or a shared screen, as a tile of it. */
export interface CallTile {
  /** "__me" for the member's own. */
  id: string;
  name: string;
  stream: MediaStream | null;
  me: boolean;
  /** A screen of its own, in place of a person. */
  screen: boolean;
  /** Their picture is that of their screen. */
  sharing: boolean;
  muted: boolean;
  camOff: boolean;
  rearCam: boolean;
  quality: string;
}

export const OWN_TILE_ID = "__me";

export interface TileRect {
  x: number;
  y: number;
  w: number;
  h: number;
  /**
   * Higher lies on top: 1 for stage and grid, 2 for the strip, 3 for the small picture.
   */
  z: number;
  role: "stage" | "pip" | "strip" | "grid" | "hidden" | "dock";
}

export interface CallLayout {
  mode: "empty" | "solo" | "duo" | "speaker" | "gallery";
  stageId: string | undefined;
  /**
   * Set only if the wished pin was found and may hold the stage, so it can differ from what was
   * asked for.
   */
  pinnedId: string | undefined;
  /** The member's own screen is what the others see. */
  presenting: boolean;
  rects: Readonly<Record<string, TileRect>>;
  /** So many tiles have no room; the one with this id stands for itself and for them. */
  more: { id: string | undefined; count: number } | undefined;
  /** On a phone held sideways there is no strip until it is asked for. */
  stripHidden: boolean;
  /**
   * Counted from 0 and already clamped; outside the gallery it is 0 of 1.
   */
  page: number;
  pages: number;
}

/**
 * One object shared by all hidden tiles: writing to one tile's rect would change the others too.
 */
const HIDDEN: TileRect = { x: 0, y: 0, w: 0, h: 0, z: 0, role: "hidden" };

type Tiles = readonly CallTile[];

const camerasOf = (tiles: Tiles) => tiles.filter(({ me, screen }) => !me && !screen);
/**
 * Somebody whose camera is replaced by their screen is in this list and in camerasOf as well. The
 * member's own screen is left out in both its forms.
 */
const sharesOf = (tiles: Tiles) =>
  tiles.filter(({ id, me, screen, sharing }) => !me && id !== LOCAL_SCREEN_ID && (screen || sharing));

/** People first, then the member, then screens. */
const inOrder = (tiles: Tiles): CallTile[] => [
  ...camerasOf(tiles),
  ...tiles.filter(({ me }) => me),
  ...tiles.filter(({ me, screen }) => !me && screen),
];

const place = (placed: readonly (readonly [CallTile, Omit<TileRect, "role">])[], role: TileRect["role"]) =>
  Object.fromEntries(placed.map(([{ id }, rect]) => [id, { ...rect, role }]));

const allHidden = (tiles: Tiles) => Object.fromEntries(tiles.map(({ id }) => [id, HIDDEN]));

/** Equal tiles in pages. Each row stands in the middle. */
export function galleryLayout(given: {
  tiles: Tiles;
  W: number;
  H: number;
  narrow: boolean;
  page: number;
  presenting: boolean;
}): CallLayout {
  const { tiles, W, H, narrow, presenting } = given;
  const size = galleryPageSize(narrow);
  const pages = Math.max(1, Math.ceil(tiles.length / size));
  // With 20 tiles at 9 a page there are 3 pages, so a wish for page 7 gives 2, the last one.
  const page = Math.min(pages - 1, Math.max(0, Math.trunc(given.page)));
  // Sorted before it is cut, so the member's own tile can land on a later page than the people.
  const shown = inOrder(tiles).slice(page * size, (page + 1) * size);
  const { cols, rows, w, h } = fitGalleryGrid(shown.length, W, H, narrow && H > W ? 3 / 4 : 16 / 9);
  // Two tiles of 400 in a room of 1000 take 808 with their gap, so they start at 96. What is too
  // long starts at 0.
  const startOf = (room: number, count: number, length: number) =>
    Math.max(0, Math.round((room - (count * length + (count - 1) * TILE_GAP_PX)) / 2));
  const top = startOf(H, rows, h);
  const placed = shown.map((tile, at) => {
    const row = Math.floor(at / cols);
    // The last row may be shorter: 5 tiles in 3 columns leave 2 for it, and it is centred by that
    // number.
    const inRow = Math.min(cols, shown.length - row * cols);
    const x = startOf(W, inRow, w) + (at - row * cols) * (w + TILE_GAP_PX);
    return [tile, { x, y: top + row * (h + TILE_GAP_PX), w, h, z: 1 }] as const;
  });
  return {
    mode: "gallery",
    stageId: undefined,
    pinnedId: undefined,
    presenting,
    rects: { ...allHidden(tiles), ...place(placed, "grid") },
    more: undefined,
    stripHidden: false,
    page,
    pages,
  };
}

/** A strip beside the stage, or below it on an upright phone: its tiles, and what is left of the stage. */
function stripLayout(others: Tiles, width: number, height: number, isBelow: boolean, isCompact: boolean) {
  if (isBelow) {
    // A height of 800 would give 160, which is cut to 150; the tile is then 113 wide.
    const h = Math.round(Math.min(150, Math.max(96, 0.2 * height)));
    const w = Math.round((h * 3) / 4);
    // The last tile needs no gap after it, hence the one added to the width: 390 gives 398 / 121,
    // so 3 tiles. One is placed even where none fits.
    const fits = Math.max(1, Math.floor((width + TILE_GAP_PX) / (w + TILE_GAP_PX)));
    const placed = others
      .slice(0, fits)
      .map((tile, at) => [tile, { x: at * (w + TILE_GAP_PX), y: height - h, w, h, z: 2 }] as const);
    return { placed, stage: { w: width, h: height - h - TILE_GAP_PX } };
  }
  // At 1280 by 720 on a large screen, 22% is cut to 260, a tile is 146 high, 4 fit, and 1012 is
  // left for the stage.
  const w = Math.round(Math.min(isCompact ? 180 : 260, Math.max(120, 0.22 * width)));
  const h = Math.round((w * 9) / 16);
  const fits = Math.max(1, Math.floor((height - PIP_MARGIN_PX) / (h + TILE_GAP_PX)));
  const placed = others
    .slice(0, fits)
    .map((tile, at) => [tile, { x: width - w, y: at * (h + TILE_GAP_PX), w, h, z: 2 }] as const);
  return { placed, stage: { w: width - w - TILE_GAP_PX, h: height } };
}

interface LayoutWish {
  tiles: Tiles;
  width: number;
  height: number;
  speakerId?: string;
  stripOpen?: boolean;
  pipCorner?: StageCorner;
  view?: "speaker" | "gallery";
  pinnedId?: string;
  page?: number;
}

/** Where every tile of a call lies on its stage. */
export function computeCallLayout(wish: LayoutWish): CallLayout {
  const { tiles, speakerId, stripOpen = false, pipCorner = "br", view = "speaker", page = 0 } = wish;
  const width = Math.max(0, wish.width);
  const height = Math.max(0, wish.height);
  const isCompact = isCompactViewport(width, height);
  const isSideways = isCompact && isLandscapePhone(width, height);
  // The member's screen comes either as a tile of its own or in place of their camera.
  const presenting = tiles.some(({ id, me, sharing }) => id === LOCAL_SCREEN_ID || (me && sharing));
  // A gallery of one falls through and is laid out as solo.
  if (view === "gallery" && tiles.length > 1) {
    return galleryLayout({ tiles, W: width, H: height, narrow: isCompact, page, presenting });
  }

  // The member's own screen can't be pinned in either form; such a pin, or one whose tile is gone,
  // is passed over and the choice below decides.
  const pinned = tiles.find(
    ({ id, me, sharing }) => id === wish.pinnedId && id !== LOCAL_SCREEN_ID && !(me && sharing),
  );
  const cameras = camerasOf(tiles);
  const shares = sharesOf(tiles);
  // The first that exists wins: the pin, the latest share, the speaker, the first other person,
  // the member. The last resort is for a call that holds nothing but the member's own screen.
  const stage =
    pinned ??
    shares.at(-1) ??
    cameras.find(({ id }) => id === speakerId) ??
    cameras[0] ??
    tiles.find(({ me }) => me) ??
    tiles[0];
  const common = {
    stageId: stage?.id,
    pinnedId: pinned?.id,
    presenting,
    more: undefined,
    stripHidden: false,
    page: 0,
    pages: 1,
  };
  if (!stage) return { ...common, mode: "empty", rects: {} };

  const whole = { x: 0, y: 0, w: width, h: height, z: 1, role: "stage" } as const;
  const others = inOrder(tiles.filter((tile) => tile !== stage));
  const [only] = others;
  if (!only) return { ...common, mode: "solo", rects: { [stage.id]: whole } };
  // With a screen in the call, even two tiles go on to the strip, as the small picture would lie
  // over the stage.
  if (others.length === 1 && !presenting && shares.length === 0) {
    const small = pipRect(width, height, isCompact, pipCorner);
    const rect = { x: small.x, y: small.y, w: small.width, h: small.height, z: 3, role: "pip" } as const;
    return { ...common, mode: "duo", rects: { [stage.id]: whole, [only.id]: rect } };
  }
  // No visible tile can stand for the hidden ones here, so `more` has no id and counts all the
  // others.
  if (isSideways && !stripOpen) {
    return {
      ...common,
      mode: "speaker",
      rects: { ...allHidden(others), [stage.id]: whole },
      more: { id: undefined, count: others.length },
      stripHidden: true,
    };
  }
  const { placed, stage: left } = stripLayout(others, width, height, isCompact && !isSideways, isCompact);
  // With 6 others and room for 4, two are unseen; the fourth tile stands for them and itself, so
  // the count is 3.
  const unseen = others.length - placed.length;
  return {
    ...common,
    mode: "speaker",
    rects: { ...allHidden(others), [stage.id]: { ...whole, ...left }, ...place(placed, "strip") },
    more: unseen > 0 ? { id: placed.at(-1)?.[0].id, count: unseen + 1 } : undefined,
  };
}
