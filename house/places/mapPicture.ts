import sharp from "sharp";
import { html } from "../markup";
import { areas } from "./areas";
import { GROUND_ZOOM, groundDrawing, worldPoint } from "./ground";

interface Point {
  lat: number;
  lng: number;
}

const WIDTH = 960;
const HEIGHT = 540;
const MOST_MARKERS = 12;

/** A picture of the map with lettered points. */
export function mapPicture(center: Point, zoom: number, markers: readonly Point[]): Promise<Buffer> {
  const middle = worldPoint(center);
  const place = (point: Point) => {
    const { x, y } = worldPoint(point);
    return { x: WIDTH / 2 + (x - middle.x) * 2 ** zoom, y: HEIGHT / 2 + (y - middle.y) * 2 ** zoom };
  };
  const grown = 2 ** (zoom - GROUND_ZOOM);
  const origin = { x: WIDTH / 2 - middle.x * 2 ** zoom, y: HEIGHT / 2 - middle.y * 2 ** zoom };
  const names = areas.map((area) => {
    const { x, y } = place(area);
    return html`<text x="${x}" y="${y}" fill="#8a8578" font-size="13" text-anchor="middle">${area.name}</text>`.html;
  });
  const points = markers.slice(0, MOST_MARKERS).map((marker, at) => {
    const { x, y } = place(marker);
    const letter = String.fromCharCode(65 + at);
    return `<circle cx="${x}" cy="${y}" r="12" fill="#3a352a" stroke="#a08c4a"/><text x="${x}" y="${y + 4}" fill="#e8e2d4" font-size="11" font-weight="600" text-anchor="middle">${letter}</text>`;
  });
  const drawing = `<svg xmlns="http://www.w3.org/2000/svg" width="${WIDTH}" height="${HEIGHT}" font-family="Inter, sans-serif">
    <style>.land{fill:#1d1a14}.street,.road{fill:none;stroke:#2a2620;vector-effect:non-scaling-stroke}.road{stroke-width:3}</style>
    <rect width="100%" height="100%" fill="#0f1a22"/>
    <g transform="translate(${origin.x} ${origin.y}) scale(${grown})">${groundDrawing()}</g>${names.join("")}${points.join("")}
  </svg>`;
  return sharp(Buffer.from(drawing)).png().toBuffer();
}
