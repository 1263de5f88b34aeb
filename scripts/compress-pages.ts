import { globSync, readFileSync, writeFileSync } from "node:fs";
import { join, sep } from "node:path";
import { brotliCompressSync, constants, gzipSync } from "node:zlib";

const brotli = (quality: number) => ({ params: { [constants.BROTLI_PARAM_QUALITY]: quality } });

const LARGE = 180_000;
/** Whole programs, such as the one that draws diagrams. */
const RARE = 1_000_000;

/**
 * Puts compressed copies beside each file of text or code, for the daemon to send in its place. Browsers take gzip from
 * everywhere, and the smaller brotli only over a safe connection or from their own machine.
 */
export function compressPages(folder: string): void {
  const page = readFileSync(join(folder, "index.html"), "utf8");
  for (const file of globSync("**/*.{css,js,json,svg,ttf,wasm}", { cwd: folder })) {
    const path = join(folder, file);
    const content = readFileSync(path);
    // The best compression takes many times as long. That is worth it for files that every visit waits for, and for the
    // large pieces of screens.
    const isWaitedFor = page.includes(file.split(sep).join("/"));
    const isLargePiece = file.endsWith(".js") && content.length > LARGE && content.length < RARE;
    writeFileSync(`${path}.br`, brotliCompressSync(content, brotli(isWaitedFor ? 11 : isLargePiece ? 10 : 6)));
    writeFileSync(`${path}.gz`, gzipSync(content));
  }
}
