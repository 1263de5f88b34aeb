import { mkdir } from "node:fs/promises";
import { join } from "node:path";
import { chromium } from "playwright-core";
import { RUVAK_LOGO_OUTLINE, RUVAK_LOGO_SIZE } from "../src/ui/ruvak-logo-outline.ts";
import { findChromium, quietChromium } from "./find-chromium.ts";

/** What `app.json` names, drawn anew from the logo: `node scripts/launch.mjs node scripts/draw-app-icons.ts`. */
const folder = join(import.meta.dirname, "../assets");
const size = 1024;

interface Picture {
  name: string;
  /** How much of the picture the logo takes. Android cuts its icons to about two thirds. */
  share: number;
  color: string;
  background?: string;
}

const green = "#20744A";
const pictures: Picture[] = [
  { name: "icon", share: 0.62, color: "#ffffff", background: green },
  { name: "adaptive-icon", share: 0.46, color: "#ffffff" },
  { name: "adaptive-icon-monochrome", share: 0.46, color: "#000000" },
  { name: "notification-icon", share: 0.9, color: "#ffffff" },
  { name: "splash-icon", share: 0.9, color: "#1a1a1e" },
  { name: "splash-icon-dark", share: 0.9, color: "#fafafa" },
];

function draw({ share, color, background = "none" }: Picture): string {
  const scale = (size * share) / RUVAK_LOGO_SIZE;
  const offset = (size * (1 - share)) / 2;
  return `<svg xmlns="http://www.w3.org/2000/svg" width="${size}" height="${size}" style="display:block">
    <rect width="100%" height="100%" fill="${background}"/>
    <path transform="translate(${offset} ${offset}) scale(${scale})" fill="${color}" d="${RUVAK_LOGO_OUTLINE}"/>
  </svg>`;
}

await mkdir(folder, { recursive: true });
const browser = await chromium.launch({ executablePath: findChromium(), args: quietChromium });
const page = await browser.newPage({ viewport: { width: size, height: size } });
for (const picture of pictures) {
  await page.setContent(`<body style="margin:0">${draw(picture)}`);
  await page.screenshot({ path: join(folder, `${picture.name}.png`), omitBackground: true });
}
await browser.close();
