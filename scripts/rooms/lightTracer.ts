/*
 * A small path tracer: it follows light backwards from the lens through a room of boxes, cylinders and balls. All
 * lengths are metres; the lens looks along z, and y is up.
 */

export type Vector = readonly [x: number, y: number, z: number];
export type Colour = readonly [red: number, green: number, blue: number];
type Paint = Colour | ((x: number, y: number, z: number) => Colour);

export interface Thing {
  kind: "box" | "cylinder" | "ball";
  centre: Vector;
  /** Half of the width, height and depth; a ball may be flattened. */
  half: Vector;
  /** Turned around its upright axis, in degrees. */
  turn?: number;
  paint: Paint;
  /** How much of the light is mirrored, and how blurred that mirror image is. */
  gloss?: number;
  rough?: number;
  /** Shines with this light; how it looks itself may be another matter, as with the view from a window. */
  light?: Colour;
  view?: Paint;
  /** Lets the sun in. */
  window?: boolean;
}

export interface Scene {
  things: readonly Thing[];
  eye: Vector;
  /** Half of the picture's width at a distance of one metre. */
  wide: number;
  lens: number;
  focus: number;
  exposure: number;
  sun?: { from: Vector; light: Colour };
}

const KINDS = { box: 0, cylinder: 1, ball: 2 } as const;
const BOUNCES = 6;
/** A single path that happens upon a lamp would leave a bright dot. */
const BRIGHTEST = 12;

/** Numbers that look random and are the same in every run. */
export function chances(seed: number): () => number {
  let state = seed | 0;
  return () => {
    state = (state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state);
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed;
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 4294967296;
  };
}

const paintAt = (paint: Paint, x: number, y: number, z: number) =>
  typeof paint === "function" ? paint(x, y, z) : paint;

/** Finds what a ray meets. Most of the time goes here, hence plain numbers in one row instead of records. */
function lookInto(things: readonly Thing[]) {
  const shapes = Float64Array.from(
    things.flatMap(({ kind, centre, half, turn = 0 }) => {
      const angle = (turn * Math.PI) / 180;
      return [KINDS[kind], ...centre, ...half, Math.cos(angle), Math.sin(angle)];
    }),
  );
  const number = (at: number) => shapes[at] as number;

  /** What the last look found: which thing, how far away, and the direction of its surface there. */
  const found = { thing: -1, far: 0, x: 0, y: 0, z: 0 };

  function face(at: number, ox: number, oy: number, oz: number, dx: number, dy: number, dz: number, far: number): void {
    const cos = number(at + 7);
    const sin = number(at + 8);
    const rx = ox + far * dx - number(at + 1);
    const rz = oz + far * dz - number(at + 3);
    let x = (rx * cos - rz * sin) / number(at + 4);
    let y = (oy + far * dy - number(at + 2)) / number(at + 5);
    let z = (rx * sin + rz * cos) / number(at + 6);
    const kind = number(at);
    if (kind === KINDS.box) {
      const most = Math.max(Math.abs(x), Math.abs(y), Math.abs(z));
      x = Math.abs(x) === most ? Math.sign(x) : 0;
      y = Math.abs(y) === most ? Math.sign(y) : 0;
      z = Math.abs(z) === most ? Math.sign(z) : 0;
    } else if (kind === KINDS.cylinder && Math.abs(y) > 0.999999) {
      x = 0;
      z = 0;
    } else {
      x /= number(at + 4);
      y = kind === KINDS.ball ? y / number(at + 5) : 0;
      z /= number(at + 6);
    }
    const length = Math.sqrt(x * x + y * y + z * z);
    found.x = (x * cos + z * sin) / length;
    found.y = y / length;
    found.z = (z * cos - x * sin) / length;
  }

  return function look(ox: number, oy: number, oz: number, dx: number, dy: number, dz: number): typeof found {
    let far = 1e9;
    let nearest = -1;
    for (let at = 0; at < shapes.length; at += 9) {
      const cos = number(at + 7);
      const sin = number(at + 8);
      const rx = ox - number(at + 1);
      const rz = oz - number(at + 3);
      const px = rx * cos - rz * sin;
      const py = oy - number(at + 2);
      const pz = rx * sin + rz * cos;
      const vx = dx * cos - dz * sin;
      const vz = dx * sin + dz * cos;
      const hx = number(at + 4);
      const hy = number(at + 5);
      const hz = number(at + 6);
      let near: number;
      if (number(at) === KINDS.box) {
        const ix = 1 / vx;
        const iy = 1 / dy;
        const iz = 1 / vz;
        const wx = Math.abs(ix) * hx;
        const wy = Math.abs(iy) * hy;
        const wz = Math.abs(iz) * hz;
        near = Math.max(-px * ix - wx, -py * iy - wy, -pz * iz - wz);
        if (near >= far || near < 1e-4) continue;
        if (near > Math.min(wx - px * ix, wy - py * iy, wz - pz * iz)) continue;
      } else {
        // In a space where it is round.
        const ball = number(at) === KINDS.ball;
        const sx = px / hx;
        const sy = ball ? py / hy : 0;
        const sz = pz / hz;
        const ux = vx / hx;
        const uy = ball ? dy / hy : 0;
        const uz = vz / hz;
        const a = ux * ux + uy * uy + uz * uz;
        const b = sx * ux + sy * uy + sz * uz;
        const root = b * b - a * (sx * sx + sy * sy + sz * sz - 1);
        if (root <= 0) continue;
        near = (-b - Math.sqrt(root)) / a;
        if (!ball && Math.abs(py + near * dy) > hy) {
          near = (-Math.sign(dy) * hy - py) / dy;
          const ex = sx + near * ux;
          const ez = sz + near * uz;
          if (ex * ex + ez * ez > 1) continue;
        }
        if (near >= far || near < 1e-4) continue;
      }
      far = near;
      nearest = at;
    }
    found.thing = nearest / 9;
    found.far = far;
    if (nearest >= 0) face(nearest, ox, oy, oz, dx, dy, dz, far);
    return found;
  };
}

/** The picture's light, three numbers a pixel, each the mean of so many paths. */
export function traceLight(scene: Scene, width: number, height: number, paths: number): Float64Array {
  const random = chances(7);
  const { things, sun } = scene;
  const look = lookInto(things);
  const lamps = things.flatMap(({ light, centre, half }, index) => (light ? [{ light, centre, half, index }] : []));
  const sum = new Float64Array(width * height * 3);

  /** Adds what one path brings to the pixel whose three numbers begin here. */
  function follow(pixel: number, ox: number, oy: number, oz: number, dx: number, dy: number, dz: number): void {
    let red = 1;
    let green = 1;
    let blue = 1;
    let r = 0;
    let g = 0;
    let b = 0;
    let mirrored = true;
    const shine = (share: number, light: Colour) => {
      r += red * share * light[0];
      g += green * share * light[1];
      b += blue * share * light[2];
    };
    for (let bounce = 0; bounce < BOUNCES; bounce += 1) {
      const { thing: index, far, x: sx, y: sy, z: sz } = look(ox, oy, oz, dx, dy, dz);
      const thing = things[index];
      if (!thing) break;
      const x = ox + far * dx;
      const y = oy + far * dy;
      const z = oz + far * dz;
      if (thing.light) {
        // Dull surfaces have asked the lamps themselves.
        if (mirrored) shine(1, paintAt(thing.view ?? thing.light, x, y, z));
        break;
      }
      ox = x + sx * 1e-4;
      oy = y + sy * 1e-4;
      oz = z + sz * 1e-4;
      const towards = dx * sx + dy * sy + dz * sz;
      const { gloss = 0, rough = 0 } = thing;
      mirrored = gloss > 0 && random() < gloss + (1 - gloss) * (1 + towards) ** 5;
      if (mirrored) {
        dx -= 2 * towards * sx - rough * (random() + random() - 1);
        dy -= 2 * towards * sy - rough * (random() + random() - 1);
        dz -= 2 * towards * sz - rough * (random() + random() - 1);
        if (dx * sx + dy * sy + dz * sz <= 0) break;
      } else {
        const colour = paintAt(thing.paint, x, y, z);
        red *= colour[0];
        green *= colour[1];
        blue *= colour[2];

        const lamp = lamps[Math.floor(random() * lamps.length)];
        if (lamp) {
          const { centre, half } = lamp;
          const lx = centre[0] + (2 * random() - 1) * half[0] - x;
          const ly = centre[1] + (2 * random() - 1) * half[1] - y;
          const lz = centre[2] + (2 * random() - 1) * half[2] - z;
          const square = lx * lx + ly * ly + lz * lz;
          const away = Math.sqrt(square);
          const falls = (lx * sx + ly * sy + lz * sz) / away;
          if (falls > 0 && look(ox, oy, oz, lx / away, ly / away, lz / away).thing === lamp.index) {
            // How large the lamp looks from here; round ones are taken for boxes.
            const sides =
              half[1] * half[2] * Math.abs(lx) + half[0] * half[2] * Math.abs(ly) + half[0] * half[1] * Math.abs(lz);
            const size = Math.min((4 * sides) / away / square, Math.PI);
            shine((lamps.length * falls * size) / Math.PI, lamp.light);
          }
        }
        if (sun) {
          const [fx, fy, fz] = sun.from;
          const falls = fx * sx + fy * sy + fz * sz;
          if (falls > 0 && things[look(ox, oy, oz, fx, fy, fz).thing]?.window) shine(falls, sun.light);
        }

        // Onwards in any direction, most likely straight away from the surface.
        const up = 2 * random() - 1;
        const around = 2 * Math.PI * random();
        const flat = Math.sqrt(1 - up * up);
        dx = sx + flat * Math.cos(around);
        dy = sy + up;
        dz = sz + flat * Math.sin(around);
      }
      const length = Math.sqrt(dx * dx + dy * dy + dz * dz);
      dx /= length;
      dy /= length;
      dz /= length;
    }
    for (const [part, light] of [r, g, b].entries()) {
      sum[pixel + part] = (sum[pixel + part] as number) + Math.min(light, BRIGHTEST) / paths;
    }
  }

  const { eye, wide, lens, focus } = scene;
  for (let row = 0; row < height; row += 1) {
    for (let column = 0; column < width; column += 1) {
      for (let path = 0; path < paths; path += 1) {
        const x = ((2 * (column + random())) / width - 1) * wide;
        const y = ((height - 2 * (row + random())) / width) * wide;
        const away = lens * Math.sqrt(random());
        const around = 2 * Math.PI * random();
        const left = away * Math.cos(around);
        const up = away * Math.sin(around);
        const length = Math.hypot(x * focus - left, y * focus - up, focus);
        const dx = (x * focus - left) / length;
        const dy = (y * focus - up) / length;
        follow(3 * (row * width + column), eye[0] + left, eye[1] + up, eye[2], dx, dy, focus / length);
      }
    }
  }
  return sum;
}
