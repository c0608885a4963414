/*
 * Sets up the scenes that the light tracer turns into call backgrounds, each a flat list of boxes,
 * cylinders and balls measured in metres. Three small makers shape single things, furniture makers
 * combine them into lists, and each room spreads those lists into its own after the shell of
 * floor, ceiling and walls. A paint is either a colour or a function that the tracer asks for the
 * colour at the point a ray has hit, in the room's coordinates and not the thing's own. The lens
 * looks along z, so a larger z is further from the viewer. Whatever looks random comes from a
 * place or a seed, so a room stays the same from run to run.
 */
import { type Colour, chances, type Scene, type Thing, type Vector } from "./lightTracer";

/* The rooms that a member can have behind them in a call: seen from where they sit, with the lens on them. */

const box = (centre: Vector, half: Vector, paint: Thing["paint"], more: Partial<Thing> = {}): Thing => ({
  kind: "box",
  centre,
  half,
  paint,
  ...more,
});
/**
 * Both sizes count from the centre: `high` is half the height, so a pole from the floor up to 1.5
 * has its centre at 0.75 and a `high` of 0.75.
 */
const round = (
  centre: Vector,
  radius: number,
  high: number,
  paint: Thing["paint"],
  more: Partial<Thing> = {},
): Thing => ({
  kind: "cylinder",
  centre,
  half: [radius, high, radius],
  paint,
  ...more,
});
/**
 * Takes three half sizes, so that cushions and leaves can be flattened balls.
 */
const ball = (centre: Vector, half: Vector, paint: Thing["paint"], more: Partial<Thing> = {}): Thing => ({
  kind: "ball",
  centre,
  half,
  paint,
  ...more,
});

/**
 * Nothing is clamped: a factor above 1 brightens, and lights may go far beyond 1.
 */
const shade = (colour: Colour, by: number): Colour => [colour[0] * by, colour[1] * by, colour[2] * by];
/**
 * Gives `from` at 0 and `to` at 1. Beyond that range it would overshoot both colours, so callers
 * keep `by` within it.
 */
const mix = (from: Colour, to: Colour, by: number): Colour => [
  from[0] + (to[0] - from[0]) * by,
  from[1] + (to[1] - from[1]) * by,
  from[2] + (to[2] - from[2]) * by,
];
/** The same number between 0 and 1 for the same place. */
const spot = (a: number, b = 0) => {
  // Taking off the floor, not the whole part, keeps negative values in range too: -3.25 becomes
  // 0.75. Neighbouring whole numbers land far apart, which is why callers pass the number of a
  // plank, tower or book and not a raw position.
  const value = Math.sin(a * 127.1 + b * 311.7) * 43758.5453;
  return value - Math.floor(value);
};

/**
 * Paints are the share of red, green and blue that a surface gives back. The tracer multiplies a
 * path by them at each dull bounce, so a share above 1 would make light out of nothing.
 */
const black: Colour = [0.02, 0.02, 0.022];
const brass: Colour = [0.72, 0.52, 0.26];
const linen: Colour = [0.62, 0.58, 0.51];
const walnut: Colour = [0.2, 0.115, 0.065];
const oak: Colour = [0.31, 0.195, 0.115];
const leaf: Colour = [0.09, 0.14, 0.06];

/** Boards with a grain; `along` is the direction in which they lie. */
const wood =
  (colour: Colour, board: number, along: "x" | "y" | "z") =>
  (x: number, y: number, z: number): Colour => {
    // Boards lying along x are counted across z, the others across x. On a side wall x doesn't
    // change, so upright boards show on the far wall while a side wall falls within a single
    // plank.
    const across = along === "x" ? z : x;
    const length = along === "x" ? x : along === "y" ? y : z;
    // With boards of 0.16, a place at 0.5 is 3.125 boards along: plank 3, an eighth of the way in.
    // The first fiftieth of a board is its dark seam.
    const plank = Math.floor(across / board);
    const seam = across / board - plank < 0.02 ? 0.45 : 1;
    // The plank's number shifts the bend of the grain, so that it doesn't run on from one board
    // into the next.
    const grain = Math.sin((across * 60 + Math.sin(length * 2.3 + plank * 5) * 2.2) * 1.7) * 0.08;
    // Away from the seam, the brightness lies between 0.78 and 1.22 times the colour: 0.86, up to
    // 0.28 for the plank, and 0.08 either way for the grain.
    return shade(colour, seam * (0.86 + 0.28 * spot(plank) + grain));
  };

interface Shell {
  /**
   * Half the width, as the side walls stand at x = -wide and x = wide; `high` and `deep` are whole
   * lengths, from the floor and from the lens.
   */
  wide: number;
  high: number;
  deep: number;
  wall: Thing["paint"];
  floor: Thing["paint"];
  ceiling: Colour;
  /**
   * The floor's gloss, the share of light mirrored when one looks straight down; it mirrors more
   * at a flat angle.
   */
  polish?: number;
}

/**
 * Six slabs whose inner faces lie exactly on the room's measures and which overlap at the corners,
 * so no ray slips out. The wall behind the lens has its face at z = -1.5. Floor, ceiling and sides
 * begin at -deep / 2, so they reach it as long as the room is at least 3 deep.
 */
const shell = ({ wide, high, deep, wall, floor, ceiling, polish = 0.04 }: Shell): Thing[] => [
  box([0, -0.1, deep / 2], [wide + 1, 0.1, deep], floor, { gloss: polish, rough: 0.12 }),
  box([0, high + 0.1, deep / 2], [wide + 1, 0.1, deep], ceiling),
  box([0, high / 2, deep + 0.1], [wide + 1, high, 0.1], wall),
  box([0, high / 2, -1.6], [wide + 1, high, 0.1], [0.5, 0.48, 0.45]),
  box([-wide - 0.1, high / 2, deep / 2], [0.1, high, deep], wall),
  box([wide + 0.1, high / 2, deep / 2], [0.1, high, deep], wall),
];

/**
 * `half` is half the distance between the middles of the arms. The back is on the far side, so the
 * sofa faces the lens. Each seat cushion is 0.07 short of its half at either end, which leaves a
 * gap of 0.14 in the middle.
 */
const sofa = (x: number, z: number, half: number, colour: Colour): Thing[] => [
  box([x, 0.22, z], [half, 0.14, 0.45], colour),
  box([x, 0.42, z + 0.36], [half, 0.36, 0.1], colour),
  box([x - half, 0.36, z], [0.1, 0.26, 0.46], colour),
  box([x + half, 0.36, z], [0.1, 0.26, 0.46], colour),
  box([x - half / 2, 0.42, z - 0.04], [half / 2 - 0.07, 0.08, 0.38], shade(colour, 1.08)),
  box([x + half / 2, 0.42, z - 0.04], [half / 2 - 0.07, 0.08, 0.38], shade(colour, 1.08)),
  ball([x - half + 0.34, 0.66, z + 0.16], [0.24, 0.2, 0.1], shade(colour, 0.6), { turn: 12 }),
  ball([x + half - 0.34, 0.66, z + 0.16], [0.24, 0.2, 0.1], brass, { turn: -12 }),
];

/**
 * At a turn of 0 it faces the lens, like the sofa.
 */
const armchair = (x: number, z: number, turn: number, colour: Colour): Thing[] => {
  const angle = (turn * Math.PI) / 180;
  // The tracer turns each box around its own centre, so the centres have to travel around the
  // chair by the same angle, or the parts would come apart. At 90 degrees, a back that was 0.34
  // behind the seat lies 0.34 to the right. The signs match the tracer's own turn.
  const put = (right: number, back: number): readonly [number, number] => [
    x + right * Math.cos(angle) + back * Math.sin(angle),
    z - right * Math.sin(angle) + back * Math.cos(angle),
  ];
  const part = (right: number, high: number, back: number, half: Vector) => {
    const [px, pz] = put(right, back);
    return box([px, high, pz], half, colour, { turn });
  };
  return [
    part(0, 0.32, 0, [0.34, 0.12, 0.34]),
    part(0, 0.62, 0.34, [0.36, 0.34, 0.07]),
    part(-0.38, 0.44, 0, [0.06, 0.2, 0.36]),
    part(0.38, 0.44, 0, [0.06, 0.2, 0.36]),
  ];
};

/** A lampshade looks darker than the lamp within it lights the room. */
const shaded = (light: Colour) => shade(light, 1.7 / light[0]);

/**
 * The tracer stops at a thing with a light and shows its `view`, so the linen paint isn't seen. A
 * light of [12, 8.2, 4.6] is shown as about [1.7, 1.16, 0.65]: the red is brought to 1.7 and the
 * others keep their proportion, so red mustn't be zero.
 */
const standingLamp = (x: number, z: number, light: Colour): Thing[] => [
  round([x, 0.015, z], 0.15, 0.015, brass, { gloss: 0.3, rough: 0.3 }),
  round([x, 0.75, z], 0.012, 0.75, brass, { gloss: 0.3, rough: 0.3 }),
  round([x, 1.62, z], 0.17, 0.14, linen, { light, view: shaded(light) }),
];

/**
 * `y` is the top of whatever the lamp stands on: the foot's lowest point touches it.
 */
const tableLamp = (x: number, y: number, z: number, light: Colour): Thing[] => [
  ball([x, y + 0.13, z], [0.08, 0.13, 0.08], brass, { gloss: 0.3, rough: 0.3 }),
  round([x, y + 0.37, z], 0.13, 0.1, linen, { light, view: shaded(light) }),
];

/**
 * The seed decides the whole tree. Leaves draw their numbers from one row, so one draw more or
 * less per leaf, or another order, changes the tree's shape.
 */
function tree(x: number, z: number, high: number, seed: number): Thing[] {
  const random = chances(seed);
  const leaves = Array.from({ length: 34 }, () => {
    const around = random() * 2 * Math.PI;
    // The root spreads the leaves evenly over a circle of 0.42; without it they would crowd around
    // the trunk.
    const out = 0.42 * Math.sqrt(random());
    const up = high * (0.5 + 0.5 * random());
    return ball(
      [x + out * Math.cos(around), up, z + out * Math.sin(around)],
      [0.07 + 0.07 * random(), 0.035 + 0.05 * random(), 0.07 + 0.05 * random()],
      shade(leaf, 0.7 + 0.9 * random()),
      { turn: 360 * random(), gloss: 0.05, rough: 0.4 },
    );
  });
  return [
    round([x, 0.2, z], 0.2, 0.2, [0.32, 0.29, 0.25]),
    round([x, high * 0.4, z], 0.018, high * 0.4, [0.16, 0.11, 0.07]),
    ...leaves,
  ];
}

/** A picture in its frame on the far wall. */
const framed = (
  x: number,
  y: number,
  z: number,
  wide: number,
  high: number,
  frame: Colour,
  picture: Thing["paint"],
) => [
  box([x, y, z - 0.02], [wide + 0.03, high + 0.03, 0.02], frame),
  box([x, y, z - 0.035], [wide, high, 0.02], picture),
];

/** Broad fields of colour with soft edges, as on a quiet abstract canvas. */
const fields =
  (colours: readonly Colour[], y0: number, high: number, tilt = 0.12) =>
  (x: number, y: number): Colour => {
    // Runs from 0 at the picture's lower edge to 1 at its upper one, so the first colour is at the
    // bottom; the waves bend the borders. `y0` and `high` must repeat the picture's own centre and
    // half height, as the paint is asked in room coordinates.
    const at = ((y - y0) / high + 1) / 2 + tilt * Math.sin(x * 2.1 + 0.6) + 0.012 * Math.sin(x * 13 + y * 7);
    // Stopping at 0.999 keeps a next colour to blend with at the very top. With four colours, 0.5
    // gives place 1.5.
    const place = Math.min(Math.max(at, 0), 0.999) * (colours.length - 1);
    const index = Math.floor(place);
    // Plain colour up to 0.4 of a step, a blend from 0.4 to 0.6, then the next colour. Place 1.5
    // is thus half of colour 1 and half of colour 2.
    const edge = Math.min(Math.max((place - index - 0.4) * 5, 0), 1);
    return mix(colours[index] ?? black, colours[index + 1] ?? black, edge);
  };

/** A city at dusk, as far away as the window lets it seem. */
const dusk =
  (bright: number, horizon: number, scale = 1) =>
  (x: number, y: number): Colour => {
    // 0 at the horizon and below, 1 from two metres above it.
    const up = Math.min(Math.max((y - horizon) / 2, 0), 1);
    const low: Colour = [0.95, 0.55, 0.34];
    const high: Colour = [0.2, 0.24, 0.4];
    let seen = up < 0.35 ? mix(low, [0.6, 0.42, 0.45], up / 0.35) : mix([0.6, 0.42, 0.45], high, (up - 0.35) / 0.65);
    // The far row of towers comes first, so that the near one covers it. The last number is how
    // much of what lies behind still shows: 0.55 makes the far row hazy, 0.12 the near one almost
    // solid.
    for (const [layer, wide, tall, dark] of [
      [1, 0.34, 0.75, 0.55],
      [2, 0.5, 1.15, 0.12],
    ] as const) {
      const at = (x / scale + layer * 0.17) / wide;
      const tower = Math.floor(at);
      const inside = at - tower;
      // The power makes low towers more common than high ones. At scale 1 the far row ends between
      // about 0.06 below the horizon and 0.69 above it.
      const top = horizon - 0.25 + scale * tall * (0.25 + spot(tower, layer) ** 1.6);
      // Leaves the sky open above the roof and between towers, each of which ends somewhere from
      // 0.62 to 0.92 of its plot.
      if (y > top || inside < 0.08 || inside > 0.62 + 0.3 * spot(tower, layer + 5)) continue;
      seen = mix([0.09, 0.085, 0.12], seen, dark);
      const window = [Math.floor((inside * wide) / 0.035), Math.floor(y / scale / 0.05)] as const;
      // Every point within one window gets the same number, so it is lit as a whole; tower and row
      // shift the pattern so that it doesn't repeat.
      const lit = spot(window[0] + tower * 31, window[1] + layer * 57);
      // Roughly one window in eight is lit in the far row, one in sixteen in the near one.
      if (lit > 0.82 + 0.06 * layer) seen = mix([1.5, 0.95, 0.45], [0.8, 0.7, 0.55], spot(lit));
    }
    return shade(seen, bright);
  };

/**
 * Shared by the rooms, so a change here moves them all. Half the picture is 0.6 wide per metre,
 * which shows 2.76 to either side at a depth of 4.6. Sharpness lies at 1.1, where the member sits;
 * at 4.6 a point blurs by about 0.02 each way.
 */
const view = { eye: [0, 1.25, 0] as Vector, wide: 0.6, lens: 0.006, focus: 1.1 };

const salonWall = (x: number, y: number): Colour => {
  // The distance from a panel's middle, 0 to 0.5. Adding 10 keeps the remainder positive for the
  // negative x on the left.
  const panel = Math.abs((((x + 10) / 1.15) % 1) - 0.5);
  const edge = (panel > 0.425 && panel < 0.44) || (y > 0.42 && y < 0.44) ? 0.82 : 1;
  return shade([0.8, 0.77, 0.7], edge);
};

/**
 * A thing with a `light` is also a lamp that dull surfaces ask, one picked by chance at each
 * bounce, so further lamps make the picture noisier for the same number of paths. Where two faces
 * coincide, the earlier thing in the list is seen. The direction of a `sun` points towards it and
 * needs a length of 1; its light enters just through things marked `window`.
 */
export const callRooms: Record<string, Scene> = {
  "penthouse-day": {
    ...view,
    exposure: 0.8,
    sun: { from: [-0.9, 0.27, -0.34], light: [2.6, 2.15, 1.55] },
    things: [
      ...shell({
        wide: 3,
        high: 2.9,
        deep: 4.6,
        wall: salonWall,
        floor: wood([0.48, 0.36, 0.24], 0.16, "z"),
        ceiling: [0.8, 0.78, 0.74],
      }),
      box([-2.98, 1.45, 2.6], [0.02, 1.2, 1.5], [0.8, 0.8, 0.8], { light: [6, 6.3, 6.8], window: true }),
      ...[1.6, 2.6, 3.6].map((z) => box([-2.93, 1.45, z], [0.03, 1.25, 0.03], black)),
      box([-2.93, 1.9, 2.6], [0.03, 0.02, 1.5], black),
      ...Array.from({ length: 9 }, (_, fold) =>
        round([-2.74 + 0.075 * fold, 1.42, 4.48], 0.05, 1.42, [0.8, 0.78, 0.73]),
      ),
      ...sofa(1.05, 3.85, 1.15, [0.46, 0.41, 0.34]),
      ...framed(
        1.05,
        1.72,
        4.6,
        0.72,
        0.48,
        brass,
        fields(
          [
            [0.1, 0.1, 0.1],
            [0.46, 0.33, 0.22],
            [0.7, 0.64, 0.55],
            [0.3, 0.31, 0.3],
          ],
          1.72,
          0.48,
        ),
      ),
      ...standingLamp(-0.55, 4.1, [2.4, 2, 1.5]),
      ...tree(-1.75, 3.9, 1.9, 4),
      round([-1.05, 0.24, 3.2], 0.36, 0.02, [0.6, 0.57, 0.52], { gloss: 0.1, rough: 0.1 }),
      round([-1.05, 0.11, 3.2], 0.05, 0.11, brass),
    ],
  },
  "boardroom-warm": {
    ...view,
    exposure: 2.1,
    things: [
      ...shell({
        wide: 3,
        high: 2.8,
        deep: 4.8,
        wall: wood([0.34, 0.235, 0.165], 0.62, "y"),
        floor: [0.2, 0.17, 0.145],
        ceiling: [0.5, 0.46, 0.41],
      }),
      // A long lamp above the table, light that runs down the wall, and the window behind the lens.
      box([0, 2.18, 3.05], [1.5, 0.02, 0.03], brass, { light: [9, 7.2, 5.2], view: [1.5, 1.15, 0.8] }),
      box([0, 2.23, 3.05], [1.52, 0.035, 0.045], black),
      ...[-1.2, 1.2].map((x) => round([x, 2.53, 3.05], 0.006, 0.27, black)),
      box([0, 2.77, 4.5], [2.9, 0.01, 0.1], brass, { light: [2.6, 1.95, 1.3] }),
      box([0, 2.7, 4.37], [2.95, 0.1, 0.02], walnut),
      box([0, 1.7, -1.45], [2.4, 0.9, 0.02], linen, { light: [1.2, 1.15, 1.1] }),
      box([0, 0.73, 3.05], [2.05, 0.03, 0.55], wood([0.24, 0.14, 0.08], 0.3, "x"), { gloss: 0.12, rough: 0.08 }),
      ...[-1.5, 1.5].map((x) => round([x, 0.35, 3.05], 0.16, 0.35, black)),
      ...[-1.75, -0.95, 0.95, 1.75].flatMap((x) => [
        ball([x, 0.84, 3.88], [0.28, 0.34, 0.07], [0.4, 0.31, 0.23]),
        ball([x, 0.5, 3.65], [0.28, 0.08, 0.26], [0.4, 0.31, 0.23]),
      ]),
      box([0, 0.42, 4.6], [1.9, 0.42, 0.2], walnut),
      ...framed(
        -1.45,
        1.62,
        4.8,
        0.42,
        0.56,
        black,
        fields(
          [
            [0.08, 0.07, 0.06],
            [0.45, 0.3, 0.16],
            [0.7, 0.6, 0.45],
          ],
          1.62,
          0.56,
          0.2,
        ),
      ),
      round([1.4, 1.02, 4.6], 0.1, 0.18, [0.5, 0.45, 0.38]),
      ball([1.75, 0.95, 4.6], [0.13, 0.11, 0.13], brass, { gloss: 0.35, rough: 0.2 }),
    ],
  },
  "library-dusk": {
    ...view,
    exposure: 2.3,
    things: [
      ...shell({
        wide: 2.9,
        high: 2.9,
        deep: 4.6,
        wall: wood(oak, 0.5, "y"),
        floor: wood([0.22, 0.12, 0.07], 0.14, "z"),
        ceiling: [0.34, 0.26, 0.18],
        polish: 0.06,
      }),
      ...Array.from({ length: 5 }, (_, row) => row * 0.46 + 0.62).flatMap((y) => [
        box([0.72, y - 0.03, 4.42], [2.15, 0.02, 0.18], wood(oak, 0.5, "x")),
        box([0.72, y + 0.15, 4.5], [2.12, 0.16, 0.1], (x: number, high: number): Colour => {
          // The wave varies the spines from about 0.039 to 0.054 wide. It is too weak to make the
          // count run backwards, so each book stays in one piece.
          const book = Math.floor(x / 0.045 + 0.4 * Math.sin(x * 9 + y * 5));
          // Between 0.2 and 0.31, which still fits the painted box: that reaches from y - 0.01,
          // the top of the board, to y + 0.31.
          const tall = 0.2 + 0.11 * spot(book, y);
          // Dark above a book, and where a whole group of eight is left out, about one group in
          // fourteen.
          if (high > y - 0.01 + tall || spot(book >> 3, y + 3) > 0.93) return [0.035, 0.022, 0.015];
          const colours: Colour[] = [
            [0.3, 0.11, 0.08],
            [0.13, 0.15, 0.11],
            [0.42, 0.31, 0.2],
            [0.12, 0.12, 0.14],
            [0.5, 0.43, 0.33],
            [0.26, 0.16, 0.1],
          ];
          // For a book 0.25 tall, a brass strip from 0.168 to 0.192 above y.
          const band = Math.abs(high - y - tall * 0.72) < 0.012;
          return band ? brass : (colours[Math.floor(spot(book, y + 1) * colours.length)] ?? oak);
        }),
      ]),
      ...[-1.4, -0.34, 0.72, 1.78, 2.84].map((x) => box([x, 1.45, 4.4], [0.045, 1.45, 0.21], wood(oak, 0.5, "y"))),
      box([0.72, 0.28, 4.35], [2.15, 0.28, 0.26], wood(oak, 0.53, "y")),
      box([0.72, 2.84, 4.36], [2.2, 0.08, 0.25], oak),
      box([-2.1, 1.6, 4.58], [0.46, 0.95, 0.02], black, { light: [0.42, 0.4, 0.55], view: dusk(0.32, 1.1, 0.6) }),
      box([-2.1, 1.6, 4.52], [0.02, 0.95, 0.03], oak),
      box([-2.1, 1.75, 4.52], [0.46, 0.015, 0.03], oak),
      ...[-2.6, -1.6].map((x) => box([x, 1.6, 4.5], [0.05, 1.02, 0.07], oak)),
      ...armchair(-1.35, 3.35, -28, [0.26, 0.1, 0.05]),
      round([1.5, 0.62, 3.5], 0.3, 0.02, walnut, { gloss: 0.1, rough: 0.1 }),
      round([1.5, 0.3, 3.5], 0.04, 0.3, walnut),
      ...tableLamp(1.5, 0.64, 3.5, [11, 8, 5]),
      ...standingLamp(-2.05, 3.75, [9, 6.5, 4]),
      box([0, 2.7, 1.2], [0.9, 0.02, 0.5], linen, { light: [2.6, 2.1, 1.6] }),
    ],
  },
  "minimal-studio": {
    ...view,
    exposure: 0.82,
    things: [
      ...shell({
        wide: 3.1,
        high: 3.1,
        deep: 4.8,
        wall: [0.78, 0.8, 0.82],
        floor: [0.42, 0.44, 0.47],
        ceiling: [0.84, 0.86, 0.89],
        polish: 0.09,
      }),
      box([0, 3.07, 3], [2.2, 0.02, 0.9], linen, { light: [4.7, 5.05, 5.5] }),
      box([3.06, 1.7, 1.6], [0.02, 1, 1.3], linen, { light: [2.6, 3, 3.7] }),
      ...framed(
        -1.55,
        1.62,
        4.8,
        0.62,
        0.8,
        black,
        fields(
          [
            [0.08, 0.1, 0.13],
            [0.26, 0.31, 0.36],
            [0.72, 0.7, 0.65],
            [0.5, 0.38, 0.24],
          ],
          1.62,
          0.8,
          0.16,
        ),
      ),
      ...framed(
        0.05,
        1.92,
        4.8,
        0.4,
        0.4,
        black,
        fields(
          [
            [0.75, 0.74, 0.7],
            [0.16, 0.17, 0.19],
          ],
          1.92,
          0.4,
          0.35,
        ),
      ),
      ...framed(
        1.25,
        1.72,
        4.8,
        0.5,
        0.68,
        black,
        fields(
          [
            [0.76, 0.74, 0.7],
            [0.42, 0.43, 0.44],
            [0.1, 0.11, 0.13],
          ],
          1.72,
          0.68,
          0.24,
        ),
      ),
      box([1.95, 0.5, 3.8], [0.2, 0.5, 0.2], [0.42, 0.42, 0.43]),
      ball([1.95, 1.17, 3.8], [0.13, 0.18, 0.13], brass, { gloss: 0.35, rough: 0.15 }),
      ball([1.95, 1.43, 3.8], [0.08, 0.1, 0.08], brass, { gloss: 0.35, rough: 0.15 }),
      box([-1.2, 0.42, 3.4], [0.85, 0.04, 0.22], [0.5, 0.38, 0.26]),
      ...[-1.85, -0.55].map((x) => box([x, 0.19, 3.4], [0.03, 0.19, 0.2], black)),
      ...tree(-2.5, 4.2, 1.7, 11),
    ],
  },
  "terrace-twilight": {
    ...view,
    exposure: 1.35,
    things: [
      ...shell({
        wide: 3.2,
        high: 2.9,
        deep: 5.2,
        wall: [0.3, 0.27, 0.25],
        floor: [0.2, 0.185, 0.17],
        ceiling: [0.34, 0.31, 0.28],
        polish: 0.14,
      }),
      box([0, 1.5, 5.16], [3.2, 1.3, 0.02], black, { light: [0.85, 0.7, 0.72], view: dusk(0.62, 1.02, 1) }),
      ...[-2.1, -0.7, 0.7, 2.1].map((x) => box([x, 1.5, 5.08], [0.025, 1.35, 0.05], black)),
      box([0, 0.14, 5.05], [3.2, 0.14, 0.08], [0.12, 0.11, 0.1]),
      box([0, 2.82, 4.95], [3.2, 0.08, 0.12], [0.2, 0.18, 0.16]),
      ...sofa(-1.55, 4.2, 0.85, [0.5, 0.46, 0.41]),
      ...armchair(1.55, 3.9, 24, [0.42, 0.3, 0.2]),
      round([0.55, 0.36, 3.9], 0.28, 0.015, walnut, { gloss: 0.14, rough: 0.1 }),
      round([0.55, 0.18, 3.9], 0.03, 0.18, brass),
      ...standingLamp(2.25, 4.4, [12, 8.2, 4.6]),
      ...tree(-2.75, 4.3, 1.8, 21),
      ...[-1.7, 0, 1.7].map((x) => round([x, 2.88, 3.6], 0.09, 0.01, linen, { light: [10, 7.6, 5.2] })),
      box([0, 2.86, 0.8], [1.2, 0.02, 0.5], linen, { light: [3, 2.6, 2.2] }),
    ],
  },
};
