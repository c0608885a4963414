/*
 * Builds the SVG text of a listing's pictures. One function lists which pictures a listing has,
 * and another draws one of them. For a photograph it picks a light and passes it on with one
 * random function, and the scene lays its shapes from back to front; the plan needs neither. The
 * whole scene draws from that one function, so the order of the calls decides where things land:
 * one more random number early on shifts all that is drawn after it.
 */
import { chance, pick } from "../chance";
import type { Listing } from "./openingListings";

/*
 * Photos of homes that don't exist, drawn as pictures of 1600 by 1067: the house from outside, a room with its view, and
 * the plan.
 */

const width = 1600;
/**
 * Many shapes below are written in fixed numbers for this size, so changing width or height alone
 * would not scale them.
 */
const height = 1067;

/**
 * The colours of one time of day. The three sky colours run from top to bottom, far colours the
 * skyline, and near the towers and the outline of an empty plot. Glow serves the sun and the lit
 * windows, water also the unlit ones.
 */
interface Light {
  sky: readonly [string, string, string];
  far: string;
  near: string;
  glow: string;
  ground: string;
  water: string;
}

/**
 * drawPhoto steps through these by index, so another order gives existing listings another light.
 */
const lights: readonly Light[] = [
  // Dusk, morning and noon.
  {
    sky: ["#1d2a44", "#8a5a5e", "#f0b27a"],
    far: "#4a4560",
    near: "#231f2e",
    glow: "#ffd9a0",
    ground: "#3b3440",
    water: "#5f5a78",
  },
  {
    sky: ["#7fa6c4", "#c9d8dd", "#f6e7cf"],
    far: "#a9b9c2",
    near: "#6f7f8a",
    glow: "#fff4dc",
    ground: "#c8b593",
    water: "#8fb4c0",
  },
  {
    sky: ["#4d8fc0", "#9cc6dd", "#e4f0ee"],
    far: "#b7c7cf",
    near: "#8798a3",
    glow: "#f2fbff",
    ground: "#d8c7a4",
    water: "#3f93a8",
  },
];

/**
 * Coordinates are cut to one decimal. What is given as more goes into the tag as it stands, so it
 * has to be whole attributes with their quotes.
 */
const box = (x: number, y: number, w: number, h: number, fill: string, more = "") =>
  `<rect x="${x.toFixed(1)}" y="${y.toFixed(1)}" width="${w.toFixed(1)}" height="${h.toFixed(1)}" fill="${fill}" ${more}/>`;

/**
 * The definitions hold what the shapes refer to by id, such as the sky gradient behind url(#sky).
 */
const picture = (inside: string, definitions = "") =>
  `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${width} ${height}" width="${width}" height="${height}"><defs>${definitions}</defs>${inside}</svg>`;

/**
 * Spreads the colours evenly from top to bottom: three get the offsets 0, 0.5 and 1. It takes at
 * least two, since one alone would divide zero by zero.
 */
const gradient = (id: string, colours: readonly string[]) =>
  `<linearGradient id="${id}" x1="0" y1="0" x2="0" y2="1">${colours
    .map((colour, index) => `<stop offset="${index / (colours.length - 1)}" stop-color="${colour}"/>`)
    .join("")}</linearGradient>`;

/**
 * Starts a little left of the edge and goes on until a building begins past the right one, so that
 * no bare strip shows at either side.
 */
function skyline(light: Light, horizon: number, random: () => number): string {
  let drawn = "";
  for (let x = -20; x < width; ) {
    const w = 40 + random() * 70;
    // Squaring keeps most buildings low and lets a few rise: a random 0.5 gives 60 + 82.5, not 60
    // + 165.
    const h = 60 + random() ** 2 * 330;
    drawn += box(x, horizon - h, w, h, light.far, `opacity="${(0.45 + random() * 0.4).toFixed(2)}"`);
    // A step of 0.7 to 1.4 times the building's width lets neighbours overlap or leaves a gap
    // between them.
    x += w * (0.7 + random() * 0.7);
  }
  return drawn;
}

/**
 * Drawn around the foot of the trunk at 0 0, then moved and scaled as a whole, strokes included.
 * Each frond bends through a point at half its tip's x and 26 above the tip: the tip 98 -185 bends
 * through 49 -211.
 */
const palm = (x: number, foot: number, size: number, colour: string) =>
  `<g transform="translate(${x.toFixed(0)} ${foot.toFixed(0)}) scale(${size.toFixed(2)})" fill="none" stroke="${colour}" stroke-linecap="round"><path d="M0 0 Q10 -90 4 -190" stroke-width="11"/>${[
    [-95, -170],
    [-70, -235],
    [-12, -262],
    [60, -245],
    [98, -185],
    [60, -150],
    [-58, -140],
  ]
    .map(([tipX = 0, tipY = 0]) => `<path d="M4 -190 Q${tipX * 0.5} ${tipY - 26} ${tipX} ${tipY}" stroke-width="9"/>`)
    .join("")}</g>`;

function tower(light: Light, x: number, foot: number, w: number, floors: number, random: () => number): string {
  const floor = 30;
  // Floors are counted up from the foot: 15 of them on a foot of 930 put the top at 480.
  const top = foot - floors * floor;
  // The second box darkens the right 38 percent, which gives the tower a side in shade.
  let drawn =
    box(x, top, w, foot - top, light.near) + box(x + w * 0.62, top, w * 0.38, foot - top, "#000", 'opacity="0.14"');
  for (let level = 0; level < floors; level += 1) {
    const y = top + level * floor + 8;
    // Windows 24 wide stand 34 apart. A tower 250 wide at x 260 has seven on a floor, from 272 to
    // 476.
    for (let left = x + 12; left < x + w - 22; left += 34) {
      // Each window takes one random number, so a tower with more floors also shifts what is drawn
      // after it.
      const lit = random() < 0.45;
      drawn += box(left, y, 24, 15, lit ? light.glow : light.water, `opacity="${lit ? 0.92 : 0.55}"`);
    }
    drawn += box(x - 5, y + 18, w + 10, 3, light.glow, 'opacity="0.28"');
  }
  return drawn + box(x + w * 0.2, top - 26, w * 0.4, 26, light.near);
}

/**
 * Takes a single random number, for the left edge; everything else is measured from there and from
 * the foot.
 */
function villa(light: Light, foot: number, random: () => number): string {
  const left = 330 + random() * 120;
  const wall = "#efe6d6";
  const shade = "#cdbfa8";
  // In a row every third window is lit, starting with the second: of five, the second and the
  // fifth.
  const windows = (x: number, y: number, count: number, w: number, h: number) =>
    Array.from({ length: count }, (_, index) =>
      box(x + index * (w + 16), y, w, h, index % 3 === 1 ? light.glow : light.water, 'opacity="0.9"'),
    ).join("");
  // Later boxes cover earlier ones, so walls come before windows. The five tall windows end 544
  // from the left edge, short of the shaded part that begins at 560.
  return [
    box(left, foot - 210, 820, 210, wall),
    box(left + 560, foot - 210, 260, 210, shade),
    box(left - 30, foot - 226, 880, 18, "#8b7a62"),
    box(left + 110, foot - 390, 480, 166, wall),
    box(left + 86, foot - 406, 540, 18, "#8b7a62"),
    windows(left + 150, foot - 350, 4, 84, 112),
    windows(left + 50, foot - 165, 5, 86, 165),
    windows(left + 600, foot - 150, 2, 78, 88),
    box(left - 60, foot, 1000, 14, "#b7a88e"),
  ].join("");
}

/** A plot on which nothing stands yet. */
const pegs = ({ near, glow }: Light) =>
  `<path d="M380 1000 L560 760 H1120 L1330 1000 Z" fill="${glow}" opacity="0.25" stroke="${near}" stroke-width="5" stroke-dasharray="26 14"/>`;

function outside(listing: Listing, light: Light, random: () => number): string {
  const horizon = 640;
  const land = listing.unit_type === "Plot";
  // A plot counts as a house here so that it gets ground instead of water; the front still asks
  // for land first.
  const house = land || listing.unit_type === "Villa" || listing.unit_type === "Townhouse";
  // Its centre lies between 290 and 490, above the horizon, and the skyline is painted over it.
  const sun = `<circle cx="${(250 + random() * 1100).toFixed(0)}" cy="${(horizon - 150 - random() * 200).toFixed(0)}" r="70" fill="${light.glow}" opacity="0.75"/>`;
  const pool = `<path d="M180 1000 L560 850 H1230 L1420 1000 Z" fill="${light.water}"/><path d="M520 880 H1180 M420 925 H1260 M320 968 H1330" stroke="${light.glow}" stroke-width="4" opacity="0.35"/>`;
  // This is worked out before the skyline, so villa or towers take their random numbers first
  // although they are painted last. The middle tower has 22 to 25 floors, the right one 12 to 16.
  const front = land
    ? pegs(light) + palm(240, 850, 1.3, "#3d4a3a")
    : house
      ? villa(light, 830, random) + pool + palm(220, 850, 1.3, "#3d4a3a") + palm(1390, 840, 1.55, "#35422f")
      : tower(light, 260, 930, 250, 15, random) +
        tower(light, 640, 960, 330, 22 + Math.floor(random() * 4), random) +
        tower(light, 1090, 930, 230, 12 + Math.floor(random() * 5), random) +
        palm(170, 980, 1, "#2f3b2e") +
        palm(1060, 990, 0.85, "#2f3b2e") +
        palm(1420, 985, 1.1, "#2f3b2e");
  // From back to front: sky, sun, skyline, then ground or water up to the horizon. Towers stand by
  // the water, so they get a strip of ground of their own from 930 down.
  return picture(
    `${box(0, 0, width, height, "url(#sky)")}${sun}${skyline(light, horizon, random)}${box(0, horizon, width, height - horizon, house ? light.ground : light.water)}${
      house ? "" : box(0, 930, width, 140, light.ground)
    }${front}`,
    gradient("sky", light.sky),
  );
}

function inside(light: Light, random: () => number): string {
  const fabric = pick(["#8d7f6d", "#5f6d70", "#a3866a", "#6b6259"], random);
  // Four panes of 268, 280 apart, end at 1358, which is also the right edge of the window.
  const panes = [0, 1, 2, 3]
    .map((index) => `${box(250 + index * 280, 130, 268, 560, "none", 'stroke="#2d2a26" stroke-width="10"')}`)
    .join("");
  // The skyline is as wide as the whole picture, so the clip path cuts it and the water to the
  // window. The curtains, sofa and lamp come later and cover parts of the view.
  return picture(
    [
      box(0, 0, width, height, "#e9e1d4"),
      box(0, 0, width, 90, "#f4eee4"),
      box(250, 130, 1108, 560, "url(#sky)"),
      `<g clip-path="url(#window)">${skyline(light, 610, random)}${box(250, 610, 1108, 90, light.water)}</g>`,
      panes,
      `<path d="M0 1067 L210 760 H1400 L1600 1067 Z" fill="#b79f7f"/><path d="M420 1010 L520 830 H1110 L1230 1010 Z" fill="#d9cdb9"/>`,
      box(180, 130, 60, 640, "#d8ccb8"),
      box(1370, 130, 60, 640, "#d8ccb8"),
      `<rect x="470" y="690" width="640" height="150" rx="26" fill="${fabric}"/><rect x="430" y="760" width="720" height="110" rx="24" fill="${fabric}"/><rect x="430" y="760" width="720" height="110" rx="24" fill="#000" opacity="0.12"/>`,
      `<rect x="520" y="712" width="120" height="82" rx="14" fill="#c9a961"/><rect x="930" y="712" width="120" height="82" rx="14" fill="#efe6d6"/>`,
      `<ellipse cx="800" cy="955" rx="190" ry="40" fill="#4a4036"/><ellipse cx="800" cy="945" rx="190" ry="40" fill="#6b5d4d"/>`,
      `<path d="M800 0 V120" stroke="#2d2a26" stroke-width="5"/><path d="M730 120 H870 L900 175 H700 Z" fill="#c9a961"/>`,
      palm(1495, 900, 0.95, "#4c5a44"),
      `<path d="M1455 890 H1535 L1520 985 H1470 Z" fill="#f4eee4"/>`,
    ].join(""),
    `${gradient("sky", light.sky)}<clipPath id="window">${box(250, 130, 1108, 560, "#fff")}</clipPath>`,
  );
}

function plan(listing: Listing): string {
  const wall = 'stroke="#3a342c" stroke-width="9"';
  // Between one and seven rooms fit the row: unknown beds give two, a home with none gets one, and
  // nine are drawn as seven.
  const sleeping = Math.max(1, Math.min(listing.beds ?? 2, 7));
  const names = Array.from({ length: sleeping }, (_, index) =>
    listing.beds === null ? `Room ${index + 1}` : listing.beds === 0 ? "Alcove" : `Bedroom ${index + 1}`,
  );
  const room = (x: number, y: number, w: number, h: number, name: string) =>
    `${box(x, y, w, h, "#fbf7ef", wall)}<text x="${x + w / 2}" y="${y + h / 2}" text-anchor="middle" dominant-baseline="middle" font-family="serif" font-size="30" fill="#6b5d4d">${name}</text>`;
  // The bedrooms share 1300, the width of the row beneath, so both rows end at 1450. Three
  // bedrooms get about 433 each.
  const each = 1300 / sleeping;
  return picture(
    [
      box(0, 0, width, height, "#f1eadd"),
      ...names.map((name, index) => room(150 + index * each, 150, each, 310, name)),
      room(150, 460, 760, 400, "Living"),
      room(910, 460, 300, 400, listing.beds === null ? "Pantry" : "Kitchen"),
      room(1210, 460, 240, 200, "Bath"),
      room(1210, 660, 240, 200, "Entrance"),
      box(330, 852, 380, 18, "#9cc6dd"),
      `<path d="M1270 860 a90 90 0 0 1 90 -90" fill="none" stroke="#3a342c" stroke-width="4"/>`,
      `<text x="800" y="965" text-anchor="middle" font-family="serif" font-size="34" fill="#3a342c">${listing.size_sqft.toLocaleString("en-US")} sq ft</text>`,
    ].join(""),
  );
}

/**
 * Drawing takes its names from this list. A name added here would be drawn as a room until
 * drawPhoto has a case for it.
 */
export const photoNames = ["outside", "inside", "plan"] as const;

/** One of a listing's pictures; further photographs of the same side have numbers of their own. */
export interface Drawing {
  name: (typeof photoNames)[number];
  /**
   * Zero for the first picture of a side and for the plan.
   */
  number: number;
}

/** A listing's pictures: its photographs, then the plan of a home whose rooms are known. */
export function drawingsOf({ media_count, asset_class, beds }: Listing): Drawing[] {
  // Outside and inside take turns: five photographs are outside 0, inside 0, outside 1, inside 1
  // and outside 2.
  const photos = Array.from({ length: media_count }, (_, index) => ({
    name: index % 2 ? ("inside" as const) : ("outside" as const),
    number: index >> 1,
  }));
  // Zero beds count as known, only null does not. Commercial space gets a plan even then, with
  // numbered rooms. The plan comes on top of media_count, and without photographs there is none.
  const planned = media_count > 0 && asset_class !== "land" && (beds !== null || asset_class === "commercial");
  return planned ? [...photos, { name: "plan", number: 0 }] : photos;
}

export function drawPhoto(listing: Listing, { name, number }: Drawing): string {
  // Number zero adds nothing to the seed text, so the first picture's ends in its name alone and
  // the next one's in 1.
  const random = chance(`${listing.ref} ${name}${number || ""}`);
  // Seeded by the reference alone, so that outside and inside of the same number share their
  // light.
  const hour = lights.indexOf(pick(lights, chance(listing.ref)));
  // Each further number moves on to the next light and wraps around: hour 2 with number 1 gives
  // the first.
  const light = lights[(hour + number) % lights.length] ?? pick(lights, random);
  if (name === "plan") return plan(listing);
  return name === "outside" ? outside(listing, light, random) : inside(light, random);
}
