/** Draws the House's icons into web/public. Run it by hand after a change: node --import tsx scripts/drawIcons.ts */
import { mkdirSync, readFileSync, writeFileSync } from "node:fs";
import { dirname, resolve } from "node:path";
import { chromium } from "@playwright/test";
import sharp from "sharp";
import { browserLaunch } from "./browserLaunch";

const root = resolve(import.meta.dirname, "..");
const weights = [500, 600, 700, 900] as const;
type Weight = (typeof weights)[number];

const ground = `<rect width="512" height="512" fill="#0b0a08"/>`;

/** Letters in gold, in a space of a thousand units an em with its origin on the line they stand on. */
const letters = (text: string, weight: Weight, em: number, x: number, line: number) => `
  <g transform="translate(${x} ${line}) scale(${em / 1000})">
    <linearGradient id="gold" gradientUnits="userSpaceOnUse" x1="0" y1="-740" x2="0" y2="200">
      <stop stop-color="#f4e3b2"/><stop offset=".3" stop-color="#e8c87a"/>
      <stop offset=".65" stop-color="#c9a961"/><stop offset="1" stop-color="#a58748"/>
    </linearGradient>
    <clipPath id="pen"><path d="M0-1000H1900L1648-63L1447 218L1300 400H0z"/></clipPath>
    <text clip-path="url(#pen)" font-family="Cinzel" font-weight="${weight}" font-size="1000" fill="url(#gold)">${text}</text>
  </g>`;

const diamondBetweenRules = (y: number, half: number, line: number) => `
  <g fill="#c9a961">
    <path d="M256 ${y - half}l${half} ${half}l${-half} ${half}l${-half} ${-half}z"/>
    <path d="M146 ${y - line / 2}h84v${line}h-84zM282 ${y - line / 2}h84v${line}h-84z" opacity=".8"/>
  </g>`;

const monogram = (weight: Weight, half: number, line: number) =>
  letters("ZQ", weight, 284, 44, 310) + diamondBetweenRules(414, half, line);

const scaled = (scale: number, drawing: string) =>
  `<g transform="translate(256 256) scale(${scale}) translate(-256 -262)">${drawing}</g>`;

const appIcon = ground + scaled(1, monogram(500, 11, 3.5));
const smallAppIcon = ground + scaled(1.04, monogram(600, 13, 5));
/** Launchers cut this one to any shape that holds the middle circle, four fifths wide. */
const maskableIcon = ground + scaled(0.8, monogram(500, 11, 3.5));
/** Shown small on the pages, hence the stronger lines. */
const pageMonogram = scaled(1.14, monogram(600, 15, 7));
const tabIcon = ground + letters("ZQ", 700, 306, 16, 336);
const smallTabIcon = ground + letters("ZQ", 900, 300, 18, 336);
const smallestTabIcon = ground + letters("Z", 900, 540, 74, 448);

const browser = await chromium.launch(browserLaunch);
const page = await browser.newPage();

const fontFaces = weights.map((weight) => {
  const file = resolve(root, `node_modules/@fontsource/cinzel/files/cinzel-latin-${weight}-normal.woff2`);
  const data = readFileSync(file, "base64");
  return `@font-face { font-family: Cinzel; font-weight: ${weight}; src: url(data:font/woff2;base64,${data}); }`;
});

async function draw(drawing: string, size: number): Promise<Buffer> {
  await page.setViewportSize({ width: size, height: size });
  await page.setContent(`
    <style>${fontFaces.join("")} body { margin: 0; } svg { display: block; }</style>
    <svg width="${size}" height="${size}" viewBox="0 0 512 512">${drawing}</svg>`);
  await page.evaluate(() => document.fonts.ready);
  const picture = sharp(await page.screenshot({ omitBackground: true }));
  return picture.png({ palette: true, quality: 95, effort: 10, compressionLevel: 9 }).toBuffer();
}

/** An icon file is a list of pictures: a head, sixteen bytes about each, then the pictures themselves. */
function iconFile(pictures: [size: number, picture: Buffer][]): Buffer {
  const head = Buffer.alloc(6 + 16 * pictures.length);
  head.writeUInt16LE(1, 2);
  head.writeUInt16LE(pictures.length, 4);
  let offset = head.length;
  pictures.forEach(([size, picture], index) => {
    const entry = 6 + 16 * index;
    // 256 pixels are written as 0.
    head.writeUInt8(size % 256, entry);
    head.writeUInt8(size % 256, entry + 1);
    head.writeUInt16LE(1, entry + 4);
    head.writeUInt16LE(32, entry + 6);
    head.writeUInt32LE(picture.length, entry + 8);
    head.writeUInt32LE(offset, entry + 12);
    offset += picture.length;
  });
  return Buffer.concat([head, ...pictures.map(([, picture]) => picture)]);
}

function keep(name: string, content: Buffer): void {
  const file = resolve(root, "web/public", name);
  mkdirSync(dirname(file), { recursive: true });
  writeFileSync(file, content);
  console.log(`${name}: ${content.length} bytes`);
}

const tab16 = await draw(smallestTabIcon, 16);
const tab32 = await draw(smallTabIcon, 32);
const tab48 = await draw(tabIcon, 48);

keep("brand/icons/favicon-zq-16.png", tab16);
keep("brand/icons/favicon-zq-32.png", tab32);
keep("brand/icons/favicon-zq-48.png", tab48);
keep(
  "favicon.ico",
  iconFile([
    [16, tab16],
    [32, tab32],
    [48, tab48],
    [256, await draw(smallAppIcon, 256)],
  ]),
);
keep("brand/icons/apple-touch-icon-zq.png", await draw(smallAppIcon, 180));
keep("brand/icons/icon-zq-192.png", await draw(smallAppIcon, 192));
keep("brand/icons/icon-zq-512.png", await draw(appIcon, 512));
keep("brand/icons/icon-zq-maskable-512.png", await draw(maskableIcon, 512));
keep("brand/zq-monogram-512.png", await draw(pageMonogram, 512));
keep("brand/zq-monogram-1024.png", await draw(pageMonogram, 1024));

await browser.close();
