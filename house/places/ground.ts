import { areas } from "./areas";

/** A point of the map's world, which is 256 pixels wide at zoom 0. */
export function worldPoint({ lat, lng }: { lat: number; lng: number }): { x: number; y: number } {
  const sine = Math.sin((lat * Math.PI) / 180);
  return { x: 256 * (lng / 360 + 0.5), y: 256 * (0.5 - Math.log((1 + sine) / (1 - sine)) / (4 * Math.PI)) };
}

/** The ground is drawn at this zoom, where a pixel is some forty metres. */
export const GROUND_ZOOM = 12;
const scale = 2 ** GROUND_ZOOM;

/** The coast from south-west to north-east, roughly. */
const coast: readonly [lat: number, lng: number][] = [
  [24.1, 52.6],
  [24.24, 53.6],
  [24.36, 54.05],
  [24.43, 54.27],
  [24.49, 54.33],
  [24.54, 54.42],
  [24.6, 54.52],
  [24.72, 54.67],
  [24.85, 54.83],
  [24.97, 54.98],
  [25.01, 55.05],
  [25.07, 55.12],
  [25.1, 55.155],
  [25.14, 55.185],
  [25.2, 55.235],
  [25.235, 55.262],
  [25.27, 55.29],
  [25.3, 55.335],
  [25.37, 55.385],
  [25.44, 55.47],
  [25.62, 55.72],
  [25.8, 55.95],
];

/** Islands off the coast, in kilometres across. */
const islands = [
  { lat: 25.118, lng: 55.132, across: 4.6 },
  { lat: 24.535, lng: 54.42, across: 5 },
  { lat: 24.49, lng: 54.6, across: 6 },
  { lat: 25.222, lng: 55.165, across: 2.4 },
];

const at = (lat: number, lng: number) => {
  const { x, y } = worldPoint({ lat, lng });
  return `${(x * scale).toFixed(1)} ${(y * scale).toFixed(1)}`;
};
const line = (points: readonly (readonly [number, number])[]) =>
  `M${points.map(([lat, lng]) => at(lat, lng)).join("L")}`;

/** A road that keeps its distance from the sea. */
const along = (inland: number) => line(coast.map(([lat, lng]) => [lat - inland * 0.7, lng + inland] as const));

const metresAcross = (lat: number, kilometres: number) =>
  (kilometres * scale * 256) / (40_075 * Math.cos((lat * Math.PI) / 180));

/** Streets of a quarter, so that one sees where people live. */
function quarter({ lat, lng }: { lat: number; lng: number }): string {
  const steps = [-0.008, -0.004, 0, 0.004, 0.008];
  return steps
    .map(
      (step) =>
        line([
          [lat + step, lng - 0.01],
          [lat + step * 0.8, lng + 0.01],
        ]) +
        line([
          [lat - 0.009, lng + step],
          [lat + 0.009, lng + step * 1.1],
        ]),
    )
    .join("");
}

/** Coast, islands, roads and quarters. The look colours them by their classes; lines stay as thin at every zoom. */
export function groundDrawing(): string {
  const land = `${line(coast)}L${at(25.8, 57)}L${at(23, 57)}L${at(23, 52.6)}Z`;
  const circles = islands.map(({ lat, lng, across }) => {
    const { x, y } = worldPoint({ lat, lng });
    return `<circle class="land" cx="${x * scale}" cy="${y * scale}" r="${metresAcross(lat, across) / 2}"/>`;
  });
  return [
    `<path class="land" d="${land}"/>`,
    ...circles,
    `<path class="street" d="${areas.map(quarter).join("")}"/>`,
    `<path class="road" d="${along(0.02)}${along(0.06)}${along(0.12)}"/>`,
  ].join("");
}
