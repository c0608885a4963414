/**
 * Draws the rooms that members can have behind them in a call into web/rooms. Run it by hand after a change, for all or
 * for some of them: node --import tsx scripts/drawRooms.ts [room…]. A room takes some minutes, with --draft some seconds.
 */
import { mkdirSync, writeFileSync } from "node:fs";
import { resolve } from "node:path";
import sharp from "sharp";
import { callRooms } from "./rooms/callRooms";
import { traceLight } from "./rooms/lightTracer";

const folder = resolve(import.meta.dirname, "../web/rooms");
const args = process.argv.slice(2);
const draft = args.includes("--draft");
/** Half the size of the picture: all but the member is a little out of focus. */
const width = draft ? 320 : 640;
const height = (width * 9) / 16;
const paths = draft ? 25 : 160;

/** What a camera makes of light: bright places are held back, dark ones open up. */
const developed = (light: number) => {
  const held = (light * (2.51 * light + 0.03)) / (light * (2.43 * light + 0.59) + 0.14);
  return Math.round(255 * Math.min(Math.max(held, 0), 1) ** (1 / 2.2));
};

const wanted = args.filter((arg) => arg !== "--draft");
mkdirSync(folder, { recursive: true });
for (const [name, scene] of Object.entries(callRooms)) {
  if (wanted.length > 0 && !wanted.includes(name)) continue;
  const light = traceLight(scene, width, height, paths);
  const pixels = Uint8Array.from(light, (value) => developed(0.6 * value * scene.exposure));
  const picture = await sharp(pixels, { raw: { width, height, channels: 3 } })
    .median(3)
    .resize(2 * width, 2 * height, { kernel: "cubic" })
    .webp({ quality: 82, effort: 6 })
    .toBuffer();
  writeFileSync(resolve(folder, `${name}.webp`), picture);
  console.log(`${name}: ${picture.length} bytes`);
}
