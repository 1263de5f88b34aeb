// Draws the page's icons anew from the product's mark: node scripts/draw-favicons.ts
import { mkdir, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { chromium } from "playwright-core";
import { RUVAK_LOGO_COLOR, RUVAK_LOGO_OUTLINE } from "../src/ui/ruvak-logo-outline.ts";
import { findChromium } from "./find-chromium.ts";

const size = 64;
/** Close around the mark, since it is shown so small. */
const box = 'xmlns="http://www.w3.org/2000/svg" viewBox="60 40 620 620"';
const mark = (color: string) => `<path fill="${color}" d="${RUVAK_LOGO_OUTLINE}"/>`;
const schemes = { dark: "#fafafa", light: "#18181b" };
const dots = { "": null, "-running": "#268ae0", "-attention": "#f59e0b" };

/** The dot stands in a gap of its own, so that it can be told from the mark at 16 pixels. */
function draw(color: string, dot: string | null): string {
  if (!dot) return mark(color);
  const place = `cx="560" cy="160"`;
  const gap = `<mask id="gap"><rect width="700" height="700" fill="white"/><circle ${place} r="165"/></mask>`;
  return `${gap}<g mask="url(#gap)">${mark(color)}</g><circle ${place} r="120" fill="${dot}"/>`;
}

const publicFolder = join(import.meta.dirname, "../public");
const images = join(publicFolder, "assets/images");
await mkdir(images, { recursive: true });
await writeFile(join(publicFolder, "favicon.svg"), `<svg ${box}>${mark(RUVAK_LOGO_COLOR)}</svg>\n`);

const browser = await chromium.launch({ executablePath: findChromium() });
const page = await browser.newPage({ viewport: { width: size, height: size } });
for (const [scheme, color] of Object.entries(schemes)) {
  for (const [status, dot] of Object.entries(dots)) {
    await page.setContent(`<style>body{margin:0}svg{display:block}</style><svg ${box}>${draw(color, dot)}</svg>`);
    await page.screenshot({ path: join(images, `favicon-${scheme}${status}.png`), omitBackground: true });
  }
}
await browser.close();
